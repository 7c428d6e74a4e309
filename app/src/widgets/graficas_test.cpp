/*
 * Draws a year of bars at tops from nothing to the largest `Cents` and reads the axis back from
 * what was drawn: labels run left to right without touching, and show no cents.
 */
#include "pruebas/ventana/driver.h"
#include "widgets/graficas.h"

#include <gtest/gtest.h>

#include <limits>

namespace tendora {
namespace {

TEST(Graficas, TheAxisHasRoundStepsWhoseLabelsStandApart)
{
    for (const Cents top :
         {Cents{0}, Cents{50}, Cents{999'00}, Cents{1'234'567'89}, std::numeric_limits<Cents>::max()}) {
        const auto bar_at = [&](std::size_t i) { return Bar{"día", i == 300 ? top : 0, "nota"}; };
        TestDriver screen([&](Ui& ui) { bar_chart(ui, {.bars = 365, .highest = 300}, bar_at); }, {420, 680});
        float taken = 0;
        for (const Drawn& drawn : screen.context().drawn())
            if (drawn.text.starts_with('$')) {
                EXPECT_GT(drawn.rect.min.x, taken) << drawn.text;
                EXPECT_FALSE(drawn.text.contains('.')) << drawn.text;
                taken = drawn.rect.max.x;
            }
        EXPECT_TRUE(screen.shows("$0"));
        // Of 365 bars only those near the view may be drawn.
        EXPECT_LT(screen.context().drawn().size(), 50u);
    }
    // $2,000 would give seven steps up to $14,000, one too many; $5,000 gives two.
    EXPECT_EQ(round_step(14'120'00, 6), 5'000'00);
}

} // namespace
} // namespace tendora
