/*
 * Lays out small windows through `TestDriver` and checks where things end up: rows, columns and
 * tables within the width, scroll areas and modals under wheel, focus and mouse, and pictures that
 * are huge or broken off by an exception. A test hands the driver a drawing function and can look
 * things up by their text as soon as the driver is built. Some then change captured state or send
 * input, and look again. Drawing functions run anew for later pictures, so what they capture by
 * reference must outlive the driver. Where `picture()` has to return 1, the layout must already be
 * at rest.
 */
#include "pruebas/ventana/driver.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <stdexcept>

namespace tendora {
namespace {

// Compares each pair once, as `j` stays below `i`, so the cost grows with the square of what is
// drawn. Of the window's edges only the right one is checked.
void expect_nothing_covered(const TestDriver& driver, float width)
{
    const std::vector<Drawn>& drawn = driver.context().drawn();
    for (std::size_t i = 0; i < drawn.size(); ++i) {
        EXPECT_LE(drawn[i].rect.max.x, width) << drawn[i].text;
        for (std::size_t j = 0; j < i; ++j)
            EXPECT_FALSE(drawn[i].rect.overlaps(drawn[j].rect)) << drawn[i].text << " covers " << drawn[j].text;
    }
}

TEST(Row, ToolbarCoversNothingHoweverNarrow)
{
    for (float width : {900.f, 600.f, 420.f, 300.f}) {
        SCOPED_TRACE(width);
        TestDriver driver(
            [](Ui& ui) {
                ui.row([](Ui& bar) {
                    label(bar, "Tickets", {.pt = 28});
                    label(bar, "24 tickets · $18,420.50");
                    // The right side is described after the two labels, so they all compete for
                    // one line. At 300 the texts cannot stand side by side at full length, yet
                    // none may cover another.
                    bar.right_side([](Ui& end) {
                        for (const char* text : {"26/12/2025", "Todos los tickets", "Ayer", "Hoy"})
                            link(end, text);
                    });
                });
                label(ui, "Debajo");
            },
            {width, 500});
        expect_nothing_covered(driver, width);
        EXPECT_EQ(driver.picture(), 1) << "it has settled";
    }
}

TEST(Row, RightSideDrawnFirstLeavesTheRestToATextThatIsCut)
{
    TestDriver driver(
        [](Ui& ui) {
            ui.row([](Ui& line) {
                // The order matters: the amount takes its width first, and the long name, fitted
                // to the edge, gets only what remains of the 300.
                line.right_side([](Ui& end) { label(end, "$349.00"); });
                label(line, "Pantalón de mezclilla para dama con bordado", {.fit = to_the_edge});
            });
        },
        {300, 200});
    expect_nothing_covered(driver, 300);
}

TEST(Column, WhatGrowsIsMeasuredAnewBeforeItIsShown)
{
    std::string text = "$5";
    TestDriver driver([&](Ui& ui) {
        framed(ui, {}, [&](Ui& card) {
            card.row([&](Ui& line) { line.right_side([&](Ui& end) { label(end, text, {.pt = 28}); }); });
        });
    });
    // The drawing function holds `text` by reference, so the next picture shows the long amount
    // where the layout last measured "$5".
    text = "$1,234,567.00";
    driver.picture();
    // The right edge belongs at 1350, though the text grew from 2 to 13 characters. Placed by the
    // old width, it would start too far right and stick out.
    EXPECT_NEAR(driver.find(text)->rect.max.x, 1366 - 16, 1);
    EXPECT_EQ(driver.picture(), 1);
}

// `count` stands before `driver` because members are initialised in that order and the drawing
// function reads `count` while the driver is being built. That function holds `this`, so a Listing
// must stay where it was made.
struct Listing {
    std::size_t count = 5000;
    TestDriver driver{[this](Ui& ui) {
                          ui.scroll(ui.avail().y, [&](Ui& view) {
                              view.table(3, {.row_height = 40}, [&](Ui& table) {
                                  table.rows(count, [&](std::size_t i) {
                                      link(table, fmt::format("Ticket {}", i + 1));
                                      label(table, "Sofía Muñoz de la Garza y Treviño Villarreal");
                                      label(table, "$1,234.50", {.whole = true});
                                      table.end_row();
                                  });
                              });
                          });
                      },
                      {500, 400}};
};

TEST(Table, CrowdedOneFitsAndKeepsAmountsWhole)
{
    Listing list;
    const Drawn& amount = *list.driver.find("$1,234.50");
    EXPECT_LE(amount.rect.max.x, 500);
    // The right edge alone would also be in bounds for an amount cut short; the least width shows
    // that the name gave way instead.
    EXPECT_GE(amount.rect.width(), 60);
    expect_nothing_covered(list.driver, 500);
    EXPECT_EQ(list.driver.picture(), 1);
}

TEST(Table, StretchedColumnTakesTheRoomThatIsLeft)
{
    std::string note;
    TestDriver driver(
        [&](Ui& ui) {
            ui.table(2, {.stretch = 1}, [&](Ui& form) {
                label(form, "Costo por pieza:");
                text_field(form, note, {.width = 0});
                form.end_row();
            });
        },
        {400, 300});
    // Begins at the width the driver was built with, then grows and shrinks, so a width remembered
    // from an earlier picture shows up in either direction.
    for (float width : {400.f, 600.f, 300.f}) {
        driver.context().set_screen({width, 300});
        driver.picture();
        EXPECT_NEAR(driver.field()->rect.max.x, width, 1);
        EXPECT_EQ(driver.picture(), 1);
    }
}

TEST(Table, DrawsOnlyTheRowsInSightAndScrollsToTheLast)
{
    Listing list;
    // All rows would make 5000 * 3 = 15,000 texts. At 40 a row, a height of 400 shows about 10
    // rows, some 30 texts, so anything under 100 proves that the rest were skipped.
    EXPECT_LT(list.driver.context().drawn().size(), 100);
    // Far more than the list is long: a step scrolls by 60, while 5000 rows of 40 are 200,000
    // high. The offset is held at the end, where the last row's middle lies at 400 - 20 = 380.
    list.driver.wheel({100, 100}, -1e6);
    ASSERT_TRUE(list.driver.shows("Ticket 5000"));
    EXPECT_NEAR(list.driver.find("Ticket 5000")->rect.center().y, 400 - 40 / 2, 1);
    EXPECT_FALSE(list.driver.shows("Ticket 1"));
    // Three rows are 120 high and fit into 400, so the largest offset allowed drops to 0 and the
    // old one has to be pulled back.
    list.count = 3;
    list.driver.picture();
    EXPECT_TRUE(list.driver.shows("Ticket 1")) << "a list that got short doesn't stay scrolled past its end";
}

TEST(Scroll, FollowsTheFocusAndTheDraggedBar)
{
    int chosen = 0;
    TestDriver driver(
        [&](Ui& ui) {
            ui.scroll(ui.avail().y, [&](Ui& view) {
                for (int i = 1; i <= 50; ++i)
                    if (link(view, fmt::format("Opción {}", i)).clicked)
                        chosen = i;
            });
        },
        {400, 300});
    // `find` also returns what is drawn outside the clipped view; `visible` tells the two apart.
    // The click can only arrive once the area has scrolled the link into sight.
    EXPECT_FALSE(driver.find("Opción 40")->visible);
    EXPECT_TRUE(driver.click("Opción 40"));
    EXPECT_EQ(chosen, 40);

    // Back to the top, so that the thumb starts at y 0 and the press at y 10 lands on it.
    driver.wheel({50, 50}, 1e6);
    // The button events name no place, so the pointer has to be moved onto the bar first; with a
    // width of 400 its track runs from x 391 to 398. The thumb is at least 28 long and has at most
    // 300 - 28 = 272 to run, so dragging from 10 to 290, by 280, reaches the end.
    driver.push({.kind = InputEvent::Kind::move, .at = {395, 10}});
    driver.push({.kind = InputEvent::Kind::button, .down = true});
    for (int y = 10; y <= 290; y += 20)
        driver.move({395, static_cast<float>(y)});
    driver.push({.kind = InputEvent::Kind::button, .down = false});
    driver.picture();
    EXPECT_TRUE(driver.find("Opción 50")->visible);
}

TEST(Scroll, AListAtItsEndKeepsTheWheelUntilItRests)
{
    TestDriver driver(
        [](Ui& ui) {
            ui.scroll(ui.avail().y, [](Ui& page) {
                page.scroll(100, [](Ui& list) { list.take({100, 200}); });
                label(page, "Abajo");
                page.take({100, 900});
            });
        },
        {400, 300});
    const Rect below = driver.find("Abajo")->rect;
    // The inner list can scroll by 200 - 100 = 100. Its offset goes to 60, then 100, and the other
    // three turns are swallowed because they follow within .3 seconds, so the page stays put.
    for (int turn = 0; turn < 5; ++turn)
        driver.wheel({50, 50}, -1);
    EXPECT_EQ(driver.find("Abajo")->rect, below);
    // Longer than the .3 seconds that end one go; the next turn finds the list at its end and
    // passes on to the page.
    driver.wait(1);
    driver.wheel({50, 50}, -1);
    EXPECT_LT(driver.find("Abajo")->rect.min.y, below.min.y);
}

TEST(Scroll, AListThatPassesBelowThePointerLeavesThePageTheWheel)
{
    TestDriver driver(
        [](Ui& ui) {
            ui.scroll(ui.avail().y, [](Ui& page) {
                page.take({100, 150});
                page.scroll(100, [](Ui& list) {
                    label(list, "Primera");
                    list.take({100, 400});
                });
                page.take({100, 900});
            });
        },
        {400, 300});
    const auto top = [&] { return driver.find("Primera")->rect.min.y; };
    const float before = top();
    // Each turn moves the page by 60, so the list's top goes from 150 to 90 and then to 30, which
    // puts it under the pointer at y 50. The third turn must still move the page, because the
    // pointer has not moved since the go began.
    driver.wheel({50, 50}, -1);
    const float turn = before - top();
    driver.wheel({50, 50}, -1);
    driver.wheel({50, 50}, -1); // now it is there
    EXPECT_EQ(top(), before - 3 * turn);
}

TEST(Scroll, WhatShowsOnlyAnEdgeCanBeClicked)
{
    int clicks = 0;
    TestDriver driver([&](Ui& ui) {
        ui.scroll(100, [&](Ui& view) {
            // Leaves at most 10 of the tile's 200 in sight. Its middle is clipped away and lies
            // where the tile below is, so a click aimed there would miss.
            view.take({100, 90});
            const Response tile = view.sense(view.take({100, 200}), view.child("tile"));
            view.report(DrawnKind::tile, "Playera", tile);
            clicks += tile.clicked;
        });
        const Response below = ui.sense(ui.take({100, 400}), ui.child("below"));
        ui.report(DrawnKind::tile, "Debajo", below);
    });
    EXPECT_TRUE(driver.click("Playera"));
    EXPECT_EQ(clicks, 1);
}

TEST(Modal, TallerThanTheWindowScrolls)
{
    TestDriver driver(
        [](Ui& ui) {
            modal(ui, "Perfil", 300, [](Ui& body) {
                for (int i = 1; i <= 40; ++i)
                    link(body, fmt::format("Dato {}", i));
            });
        },
        {500, 400});
    EXPECT_LE(driver.find("Perfil")->rect.max.y, 400);
    // Forty links don't fit into 400, so the last one can be clicked only if the body scrolls to
    // it.
    EXPECT_TRUE(driver.click("Dato 40"));
}

TEST(Picture, HoldsMoreThanTheToolkitsShortIndicesReach)
{
    TestDriver driver([](Ui& ui) {
        // At four corners each, these are 160,000 corners, while a 16-bit index tells only 65,536
        // apart.
        for (int i = 0; i < 40'000; ++i)
            ui.fill({{10, 10}, {20, 20}}, color::red);
    });
    EXPECT_EQ(driver.picture(), 1);
}

TEST(Picture, ExceptionLeavesTheWindowUsable)
{
    bool fails = true;
    // Held by pointer so that it is null while the constructor draws: the first picture is
    // completed, and only later ones throw.
    std::unique_ptr<TestDriver> driver;
    const auto draw = [&](Ui& ui) {
        modal(ui, "Aviso", 300, [&](Ui& body) {
            framed(body, {}, [&](Ui& card) {
                card.scroll(100, [&](Ui& view) {
                    label(view, "Listo");
                    // Throws with the modal, the frame, the scroll area and its clip all still
                    // open. Each has to be closed on the way out, or the next picture would start
                    // inside them.
                    if (fails && driver)
                        throw std::runtime_error("store");
                });
            });
        });
    };
    driver = std::make_unique<TestDriver>(draw);
    EXPECT_THROW(driver->picture(), std::runtime_error);
    fails = false;
    driver->picture();
    EXPECT_TRUE(driver->shows("Listo"));
}

} // namespace
} // namespace tendora
