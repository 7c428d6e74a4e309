#include "db/base/abrir.h"
#include "pruebas/ventana/driver.h"
#include "servicios/calculadora.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

class CalculatorWindowTest : public testing::Test {
protected:
    CalculatorWindowTest()
    {
        app.screen = Screen::Caja;
        app.cash.cut.started = true;
        app.calculator = {.open = true, .position = {800, 60}};
        driver.picture();
    }

    App app{open_memory_database().value()};
    std::string field;
    TestDriver driver{[this](Ui& ui) {
        text_field(ui, field);
        draw_calculator_window(app, ui, false);
    }};
};

TEST_F(CalculatorWindowTest, HandsTheResultToTheCount)
{
    EXPECT_FALSE(driver.enabled("Usar como efectivo contado"));
    driver.type("12.5*");
    driver.click("3");
    driver.press(Key::enter);
    driver.click("Usar como efectivo contado");
    EXPECT_EQ(app.cash.cut.counted, "37.50");
    EXPECT_FALSE(app.calculator.open);
    EXPECT_TRUE(app.focus_price_entry);

    app.calculator.open = true;
    app.cash.cut.started = false; // nobody is counting
    driver.picture();
    EXPECT_TRUE(driver.shows("37.5"));
    EXPECT_FALSE(driver.shows("Usar como efectivo contado"));
}

TEST_F(CalculatorWindowTest, LeavesTheKeysToAField)
{
    driver.type("7");
    driver.click_field();
    driver.type("8");
    driver.press(Key::esc);
    EXPECT_EQ(field, "8");
    EXPECT_EQ(app.calculator.calculator.display, "7");
    EXPECT_TRUE(app.calculator.open);

    driver.press(Key::enter); // leaves the field
    driver.press(Key::esc);
    EXPECT_FALSE(app.calculator.open);
    EXPECT_FALSE(app.focus_price_entry);
}

TEST_F(CalculatorWindowTest, StandsWhereItsOpenerSays)
{
    const auto window = [&] {
        for (const Drawn& drawn : driver.context().drawn())
            if (drawn.kind == DrawnKind::window)
                return drawn.rect;
        return Rect{};
    };
    EXPECT_EQ(window().max.x, 800);
    EXPECT_EQ(window().min.y, 60);
    app.calculator.position = {900, 660};
    app.calculator.above_position = true;
    driver.picture();
    EXPECT_EQ(window().min.x, 900);
    EXPECT_EQ(window().max.y, 660);
}

} // namespace
} // namespace tendora
