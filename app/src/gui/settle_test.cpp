// A layout comes to rest: the same picture again takes one pass.
#include "pruebas/ventana/driver.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

constexpr std::string_view long_text = "Sale del efectivo contado y queda anotado en el ticket del corte de caja";

// Tries twelve widths, from 260 to 667, as a layout may swing at some and rest at others. After
// growing, one picture may take several passes, but the one after it may not.
void expect_rest(void (*draw)(Ui&))
{
    for (float width = 260; width < 700; width += 37) {
        TestDriver driver(draw, {width, 200});
        EXPECT_EQ(driver.picture(), 1) << width;
        driver.context().set_screen({width + 20, 230});
        driver.picture();
        EXPECT_EQ(driver.picture(), 1) << width << ", after the window has grown";
    }
}

TEST(Settles, ContentsThatFitOnlyBesideABar)
{
    expect_rest([](Ui& ui) {
        ui.scroll(ui.avail().y, [](Ui& view) {
            const float width = view.avail().x;
            // Without a bar the contents are 400 high and need one; beside it they are 100 and
            // don't. Unless the area remembers the failed trial, the bar would come and go for
            // ever.
            view.take({width, width == view.context.screen().x ? 400.f : 100.f});
        });
    });
}

TEST(Settles, ListThatFillsTheHeightAboveSomethingElse)
{
    expect_rest([](Ui& ui) {
        ui.row([](Ui& row) {
            row.column([](Ui& column) {
                // The list asks for all the height there is, though the label below needs some of
                // it too.
                column.scroll(column.avail().y, [](Ui& list) { list.take({100, 1000}); });
                label(column, "Debajo");
            });
        });
    });
}

TEST(Settles, GroupAtTheBottomWithoutRoomForIt)
{
    expect_rest([](Ui& ui) {
        // Leaves 9.7 of the 200, too little for a line at 19 points, and not a whole number.
        ui.take({100, 190.3f});
        ui.bottom_side([](Ui& end) { label_wrapped(end, long_text, {.pt = 19}); });
    });
}

TEST(Settles, LongTableWhoseRowsDifferInHeight)
{
    expect_rest([](Ui& ui) {
        ui.table(2, {.row_height = 40}, [](Ui& table) {
            table.rows(1000, [&](std::size_t i) {
                table.take({60, i % 4 == 3 ? 90.f : 20.f}); // that one is in sight only while rows are low
                label(table, i % 4 == 3 ? long_text : "Playera");
                table.end_row();
            });
        });
    });
}

TEST(Settles, TableWhoseCellsFollowItsTextSize)
{
    expect_rest([](Ui& ui) {
        ui.table(2, {}, [](Ui& table) {
            const TextStyle style = table.in_cell({});
            // The column's width follows the text size the table picks, which in turn may depend
            // on how wide the columns are.
            table.take({table.measure(long_text, style).x * .8f, 30});
            label(table, "$1,234.50", {.whole = true});
            table.end_row();
        });
    });
}

TEST(Scroll, UprightBarBringsUpNoOther)
{
    float lowest = 200;
    const TestDriver driver(
        [&](Ui& ui) {
            ui.scroll(200, [&](Ui& view) {
                // Keeps the least height seen in any pass. A bar along the bottom would take 14
                // and leave 186, even if it vanished again before the last pass.
                lowest = std::min(lowest, view.avail().y);
                view.fill_width();
                view.take({100, 500});
            });
        },
        {300, 200});
    EXPECT_EQ(lowest, 200);
}

} // namespace
} // namespace tendora
