/*
 * Checks how texts are measured, wrapped, cut and edited, by drawing them through a `TestDriver`.
 */
#include "pruebas/ventana/driver.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

TEST(Text, AmountsAreNotBrokenInTwo)
{
    TestDriver driver([](Ui& ui) {
        const Vec amount = ui.measure("$4,720.50");
        // The room would hold "Tarjeta $4," so a break after the comma is possible. The amount
        // must move to the second line whole instead.
        const Vec wrapped = ui.measure("Tarjeta $4,720.50", {}, ui.measure("Tarjeta $4,").x + 1);
        EXPECT_EQ(wrapped.x, std::max(amount.x, ui.measure("Tarjeta").x));
        EXPECT_EQ(wrapped.y, 2 * amount.y);
    });
}

/// Whatever was pasted: the toolkit ends the program over a text that is too long for it.
TEST(Text, MayHaveAnyLength)
{
    const std::string text(40'000, 'x');
    std::string field = text;
    std::string note = text;
    TestDriver driver([&](Ui& ui) {
        ui.panel(Ui::Side::bottom, 60, {}, [&](Ui& bar) { label(bar, text, {.fit = to_the_edge}); });
        ui.scroll(ui.avail().y, [&](Ui& page) {
            label_wrapped(page, text);
            text_field(page, field, {.name = "línea"});
            text_field(page, note, {.rows = 3, .name = "nota"});
        });
    });
    driver.move({100, 765});
    driver.wait(1);
    EXPECT_TRUE(driver.shows_part("x…"));
    for (const auto* name : {"línea", "nota"}) {
        // The wrapped label above is very long, so the page is scrolled far before a field is
        // clicked.
        driver.wheel({100, 300}, -1e6f);
        driver.click_field(name);
        driver.type("y");
    }
    // One "y" went into each field: 2 * 40,000 + 2 = 80,002, so nothing was cut off.
    EXPECT_EQ(field.size() + note.size(), 2 * text.size() + 2);
}

} // namespace
} // namespace tendora
