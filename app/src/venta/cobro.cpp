/*
 * Takes payment for the ticket on the spot and registers the sale. Opening the window first takes
 * in what is still typed, checks the cart and asks for an open shift. On each frame the amount due
 * is worked out again, the fields are drawn, and their texts are read into a Tender that decides
 * whether the charge button is enabled. A confirmed charge goes to the database first; only once
 * it is accepted does the ticket leave app.sale and become a receipt and a post-sale window. Cart,
 * customer and pending exchange stay in app.sale, while ChargeDialog holds just the typed texts
 * and the refusal.
 */
#include "venta/cobro.h"

#include "comun/fechas.h"
#include "db/clientes/clientes.h"
#include "estado/venta.h"
#include "printer/venta.h"
#include "servicios/comprobante.h"
#include "servicios/impresion.h"
#include "servicios/lectura.h"
#include "servicios/prenda.h"
#include "servicios/sesion.h"
#include "servicios/turno.h"
#include "venta/carrito.h"
#include "venta/entrada.h"
#include "venta/pago.h"
#include "widgets/campos.h"
#include "widgets/dialogo.h"
#include "widgets/formulario.h"

#include <fmt/format.h>

namespace tendora {

namespace {

// -- the sale

std::vector<std::string> summarize_sale(const CashSaleReceipt& sale, Cents due)
{
    std::vector<std::string> lines{fmt::format("Ticket {} · Total {}", sale.result.sale_id, format_money(due))};
    // Ways of paying that were not used get no line, so a sale in exact cash shows no card or
    // wallet amount.
    const auto add_if_paid = [&](std::string_view way, Cents amount) {
        if (amount > 0)
            lines.push_back(fmt::format("{}: {}", way, format_money(amount)));
    };
    add_if_paid("Monedero", sale.payment.wallet);
    if (sale.customer)
        lines.push_back(fmt::format("{} · monedero {}", sale.customer->name, format_money(sale.customer->balance)));
    add_if_paid("Efectivo recibido", sale.payment.cash);
    add_if_paid("Tarjeta", sale.payment.card);
    add_if_paid("Transferencia", sale.payment.transfer);
    return lines;
}

/// The sale stands whatever happens here: a wallet that cannot be read back is left off the receipt.
void hand_over_sale(App& app, const CashPayment& payment, const CashSaleResult& result, Cents rest)
{
    // The payment is the caller's own copy, with customer and exchange already in it, so it stays
    // whole when the ticket is taken out of app.sale.
    CashSaleReceipt sale{.cart = take_sold_ticket(app), .payment = payment, .result = result};
    if (payment.customer_id) {
        // Read after the sale, so the balance is what is left: $80.00 used out of $80.00 shows as
        // $0.00. A failed read and a missing customer both end as nullopt.
        sale.customer = get_wallet_summary(app.db, *payment.customer_id).value_or(std::nullopt);
        sale.wallet = load_wallet_config(app.db).value_or(WalletConfig{});
    }
    TicketDoc receipt = build_cash_sale_receipt(app.settings, get_logged_in_user(app).name, sale);
    // The last argument is true only when cash came in; a card sale prints its receipt and leaves
    // the drawer shut.
    print_customer_receipt(app, receipt, payment.cash > 0);
    // Keeps change, money received and what had to be covered without the wallet. For $280.00 with
    // $80.00 from the wallet, $150.00 by transfer and $100.00 in cash that is $50.00, $250.00 and
    // $200.00.
    if (payment.cash > 0)
        app.sale.last_change = LastChange{result.change, payment.cash + payment.card + payment.transfer, rest};
    // The total shown adds the wallet part back to the rest, $200.00 + $80.00 = $280.00 in that
    // example. The receipt is moved in here, so it has to be printed before.
    show_post_sale_dialog(app, {.title = "Venta registrada",
                                .lines = summarize_sale(sale, rest + payment.wallet),
                                .highlight = std::pair("Cambio: " + format_money(result.change), color::green),
                                .receipt = std::move(receipt),
                                .phone = sale.customer ? sale.customer->phone : ""});
}

/// Returns whether the dialog stays open.
bool charge_and_print_sale(ChargeDialog& dialog, App& app, const Tender& tender)
{
    // While an amount is being typed its comma is tolerated, and "1,25" counts as 125; this is
    // where it is stopped, before anything is registered.
    dialog.error = refuse_decimal_comma({dialog.cash_received, dialog.card, dialog.transfer, dialog.wallet_amount});
    if (!dialog.error.empty())
        return true;
    // Asked again although opening the window asked too, because the sale is booked on this shift.
    // Without one the window closes and the ticket stays.
    const std::optional<Id> shift = ensure_shift_started(app);
    if (!shift)
        return false;
    CashPayment payment = tender.payment;
    payment.exchange = app.sale.pending_exchange;
    // The day may have changed since the exchange was begun, so the date at the head of sold_at is
    // compared at the moment of charging.
    if (payment.exchange && !payment.exchange->sold_at.starts_with(today_text())) {
        dialog.error = "Solo se pueden cancelar o cambiar tickets del mismo día. Cancela el cambio.";
        return true;
    }
    if (app.sale.sale_customer)
        payment.customer_id = app.sale.sale_customer->customer_id;
    const auto sold =
        register_cash_sale(app.db, get_acting_user(app), *shift, app.sale.cart, payment, app.sale.cart_source());
    // The ticket is handed over only on success. After a refusal cart, customer, exchange and
    // typed amounts are all still there for another try.
    if (sold)
        hand_over_sale(app, payment, *sold, tender.rest);
    else
        dialog.error = display_app_error(sold.error());
    return !sold;
}

// -- the window

/// Reads the customer again: a phone may have changed the wallet, or deleted them. Whom nobody can read stays.
AmountDue prepare_charge(App& app)
{
    SaleState& sale = app.sale;
    // A reference into app.sale: assigning to it below changes the customer of the ticket itself.
    std::optional<WalletSummary>& customer = sale.sale_customer;
    AmountDue due{.net = cart_total(sale.cart).net,
                  .exchange_credit = sale.pending_exchange ? sale.pending_exchange->credit : 0};
    if (!customer)
        return due;
    // Each lookup gives null when it could not be read, which is not the same as an answer that
    // says no.
    const bool* active = try_look_up(app, is_customer_active, customer->customer_id);
    const std::optional<WalletSummary>* wallet = try_look_up(app, get_wallet_summary, customer->customer_id);
    const WalletConfig* rule = try_look_up(app, load_wallet_config);
    // One failed read out of the three is enough. The flag travels with the amount due, and the
    // charge is then refused instead of passing for one without a wallet.
    due.unread_wallet = !active || !wallet || !rule;
    // Replaced only when everything was read. A customer who is no longer active is dropped here,
    // and the window shows its warning about a missing customer.
    if (!due.unread_wallet)
        customer = *active ? *wallet : std::nullopt;
    // An unread rule counts as on, so the wallet row does not vanish over a failed read. The limit
    // is the balance kept between zero and what is left to collect: $300.00 in the wallet for a
    // $120.00 ticket gives $120.00, a negative balance gives zero. to_collect() must not be
    // negative, or std::clamp has no valid range.
    if (customer && (!rule || rule->on))
        due.wallet_limit = std::clamp<Cents>(customer->balance, 0, due.to_collect());
    return due;
}

void draw_charge_total(Ui& ui, const AmountDue& due)
{
    ui.column({.gap = Vec{0, 0}}, [&](Ui& head) {
        if (due.exchange_credit > 0)
            label(head, fmt::format("Total {} · saldo a favor del cambio −{}", format_money(due.net),
                                    format_money(due.exchange_credit)));
        muted_label(head, due.exchange_credit > 0 ? "Por pagar" : "Total");
        large_amount(head, due.to_collect(), 48);
    });
}

void draw_wallet_cell(Ui& ui, ChargeDialog& dialog, Cents limit)
{
    constexpr float for_button = 170;
    money_field(ui, dialog.wallet_amount, {.width = ui.avail().x - for_button - ui.gap.x, .name = "Monedero"});
    if (!action_button(ui, "Usar " + format_money(limit), look::secondary, for_button).clicked)
        return;
    // Written as plain digits, the way a cashier would type it: 8005 cents become "80.05". The
    // zero padding matters, since "80.5" would be another amount.
    dialog.wallet_amount = fmt::format("{}.{:02}", limit / 100, limit % 100);
    ui.context.release_focus(); // the next Enter charges
}

/// Returns whether the cash is being typed.
bool draw_payment_grid(Ui& ui, ChargeDialog& dialog, const AmountDue& due, const Tender& tender)
{
    constexpr FormRow style{.pt = 20, .caption_width = 190};
    // An empty cash field with cash in the tender means that the exact amount is assumed. It is
    // shown as the field's hint, so the text stays empty and the next key starts a new amount.
    const bool exact = dialog.cash_received.empty() && tender.payment.cash > 0;
    const std::string assumed = exact ? format_money(tender.payment.cash) : "";
    Response cash;
    form_row(ui, "Efectivo recibido:", style, [&](Ui& cell) {
        // After a refusal the same text is selected when focus returns, so "1250" replaces a
        // refused "1,25" instead of being added to it.
        cash = money_field(cell, dialog.cash_received,
                           {.width = 0,
                            .focus = true,
                            .select_all = dialog.cash_received == dialog.refused_cash,
                            .hint = assumed,
                            .name = "Efectivo"});
    });
    form_row(ui, "Tarjeta:", style,
             [&](Ui& cell) { money_field(cell, dialog.card, {.width = 0, .name = "Tarjeta"}); });
    form_row(ui, "Transferencia:", style,
             [&](Ui& cell) { money_field(cell, dialog.transfer, {.width = 0, .name = "Transferencia"}); });
    if (due.wallet_limit > 0)
        form_row(ui, "Monedero:", style, [&](Ui& cell) { draw_wallet_cell(cell, dialog, due.wallet_limit); });
    return cash.focused;
}

void draw_customer_line(Ui& ui, const WalletSummary& customer)
{
    const std::string text =
        fmt::format("Cliente: {} · monedero {}", customer.name, format_money(customer.balance));
    label_wrapped(ui, text, shrink_to_fit(ui, text, {.color = color::muted}, ui.avail().x));
}

void draw_no_customer_warning(Ui& ui)
{
    constexpr FrameStyle box{
        .fill = rgb(255, 244, 214), .line = rgb(230, 190, 90), .radius = 8, .pad = {12, 8}, .shadow = color::clear};
    framed(ui, box, [](Ui& inside) {
        inside.fill_width();
        inside.gap.y = 2;
        label(inside, "⚠ No registraste cliente para esta venta.", {.pt = 20, .color = color::caution});
        label_wrapped(inside, "Si es de un cliente, toca Regresar y escribe su teléfono. Si no, cobra normal.",
                      {.pt = 15, .color = color::caution});
    });
}

// A problem goes before any amount. Negative change is what is missing: $400.00 for a ticket of
// $430.50 gives −$30.50 and is shown as "Falta: $30.50".
void draw_charge_summary(Ui& ui, const Tender& tender)
{
    if (!tender.problem.empty())
        verdict_line(ui, tender.problem);
    else if (tender.change < 0)
        verdict_line(ui, "Falta: " + format_money(-tender.change), {.pt = 28, .semi = true, .color = color::red});
    else
        verdict_line(ui, "Cambio: " + format_money(tender.change), {.pt = 30, .semi = true, .color = color::green});
}

/// Returns whether the dialog stays open.
bool show_charge_dialog(ChargeDialog& dialog, App& app, Ui& ui)
{
    // Must run before anything is drawn, as it may drop the customer that the lines below show.
    const AmountDue due = prepare_charge(app);
    ui.gap.y = 10;
    draw_charge_total(ui, due);
    ui.space(2);
    const auto typed = [&] {
        return fmt::format("{} {} {} {}", dialog.cash_received, dialog.card, dialog.transfer, dialog.wallet_amount);
    };
    // The four texts are compared around the drawing, so an old error goes away as soon as one of
    // them is edited, by key or by the wallet button.
    const std::string before = typed();
    const bool types_cash = draw_payment_grid(ui, dialog, due, read_tender(dialog, due));
    if (typed() != before)
        dialog.error.clear();
    // Read a second time because the fields may have changed in this very frame. The first reading
    // only served the hint; the summary, the button and the charge all use this one.
    const Tender tender = read_tender(dialog, due);
    ui.space(2);
    ui.gap.y = 8;
    if (const std::optional<WalletSummary>& customer = app.sale.sale_customer)
        draw_customer_line(ui, *customer);
    else
        draw_no_customer_warning(ui);
    separator(ui);
    if (dialog.error.empty() || !tender.covers()) // no change is given for a charge that was refused
        draw_charge_summary(ui, tender);
    window_error(ui, dialog.error);
    const Answer answer =
        answer_buttons(ui, "Cobrar (Enter)", "Regresar (Esc)", tender.covers(), look::primary, 56);
    if (answer == Answer::Yes && !charge_and_print_sale(dialog, app, tender))
        return false;
    // Reached when the charge was refused or when Enter came with too little money. The cash text
    // is marked as refused in both cases.
    if (answer == Answer::Yes || ui.key(Key::enter)) {
        dialog.refused_cash = dialog.cash_received;
        if (types_cash)
            ui.context.release_focus(); // it comes back with the text selected
    }
    return answer != Answer::No;
}

// The order matters: what is still typed may add a piece, so it is taken in before the cart is
// judged, and no shift is asked for while the cart is unsound.
bool check_ready_to_charge(App& app)
{
    if (!take_in_entry(app))
        return false;
    const Result<void> sound = validate_cart(app.sale.cart);
    if (!sound)
        set_status_error(app, display_app_error(sound.error()));
    return sound && ensure_shift_started(app);
}

} // namespace

bool draw_dialog(ChargeDialog& dialog, App& app, Ui& ui)
{
    return dialog_window(ui, "Cobrar", 612, [&](Ui& body) { return show_charge_dialog(dialog, app, body); });
}

void open_charge_dialog(App& app)
{
    if (check_ready_to_charge(app))
        app.modal = ChargeDialog{};
}

bool check_ready_to_pay_later(App& app)
{
    // A pending exchange ends the check here, before the entry is taken in or a shift is asked
    // for.
    if (app.sale.pending_exchange)
        set_status_error(app, "Un cambio se cobra de contado (F12).");
    return !app.sale.pending_exchange && check_ready_to_charge(app);
}

} // namespace tendora
