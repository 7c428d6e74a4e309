/*
 * Runs the dialog that sets the ticket's pieces aside for a customer against a deposit. On each
 * pass it draws the customer picker and, once someone is chosen, the terms; these yield a
 * `NewLayawayReceipt` only when deposit and days can be accepted, and that enables the button.
 * Registering then goes in a fixed order: a shift is ensured, the layaway is written from
 * `app.sale.cart`, the cart is taken off the sale, and the receipt is printed and shown. A refusal
 * before the cart is taken leaves the ticket as it was.
 */
#include "venta/apartado.h"

#include "comun/fechas.h"
#include "comun/texto.h"
#include "db/apartados/apartados.h"
#include "estado/venta.h"
#include "printer/venta.h"
#include "servicios/comprobante.h"
#include "servicios/impresion.h"
#include "servicios/lectura.h"
#include "servicios/prenda.h"
#include "servicios/sesion.h"
#include "servicios/turno.h"
#include "venta/carrito.h"
#include "venta/cliente.h"
#include "venta/cobro.h"
#include "widgets/campos.h"
#include "widgets/dialogo.h"
#include "widgets/formulario.h"

#include <fmt/format.h>

namespace tendora {

namespace {

// What has been typed lives here as text between passes and is parsed anew on each one, so
// half-typed or wrong input can stay in the fields.
struct LayawayDialog {
    static constexpr Right needs = everybody;

