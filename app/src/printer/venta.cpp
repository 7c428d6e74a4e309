/*
 * Builds the receipts for cash sales, credit sales, layaways, copies and cancellations. Each
 * builder starts from a shared heading, appends the lines of its own case and ends with the shop's
 * footer. Payments, change and balances come ready from the caller and are just formatted. The
 * builders keep no state, and the order of their pushes is the order on paper.
 */
#include "printer/venta.h"

#include "comun/codigos.h"
#include "comun/fechas.h"
#include "comun/texto.h"
#include "printer/apartado.h"
#include "printer/recibos.h"

#include <fmt/format.h>

#include <algorithm>

namespace tendora {

namespace {

// Leaves out payment methods that were not used: a sale paid with 20000 in cash and nothing else
// shows "Efectivo" alone.
void push_if_paid(TicketDoc& doc, std::string label, Cents amount)
{
    if (amount > 0)
        doc.push_label_value(std::move(label), format_money(amount));
}

void push_wallet_lines(TicketDoc& doc, const WalletSummary& customer, const WalletConfig& rule, Cents spent)
{
    doc.push_text_line("Cliente: " + customer.name);
    // Points spent are part of how the sale was paid, so they are shown before the check that
    // hides the rest when the rule is off.
    if (spent > 0)
        doc.push_label_value("Pagado con puntos", format_points(spent));
    if (!rule.on)
        return;
    doc.push_label_value("Tus puntos", format_points(customer.balance), Bold::Yes);
    // Both numbers must be above zero for the promise to make sense. With `every` at 50000 and
    // `progress` at 12000 it asks for $380.00 more; progress beyond `every` gives $0.00 instead of
    // a negative amount.
    if (rule.reward > 0 && rule.every > 0)
        doc.push_text_line(fmt::format("Compra {} más y ganas {}",
                                       format_money(std::max<Cents>(0, rule.every - customer.progress)),
                                       format_points(rule.reward)));
}

} // namespace

TicketDoc build_cash_sale_receipt(const GeneralSettings& settings, std::string_view cashier,
                                  const CashSaleReceipt& sale)
{
    const CashPayment& payment = sale.payment;
    TicketDoc doc =
        new_sale_ticket_doc(settings, cashier, "VENTA", sale.result.sale_id, sale.cart.items, sale.cart.discount);
    // Depends on there being an exchange, not on the amount, so the number of the exchanged ticket
    // is printed even with a credit of zero.
    if (payment.exchange)
        doc.push_label_value(fmt::format("Saldo a favor (cambio ticket {})", payment.exchange->sale_id),
                             format_money(sale.result.exchange_credit));
    push_if_paid(doc, "Efectivo", payment.cash);
    push_if_paid(doc, "Tarjeta", payment.card);
    push_if_paid(doc, "Transferencia", payment.transfer);
    // Printed even when it is zero, unlike the methods above it.
    doc.push_label_value("Cambio", format_money(sale.result.change), Bold::Yes);
    // A sale without a customer skips the whole wallet part, including points spent.
    if (sale.customer)
        push_wallet_lines(doc, *sale.customer, sale.wallet, payment.wallet);
    push_ticket_footer(doc, settings);
    return doc;
}

TicketDoc build_credit_sale_receipt(const GeneralSettings& settings, std::string_view cashier,
                                    const CreditSaleReceipt& sale)
{
    TicketDoc doc =
        new_sale_ticket_doc(settings, cashier, "VENTA A CRÉDITO", sale.ticket, sale.cart.items, sale.cart.discount);
    doc.push_text_line("Cliente: " + sale.customer_name);
    // With nothing paid at the start the line is left out, and the method is then not named
    // anywhere on the receipt.
    push_if_paid(doc, fmt::format("Pago inicial ({})", payment_method_label(sale.terms.method)),
                 sale.terms.initial_payment);
    doc.push_label_value("Saldo pendiente", format_money(sale.balance), Bold::Yes);
    doc.push_text_line("Firma: ______________________");
    push_ticket_footer(doc, settings);
    return doc;
}

// The layaway's number serves twice: as the ticket number in the shared part and, with "A-" before
// it, as the layaway's own.
TicketDoc build_new_layaway_receipt(const GeneralSettings& settings, std::string_view cashier,
                                    const NewLayawayReceipt& layaway)
{
    const Cart& cart = layaway.cart;
    TicketDoc doc = new_sale_ticket_doc(settings, cashier, "APARTADO", layaway.layaway, cart.items, cart.discount);
    doc.push_text_line(fmt::format("Apartado: A-{}", layaway.layaway));
    doc.push_text_line("Cliente: " + layaway.customer.name);
    // The place is worked out from the customer's name, so a change to the name can change this
    // line.
    doc.push_text_line(fmt::format("Lugar: {}", classify_customer_zone(layaway.customer.name)));
    if (!layaway.customer.phone.empty())
        doc.push_text_line("Tel.: " + layaway.customer.phone);
    doc.push_label_value(fmt::format("Anticipo ({})", payment_method_label(layaway.method)),
                         format_money(layaway.deposit));
    // Takes the net total of the cart, not the sum of its prices, together with the deposit shown
    // just above.
    push_layaway_section(doc, cart_total(cart).net, layaway.deposit, layaway.due_date);
    push_ticket_footer(doc, settings);
    return doc;
}

TicketDoc build_ticket_copy(const GeneralSettings& settings, std::string_view cashier, const SaleDetail& ticket)
{
    const Sale& sale = ticket.sale;
    TicketDoc doc = new_sale_ticket_doc(settings, cashier, "COPIA DE TICKET", sale.id, ticket.items, sale.discount);
    // The heading carries the time of the copy and whoever prints it, so the sale's own date and
    // seller are added here.
    doc.push_text_line("Fecha de venta: " + timestamp_to_display(sale.created_at));
    doc.push_text_line("Vendió: " + sale.cashier_name);
    if (!sale.customer_name.empty())
        doc.push_text_line("Cliente: " + sale.customer_name);

    push_if_paid(doc, "Efectivo", sale.cash);
    push_if_paid(doc, "Tarjeta", sale.card);
    push_if_paid(doc, "Transferencia", sale.transfer);
    // Points have their own format, so push_if_paid, which formats money, does not serve here.
    if (sale.wallet_used > 0)
        doc.push_label_value("Pagado con puntos", format_points(sale.wallet_used));
    push_if_paid(doc, "Saldo a favor (cambio)", sale.credit_used);
    push_if_paid(doc, "Cambio", sale.change_given);

    // A cancelled sale keeps its pieces, totals and payments on the copy; this mark is what tells
    // it from a valid one.
    if (sale.is_cancelled())
        doc.push_centered_text("*** CANCELADO ***", Bold::Yes);
    push_ticket_footer(doc, settings);
    return doc;
}

// Starts from the plain heading, since it lists no pieces or totals: the number in the text is
// that of the cancelled ticket.
TicketDoc build_cancellation_receipt(const GeneralSettings& settings, std::string_view cashier, Id ticket,
                                     std::string_view reason, Cents cash_refund)
{
    TicketDoc doc = new_ticket_doc(settings, cashier, "CANCELACIÓN");
    doc.push_text_line(fmt::format("Ticket cancelado: {}", ticket));
    doc.push_text_line(fmt::format("Motivo: {}", reason));
    // Printed at zero too, so the paper states that no cash was handed back.
    doc.push_label_value("Devuelto en efectivo", format_money(cash_refund), Bold::Yes);
    push_ticket_footer(doc, settings);
    return doc;
}

} // namespace tendora
