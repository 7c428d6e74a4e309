/*
 * Runs the calculator window: keys and clicks change one Calculator kept in the App, and a button
 * copies its result into the counted cash or the free price. In each frame the keyboard is read
 * first, unless a field or another window has it, and the window is drawn afterwards. A garment
 * code scanned meanwhile is rung up, and the reckoning returns to its state before the scan.
 */
#include "servicios/calculadora.h"

#include "comun/texto.h"
#include "estado/caja.h"
#include "estado/venta.h"
#include "servicios/prenda.h"
#include "widgets/kit.h"

#include <array>
#include <utility>

namespace tendora {

namespace {

constexpr float between = 6;
constexpr float key_width = 64;
constexpr float key_height = 52;
// Two keys and the gap they span: 2 * 64 + 6 = 134. A row of one wide and two plain keys is then
// 134 + 2 * 64 + 2 * 6 = 274 wide, the same as a row of four.
constexpr float wide_key = 2 * key_width + between;
constexpr float row_width = 4 * key_width + 3 * between;

using KeyRow = std::array<std::string_view, 4>;
constexpr std::array<KeyRow, 5> key_rows{
    {{"C", "Borrar", "÷"}, {"7", "8", "9", "×"}, {"4", "5", "6", "−"}, {"1", "2", "3", "+"}, {"0", ".", "="}}};

/// Nobody reckons with a garment's code. Returns whether one was scanned: the reckoning goes on as if it had not
/// been.
bool take_code(App& app, double now)
{
    CalculatorWindow& window = app.calculator;
    // The burst is emptied whatever comes of it, so that the next Enter does not find the same
    // code again.
    std::string code(std::exchange(window.typed, {}).scanned(now));
    if (app.screen != Screen::Cobrar || app.shift_prompt || !is_garment_code(app, code))
        return false;
    // The code's characters had already gone into the calculator as they came in; this takes them
    // out again.
    window.calculator = window.before_burst;
    ring_up_scanned(app, std::move(code));
    return true;
}

void take_keys(App& app, Ui& ui)
{
    CalculatorWindow& window = app.calculator;
    const double now = ui.context.now();
    const std::string typed = ui.typed_text();
    // The snapshot has to be taken before the loop below, or it would already contain the first
    // characters of the code.
    if (window.typed.note(typed, now))
        window.before_burst = window.calculator;
    for (std::size_t position = 0; position < typed.size();)
        calc_type(window.calculator, next_character(typed, position));
    if (ui.key(Key::enter) && !take_code(app, now))
        calc_evaluate(window.calculator);
    if (ui.key(Key::backspace))
        calc_backspace(window.calculator);
    if (ui.key(Key::del))
        calc_press_key(window.calculator, "C");
    if (ui.key(Key::esc))
        window.open = false;
}

void draw_keys(Ui& ui, Calculator& calculator)
{
    for (const KeyRow& keys : key_rows)
        ui.row([&](Ui& row) {
            row.repeats = true;
            for (const std::string_view key : keys) {
                // Rows with a wide key name only three keys, and their fourth place is an empty
                // text.
                if (key.empty())
                    continue;
                const ButtonLook look = key == "=" ? look::primary : look::secondary;
                const float width = key == "Borrar" || key == "0" ? wide_key : key_width;
                if (action_button(row, key, look, width, key_height).clicked)
                    calc_press_key(calculator, key);
            }
        });
}

/// With the sum of "35 + 45", also without "=". What is typed next begins anew.
Calculator finish(Calculator calculator)
{
    if (!calculator.fresh)
        calc_evaluate(calculator);
    // Only the display is kept, so a pending operator is dropped: "100+35+" leaves 135, and typing
    // 55 then gives 55, not 190.
    return {.display = std::move(calculator.display), .fresh = true};
}

/// Returns whether the close button was clicked.
bool draw_title(Ui& ui)
{
    bool close = false;
    ui.row([&](Ui& row) {
        section_heading(row, "Calculadora");
        row.right_side([&](Ui& end) { close = small_icon_button(end, icon::close, "Cerrar").clicked; });
    });
    return close;
}

} // namespace

void toggle_calculator(App& app, Context& context)
{
    CalculatorWindow& window = app.calculator;
    window.open = !window.open;
    if (!window.open) {
        app.focus_price_entry = true;
        return;
    }
    // The keys reach the calculator only while no field has the focus.
    context.release_focus();
    if (window.calculator.fresh) // "500 + 200 +" was read, and is not for the next number
        window.calculator = finish(window.calculator);
}

void draw_calculator_window(App& app, Ui& ui, bool keys_elsewhere)
{
    CalculatorWindow& window = app.calculator;
    if (window.open && !keys_elsewhere && !ui.context.field_focused())
        take_keys(app, ui);
    if (!window.open)
        return;

    const bool counting = app.screen == Screen::Caja;
    bool close = false;
    const auto draw = [&](Ui& body) {
        body.gap = {between, between};
        close = draw_title(body);
        draw_calc_display(body, window.calculator);
        draw_keys(body, window.calculator);
        if (app.shift_prompt)
            return;
        // Reckoned on a copy in each frame: the button knows whether there is an amount to use,
        // while the sum on display can still go on.
        Calculator result = finish(window.calculator);
        const std::optional<std::string> amount = calc_amount_text(result);
        if (action_button(body, counting ? "Usar como efectivo contado" : "Usar en precio libre", look::primary,
                          row_width, key_height, amount.has_value())
                .clicked) {
            (counting ? app.cash.cut.counted : app.sale.price_entry) = *amount;
            window.calculator = std::move(result);
            close = true;
        }
    };
    // The pivot says which corner lies at the position: the lower left one when the window stands
    // above it, otherwise the upper right one.
    const FloatingStyle style{
        .width = row_width + 36, .at = window.position, .pivot = window.above_position ? Vec{0, 1} : Vec{1, 0}};
    floating(ui, "Calculadora", style, draw);
    // The window still counts as open here, so the toggle closes it and asks for the price field's
    // focus.
    if (close)
        toggle_calculator(app, ui.context);
}

} // namespace tendora
