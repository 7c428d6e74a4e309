/*
 * Drives a text field through a simulated window and checks what comes of it: the bound string,
 * the texts that are drawn and where things lie. The driver calls a drawing function again for
 * each picture, and that function reads the test's variables afresh, so a test changes the field
 * by assigning to `text` or `options`. Such a change reaches the field only with the next picture,
 * which is why `driver.picture()` stands between an assignment and the keys that depend on it.
 * Tests about scrolling or several fields build a driver with a page of their own.
 */
#include "pruebas/ventana/driver.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace tendora {
namespace {

// Keeps to the contract of `FieldFilter`: nothing if no byte was dropped, otherwise the digits
// that remain. "20a" gives "20", and "a" gives an empty text, which is still a refusal.
std::optional<std::string> only_digits(std::string_view typed)
{
    std::string digits;
    for (char c : typed)
        if (c >= '0' && c <= '9')
            digits += c;
    if (digits.size() == typed.size())
        return std::nullopt;
    return digits;
}

// `driver` has to stay the last member: its function uses the others through `this`, and members
// are constructed in the order of their declaration.
struct Field : testing::Test {
    std::string text;
    FieldOptions options{.name = "campo"};
    int saved = 0;
    TestDriver driver{[this](Ui& ui) {
        // Adds 1 for each picture in which the field reports that it lost the focus, whether or
        // not the text has changed.
        saved += text_field(ui, text, options).lost_focus;
        label(ui, "Debajo");
    }};

