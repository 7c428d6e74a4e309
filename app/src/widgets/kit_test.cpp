/*
 * Runs the widgets in a `TestDriver`, which draws them through a lambda, then clicks, types and
 * looks up texts among what was drawn. The lambdas capture the test's own variables by reference,
 * so a choice made in one drawing is what the next one shows. Several tests hover over a text and
 * wait: a second copy of it then means that the first had been cut.
 */
#include "pruebas/ventana/driver.h"
#include "widgets/campos.h"
#include "widgets/galeria.h"
#include "widgets/kit.h"
#include "widgets/teclas.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

// The space above pushes the field far down the window, so that the list has to open upward. Down
// must then start from the choice "b" (1) and Enter take "c" (2).
TEST(ComboBox, OneThatOpensUpwardStandsOnItsChoice)
{
    const std::vector<std::string> labels{"a", "b", "c", "d", "e", "f", "g", "h", "i"};
    int selected = 1;
    TestDriver till([&](Ui& ui) {
        ui.space(550);
        // Most drawings return no choice; `value_or` keeps the selection through them.
        selected = combo_box(ui, selected, labels, 200).value_or(selected);
    });
    till.click("b");
    till.press(Key::down);
    till.press(Key::enter);
    EXPECT_EQ(selected, 2);
}

TEST(ComboBox, AnOpenListIsAsWideAsItsLongestEntry)
{
    const std::vector<std::string> labels{"Pantalón de mezclilla corte recto azul marino talla 30", "Blusa"};
    TestDriver till([&](Ui& ui) { combo_box(ui, 1, labels, 200); });
    till.click("Blusa");
    const Drawn* first = till.find(labels[0]);
    ASSERT_TRUE(first) << till.everything();
    till.move(first->rect.center());
    till.wait(1);
    // The entry is far longer than the field is wide. One copy after hovering means that the list
    // widened and the entry stood there whole.
    EXPECT_EQ(std::ranges::count(till.context().drawn(), labels[0], &Drawn::text), 1) << "it had to be cut";
}

// Here the list stays closed: the chosen text itself must be whole in a field 262 wide, so
// hovering adds no second copy.
TEST(ComboBox, ALongChoiceShowsItsEndToo)
{
    const std::vector<std::string> labels{"Pantalón de mezclilla corte recto azul marino talla 30"};
    TestDriver till([&](Ui& ui) { combo_box(ui, 0, labels, 262); });
    till.move(till.find(labels[0])->rect.center());
    till.wait(1);
    EXPECT_EQ(std::ranges::count(till.context().drawn(), labels[0], &Drawn::text), 1) << "it had to be cut";
}

TEST(Buttons, TellKeysFromWords)
{
    using Keys = std::vector<std::string>;
    struct Case {
        std::string_view label;
        std::string_view text;
        Keys keys;
    };
    // Only the last parentheses count, and only if everything in them names keys. "Pagar (hoy)
    // (Enter)" keeps "(hoy)" in its text; a space inside, an unknown key such as F123, or nothing
    // after the slash leaves the label as it was.
    const Case cases[] = {
        {"Cobrar (F12)  ", "Cobrar", {"F12"}},
        {"Borrar (Supr/Ctrl+Z)", "Borrar", {"Supr", "Ctrl+Z"}},
        {"Pagar (hoy) (Enter)", "Pagar (hoy)", {"Enter"}},
        {"(Esc)", "", {"Esc"}},
        {"Pagar (efectivo)", "Pagar (efectivo)", {}},
        {"Cobrar ( F12)", "Cobrar ( F12)", {}},
        {"Cobrar (F123)", "Cobrar (F123)", {}},
        {"Cobrar (F12/)", "Cobrar (F12/)", {}},
        {"+ Nuevo cliente", "+ Nuevo cliente", {}},
    };
    for (const Case& c : cases) {
        const ButtonFace face = split_key_names(c.label);
        EXPECT_EQ(face.text, c.text);
        EXPECT_EQ(face.keys, c.keys) << c.label;
    }
}

