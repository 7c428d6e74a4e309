/*
 * Turns one payroll entry into a ticket document: the shared receipt heading, who is paid and for
 * which period, the amounts between two separators, and a line to sign on. The total is taken from
 * the entry as it stands, not added up again here. The shop's closing lines are not added, even
 * when the settings have some.
 */
#include "printer/nomina.h"

#include "comun/codigos.h"
#include "comun/nomina.h"
#include "printer/recibos.h"

#include <fmt/format.h>

namespace tendora {
namespace {

void push_amounts(TicketDoc& doc, const PayrollEntry& payment)
{
    doc.push_label_value(payment.kind == PayrollKind::wage ? "Sueldo" : "Monto", format_money(payment.base));
    // What is added or taken off gets a line when it is above zero, so a plain wage shows its base
    // and TOTAL.
    if (payment.extra_pay > 0)
        doc.push_label_value(fmt::format("Horas extra ({})", format_minutes_as_hours(payment.extra_minutes)),
                             format_money(payment.extra_pay));
    if (payment.other > 0)
        doc.push_label_value("Bono u otro", format_money(payment.other));
    // Deductions are held as a positive amount and get their minus sign here: 20'000 prints as
    // -$200.00.
    if (payment.deductions > 0)
        doc.push_label_value("Descuentos", "-" + format_money(payment.deductions));
    doc.push_label_value("TOTAL", format_money(payment.total), Bold::Yes);
}

} // namespace

TicketDoc build_payroll_receipt(const GeneralSettings& settings, std::string_view cashier,
                                const PayrollEntry& payment)
{
    TicketDoc doc = new_ticket_doc(settings, cashier, "RECIBO DE PAGO");
    doc.push_text_line(fmt::format("Folio de pago: {} · Registró: {}", payment.id, payment.paid_by_name));
    doc.push_text_line("Para: " + payment.user_name);
    doc.push_text_line("Concepto: " + payment.kind);
    doc.push_text_line(fmt::format("Periodo: {} al {}", day_text_to_display(payment.period_from),
                                   day_text_to_display(payment.period_to)));
    doc.push_separator();
    push_amounts(doc, payment);
    if (!payment.note.empty())
        doc.push_text_line("Nota: " + payment.note);
    doc.push_separator();
    doc.push_text_line("Recibí de conformidad:");
    doc.push_text_line("");
    doc.push_text_line("");
    doc.push_centered_text("______________________");
    doc.push_centered_text(payment.user_name);
    return doc;
}

} // namespace tendora
