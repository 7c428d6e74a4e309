/*
 * Keeps a calculator as the text on its display, a left operand and a pending operator. On-screen
 * keys and typed characters end in the same few functions, which change that state; the right
 * operand is read back from the display when it is needed. Operators apply in the order they are
 * pressed, without precedence: 2+3*4= gives 20. `fresh` marks a display that the next digit
 * replaces and that can't be edited.
 */
#include "widgets/calculadora.h"

#include "comun/dinero.h"
#include "widgets/kit.h"

#include <fmt/format.h>

#include <charconv>
#include <cmath>
#include <limits>

namespace tendora {

namespace {

constexpr std::size_t most_typed = 15;
constexpr std::string_view error = "Error";

struct Sign {
    char operation;
    std::string_view shown;
};
constexpr Sign signs[] = {{'+', "+"}, {'-', "−"}, {'*', "×"}, {'/', "÷"}};

double display_number(const Calculator& calculator)
{
    const std::string& text = calculator.display;
    double number = 0;
    const auto [end, problem] = std::from_chars(text.data(), text.data() + text.size(), number);
    // The whole text must be a number. "Error" counts as 0, so after 5/0= one can go on with +2=
    // and get 2.
    return problem == std::errc{} && end == text.data() + text.size() ? number : 0;
}

std::string format_calc_number(double number)
{
    if (!std::isfinite(number))
        return std::string(error);
    std::string text = fmt::format("{:.6f}", number);
    // The six decimals guarantee a point, so the zeros of a whole number are not at risk:
    // "12.500000" becomes "12.5", and "10.000000" becomes "10." and then "10".
    text.erase(text.find_last_not_of('0') + 1);
    if (text.back() == '.')
        text.pop_back();
    // A tiny negative number such as -0.0000001 rounds to "-0.000000", which the steps above cut
    // to "-0".
    return text == "-0" ? "0" : text;
}

double calculate(double a, char operation, double b)
{
    switch (operation) {
    case '+':
        return a + b;
    case '-':
        return a - b;
    case '*':
        return a * b;
    default:
        // Not a number, for 0/0 as for 5/0; `format_calc_number` turns it into "Error".
        return b == 0 ? std::numeric_limits<double>::quiet_NaN() : a / b;
    }
}

void press_operator(Calculator& calculator, char operation)
{
    const bool changed_mind = calculator.pending && calculator.fresh;
    if (!changed_mind) {
        // In 7+3+ the second plus first works out 10, which becomes the left operand. It is read
        // from the display, so 2/3+ goes on with the rounded 0.666667.
        calc_evaluate(calculator);
        calculator.accumulator = display_number(calculator);
    }
    calculator.pending = operation;
    calculator.fresh = true;
}

void type_digit_or_point(Calculator& calculator, char character)
{
    std::string& display = calculator.display;
    // A lone zero is replaced as well, which prevents "07"; a point there gives "0.".
    if (calculator.fresh || display == "0" || display == error) {
        display = character == '.' ? "0." : std::string(1, character);
        calculator.fresh = false;
        return;
    }
    // The limit is for digits, though a point already typed counts towards it. The point itself is
    // accepted at any length, but once.
    const bool fits = character == '.' ? !display.contains('.') : display.size() < most_typed;
    if (fits)
        display += character;
}

/// At the right edge, in letters as large as fit.
void draw_line(Ui& ui, std::string_view text, TextStyle style, float height)
{
    const Rect line = ui.take({ui.avail().x, height});
    style = shrink_to_fit(ui, text, style, line.width());
    const std::string shown = ui.cut_to_fit(text, style, line.width());
    const Vec size = ui.measure(shown, style);
    ui.paint_text({line.max.x - size.x, line.center().y - size.y / 2}, shown, style);
    ui.report(DrawnKind::text, text, line);
}

} // namespace

void calc_press_key(Calculator& calculator, std::string_view key)
{
    // These signs can be longer than one byte, so they are compared whole before `calc_type` gets
    // just the first byte of a key.
    for (const Sign& sign : signs)
        if (key == sign.shown)
            return press_operator(calculator, sign.operation);
    if (key == "C")
        calculator = {.fresh = true};
    else if (key == "Borrar")
        calc_backspace(calculator);
    else if (!key.empty())
        calc_type(calculator, static_cast<unsigned char>(key.front()));
}

void calc_type(Calculator& calculator, char32_t character)
{
    if (character >= U'0' && character <= U'9')
        type_digit_or_point(calculator, static_cast<char>(character));
    else if (character == U'.' || character == U',')
        type_digit_or_point(calculator, '.');
    else if (character == U'+' || character == U'-' || character == U'*' || character == U'/')
        press_operator(calculator, static_cast<char>(character));
    else if (character == U'x' || character == U'X')
        press_operator(calculator, '*');
    else if (character == U'=')
        calc_evaluate(calculator);
}

void calc_evaluate(Calculator& calculator)
{
    // A second = finds nothing pending and changes nothing. After 7+= the display still holds 7,
    // which serves as both operands and gives 14.
    if (!calculator.pending || !calculator.accumulator)
        return;
    const double result = calculate(*calculator.accumulator, *calculator.pending, display_number(calculator));
    // Replaces the whole state: operand and operator are gone, and the result is fresh.
    calculator = {.display = format_calc_number(result), .fresh = true};
}

void calc_backspace(Calculator& calculator)
{
    // A result, or the number still shown after an operator, is not typed text.
    if (calculator.fresh)
        return;
    std::string& display = calculator.display;
    display.pop_back();
    if (display.empty() || display == "-")
        display = "0";
}

std::string calc_pending_text(const Calculator& calculator)
{
    if (calculator.accumulator)
        for (const Sign& sign : signs)
            if (calculator.pending == sign.operation)
                return fmt::format("{} {}", format_calc_number(*calculator.accumulator), sign.shown);
    return "";
}

std::optional<std::string> calc_amount_text(const Calculator& calculator)
{
    // Rounds to cents first: 0.001 becomes "0.00" and is turned down as zero, and so is "Error".
    const std::optional<Cents> amount = parse_money(fmt::format("{:.2f}", display_number(calculator)));
    if (!amount || *amount == 0)
        return std::nullopt;
    return format_cents_plain(*amount);
}

void draw_calc_display(Ui& ui, const Calculator& calculator)
{
    const FrameStyle box{
        .fill = color::panel, .line = color::clear, .radius = 8, .pad = {12, 8}, .shadow = color::clear};
    framed(ui, box, [&](Ui& inside) {
        inside.gap.y = 0;
        draw_line(inside, calc_pending_text(calculator), {.pt = 14, .color = color::muted}, 20);
        draw_line(inside, calculator.display, {.pt = 34, .semi = true}, 44);
    });
}

} // namespace tendora