TEST(Label, IsCutBeforeAButtonAndWholeOnHover)
{
    const std::string name = "Sofía Guadalupe Muñoz de la Garza y Treviño Villarreal";
    TestDriver driver(
        [&](Ui& ui) {
            ui.row([&](Ui& row) {
                // The button is placed first, so the name gets only the room left of it.
                row.right_side([&](Ui& end) { small_button(end, "Ver"); });
                row.column([&](Ui& text) { label(text, name); });
            });
        },
        {300, 200});
    const Rect text = driver.find(name)->rect;
    EXPECT_LT(text.max.x, driver.find("Ver")->rect.min.x);
    // Index 1 asks for a second copy of the name: none before hovering, one after it.
    EXPECT_FALSE(driver.find(name, 1));
    driver.move(text.center());
    driver.wait(1);
    EXPECT_TRUE(driver.find(name, 1));
}

TEST(Buttons, AnswerOnlyWhileEnabledAndAreNeverLow)
{
    int clicks = 0;
    TestDriver driver([&](Ui& ui) {
        clicks += action_button(ui, "Cobrar (F12)", look::primary, 200, 36).clicked;
        // A click on the disabled button would add 10, so the total tells which button answered: 1
        // is right, 11 means both.
        clicks += 10 * action_button(ui, "Borrar", look::danger, 200, 44, false).clicked;
    });
    EXPECT_EQ(driver.find("Cobrar (F12)")->rect.height(), 44);
    driver.click("Cobrar (F12)");
    driver.click("Borrar");
    EXPECT_EQ(clicks, 1);
}

TEST(Selectors, PayWithAnOption)
{
    std::string method = "TARJETA"; // unknown: shown as cash
    TestDriver driver([&](Ui& ui) { payment_method_selector(ui, method); });
    EXPECT_TRUE(driver.selected("Efectivo"));
    // Cash already looks chosen, yet the click must still write its code over the unknown one.
    driver.click("Efectivo");
    EXPECT_EQ(method, "efectivo");
    driver.click("Transferencia");
    EXPECT_EQ(method, "transferencia");
    EXPECT_TRUE(driver.selected("Transferencia"));
}

TEST(Selectors, ListOpensAndIsChosenFromByPointerAndByKeys)
{
    const std::vector<std::string> names{"Ana", "Lucía", "María"};
    int selected = -1;
    TestDriver driver([&](Ui& ui) {
        if (const std::optional<int> choice = combo_box(ui, selected, names, 200, "¿Quién?"))
            selected = *choice;
    });
    EXPECT_FALSE(driver.shows("Lucía"));
    driver.click("¿Quién?");
    driver.click("Lucía");
    EXPECT_EQ(selected, 1);
    // "Ana" was visible only in the open list, so its absence shows that the list has closed.
    EXPECT_FALSE(driver.shows("Ana"));
    // The closed field now reads "Lucía"; clicking it opens the list again, and Down goes from 1
    // to 2.
    driver.click("Lucía");
    driver.press(Key::down);
    driver.press(Key::enter);
    EXPECT_EQ(selected, 2);
    EXPECT_FALSE(driver.shows("Ana"));
}

TEST(Selectors, AfterAChoiceTheFieldsAnswer)
{
    const std::vector<std::string> names{"Ana", "Lucía", "María"};
    int selected = 0;
    std::string pin;
    std::string pieces;
    TestDriver driver([&](Ui& ui) {
        selected = combo_box(ui, selected, names, 200).value_or(selected);
        pin_field(ui, pin, {.focus = true});
        integer_field(ui, pieces, 5, {.name = "Piezas"});
    });
    driver.click("Ana");
    driver.click("Lucía");
    // Nothing is clicked between the choice and the typing: the digits must reach the PIN field by
    // its own `focus`.
    driver.type("4821");
    EXPECT_EQ(pin, "4821");
    driver.click("Lucía");
    driver.click("María");
    driver.click_field("Piezas");
    driver.type("30");
    EXPECT_EQ(pieces, "30");
    // The second typing went to the clicked field alone, although the PIN field asks for focus in
    // every drawing.
    EXPECT_EQ(pin, "4821");
}

TEST(Gallery, ComesToRestInEverySize)
{
    for (const Vec size : {Vec{1366, 800}, Vec{1100, 680}}) {
        Gallery state;
        TestDriver driver([&](Ui& ui) { draw_gallery(ui, state); }, size);
        // Each size starts with a fresh state, and drawing alone must not count as a click.
        EXPECT_LE(driver.picture(), 2);
        EXPECT_EQ(state.clicks, 0);
    }
}

} // namespace
} // namespace tendora
