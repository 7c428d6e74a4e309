/*
 * Puts the whole ticket on a customer's account, with an optional first payment. On each frame the
 * customer is picked, the balance is read, and the terms are checked into a CreditOffer; the
 * button is enabled only while such an offer exists. Confirming registers the sale first, and only
 * then takes the ticket from app.sale, prints the receipt and opens the post-sale window. A
 * refused sale leaves the window and the ticket as they were.
 */
#include "venta/credito.h"

#include "db/base/lecturas.h"
#include "db/clientes/creditos.h"
#include "estado/venta.h"
#include "printer/venta.h"
#include "servicios/comprobante.h"
#include "servicios/impresion.h"
#include "servicios/prenda.h"
#include "servicios/sesion.h"
#include "servicios/turno.h"
#include "venta/carrito.h"
#include "venta/cliente.h"
#include "venta/cobro.h"
#include "widgets/campos.h"
#include "widgets/dialogo.h"

#include <fmt/format.h>

namespace tendora {

namespace {

// Holds only what was chosen or typed; total, balance and offer are worked out anew on each frame.
struct CreditSaleDialog {
    static constexpr Right needs = everybody;

    CustomerPicker picker;
    std::string initial_payment;
    std::string method = PaymentMethod::cash;
    std::string error;
    bool allow_over_limit = false;
};

/// What the window shows, once it may be registered.
struct CreditOffer {
    Customer customer;
    CreditTerms terms;
    // Stands in for the real balance on the receipt if that cannot be read after the sale.
    Cents new_balance = 0;
};

/// Returns whether the dialog stays open.
bool charge_credit_sale(CreditSaleDialog& dialog, App& app, const CreditOffer& offer)
{
    // The window reads the amount with its comma ignored, so the comma has to be refused here,
    // before the sale is registered.
    if (dialog.error = refuse_decimal_comma({dialog.initial_payment}); !dialog.error.empty())
        return true;
    const std::optional<Id> shift = ensure_shift_started(app);
    if (!shift)
        return false;
    const CreditTerms& terms = offer.terms;
    // Registered while the cart is still in app.sale; on an error the cart has not been touched
    // and the window stays open with the message.
    const Result<Id> ticket =
        register_credit_sale(app.db, get_acting_user(app), *shift, app.sale.cart, terms, app.sale.cart_source());
    if (!ticket) {
        dialog.error = display_app_error(ticket.error());
        return true;
    }
    // The sale already stands, so a failed read must not stop the receipt; the balance worked out
    // by the window is used instead.
    const Cents balance = get_customer_credit_balance(app.db, terms.customer_id).value_or(offer.new_balance);
    const CreditSaleReceipt sale{*ticket, take_sold_ticket(app), offer.customer.name, terms, balance};
    TicketDoc receipt = build_credit_sale_receipt(app.settings, get_logged_in_user(app).name, sale);
    // The flag is set only for a first payment in cash; without one, or by another method, no cash
    // goes into the drawer.
    print_customer_receipt(app, receipt, terms.initial_payment > 0 && terms.method == PaymentMethod::cash);
    // The total comes from the cart kept in the receipt data, because the ticket has already been
    // taken from app.sale.
    show_post_sale_dialog(app, {.title = "Crédito registrado",
                                .lines = {fmt::format("Ticket {} · {} · Total {}", *ticket, offer.customer.name,
                                                      format_money(cart_total(sale.cart).net))},
                                .highlight = std::pair("Saldo: " + format_money(balance), color::primary),
                                .receipt = std::move(receipt),
                                .phone = offer.customer.phone});
    return false;
}

void draw_credit_summary_tiles(Ui& ui, Cents balance, Cents limit)
{
    // A limit of zero means no limit, so there is nothing to subtract from. With a limit of
    // $1,000.00 and a balance of $1,200.00 the third tile shows −$200.00 in red.
    if (limit > 0)
        return stat_tiles(ui, {{"Saldo actual", balance},
                               {"Límite", limit},
                               {"Disponible", limit - balance, limit < balance ? color::red : color::green}});
    ui.row({.align = Area::end}, [&](Ui& row) {
        row.column({.width = row.avail().x / 3}, [&](Ui& first) { stat_tile(first, "Saldo actual", balance); });
        stat_tile(row, "Límite", 0, color::muted);
        row.column({.pad = {0, 4}}, [](Ui& note) { muted_label(note, "sin límite"); });
    });
}

void draw_initial_payment_row(CreditSaleDialog& dialog, Ui& ui)
{
    label(ui, "Pago inicial (opcional):", {.pt = 18});
    ui.row([&](Ui& row) {
        money_field(row, dialog.initial_payment, {.width = 160, .focus = true, .name = "Pago inicial"});
        payment_method_selector(row, dialog.method);
    });
}

/// Returns whether the sale may pass the limit.
bool draw_over_limit(CreditSaleDialog& dialog, const App& app, Ui& ui)
{
    error_text(ui, "Esta compra pasa el límite de crédito del cliente.");
    // The acting user is checked on each frame, so a box ticked earlier does not count once
    // somebody without admin rights is at the till.
    if (!get_acting_user(app).is_admin()) {
        label(ui, "Solo administración puede autorizarlo.", {.color = color::red});
        return false;
    }
    check_box(ui, "Autorizo pasar el límite", dialog.allow_over_limit);
    return dialog.allow_over_limit;
}

std::optional<CreditOffer> draw_credit_terms(CreditSaleDialog& dialog, App& app, Ui& ui, const Customer& customer,
                                             Cents total)
{
    const Result<Cents>& balance = remembered(app.db, get_customer_credit_balance, customer.id);
    // Without a balance the limit cannot be checked, so no offer is made and the button stays
    // disabled.
    if (!balance) {
        error_text(ui, display_app_error(balance.error()));
        return std::nullopt;
    }
    draw_credit_summary_tiles(ui, *balance, customer.credit_limit);
    separator(ui);
    draw_initial_payment_row(dialog, ui);
    const std::optional<Cents> initial = parse_optional_money(dialog.initial_payment, DecimalComma::Ignored);
    // A first payment equal to the total is accepted; only more than that is refused.
    if (!initial || *initial > total) {
        verdict_line(ui, initial ? "El pago inicial no puede ser mayor al total." : "Pago inicial no válido.");
        return std::nullopt;
    }
    // A balance of $300.00, a ticket of $280.00 and $100.00 paid now leave $480.00.
    const Cents new_balance = *balance + total - *initial;
    verdict_line(ui, "Nuevo saldo: " + format_money(new_balance), {.pt = 22, .semi = true});
    // Exactly at the limit still passes. The consent row is drawn by the last condition, so it
    // appears only when a limit exists and is exceeded.
    if (customer.credit_limit > 0 && new_balance > customer.credit_limit && !draw_over_limit(dialog, app, ui))
        return std::nullopt;
    // The customer is copied, so name and phone are still at hand once the sale has been
    // registered.
    return CreditOffer{customer, {customer.id, *initial, dialog.method, dialog.allow_over_limit}, new_balance};
}

/// Returns whether the dialog stays open.
bool show_credit_sale_dialog(CreditSaleDialog& dialog, App& app, Ui& ui)
{
    const Cents total = cart_total(app.sale.cart).net;
    std::optional<CreditOffer> offer;
    if (const Customer* customer =
            draw_total_and_customer(dialog.picker, app, ui, "Total de la compra: " + format_money(total)))
        offer = draw_credit_terms(dialog, app, ui, *customer, total);
    else
        dialog.allow_over_limit = false; // it was given for another customer
    window_error(ui, dialog.error);
    const Answer answer =
        answer_buttons(ui, "Registrar crédito", "Regresar (Esc)", offer.has_value(), look::primary, 52);
    // Reading the offer relies on the button being disabled without one. Any answer other than Yes
    // and None closes the window.
    return answer == Answer::Yes ? charge_credit_sale(dialog, app, *offer) : answer == Answer::None;
}

bool draw_dialog(CreditSaleDialog& dialog, App& app, Ui& ui)
{
    return dialog_window(ui, "Venta a crédito", 656,
                         [&](Ui& body) { return show_credit_sale_dialog(dialog, app, body); });
}

} // namespace

void open_credit_sale_dialog(App& app)
{
    // The picker is filled after the check, which may still take in a typed entry first.
    if (check_ready_to_pay_later(app))
        app.modal = CreditSaleDialog{.picker = new_customer_picker(app)};
}

} // namespace tendora
