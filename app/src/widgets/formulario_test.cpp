/*
 * Draws a small form through the test driver and checks where its captions and fields stand, then
 * how the keyboard focus moves on after a drop-down or a date picker. The tests find fields by
 * name and read what was typed from the fixture's members.
 */
#include "pruebas/ventana/driver.h"
#include "widgets/campos.h"
#include "widgets/formulario.h"
#include "widgets/kit.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

struct Form : testing::Test {
    void draw(Ui& ui)
    {
        static const std::string categories[]{"Blusa", "Falda"};
        form_row(ui, "Lote:", [&](Ui& cell) { text_field(cell, lot, {.width = 0, .name = "Lote"}); });
        form_row(ui, "Categoría:", [&](Ui& cell) {
            category = combo_box(cell, category, categories, 200, "Elige…").value_or(category);
        });
        form_row(ui, "Piezas que llegaron:", {.note = "0 = ninguna"},
                 [&](Ui& cell) { text_field(cell, pieces, {.width = 460, .name = "Piezas"}); });
        form_row(ui, "Día:", [&](Ui& cell) { date_picker_button(cell, "día", day, 200); });
        form_row(ui, "Nota:", [&](Ui& cell) { text_field(cell, note, {.name = "Nota"}); });
    }

    std::string lot, pieces, note;
    int category = -1;
    std::optional<Date> day;
    // Declared after the values that draw() uses, so they exist before the driver and outlive it.
    TestDriver driver{[this](Ui& ui) { draw(ui); }};
};

TEST_F(Form, FieldsStandInOneLineAndWithinTheRoom)
{
    // In 300 the field "Piezas", which asks for 460, has to get narrower, and its note must still
    // stay inside.
    for (const float width : {900.f, 300.f}) {
        driver.context().set_screen({width, 600});
        driver.picture();
        const Rect first = driver.field("Lote")->rect;
        const Rect second = driver.field("Piezas")->rect;
        const Rect caption = driver.find("Piezas que llegaron:")->rect;
        EXPECT_EQ(first.min.x, second.min.x);
        EXPECT_NEAR(first.max.x, width, 1);
        EXPECT_LE(second.max.x, width);
        EXPECT_LT(caption.max.x, second.min.x);
        EXPECT_NEAR(caption.center().y, second.center().y, 2);
        EXPECT_LE(driver.find("0 = ninguna")->rect.max.x, width);
        // The picture before has settled the width of the captions, so this one must not need a
        // second drawing.
        EXPECT_EQ(driver.picture(), 1);
    }
}

TEST_F(Form, TabGoesOnFromADropDown)
{
    driver.click("Elige…");
    driver.click("Falda");
    driver.press(Key::tab);
    driver.type("12");
    EXPECT_EQ(pieces, "12");

    driver.click("Elegir fecha");
    driver.press(Key::esc);
    // Esc has closed the calendar without a date; Tab must go on from its button to "Nota".
    driver.press(Key::tab);
    driver.type("Rotas");
    EXPECT_EQ(note, "Rotas");

    driver.click("Falda"); // left open: a click elsewhere takes the focus there
    driver.click_field("Lote");
    driver.type("Paca 3");
    EXPECT_EQ(lot, "Paca 3");
}

} // namespace
} // namespace tendora
