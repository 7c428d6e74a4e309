/*
 * Tests of the fields and the date button, run through a TestDriver that types, clicks and lets
 * time pass. The field tests compare the text that is left with what was typed and look for the
 * warning; two of them collect what an Enter confirms after the field has had its chance to hold
 * it back. The calendar tests run on a fixed clock, so that "today" is known.
 */
#include "pruebas/ventana/driver.h"
#include "widgets/campos.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

struct Typed {
    std::string_view typed;
    std::string_view kept;
    bool refused;
};

// All cases share one driver and one text. The wait of 4 seconds outlasts the warning of the case
// before, so a warning on show belongs to the current one.
void check_field(std::string_view warning, std::span<const Typed> cases,
                 const std::function<void(Ui&, std::string&)>& draw)
{
    std::string text;
    TestDriver driver([&](Ui& ui) { draw(ui, text); });
    for (const Typed& c : cases) {
        driver.wait(4);
        driver.fill(0, c.typed);
        EXPECT_EQ(text, c.kept) << c.typed;
        EXPECT_EQ(driver.shows(warning), c.refused) << c.typed;
    }
}

TEST(MoneyField, KeepsOnlyAnAmount)
{
    // The separators survive in "$2,500.5" but not in "$2,500.505", where the third decimal is
    // refused and the text is rebuilt. A lone "." is let through, since nothing in it is refused.
    const Typed cases[] = {
        {"20a", "20", true},
        {"$2,500.5", "$2,500.5", false},
        {"$2,500.505", "2500.50", true},
        {"98765432", "9876543", true},
        {"7.2.3", "7.23", true},
        {".", ".", false},
        {"9,999,999.99", "9,999,999.99", false},
    };
    check_field("Solo números y punto decimal (máx. 2 decimales).", cases,
                [](Ui& ui, std::string& text) { money_field(ui, text); });
}

TEST(MoneyField, HoldsBackOneEnterAfterARefusal)
{
    std::string text;
    std::vector<std::string> confirmed;
    TestDriver driver([&](Ui& ui) {
        money_field(ui, text, {.focus = true});
        // Stands for the form around the field: drawn after it, this sees only an Enter that the
        // field did not take.
        if (ui.key(Key::enter))
            confirmed.push_back(text);
    });
    // The "o" is refused and "50" stays. An Enter one second later is still within the 3 seconds
    // and gets lost; the second one confirms "50".
    driver.fill(0, "5o0");
    driver.wait(1);
    driver.press(Key::enter);
    EXPECT_TRUE(confirmed.empty());
    driver.press(Key::enter);

    // Here the "0" comes a second after the refusal and counts as a correction, so the first Enter
    // already confirms "500".
    driver.type("o");
    driver.wait(1);
    driver.type("0");
    driver.press(Key::enter);
    EXPECT_EQ(confirmed, (std::vector<std::string>{"50", "500"}));
}

TEST(DigitFields, AScannedCodeIsNoNumber)
{
    std::string text;
    std::vector<std::string> confirmed;
    TestDriver driver([&](Ui& ui) {
        integer_field(ui, text, 3, {.focus = true});
        if (ui.key(Key::enter))
            confirmed.push_back(text);
    });
    // Three digits fit and ten are refused, enough for a code, so the field is emptied. Neither
    // Enter may confirm "075", which the last check of this test proves as well.
    driver.push_text("0751234567890");
    driver.push_key(Key::enter);
    driver.push_key(Key::enter);
    driver.picture();
    EXPECT_EQ(text, "");

    driver.wait(4);
    // The field is full here too, but too little was refused for a code: "120" stays, the first
    // Enter is lost and the second confirms.
    driver.type("120 dias");
    driver.wait(1);
    driver.press(Key::enter);
    driver.press(Key::enter);
    EXPECT_EQ(confirmed, std::vector<std::string>{"120"});
}

