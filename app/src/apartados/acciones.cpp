/*
 * Carries out the payment, delivery, cancellation and deletion of a layaway and reports the
 * outcome. Payment, delivery and cancellation first need a shift and end quietly when there is
 * none. The database call comes next, and its refusal goes to the status line before anything is
 * printed or cleared. Receipts, dialogs and messages follow only once the change is recorded.
 */
#include "apartados/acciones.h"

#include "comun/codigos.h"
#include "comun/texto.h"
#include "estado/apartados.h"
#include "printer/apartado.h"
#include "printer/recibos.h"
#include "servicios/cajon.h"
#include "servicios/comprobante.h"
#include "servicios/impresion.h"
#include "servicios/sesion.h"
#include "servicios/turno.h"

#include <fmt/format.h>

namespace tendora {

namespace {

TicketDoc begin_receipt(const App& app, std::string_view title, const Layaway& layaway)
{
    TicketDoc receipt = new_ticket_doc(app.settings, get_logged_in_user(app).name, title);
    receipt.push_text_line(fmt::format("Apartado: A-{}", layaway.id));
    receipt.push_text_line(fmt::format("Cliente: {}", layaway.customer_name));
    return receipt;
}

// `layaway` must already include this payment, because the paid and remaining amounts are printed
// from it.
TicketDoc payment_receipt(const App& app, const Layaway& layaway, Cents amount, std::string_view method)
{
    TicketDoc receipt = begin_receipt(app, "ABONO A APARTADO", layaway);
    receipt.push_text_line(fmt::format("Lugar: {}", classify_customer_zone(layaway.customer_name)));
    receipt.push_separator();
    receipt.push_label_value(fmt::format("Abono de hoy ({})", payment_method_label(method)), format_money(amount),
                             Bold::Yes);
    push_layaway_section(receipt, layaway.total, layaway.paid, layaway.due_date);
    push_ticket_footer(receipt, app.settings);
    return receipt;
}

TicketDoc delivery_receipt(const App& app, const Layaway& layaway, std::span<const SaleItem> items)
{
    TicketDoc receipt = begin_receipt(app, "ENTREGA DE APARTADO", layaway);
    push_item_lines(receipt, items);
    receipt.push_label_value("TOTAL PAGADO", format_money(layaway.total), Bold::Yes);
    push_ticket_footer(receipt, app.settings);
    return receipt;
}

/// The money is in, also when the layaway cannot be read back: without a receipt it would be taken twice.
Layaway after_payment(Db& db, Layaway shown, Cents amount)
{
    // This sum is used only when the read fails: 300.00 shown as paid and 100.00 taken now give
    // 400.00 on the receipt.
    shown.paid = add_money(shown.paid, amount);
    return require_layaway(db, shown.id).value_or(shown);
}

} // namespace

void take_layaway_payment(App& app, const Layaway& layaway, Cents amount)
{
    const std::optional<Id> shift = ensure_shift_started(app);
    if (!shift)
        return;
    const std::string& method = app.layaways.layaway_payment_method;
    if (const auto paid =
            register_layaway_payment(app.db, get_acting_user(app), *shift, layaway.id, amount, method);
        !paid)
        return set_status_error(app, display_app_error(paid.error()));

    const Layaway now = after_payment(app.db, layaway, amount);
    const TicketDoc receipt = payment_receipt(app, now, amount, method);
    print_customer_receipt(app, receipt, method == PaymentMethod::cash);
    // Cleared only after success, so that a refused amount stays in the field to be corrected.
    app.layaways.layaway_payment_text.clear();
    show_post_sale_dialog(
        app, {.title = "Abono registrado",
              .lines = {fmt::format("Abono de {} ({})", format_money(amount), payment_method_label(method))},
              .highlight = {{fmt::format("Resta: {}", format_money(now.remaining())), color::primary}},
              .receipt = receipt,
              .phone = now.customer_phone});
}

void hand_over_layaway(App& app, const Layaway& layaway)
{
    const std::optional<Id> shift = ensure_shift_started(app);
    if (!shift)
        return;
    // Read before the delivery is recorded: a failure here stops while nothing has changed yet,
    // and the receipt needs the items afterwards.
    const auto items = load_layaway_items_as_sale_items(app.db, layaway.id);
    if (!items)
        return set_status_error(app, display_app_error(items.error()));
    if (const auto ticket = deliver_layaway(app.db, get_acting_user(app), *shift, layaway.id); !ticket)
        return set_status_error(app, display_app_error(ticket.error()));

    // Prints the layaway as it was shown. Its total can stand as "TOTAL PAGADO" because the panel
    // offers delivery only when nothing remains.
    print_customer_receipt(app, delivery_receipt(app, layaway, *items), false);
    set_status(app, fmt::format("Apartado entregado. Las prendas estaban en {}.",
                                classify_customer_zone(layaway.customer_name)));
}

void call_off_layaway(App& app, const Layaway& layaway, bool refund)
{
    // Needed without a refund too, since the cancellation itself is recorded under the shift.
    const std::optional<Id> shift = ensure_shift_started(app);
    if (!shift)
        return;
    if (const auto cancelled = cancel_layaway(app.db, get_acting_user(app), *shift, layaway.id, refund); !cancelled)
        return set_status_error(app, display_app_error(cancelled.error()));
    app.layaways.layaway_payment_text.clear();
    // A refund of nothing asks for no drawer. The amount is the one paid as shown when the
    // question was answered.
    if (refund && layaway.paid > 0)
        ask_to_open_drawer(app, fmt::format("Para devolver {} al cliente.", format_money(layaway.paid)));
    set_status(app, "Apartado cancelado.");
}

void remove_layaway(App& app, Id id)
{
    if (const auto deleted = delete_layaway(app.db, get_acting_user(app), id); !deleted)
        return set_status_error(app, display_app_error(deleted.error()));
    // With no layaway selected, `drop_unfinished` returns before it can report the one just
    // deleted as gone.
    app.layaways.select(std::nullopt);
    set_status(app, fmt::format("Apartado A-{} borrado.", id));
}

} // namespace tendora
