/*
 * Draws small screens through a TestDriver, feeds them keys, text, clicks and wheel steps, and
 * checks what reached the variables behind them. The screens are drawn from those variables, so a
 * test opens a dialog by setting a flag. Pushing only queues an event and a picture lets the queue
 * run; several pushes before one picture stand for a burst that comes while the program is busy.
 * Gaps in time are chosen around the limits in input.cpp.
 */
#include "pruebas/ventana/driver.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

/// A till in small: a field that wants the focus, a button, a dialog.
struct Till {
    std::string entry;
    std::vector<std::string> entered;
    bool takes_focus = true;
    bool dialog = false;
    std::string reason;
    int presses = 0;
    int charges = 0;
    int undone = 0;
    int confirmed = 0;
    int refused = 0;

    void draw(Ui& ui)
    {
        const Response field = text_field(ui, entry, {.focus = takes_focus, .submits = true, .name = "entrada"});
        if (field.submitted) {
            entered.push_back(entry);
            // Emptied in the pass that submits, so that characters queued behind the Enter begin
            // the next entry.
            entry.clear();
        }
        if (button(ui, "Playera").clicked)
            ++presses;
        if (ui.key(Key::f12))
            ++charges;
        if (ui.key(Key('Z'), {.ctrl = true}))
            ++undone;
        if (dialog)
            modal(ui, "¿Cobrar?", 400, [&](Ui& body) {
                // Asked for before the buttons are drawn: a focused button still has the first right to Enter.
                if (body.key(Key::enter)) {
                    ++confirmed;
                    dialog = false;
                }
                text_field(body, reason, {.name = "motivo"});
                if (button(body, "Sí").clicked)
                    ++confirmed;
                if (button(body, "No").clicked || body.key(Key::esc)) {
                    ++refused;
                    dialog = false;
                }
            });
    }

    // The text is the button's identity within the Ui as well as its label, and report() lets the
    // driver find it by that text.
    static Response button(Ui& ui, std::string_view text)
    {
        const Rect rect = ui.take({120, 44});
        const Response response = ui.sense(rect, ui.child(text));
        ui.report(DrawnKind::button, text, response);
        return response;
    }
};

struct Input : testing::Test {
    Till till;
    TestDriver driver{[this](Ui& ui) { till.draw(ui); }};

    // Only queues; the code keeps its default 0, the left button. Button events come alone, so
    // down and up fall in separate passes.
    void push_button(bool down) { driver.push({.kind = InputEvent::Kind::button, .down = down}); }
    void point_at(std::string_view text)
    {
        driver.push({.kind = InputEvent::Kind::move, .at = driver.find(text)->rect.center()});
    }
};

// Every third character is a letter, the others are digits: A12D45G78J01 and so on. It has no
// space, which could press a focused button.
std::string barcode()
{
    std::string code;
    for (int i = 0; i < 60; ++i)
        code += static_cast<char>(i % 3 ? '0' + i % 10 : 'A' + i % 26);
    return code;
}

// Characters come together, but feed() stops before the Enter, which comes alone, and leaves the 7
// for a later pass. So the code is submitted whole and the 7 starts the next entry, wherever the
// focus was.
TEST_F(Input, ScannerBurstArrivesWholeWhateverGoesOn)
{
    const std::string code = barcode();
    const std::pair<const char*, std::function<void()>> situations[] = {
        {"in the field", [] {}},
        {"before anything has the focus", [&] { driver.context().release_focus(); }},
        {"while a button is held", [&] { point_at("Playera"), push_button(true); }},
        {"right after a click elsewhere", [&] { point_at("Playera"), push_button(true), push_button(false); }},
        {"with the focus on a button", [&] { driver.press(Key::tab); }},
        {"right after a dialog was closed",
         [&] { till.dialog = true, driver.picture(), driver.push_key(Key::esc); }},
    };
    for (const auto& [name, prepare] : situations) {
        SCOPED_TRACE(name);
        till.entered.clear();
        // Longer than the limits in input.cpp, of which .8 s is the longest, so that no round is
        // judged by the clicks or keys of the one before.
        driver.wait(1);
        prepare();
        driver.push_text(code);
        driver.push_key(Key::enter);
        driver.push_text("7");
        driver.picture();
        EXPECT_EQ(till.entered, std::vector{code});
        EXPECT_EQ(till.entry, "7");
        // Lets go of the button that the third round holds, which makes its click. In the other
        // rounds nothing is pressed by now, so press_button() hands on 0 and no click follows.
        push_button(false);
        driver.press(Key::backspace);
        EXPECT_EQ(till.entry, "");
    }
    EXPECT_EQ(till.presses, 2) << "the held button and the clicked one, but none by the scanner's Enter";
}