    void SetUp() override { driver.click_field(); }
};

TEST_F(Field, RefusedCharactersWarnForThreeSecondsAndMoveNothing)
{
    options.filter = only_digits;
    options.warning = "Solo números.";
    // Taken before the warning appears, to show that it hangs over what is below and doesn't push
    // it down.
    const Rect below = driver.find("Debajo")->rect;
    driver.type("20a");
    EXPECT_EQ(text, "20");
    EXPECT_TRUE(driver.shows("Solo números."));
    EXPECT_EQ(driver.find("Debajo")->rect, below);
    EXPECT_LT(driver.context().seconds_to_next_picture(), 1) << "it must go away without further input";
    // 2.9 s and then .2 s more lie on either side of the 3 s that a warning lasts.
    driver.wait(2.9);
    EXPECT_TRUE(driver.shows("Solo números."));
    driver.wait(.2);
    EXPECT_FALSE(driver.shows("Solo números."));
    // A paste is filtered like typing: "20" is there already, and 5, 5 and 1 are what remains of
    // the clipboard.
    driver.context().set_clipboard("5-5-x-1");
    driver.press(Key('V'), {.ctrl = true});
    EXPECT_EQ(text, "20551");
}

TEST_F(Field, PastedLineBreaksBecomeBlanks)
{
    // Breaks at both ends vanish, while "\r\n" and the tab become one blank each.
    driver.context().set_clipboard("\nCalle Olmo 12\r\nCol. Centro\tMonterrey\n");
    driver.press(Key('V'), {.ctrl = true});
    EXPECT_EQ(text, "Calle Olmo 12 Col. Centro Monterrey");

    text.clear();
    // With several rows the line break survives a paste, but a tab still becomes a blank.
    options.rows = 3;
    driver.picture();
    driver.click_field();
    driver.context().set_clipboard("Talla M\nAzul\tRey");
    driver.press(Key('V'), {.ctrl = true});
    EXPECT_EQ(text, "Talla M\nAzul Rey");
}

TEST_F(Field, EditsSignsThatTheToolkitDoesNotKnow)
{
    text = "Año 📱 🦄";
    driver.picture();
    driver.press(Key::end);
    driver.type("ñ🔔");
    EXPECT_EQ(text, "Año 📱 🦄ñ🔔");
    // Each Backspace removes a whole character: first the bell of four bytes, then the ñ of two,
    // then the unicorn of four.
    driver.press(Key::backspace);
    driver.press(Key::backspace);
    driver.press(Key::backspace);
    EXPECT_EQ(text, "Año 📱 ");
}

TEST_F(Field, EscapeUndoesNothingAndEnterThatNobodyAnswersSaves)
{
    driver.type("Begoña");
    driver.press(Key::esc);
    EXPECT_EQ(text, "Begoña");
    EXPECT_EQ(saved, 0);
    driver.press(Key::enter);
    // An Enter that is left over drops the focus only when `settle_focus` goes through the
    // remaining keys, so the loss is reported in a later picture.
    driver.picture();
    EXPECT_EQ(saved, 1);
    driver.click_field();
    driver.click(Vec{900, 700});
    EXPECT_EQ(saved, 2);
}

TEST_F(Field, SeveralLinesTakeEnterForThemselves)
{
    options.rows = 3;
    driver.picture();
    driver.click_field();
    driver.type("uno");
    driver.press(Key::enter);
    driver.type("dos");
    EXPECT_EQ(text, "uno\ndos");
    EXPECT_EQ(saved, 0);
}

/// Whatever is done to it, a note holds what was typed, and none of the line ends that it is shown with.
TEST_F(Field, ANoteBreaksItsLinesWhileItIsWritten)
{
    const std::string_view sentence = "Pasa los sábados después de las 5 por lo de su hermana";
    options.rows = 3;
    driver.picture();
    driver.click_field();
    driver.type(sentence);
    EXPECT_EQ(text, sentence);
    driver.press(Key::up); // from the third line to the second, which a text that ran sideways wouldn't have
    driver.type("|");
    const std::size_t mark = text.find('|');
    // The sentence has 56 bytes, so the mark must lie between 19 and 55. Had Up done nothing, it
    // would be at 56; had it jumped to the start, at 0.
    EXPECT_GT(mark, sentence.size() / 3);
    EXPECT_LT(mark, sentence.size());
    driver.press(Key::backspace);
    EXPECT_EQ(text, sentence);

    for (std::size_t i = 0; i < 20; ++i) // over the ends of two lines
        driver.press(Key::backspace);
    driver.type("a, b, c, d, e y f tam");
    driver.press(Key::enter);
    driver.type("bién");
    EXPECT_TRUE(text.contains("a, b, c, d, e y f tam\nbién")) << text;
    // The one break is the Enter above; those that the field shows for want of width must not get
    // into the text.
    EXPECT_EQ(std::ranges::count(text, '\n'), 1) << text;
    EXPECT_TRUE(text.ends_with("hermana")) << text;

    driver.press(Key('A'), {.ctrl = true});
    driver.press(Key('X'), {.ctrl = true});
    EXPECT_EQ(text, "");
    driver.press(Key('V'), {.ctrl = true});
    // What was cut went through the clipboard, which mustn't carry the shown line ends either.
    EXPECT_EQ(std::ranges::count(text, '\n'), 1) << text;
    driver.press(Key('Z'), {.ctrl = true});
    EXPECT_EQ(text, "");
}

TEST_F(Field, AClickMeansWhatIsShownOfATextAtRest)
{
    options.width = 200;
    // One row scrolls sideways and two rows scroll down, so both ways back to the start are tried.
    for (const int rows : {1, 2}) {
        options.rows = rows;
        text = "Pasa los sábados después de las 5 por lo de su hermana, que paga al rato";
        driver.picture();
        driver.click_field();
        driver.press(Key::end, {.ctrl = true});
        driver.type("."); // there it has scrolled on
        driver.click(Vec{900, 700});
        // Close to the upper left corner, so the click must land among the first characters. A
        // field that still reckoned with its scrolled position would put the bar near the end.
        driver.click(driver.field()->rect.min + Vec{60, 15});
        driver.type("|");
        EXPECT_LT(text.find('|'), 12) << rows;
    }
}

TEST(LongNote, ScrollsWithoutThePageWhileItIsWritten)
{
    std::string text = "Pasa los sábados después de las 5 por lo de su hermana, que paga al rato";
    TestDriver driver(
        [&](Ui& ui) {
            ui.scroll(ui.avail().y, [&](Ui& page) {
                page.take({10, 100});
                text_field(page, text, {.rows = 2});
                page.take({10, 900});
            });
        },
        {400, 300});
    // Returns how far the field moved up on the screen: 0 while the note keeps the wheel to
    // itself, more once the page scrolls.
    const auto turn_wheel = [&] {
        const Rect before = driver.field()->rect;
        driver.wheel(before.center(), -1);
        return before.min.y - driver.field()->rect.min.y;
    };
    driver.click_field();
    driver.press(Key::home, {.ctrl = true});
    // The page must stay put for all five turns, even if the note reaches its end before the last;
    // only after a pause does the wheel pass to the page.
    for (int turn = 0; turn < 5; ++turn)
        EXPECT_EQ(turn_wheel(), 0);
    driver.wait(1);
    EXPECT_GT(turn_wheel(), 0) << "the note is at its end";
}

/// A blank before a word that fills the line shows as a line end, here beside the one that was typed.
TEST_F(Field, OfTwoLineEndsTheRightOneIsDeleted)
{
    const std::string word = "superlargapalabrasinningunblanco";
    options.width = 200;
    options.rows = 3;
    // Del after "uno" removes the typed break and leaves the blank; Backspace before the word
    // removes the blank and leaves the break.
    for (const auto& [key, left] : {std::pair(Key::del, "uno " + word), {Key::backspace, "uno\n" + word}}) {
        text = "uno\n " + word;
        driver.picture();
        driver.click_field();
        driver.press(Key::home, {.ctrl = true});
        driver.press(Key::end);
        if (key == Key::backspace) {
            // Two steps, over the typed break and over the blank, lead to the start of the word.
            driver.press(Key::right);
            driver.press(Key::right);
        }
        driver.press(key);
        EXPECT_EQ(text, left);
    }
}

TEST(FieldOutOfSight, ComesIntoSightWhenTheProgramGivesItTheKeyboard)
{
    std::string text;
    bool wanted = false;
    TestDriver driver([&](Ui& ui) {
        ui.scroll(200, [&](Ui& list) {
            list.space(500);
            const Response field = text_field(list, text);
            // `exchange` clears the wish as it reads it, so the focus is requested in one picture
            // only.
            if (std::exchange(wanted, false))
                list.context.request_focus(field.id);
        });
    });
    wanted = true;
    driver.picture();
    EXPECT_TRUE(driver.rests());
    driver.type("7");
    EXPECT_EQ(text, "7");
}

/// The toolkit's own records lead past the end of a text that was replaced under them.
TEST_F(Field, UndoLeadsBackThroughWhatWasTypedIntoThisText)
{
    options.filter = only_digits;
    options.max_length = 3;
    const auto press = [&](char key, int times) {
        for (int i = 0; i < times; ++i)
            driver.press(Key(key), {.ctrl = true});
        return text;
    };
    for (const int rows : {1, 3}) {
        SCOPED_TRACE(rows);
        options.rows = rows;
        text.clear();
        driver.picture();
        driver.click_field();
        // "x" fails the filter and "4" the length, so the text is "123" with three steps to undo;
        // a refused key leaves none.
        for (const char* key : {"1", "x", "2", "3", "4"}) // two of them are refused
            driver.type(key);
        EXPECT_EQ(press('Z', 1), "12");
        EXPECT_EQ(press('Z', 9), "");
        EXPECT_EQ(press('Y', 2), "12");
        // Typing after an undo discards what could be redone, so the Ctrl+Y below changes nothing.
        driver.type("5");
        EXPECT_EQ(press('Y', 1), "125");
        driver.click(Vec{900, 700});
        driver.click_field();
        EXPECT_EQ(press('Z', 1), "12") << "it has lost the keyboard in between";

        // A text set from outside starts a new history: neither undo nor redo may lead back to
        // "125", and undoing the "8" stops at "7".
        text = "7"; // by the program
        driver.picture();
        EXPECT_EQ(press('Z', 2), "7");
        EXPECT_EQ(press('Y', 2), "7");
        driver.type("8");
        EXPECT_EQ(press('Z', 9), "7");
    }
}

TEST_F(Field, UndoLeavesTheCursorWhereTheTextChanged)
{
    text = "Año nuevo";
    driver.picture();
    driver.press(Key::home);
    driver.press(Key::right);
    driver.press(Key::del);
    driver.press(Key('Z'), {.ctrl = true});
    // The x shows where the cursor is: before the ñ that came back, not behind it or at the end.
    driver.type("x");
    EXPECT_EQ(text, "Axño nuevo");
}

TEST_F(Field, ADeletedPasswordDoesNotComeBack)
{
    options.password = true;
    const auto press = [&](char key) { driver.press(Key(key), {.ctrl = true}); };
    driver.type("4821");
    driver.type("7");
    press('Z');
    EXPECT_EQ(text, "4821");
    press('A');
    driver.press(Key::backspace);
    // Undo works while the password is being typed, but what was deleted must be gone once the
    // field has been left.
    driver.click(Vec{900, 700});
    driver.click_field();
    press('Z');
    press('Y');
    EXPECT_EQ(text, "");
}

TEST_F(Field, CountsCharactersAndNotBytes)
{
    options.max_length = 4;
    driver.type("ñandúes");
    // Four characters are five bytes here, as ñ takes two; a limit in bytes would have left "ñan".
    EXPECT_EQ(text, "ñand");
}

TEST_F(Field, WhatRunsOutShowsWhenItIsPointedAt)
{
    options.width = 200;
    const auto shows_all = [&](std::string_view content) {
        text = content;
        driver.click(Vec{900, 700});
        driver.move(driver.field()->rect.center());
        driver.wait(1);
        // Two drawings of the same text: the field's own, and the full one that appears on
        // pointing. A text that fits, or a password, must not get the second.
        return std::ranges::count(driver.context().drawn(), text, &Drawn::text) == 2;
    };
    const std::string_view address = "Calle Independencia 1204 interior 3, colonia Centro";
    EXPECT_TRUE(shows_all(address));
    EXPECT_FALSE(shows_all("Calle 5"));
    options.rows = 2;
    EXPECT_TRUE(shows_all("Cambios\nen 8 días\ncon ticket"));
    EXPECT_FALSE(shows_all("Cambios\nen 8 días"));
    options.password = true;
    EXPECT_FALSE(shows_all(address));
}

TEST_F(Field, PasswordIsNotListed)
{
    options.password = true;
    driver.type("4821");
    EXPECT_EQ(text, "4821");
    EXPECT_FALSE(driver.shows("4821"));
    EXPECT_TRUE(driver.shows("****"));
}

TEST_F(Field, HeldKeyRepeatsAsOftenAsTheKeyboardSays)
{
    driver.type("12345678");
    driver.push_key(Key::backspace);
    for (int i = 0; i < 4; ++i)
        driver.push_key(Key::backspace, {}, true);
    // One press and four repeats are waiting by now, and none may be lost: 8 characters less 5
    // leaves "123".
    driver.picture(10);
    EXPECT_EQ(text, "123");
}

/// A long form in a low window; the last field wants the focus as soon as it is free.
TEST(TextField, OutOfSightWaitsForTheFocusAndTabLeadsToIt)
{
    std::array<std::string, 12> texts;
    TestDriver driver(
        [&](Ui& ui) {
            ui.scroll(ui.avail().y, [&](Ui& view) {
                // The tenth field has several lines, to show that Tab leads out of such a field
                // too.
                for (std::string& text : texts)
                    text_field(view, text, {.rows = &text == &texts[9] ? 3 : 1, .focus = &text == &texts.back()});
            });
        },
        {300, 200});
    EXPECT_EQ(driver.picture(), 1);
    // Each number must land in the field of its index, so a Tab that skips a field or stays shows
    // up. The first leads to field 0 even from the last field, as the order wraps round.
    for (int i = 0; i < std::ssize(texts); ++i) {
        driver.press(Key::tab);
        driver.type(std::to_string(i));
    }
    for (std::size_t i = 0; i < texts.size(); ++i)
        EXPECT_EQ(texts[i], std::to_string(i));
}

} // namespace
} // namespace tendora
