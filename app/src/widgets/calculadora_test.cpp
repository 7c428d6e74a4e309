/*
 * Drives the calculator through its public functions, one character or key at a time, and compares
 * the display, the pending text and the amount handed over. Each case starts from a new
 * calculator, so none depends on the one before.
 */
#include "widgets/calculadora.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

/// Types each character; "B" is the key "Borrar", "C" the key "C".
Calculator after(std::string_view keys)
{
    Calculator calculator;
    for (const char key : keys) {
        // These two letters stand for whole keys; the rest goes the way of typed characters, so
        // "x" here tests the keyboard's multiplication.
        if (key == 'B' || key == 'C')
            calc_press_key(calculator, key == 'B' ? "Borrar" : "C");
        else
            calc_type(calculator, static_cast<unsigned char>(key));
    }
    return calculator;
}

TEST(Calculator, ShowsWhatTheKeysAddUpTo)
{
    struct Case {
        std::string_view keys;
        std::string_view display;
        std::string_view pending;
    };
    // In binary 0.1 + 0.2 is slightly more than 0.3, which six decimals hide. The sixteenth digit
    // of the long number is dropped.
    const Case cases[] = {
        {"7+3+", "10", "10 +"},
        {"7+3+2=", "12", ""},
        {"7+3==", "10", ""},
        {"5x/", "5", "5 ÷"}, // a change of mind
        {"5/0=", "Error", ""},
        {"5/0=+2=", "2", ""},
        {"0.1+0.2=", "0.3", ""},
        {"2/3=", "0.666667", ""},
        {"0-5=", "-5", ""},
        {".5.,5", "0.55", ""},
        {"1234567890123456", "123456789012345", ""},
        {"12BBB", "0", ""},
        {"7+3=B", "10", ""}, // a result is not typed text
        {"7+3=4", "4", ""},
        {"7+3C5=", "5", ""},
        {"1a 2", "12", ""},
    };
    for (const Case& c : cases) {
        const Calculator calculator = after(c.keys);
        EXPECT_EQ(calculator.display, c.display) << c.keys;
        EXPECT_EQ(calc_pending_text(calculator), c.pending) << c.keys;
    }
}

TEST(Calculator, KeysOnScreenCarryRealSigns)
{
    Calculator calculator;
    // Works from left to right: 9 − 1 = 8, 8 ÷ 2 = 4, 4 × 3 = 12. With precedence it would be 7.5.
    for (const std::string_view key : {"9", "−", "1", "÷", "2", "×", "3", "="})
        calc_press_key(calculator, key);
    EXPECT_EQ(calculator.display, "12");
}

TEST(Calculator, HandsOverOnlyAmountsThatAFieldTakes)
{
    const auto amount = [](std::string_view keys) { return calc_amount_text(after(keys)); };
    EXPECT_EQ(amount("12.5"), "12.50");
    EXPECT_EQ(amount("12"), "12");
    EXPECT_EQ(amount("1/3="), "0.33");
    EXPECT_EQ(amount("9999999.99"), "9999999.99");
    // In order: nothing typed, rounded to zero, negative, an error, and a number just above the
    // largest amount tested above.
    for (const std::string_view none : {"", "0.001", "0-5=", "5/0=", "10000000"})
        EXPECT_EQ(amount(none), std::nullopt) << none;
}

} // namespace
} // namespace tendora