TEST_F(Input, KeyAnswersOneThingOnce)
{
    driver.push_key(Key::f12);
    driver.push_key(Key::f12, {}, true);
    driver.picture();
    EXPECT_EQ(till.charges, 1) << "also in a text field, but not for a key held down";

    driver.type("12");
    driver.press(Key('Z'), {.ctrl = true});
    EXPECT_EQ(till.undone, 0) << "Ctrl+Z belongs to the field";

    till.dialog = true;
    driver.picture();
    driver.press(Key::f12);
    EXPECT_EQ(till.charges, 1) << "the dialog has the keys";
    driver.press(Key::enter);
    EXPECT_EQ(till.confirmed, 1);
    EXPECT_TRUE(till.entered.empty()) << "the field below must not get the same Enter";
    EXPECT_FALSE(till.dialog);
}

// Each character sets enter_time back to long_ago, so the first Enter after a code counts. The
// second follows after 0 s, less than the .08 s of one_press, and is dropped; otherwise an empty
// entry would follow each code.
TEST_F(Input, EnterRightAfterAnEnterIsTheSamePress)
{
    for (const char* code : {"7501", "7502"}) { // of a scanner that ends with two
        driver.push_text(code);
        driver.push_key(Key::enter);
        driver.push_key(Key::enter);
    }
    driver.picture();
    EXPECT_EQ(till.entered, (std::vector<std::string>{"7501", "7502"}));

    till.dialog = true; // by the last one
    driver.picture();
    // Its time is set when it is pushed, so the half second of the next picture does not make it
    // older: it still falls within the .25 s of first_look.
    driver.push_key(Key::enter); // while that picture was drawn, which took its time
    driver.picture(.5);
    EXPECT_EQ(till.confirmed, 0);
    driver.press(Key::enter);
    EXPECT_EQ(till.confirmed, 1);
}

TEST_F(Input, AQuickHandsEnterCountsUnlessItHasOpenedAWindow)
{
    const auto enter_after = [&](double gap) {
        driver.picture(gap);
        driver.push_key(Key::enter);
        driver.picture(0);
    };
    enter_after(1);
    enter_after(.1);
    EXPECT_EQ(till.entered.size(), 2);
    till.dialog = true; // by the last one
    // At this press and the next two, the gaps since the last entry add up to .1, .2 and .3 s. The
    // first two are below the .25 s of first_look and are dropped, the third counts. A dropped
    // Enter does not start that wait anew.
    enter_after(.1);
    enter_after(.1);
    EXPECT_EQ(till.confirmed, 0);
    enter_after(.1);
    EXPECT_EQ(till.confirmed, 1);
    enter_after(.1); // a window that closes holds nothing back
    EXPECT_EQ(till.entered.size(), 3);

    till.dialog = true;
    driver.picture(1);
    driver.type("150"); // no field takes it
    // Comes .2 s after the digits, within the .6 s in which is_left_over() can take a key for the
    // rest of a lost text. It is swallowed, and the count stays at 1.
    enter_after(.2);
    EXPECT_EQ(till.confirmed, 1);
}

// Both Enters have the same time, yet both count: in a text of several lines is_hasty_enter()
// stores long_ago instead of the Enter's time, so the second finds none close before it.
TEST(Typing, StartsALineWithEveryEnter)
{
    std::string note;
    TestDriver driver([&](Ui& ui) { text_field(ui, note, {.rows = 3}); });
    driver.click_field();
    driver.push_text("Bolsas");
    driver.push_key(Key::enter);
    driver.push_key(Key::enter);
    driver.type("Ganchos");
    EXPECT_EQ(note, "Bolsas\n\nGanchos");
}