    CustomerPicker picker;
    std::string deposit;
    std::string method = PaymentMethod::cash;
    std::string days;
    std::string error;
};

/// None unless the days are 0 to 365.
std::optional<std::string> read_due_date(std::string_view typed_days)
{
    // Text that is no number gives no date, and neither do -1 or 366; 0 means due today.
    const std::optional<std::int64_t> days = parse_signed_int(trim(typed_days));
    return days && *days >= 0 && *days <= 365 ? std::optional(date_in_days(*days)) : std::nullopt;
}

// Needs the number and the cart already filled in, since both the receipt and the rest are worked
// out from them.
void hand_over_layaway(App& app, const NewLayawayReceipt& layaway)
{
    const std::string& name = layaway.customer.name;
    // With pieces for 500.00 net and a deposit of 100.00, the rest is 400.00.
    const Cents rest = cart_total(layaway.cart).net - layaway.deposit;
    TicketDoc receipt = build_new_layaway_receipt(app.settings, get_logged_in_user(app).name, layaway);
    // The flag is true just when cash has come in: a deposit of 0, or one paid by another method,
    // gives false.
    print_customer_receipt(app, receipt, layaway.deposit > 0 && layaway.method == PaymentMethod::cash);
    show_post_sale_dialog(app, {.title = "Apartado registrado",
                                .lines = {fmt::format("Apartado A-{} · {}", layaway.layaway, name),
                                          fmt::format("Guarda las prendas en {}", classify_customer_zone(name)),
                                          "Fecha límite: " + day_text_to_display(layaway.due_date)},
                                .highlight = std::pair("Resta: " + format_money(rest), color::primary),
                                .receipt = std::move(receipt),
                                .phone = layaway.customer.phone});
}

/// Returns whether the dialog stays open.
bool charge_layaway(LayawayDialog& dialog, App& app, NewLayawayReceipt layaway)
{
    // The terms are parsed with `DecimalComma::Ignored`, so a comma is refused here, on
    // registering. The assignment also wipes the error of an earlier attempt.
    if (dialog.error = refuse_decimal_comma({dialog.deposit}); !dialog.error.empty())
        return true;
    // Without a shift the dialog closes and nothing is written; the ticket stays in the sale.
    const std::optional<Id> shift = ensure_shift_started(app);
    if (!shift)
        return false;
    // The cart is read straight from the sale and not yet taken: if this fails, the dialog stays
    // open with the error and the ticket is still whole.
    const Result<Id> id = create_layaway(app.db, get_acting_user(app), *shift, layaway.customer.id, app.sale.cart,
                                         layaway.due_date, layaway.deposit, layaway.method, app.sale.cart_source());
    if (!id) {
        dialog.error = display_app_error(id.error());
        return true;
    }
    // The number and the pieces were still missing from the terms. `take_sold_ticket` empties the
    // sale, so from here on the receipt holds the only use of this cart.
    layaway.layaway = *id;
    layaway.cart = take_sold_ticket(app);
    hand_over_layaway(app, layaway);
    return false;
}

void draw_days_cell(LayawayDialog& dialog, const App& app, Ui& ui)
{
    ui.column([&](Ui& place) {
        // Others than an administrator keep the days from the settings, but still see the date
        // that follows from them.
        place.enabled = get_acting_user(app).is_admin();
        integer_field(place, dialog.days, 3, {.width = 70, .select_all = true, .name = "Días"});
    });
    if (const std::optional<std::string> due_date = read_due_date(dialog.days))
        label(ui, "vence el " + day_text_to_display(*due_date));
}

void draw_layaway_grid(LayawayDialog& dialog, const App& app, Ui& ui, Cents minimum, std::int64_t percent)
{
    constexpr FormRow style{.pt = 18};
    form_row(ui, "Anticipo:", style, [&](Ui& cell) {
        money_field(cell, dialog.deposit, {.width = 160, .focus = true, .name = "Anticipo"});
        if (minimum > 0)
            muted_label(cell, fmt::format("mínimo {} ({}%)", format_money(minimum), percent));
    });
    form_row(ui, "Pago con:", style, [&](Ui& cell) { payment_method_selector(cell, dialog.method); });
    form_row(ui, "Días para liquidar:", style, [&](Ui& cell) { draw_days_cell(dialog, app, cell); });
}

/// Returns the layaway, still without its number and pieces, once it may be registered.
std::optional<NewLayawayReceipt> draw_layaway_terms(LayawayDialog& dialog, App& app, Ui& ui,
                                                    const Customer& customer, Cents total)
{
    const std::int64_t percent = look_up(app, get_layaway_min_pct);
    // At 20 percent, a total of 450.00 asks for 90.00. A minimum of 0 hides both the note beside
    // the field and the warning line.
    const Cents minimum = rounded_percent(total, percent);
    separator(ui);
    label(ui, fmt::format("Guardar las prendas en: {}", classify_customer_zone(customer.name)),
          {.pt = 20, .color = color::caution});
    draw_layaway_grid(dialog, app, ui, minimum, percent);

    const std::optional<Cents> deposit = parse_optional_money(dialog.deposit, DecimalComma::Ignored);
    const std::optional<std::string> due_date = read_due_date(dialog.days);
    // A deposit under the minimum still counts as sound: it brings up a warning but does not stop
    // the layaway. One equal to the total is accepted too.
    const bool is_sound = deposit && *deposit <= total && due_date;
    if (minimum > 0) // the line stays when its text goes: the buttons must not move while she types
        ui.row({.height = ui.measure(" ").y}, [&](Ui& line) {
            if (is_sound && *deposit < minimum)
                label(line, fmt::format("Aviso: el anticipo es menor al mínimo ({}).", format_money(minimum)),
                      {.color = color::caution});
        });
    if (!is_sound) {
        // An empty optional compares as less than any value, so a deposit that could not be read
        // gives false here and falls to the second message.
        const bool too_much = deposit > total;
        verdict_line(ui, too_much ? "El anticipo no puede ser mayor al total." : "Revisa el anticipo y los días.");
        return std::nullopt;
    }
    verdict_line(ui, "Resta por pagar: " + format_money(total - *deposit), {.pt = 22, .semi = true});
    return NewLayawayReceipt{
        .customer = customer, .deposit = *deposit, .method = dialog.method, .due_date = *due_date};
}

/// Returns whether the dialog stays open.
bool show_layaway_dialog(LayawayDialog& dialog, App& app, Ui& ui)
{
    const Cents total = cart_total(app.sale.cart).net;
    std::optional<NewLayawayReceipt> layaway;
    // While no customer is chosen there is no layaway, so the button below stays off.
    if (const Customer* customer =
            draw_total_and_customer(dialog.picker, app, ui, "Total del apartado: " + format_money(total)))
        layaway = draw_layaway_terms(dialog, app, ui, *customer, total);
    window_error(ui, dialog.error);
    const Answer answer =
        answer_buttons(ui, "Registrar apartado", "Regresar (Esc)", layaway.has_value(), look::primary, 52);
    // Yes relies on `layaway` being there, which is why its presence was handed to the buttons. No
    // answer keeps the dialog open; any other closes it.
    return answer == Answer::Yes ? charge_layaway(dialog, app, *layaway) : answer == Answer::None;
}

bool draw_dialog(LayawayDialog& dialog, App& app, Ui& ui)
{
    return dialog_window(ui, "Apartar", 656, [&](Ui& body) { return show_layaway_dialog(dialog, app, body); });
}

} // namespace

// The picker starts with the customer already on the sale, if there is one, and the days with the
// number from the settings.
void open_layaway_dialog(App& app)
{
    if (check_ready_to_pay_later(app))
        app.modal =
            LayawayDialog{.picker = new_customer_picker(app), .days = std::to_string(app.settings.layaway_days)};
}

} // namespace tendora
