/*
 * Tests how buttons and dialogs behave over several pictures: which clicks of a quick series
 * count, what a click does just after a dialog has closed, and when a page scrolls by itself. The
 * drawing code runs again for each picture and reads the test's variables, so changing one changes
 * what is shown next.
 */
#include "pruebas/ventana/driver.h"
#include "widgets/dialogo.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

TEST(DoubleClick, PressesAButtonOnceAndAKeyTwice)
{
    int presses = 0;
    bool is_keypad = false;
    TestDriver driver([&](Ui& ui) {
        // Set for this Ui and passed on to the row; with it, both clicks of a double click count.
        ui.repeats = is_keypad;
        ui.row([&](Ui& row) { presses += action_button(row, "7", look::secondary, 60).clicked; });
    });
    const Vec key = driver.find("7")->rect.center();
    driver.double_click(key);
    // The exchange also sets the counter back to zero for the next step.
    EXPECT_EQ(std::exchange(presses, 0), 1);

    driver.wait(.5); // a click of its own, on the very same spot
    driver.push({.kind = InputEvent::Kind::button, .down = true});
    driver.push({.kind = InputEvent::Kind::button, .down = false});
    driver.picture();
    EXPECT_EQ(std::exchange(presses, 0), 1);

    is_keypad = true;
    driver.double_click(key);
    EXPECT_EQ(presses, 2);
}

TEST(DoubleClick, NeverReachesWhatLayBehindADialog)
{
    bool open = true;
    int sold = 0;
    TestDriver driver([&](Ui& ui) {
        ui.column([&](Ui& tiles) {
            // The tile fills the window and accepts quick clicks, so that nothing but the dialog's
            // closing can keep them from it.
            tiles.repeats = true;
            sold += action_button(tiles, "Playera", look::secondary, 0, tiles.avail().y).clicked;
        });
        if (open)
            modal(ui, "Cobrar", 400, [&](Ui& body) { open = answer_buttons(body, "Sí", "No") == Answer::None; });
    });
    const auto click_again = [&](double after) {
        driver.wait(after);
        driver.push({.kind = InputEvent::Kind::button, .down = true});
        driver.push({.kind = InputEvent::Kind::button, .down = false});
        driver.picture();
    };
    driver.click("No");
    EXPECT_FALSE(open);
    // Each wait starts at the click before, so the second click comes about .6 seconds after the
    // closing and is still ignored.
    for (const double after : {.15, .45}) { // a hurried hand, a slow one
        click_again(after);
        EXPECT_EQ(sold, 0);
    }
    click_again(.5); // who clicks on has seen it
    EXPECT_EQ(sold, 1);
}

TEST(ScrollsIntoView, AQuestionAndAnErrorOnceWhenTheyAppear)
{
    bool asking = false;
    std::string error;
    TestDriver driver(
        [&](Ui& ui) {
            ui.scroll(300, [&](Ui& page) {
                wide_card(page, [&](Ui& card) {
                    // Pushes the question to the lower edge of a page 300 high; the 400 further
                    // down keep the error out of sight.
                    card.take({100, 240});
                    delete_button(card, "Borrar", "¿Borrar esta categoría?", asking);
                    card.take({100, 400});
                    error_text(card, error);
                });
            });
        },
        {400, 300});
    const auto is_in_sight = [&](std::string_view text) {
        // The visible part equals the whole rectangle only if nothing is cut off.
        return driver.find(text)->seen == driver.find(text)->rect;
    };
    driver.click("Borrar");
    EXPECT_TRUE(is_in_sight("¿Borrar esta categoría?") && is_in_sight("Sí, borrar"));

    error = "Escribe el precio.";
    driver.picture();
    EXPECT_TRUE(is_in_sight(error));
    // The error is still drawn in the next picture, which must not pull the page back to it.
    driver.wheel({100, 100}, 100);
    driver.picture();
    EXPECT_FALSE(is_in_sight(error)) << "one can scroll away from it";
}

} // namespace
} // namespace tendora