TEST_F(Input, FocusedButtonHasTheFirstRightToEnter)
{
    till.dialog = true;
    driver.picture();
    // Three steps: motivo, Sí, No. The dialog asks for Enter earlier in the pass than this button,
    // and must still get nothing.
    for (int i = 0; i < 3; ++i)
        driver.press(Key::tab);
    EXPECT_TRUE(driver.find("No")->focused);
    driver.press(Key::enter);
    EXPECT_EQ(till.refused, 1);
    EXPECT_EQ(till.confirmed, 0);
    EXPECT_TRUE(driver.field("entrada")->focused) << "it comes back to where it was";
}

TEST_F(Input, TabGoesRoundInBothDirections)
{
    till.takes_focus = false;
    till.dialog = true;
    driver.picture();
    const std::vector<std::string> order = {"motivo", "Sí", "No"};
    const auto focused = [&] {
        for (const Drawn& drawn : driver.context().drawn())
            if (drawn.focused)
                return drawn.name.empty() ? drawn.text : drawn.name;
        return std::string();
    };
    // The fourth step, i = 3, gives index 0: from No round to motivo, without a stop at what lies
    // below the dialog.
    for (int i = 0; i < 4; ++i) {
        driver.press(Key::tab);
        EXPECT_EQ(focused(), order[static_cast<std::size_t>(i % 3)]);
    }
    driver.press(Key::tab, {.shift = true});
    EXPECT_EQ(focused(), "No");
    driver.press(Key::space);
    EXPECT_EQ(till.refused, 1);
}

// The place of the field must outlast its focus: if Tab began at the top again, 7501 would land in
// the first field.
TEST_F(Input, TabGoesOnFromTheFieldThatEnterLeft)
{
    std::string first;
    std::string second;
    TestDriver form([&](Ui& ui) {
        text_field(ui, first, {.name = "nombre"});
        text_field(ui, second, {.name = "código"});
    });
    form.click_field("nombre");
    form.type("Blusa");
    form.press(Key::enter);
    form.press(Key::tab);
    form.type("7501");
    EXPECT_EQ(second, "7501");
}

TEST_F(Input, TabGoesOnOverWhatGoesAwayWithTheFocus)
{
    std::string pay;
    std::string note;
    TestDriver form([&](Ui& ui) {
        const Response field = text_field(ui, pay, {.name = "pago"});
        // Fills in the amount in the first pass that sees the field without the focus. The same
        // pass then leaves out the button, which was Tab's next stop, so the focus has to go on to
        // the note.
        if (pay.empty() && !field.focused)
            pay = "100";
        if (pay != "100")
            Till::button(ui, "Usar el de ley");
        text_field(ui, note, {.name = "nota"});
    });
    form.fill("pago", "");
    form.press(Key::tab);
    form.type("doble");
    EXPECT_EQ(pay, "100");
    EXPECT_EQ(note, "doble");
}

TEST_F(Input, ButtonHeldLongStillClicksAndOnlyWhereItIsReleased)
{
    point_at("Playera");
    push_button(true);
    for (int i = 0; i < 20; ++i)
        driver.picture();
    push_button(false);
    driver.picture();
    EXPECT_EQ(till.presses, 1);

    point_at("Playera");
    push_button(true);
    driver.move({900, 600});
    push_button(false);
    driver.picture();
    EXPECT_EQ(till.presses, 1) << "the pointer had left it";
}

TEST_F(Input, DialogKeepsThePointerFromWhatLiesBelow)
{
    const Vec below = driver.find("Playera")->rect.center();
    till.dialog = true;
    driver.picture();
    driver.click(below);
    EXPECT_EQ(till.presses, 0);
    EXPECT_TRUE(driver.click("No"));
    driver.click(below);
    EXPECT_EQ(till.presses, 1);
}

TEST(Typing, GoesToTheCalculatorOnlyWhileNoFieldHasTheFocus)
{
    std::string field;
    std::string calculator;
    std::vector<std::string> dropped;
    TestDriver driver([&](Ui& ui) {
        calculator += ui.typed_text();
        for (std::string& path : ui.dropped_files())
            dropped.push_back(std::move(path));
        text_field(ui, field);
    });
    driver.type("12+3");
    driver.click_field();
    driver.type("45");
    EXPECT_EQ(calculator, "12+3");
    EXPECT_EQ(field, "45");
    driver.drop_files({"/tmp/uno.xlsx", "/tmp/dos.xlsx"});
    driver.picture();
    EXPECT_EQ(dropped, (std::vector<std::string>{"/tmp/uno.xlsx", "/tmp/dos.xlsx"}));
}

