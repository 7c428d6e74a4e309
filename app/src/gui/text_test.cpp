#include "pruebas/ventana/driver.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

TEST(Text, AmountsAreNotBrokenInTwo)
{
    TestDriver driver([](Ui& ui) {
        const Vec amount = ui.measure("$4,720.50");
        const Vec wrapped = ui.measure("Tarjeta $4,720.50", {}, ui.measure("Tarjeta $4,").x + 1);
        EXPECT_EQ(wrapped.x, std::max(amount.x, ui.measure("Tarjeta").x));
        EXPECT_EQ(wrapped.y, 2 * amount.y);
    });
}

} // namespace
} // namespace tendora