TEST(DigitFields, KeepOnlyTheirDigits)
{
    const Typed counts[] = {{"12x", "12", true}, {"1234", "123", true}, {"999", "999", false}};
    check_field("Solo números enteros.", counts, [](Ui& ui, std::string& text) { integer_field(ui, text, 3); });
    // A trailing sign, with or without a space, is cut off without a warning; the "x" before it is
    // refused.
    const Typed shares[] = {{"10%", "10", false}, {"5 %", "5", false}, {"1x%", "1", true}};
    check_field("Solo números enteros.", shares, [](Ui& ui, std::string& text) { percent_field(ui, text); });
    // Unlike the separators of an amount, the dash and the spaces of a phone number bring up the
    // warning.
    const Typed phones[] = {{"81-1234 5678", "8112345678", true}, {"123456789012345", "123456789012345", false}};
    check_field("El teléfono solo lleva números.", phones,
                [](Ui& ui, std::string& text) { phone_field(ui, text); });
    const Typed pins[] = {{"1234567890123", "123456789012", true}, {"4821", "4821", false}};
    check_field("El NIP solo lleva números.", pins, [](Ui& ui, std::string& text) { pin_field(ui, text); });
}

TEST(DigitFields, WarnForThreeSeconds)
{
    std::string text;
    TestDriver driver([&](Ui& ui) { integer_field(ui, text, 3); });
    driver.fill(0, "1x");
    driver.wait(2.9);
    EXPECT_TRUE(driver.shows("Solo números enteros."));
    // Without a new picture the warning would stay on screen while nobody touches anything, so one
    // has to be due soon.
    EXPECT_LT(driver.context().seconds_to_next_picture(), 1);
    driver.wait(.2);
    EXPECT_FALSE(driver.shows("Solo números enteros."));
}

// Stops the clock at 15 January 2026 and gives it back afterwards, so that other tests are not
// left with this date.
class Calendar : public testing::Test {
protected:
    Calendar() { set_clock_for_tests(DateTime{{2026, 1, 15}, 12}); }
    ~Calendar() override { set_clock_for_tests(std::nullopt); }
};

TEST_F(Calendar, OpensOnTheChosenMonthAndTakesADay)
{
    std::optional<Date> date = Date{2025, 3, 5};
    int changes = 0;
    TestDriver driver([&](Ui& ui) { changes += date_picker_button(ui, "dia", date, 200, true); });
    driver.click("05/03/2025");
    EXPECT_TRUE(driver.shows("Marzo 2025"));
    EXPECT_TRUE(driver.selected("5"));
    // One year back and then one month: March 2025, March 2024, February 2024, a leap year with a
    // 29th.
    driver.click("«");
    driver.click("‹");
    EXPECT_TRUE(driver.shows("Febrero 2024"));
    driver.click("29");
    EXPECT_EQ(date, (Date{2024, 2, 29}));
    EXPECT_FALSE(driver.shows("Febrero 2024"));

    driver.click("29/02/2024");
    driver.click("Quitar fecha");
    EXPECT_EQ(date, std::nullopt);
    driver.click("Elegir fecha");
    EXPECT_TRUE(driver.shows("Enero 2026"));
    EXPECT_FALSE(driver.shows("Quitar fecha"));
    driver.click("‹");
    EXPECT_TRUE(driver.shows("Diciembre 2025"));
    driver.click("Hoy");
    EXPECT_EQ(date, (Date{2026, 1, 15}));
    // The 29th, the clearing and "Hoy" count; turning the pages does not.
    EXPECT_EQ(changes, 3);
}

TEST_F(Calendar, ClosesWithoutAChoice)
{
    std::optional<Date> from;
    std::optional<Date> to;
    TestDriver driver([&](Ui& ui) {
        date_picker_button(ui, "desde", from, 200);
        date_picker_button(ui, "hasta", to, 200);
    });
    // Both buttons read "Elegir fecha", and the index picks the second. Their names are what keeps
    // the two calendars apart.
    driver.click("Elegir fecha", 1);
    EXPECT_TRUE(driver.shows("Enero 2026"));
    driver.press(Key::esc);
    EXPECT_FALSE(driver.shows("Enero 2026"));
    driver.click("Elegir fecha");
    driver.click("Elegir fecha");
    EXPECT_FALSE(driver.shows("Enero 2026"));
    EXPECT_EQ(from, std::nullopt);
}

TEST_F(Calendar, FieldHoldsADateAsText)
{
    std::string text = "31/02/2025";
    TestDriver driver([&](Ui& ui) { date_field(ui, "vence", text, 200); });
    // 31 February is no date, so the button offers a choice and the calendar opens on the month of
    // the clock.
    driver.click("Elegir fecha");
    driver.click("9");
    EXPECT_EQ(text, "09/01/2026");
    driver.click("09/01/2026");
    EXPECT_FALSE(driver.shows("Quitar fecha"));
}

} // namespace
} // namespace tendora
