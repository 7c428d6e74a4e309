/*
 * Drives the calculator over the cash count screen, by keys and by clicks, and checks where the
 * result goes, who gets the keys and where the window stands. Each test starts with a shift begun,
 * a count started and the window open.
 */
#include "estado/caja.h"
#include "estado/calculadora.h"
#include "pruebas/mostrador/mostrador.h"

namespace tendora {
namespace {

class CalculatorWindowTest : public TillTest {
protected:
    CalculatorWindowTest()
    {
        begin_shift();
        app.cash.cut.started = true;
        show(Screen::Caja);
        till.click("Calculadora");
    }
};

TEST_F(CalculatorWindowTest, HandsTheResultToTheCount)
{
    // Nothing has been reckoned yet, so there is no amount to hand over.
    EXPECT_FALSE(till.enabled("Usar como efectivo contado"));
    till.type("12.5*");
    till.click("3"); // and no "="
    till.click("Usar como efectivo contado");
    EXPECT_EQ(app.cash.cut.counted, "37.50");
    EXPECT_FALSE(app.calculator.open);
    EXPECT_TRUE(app.focus_price_entry);

    till.click("Calculadora");
    till.type("100+35+");
    till.press(Key::esc); // the sum was read
    till.click("Calculadora");
    app.cash.cut.confirming = true; // the count can be changed until the NIP is given
    app.cash.cut.counted = "20";
    till.picture();
    // Two presses of 5 give 55: the 135 left from before, with its pending plus, must not enter
    // into it.
    till.double_click(till.find("5")->rect.center());
    till.click("Usar como efectivo contado");
    EXPECT_EQ(app.cash.cut.counted, "55");
}

TEST_F(CalculatorWindowTest, LeavesTheKeysToAField)
{
    till.type("7");
    till.click_field("Fondo");
    till.type("8");
    // While the field has the focus, Esc belongs to it: the calculator stays open and keeps its 7.
    till.press(Key::esc);
    EXPECT_EQ(app.cash.cut.fondo, "8");
    EXPECT_EQ(app.calculator.calculator.display, "7");
    EXPECT_TRUE(app.calculator.open);

    till.press(Key::enter); // leaves the field
    till.press(Key::esc);
    EXPECT_FALSE(app.calculator.open);
    EXPECT_FALSE(app.focus_price_entry);
}

TEST_F(CalculatorWindowTest, StandsWhereItsOpenerSays)
{
    const auto window = [&] {
        for (const Drawn& drawn : till.context().drawn())
            if (drawn.kind == DrawnKind::window)
                return drawn.rect;
        return Rect{};
    };
    app.calculator.position = {800, 60};
    till.picture();
    // By default the position is the window's upper right corner; with above_position it is the
    // lower left one.
    EXPECT_EQ(window().max.x, 800);
    EXPECT_EQ(window().min.y, 60);
    app.calculator.position = {900, 660};
    app.calculator.above_position = true;
    till.picture();
    EXPECT_EQ(window().min.x, 900);
    EXPECT_EQ(window().max.y, 660);
}

} // namespace
} // namespace tendora
