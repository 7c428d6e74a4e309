/*
 * Appends to a receipt the block that tells a customer the total, the payments, the balance and
 * the deadline of a layaway.
 */
#include "printer/apartado.h"

#include "comun/fechas.h"
#include "comun/vencimiento.h"

#include <fmt/format.h>

namespace tendora {

void push_layaway_section(TicketDoc& doc, Cents total, Cents paid, std::string_view due_date)
{
    doc.push_separator();
    doc.push_centered_text("TU APARTADO", Bold::Yes);
    doc.push_label_value("Total del apartado", format_money(total));
    doc.push_label_value("Llevas abonado", format_money(paid));
    doc.push_label_value("TE FALTA", format_money(subtract_money(total, paid)), Bold::Yes);
    doc.push_centered_text(fmt::format("Liquida a más tardar el {}", day_text_to_display(due_date)), Bold::Yes);
    // A due date that cannot be read still appears as text above, but has no line of days.
    if (const auto days = days_until(due_date))
        doc.push_centered_text(fmt::format("({})", describe_days_left(*days)));
    doc.push_separator();
}

} // namespace tendora