/// Tab leads to two buttons and three fields, one of which wants the keyboard.
struct Form {
    using Texts = std::array<std::string, 3>;
    Texts texts;
    int presses = 0;
    TestDriver driver{[this](Ui& ui) {
        presses += Till::button(ui, "Autoriza").clicked;
        text_field(ui, texts[0], {.focus = true, .name = "NIP"});
        presses += Till::button(ui, "Día").clicked;
        text_field(ui, texts[1], {.name = "Piezas"});
        text_field(ui, texts[2], {.rows = 2, .name = "Nota"});
    }};

    // The focus starts in NIP and goes round in the order of drawing: 1 tab leads to Día, 2 to
    // Piezas, 3 to Nota, 4 to Autoriza.
    explicit Form(int tabs)
    {
        for (; tabs > 0; --tabs)
            driver.press(Key::tab);
    }
};

// Fifteen pairs of starting place and clicked field, each with a fresh form. Comparing the whole
// array also shows text that strayed into another field.
TEST(Typing, GoesToTheClickedFieldWhateverHadTheKeyboard)
{
    for (int tabs = 0; tabs < 5; ++tabs)
        for (int clicked = 0; clicked < 3; ++clicked) {
            SCOPED_TRACE(testing::Message() << tabs << " tabs, field " << clicked);
            Form form(tabs);
            form.driver.click_field(clicked);
            form.driver.type("30");
            Form::Texts expected;
            expected.at(static_cast<std::size_t>(clicked)) = "30";
            EXPECT_EQ(form.texts, expected);
        }
}

// One tab and four lead to the two buttons. The space presses neither, since feed() looks for a
// typed text that is one space and nothing else, and here an A comes before it.
TEST(Typing, OnAButtonGoesToTheFieldThatWantsTheKeyboard)
{
    for (const int tabs : {1, 4}) {
        Form form(tabs);
        form.driver.type("A 21");
        EXPECT_EQ(form.texts, (Form::Texts{"A 21"})) << tabs;
        EXPECT_EQ(form.presses, 0) << "the space is part of a text";
    }
}

// With a button in focus and a single space typed, feed() stops and that pass presses Día. The 21
// stays queued for a later pass and reaches NIP without the space.
TEST(Typing, AfterASpaceOnAButtonWaitsForWhatThatOpens)
{
    Form form(1);
    form.driver.push_key(Key::space); // while the program is busy
    form.driver.push_text(" 21");
    form.driver.picture();
    EXPECT_EQ(form.presses, 1);
    EXPECT_EQ(form.texts, (Form::Texts{"21"}));
}

TEST(Wheel, WhoTurnsItMeansWhatComesUnderThePointer)
{
    std::string clicked;
    TestDriver driver([&](Ui& ui) {
        ui.scroll(200, [&](Ui& tiles) {
            tiles.repeats = true;
            for (const char* tile : {"a", "b", "c", "d", "e", "f", "g", "h"})
                if (Till::button(tiles, tile).clicked)
                    clicked += tile;
        });
    });
    // The pointer stays and the tiles move: two steps bring c under it, two back bring a. The two
    // clicks are .2 s apart, less than double_click_time, and each must still count for the tile
    // that lies there now.
    const auto turn_and_click = [&](float steps) {
        driver.push({.kind = InputEvent::Kind::wheel, .at = {0, steps}});
        driver.picture(.1);
        driver.push({.kind = InputEvent::Kind::button, .down = true});
        driver.push({.kind = InputEvent::Kind::button, .down = false});
        driver.picture(.1);
    };
    driver.click("a");
    turn_and_click(-2);
    turn_and_click(2);
    EXPECT_EQ(clicked, "aca");
}

TEST(Overlap, ButtonInAClickableCardKeepsItsClick)
{
    int card = 0;
    int remove = 0;
    TestDriver driver([&](Ui& ui) {
        const Response frame = framed(ui, {.clickable = true}, [&](Ui& inside) {
            label(inside, "Vestido de fiesta");
            if (link(inside, "Quitar").clicked)
                ++remove;
        });
        card += frame.clicked;
    });
    driver.click("Quitar");
    EXPECT_EQ(remove, 1);
    EXPECT_EQ(card, 0);
    driver.click("Vestido de fiesta");
    EXPECT_EQ(card, 1);
}

