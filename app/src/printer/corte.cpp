/*
 * Builds the receipt of a cash cut by appending one section after another to a TicketDoc.
 * build_cash_cut_ticket sets the order; the helpers read the shift, the summary and the
 * withdrawals and add lines. Totals come from obtained_cash, expected_cash, card_total and
 * transfer_total, so that a total shown in two sections is the same in both. The counted part
 * appears once the shift has a count, which lets the same code print a shift that is still open.
 */
#include "printer/corte.h"

#include "comun/fechas.h"
#include "printer/recibos.h"

#include <fmt/format.h>

#include <cstdlib>
#include <ranges>

namespace tendora {
namespace {

void push_amount(TicketDoc& doc, std::string label, Cents amount, Bold bold = Bold::No)
{
    doc.push_label_value(std::move(label), format_money(amount), bold);
}

// Leaves the line out at zero or below. Lines that must appear even at $0.00, such as the
// withdrawals, go through push_amount.
void push_amount_if_any(TicketDoc& doc, std::string label, Cents amount)
{
    if (amount > 0)
        push_amount(doc, std::move(label), amount);
}

void push_section(TicketDoc& doc, std::string heading)
{
    doc.push_separator();
    doc.push_centered_text(std::move(heading), Bold::Yes);
}

void push_shift(TicketDoc& doc, const Shift& shift)
{
    doc.push_text_line(fmt::format("Turno {} de {}", shift.id, shift.opener));
    doc.push_text_line("Inicio: " + timestamp_to_display(shift.opened_at));
    // An open shift has no closing time and so no line for it.
    if (shift.closed_at)
        doc.push_text_line(
            fmt::format("Cierre: {} por {}", timestamp_to_display(*shift.closed_at), shift.closer.value_or("")));
}

void push_income(TicketDoc& doc, const CashSummary& summary)
{
    doc.push_separator();
    // Cash from sales and payments, less refunds and cancellations; opening cash, deposits and
    // withdrawals stay out. With 1,000 + 100 + 50 taken in, 20 refunded and 60 cancelled it is
    // $1,070.
    push_amount(doc, "Efectivo obtenido", obtained_cash(summary), Bold::Yes);
    doc.push_text_line("  (sin el dinero inicial)");
    push_amount(doc, "Vendido con tarjeta", card_total(summary), Bold::Yes);
    push_amount(doc, "Por transferencia", transfer_total(summary), Bold::Yes);
}

void push_drawer(TicketDoc& doc, const CashSummary& summary)
{
    push_section(doc, "EFECTIVO");
    push_amount(doc, "Dinero inicial", summary.opening_cash);
    push_amount(doc, "+ Ventas", summary.sales_cash);
    push_amount(doc, "+ Abonos crédito", summary.credit_payments_cash);
    push_amount(doc, "+ Apartados", summary.layaway_payments_cash);
    push_amount_if_any(doc, "+ Ingresos", summary.deposits);
    push_amount(doc, "- Retiros", summary.withdrawals);
    push_amount_if_any(doc, "- Devoluciones", summary.layaway_refunds);
    push_amount_if_any(doc, "- Cancelaciones", summary.cancellations_cash);
    // The signs in the labels tell how each amount enters: 500 + 1,000 + 100 + 50 + 30 - 400 - 20
    // - 60 gives $1,200. They are just text; the amounts themselves are positive.
    push_amount(doc, "Esperado", expected_cash(summary), Bold::Yes);
}

// Continues the cash section of push_drawer without a separator, so it has to come right after it.
// `expected` is the figure printed there as "Esperado".
void push_count(TicketDoc& doc, const Shift& shift, Cents counted, Cents expected)
{
    push_amount(doc, "Contado", counted, Bold::Yes);

    const Cents difference = subtract_money(counted, expected);
    const bool is_exact = std::abs(difference) <= cut_tolerance;
    if (is_exact)
        doc.push_text_line("Cuadró exacto");
    // A small difference is still printed, in plain type, below "Cuadró exacto"; beyond
    // cut_tolerance it is bold. A count of 1,180 against 1,200 gives "Faltante" $20.00.
    if (difference != 0)
        push_amount(doc, difference > 0 ? "Sobrante" : "Faltante", std::abs(difference),
                    is_exact ? Bold::No : Bold::Yes);

    if (!shift.recounts.empty())
        doc.push_text_line("Se volvió a contar. Conteos antes:");
    // Earlier counts in the order they are kept, numbered from 1; the one that stands is printed
    // as "Contado".
    for (int number = 1; const Cents count : shift.recounts)
        push_amount(doc, fmt::format("  {}o conteo", number++), count);

    if (shift.fondo_left > 0) {
        doc.push_separator();
        push_amount(doc, "Fondo que se queda en caja", shift.fondo_left, Bold::Yes);
        // Taken from what was counted, not from what was expected: 1,180 less the 500 that stay
        // gives $680.
        push_amount(doc, "Efectivo que se entrega", subtract_money(counted, shift.fondo_left), Bold::Yes);
    }
}

void push_card(TicketDoc& doc, const CashSummary& summary)
{
    push_section(doc, "TARJETA");
    push_amount(doc, "Ventas", summary.sales_card);
    push_amount(doc, "Abonos crédito", summary.credit_payments_card);
    push_amount(doc, "Apartados", summary.layaway_payments_card);
    push_amount_if_any(doc, "- Cancelaciones", summary.cancellations_card);
    push_amount(doc, "Total tarjeta", card_total(summary), Bold::Yes);
}

void push_transfers(TicketDoc& doc, const CashSummary& summary)
{
    push_section(doc, "TRANSFERENCIA");
    push_amount(doc, "Ventas", summary.sales_transfer);
    push_amount(doc, "Abonos crédito", summary.credit_payments_transfer);
    push_amount(doc, "Apartados", summary.layaway_payments_transfer);
    push_amount_if_any(doc, "- Cancelaciones", summary.cancellations_transfer);
    push_amount(doc, "Total transferencia", transfer_total(summary), Bold::Yes);
}

void push_tickets(TicketDoc& doc, const CashSummary& summary)
{
    doc.push_separator();
    push_amount(doc, fmt::format("Ventas contado ({})", summary.cash_sales_count), summary.cash_sales_total);
    push_amount(doc, "Descuentos", summary.discounts);
    // Sums the three ways of paying: 60 + 5 + 2 gives $67.
    push_amount(doc, fmt::format("Cancelaciones ({})", summary.cancelled_count),
                add_money(add_money(summary.cancellations_cash, summary.cancellations_card),
                          summary.cancellations_transfer));
    push_amount(doc, "Crédito otorgado", summary.credit_sales_total);
}

void push_withdrawals(TicketDoc& doc, std::span<const Movement> withdrawals)
{
    if (withdrawals.empty())
        return;
    push_section(doc, "RETIROS");
    // The list comes newest first; reversed, the receipt reads in the order of the day.
    for (const Movement& withdrawal : withdrawals | std::views::reverse) {
        push_amount(doc, fmt::format("{} {}", time_of_day(withdrawal.created_at), withdrawal.user_name),
                    withdrawal.amount);
        doc.push_text_line("  " + withdrawal.note);
        if (!withdrawal.authorizer.empty())
            doc.push_text_line("  Autorizó: " + withdrawal.authorizer);
    }
}

} // namespace

TicketDoc build_cash_cut_ticket(const GeneralSettings& settings, std::string_view cashier, const Shift& shift,
                                const CashSummary& summary, std::span<const Movement> withdrawals)
{
    TicketDoc doc = new_ticket_doc(settings, cashier, "CORTE DE CAJA");
    push_shift(doc, shift);
    push_income(doc, summary);
    push_drawer(doc, summary);
    if (shift.counted_cash)
        push_count(doc, shift, *shift.counted_cash, expected_cash(summary));
    push_card(doc, summary);
    push_transfers(doc, summary);
    push_tickets(doc, summary);
    push_withdrawals(doc, withdrawals);
    if (!shift.notes.empty()) {
        doc.push_separator();
        doc.push_text_line("Notas: " + shift.notes);
    }
    doc.push_text_line("");
    doc.push_text_line("Firma: ______________________");
    return doc;
}

} // namespace tendora