TEST(DropDown, ClosesByEscapeByAClickElsewhereAndByItsButton)
{
    bool dialog_escaped = false;
    TestDriver driver([&](Ui& ui) {
        const Response anchor = link(ui, "Fecha");
        if (anchor.clicked)
            ui.context.toggle_popup(anchor.id);
        drop_down(ui, anchor, 200, [](Ui& list) { label(list, "Diciembre"); });
        // Asked for after the list and kept over the passes, so an Escape that closed the list and
        // also got here would still show at the end.
        dialog_escaped |= ui.key(Key::esc);
    });
    // The last way closes through toggle_popup(). If its click also counted as one elsewhere, the
    // list would close and the toggle would open it again.
    const std::function<void()> ways_to_close[] = {
        [&] { driver.press(Key::esc); },
        [&] { driver.click(Vec{900, 700}); },
        [&] { driver.click("Fecha"); },
    };
    for (const auto& close : ways_to_close) {
        driver.click("Fecha");
        EXPECT_TRUE(driver.shows("Diciembre"));
        close();
        EXPECT_FALSE(driver.shows("Diciembre"));
    }
    EXPECT_FALSE(dialog_escaped) << "one Escape closes one thing";
}

TEST(DropDown, StaysNeitherUnderAClickedWindowNorWithoutItsButton)
{
    std::string amount;
    TestDriver driver([&](Ui& ui) {
        ui.scroll(300, [&](Ui& page) {
            const Response anchor = link(page, "Fecha");
            if (anchor.clicked)
                ui.context.toggle_popup(anchor.id);
            drop_down(page, anchor, 300, [](Ui& list) {
                label(list, "Diciembre");
                list.take({100, 200});
            });
            page.take({100, 900});
        });
        floating(ui, "Corrección", {.at = {40, 80}},
                 [&](Ui& window) { text_field(window, amount, {.name = "cantidad"}); });
    });
    driver.click("Fecha");
    driver.click_field("cantidad");
    EXPECT_FALSE(driver.shows("Diciembre"));
    driver.type("50");
    EXPECT_EQ(amount, "50");

    driver.click("Fecha");
    driver.wheel({20, 290}, -5);
    EXPECT_FALSE(driver.shows("Diciembre"));
}

TEST(Dialog, StaysInPlaceWhenItGrows)
{
    float more = 0;
    TestDriver driver([&](Ui& ui) {
        modal(ui, "Descuento", 400, [&](Ui& body) {
            Till::button(body, "Cantidad $");
            body.take({100, 200 + more});
        });
    });
    const Rect window = driver.find("Descuento")->rect;
    EXPECT_NEAR(window.center().y, driver.context().screen().y / 2, 1);
    const Vec button = driver.find("Cantidad $")->rect.min;
    // The content is 300, 100 and 200 points high in turn. The button's corner is compared
    // exactly: once open, the dialog keeps its top instead of centring anew.
    for (const float grown : {100, -100, 0}) {
        more = grown;
        driver.picture();
        EXPECT_EQ(driver.find("Cantidad $")->rect.min, button);
    }
    more = 400;
    driver.picture();
    EXPECT_LE(driver.find("Descuento")->rect.max.y, driver.context().screen().y);
}

TEST(Typing, DoesNotWaitForAButtonThatWentAwayUnderADialog)
{
    std::string entry;
    bool has_line = true;
    bool asking = false;
    TestDriver driver([&](Ui& ui) {
        text_field(ui, entry, {.focus = true});
        if (has_line)
            Till::button(ui, "Quitar");
        if (asking)
            modal(ui, "¿Quitar?", 300, [&](Ui& body) {
                if (body.key(Key::enter))
                    has_line = asking = false;
            });
    });
    driver.press(Key::tab);
    asking = true;
    driver.picture();
    // The Enter comes alone, so the digits are handed over after it has removed both the dialog
    // and the button that had the focus. They must go to the field.
    driver.push_key(Key::enter);
    driver.push_text("4711");
    driver.picture();
    EXPECT_EQ(entry, "4711");
}

} // namespace
} // namespace tendora
