/*
 * Builds the parts that receipts share. A document starts with the heading, a sale adds its ticket
 * number, pieces and totals, and the caller then pushes its own lines and finally the footer.
 * Lines are appended in the order of the calls, so that order is the order on paper. Amounts are
 * in cents until they are formatted.
 */
#include "printer/recibos.h"

#include "comun/fechas.h"
#include "comun/texto.h"

#include <fmt/format.h>

namespace tendora {
namespace {

// Header and footer come as free text. Trimming each line also removes the "\r" of "\r\n", and
// lines left empty are dropped.
void push_centered_lines(TicketDoc& doc, std::string_view text)
{
    for (const std::string& line : split(text, '\n'))
        if (const std::string_view trimmed = trim(line); !trimmed.empty())
            doc.push_centered_text(std::string(trimmed));
}

// For 1 x 25000 and 3 x 12000 with 5000 off, plus 1050 off the ticket, the subtotal is 61000, the
// discounts 6050 and the total 54950.
void push_totals(TicketDoc& doc, std::span<const SaleItem> items, Cents ticket_discount)
{
    Cents subtotal = 0;
    Cents discounts = ticket_discount;
    for (const SaleItem& item : items) {
        subtotal = add_money(subtotal, multiply_money(item.price, item.qty));
        // An item's discount is for its whole line, so it is not multiplied by the quantity.
        discounts = add_money(discounts, item.discount);
    }

    if (discounts > 0) {
        doc.push_label_value("Subtotal", format_money(subtotal));
        // Discounts on pieces were already printed under their items; the one on the ticket has no
        // other place.
        if (ticket_discount > 0)
            doc.push_label_value("Descuento al ticket", "-" + format_money(ticket_discount));
        doc.push_label_value("Total de descuentos", "-" + format_money(discounts));
    }
    doc.push_label_value("TOTAL", format_money(subtract_money(subtotal, discounts)), Bold::Yes);
}

} // namespace

TicketDoc new_ticket_doc(const GeneralSettings& settings, std::string_view cashier, std::string_view title)
{
    TicketDoc doc;
    doc.push_title(settings.business_name);
    push_centered_lines(doc, settings.ticket_header);
    doc.push_separator();
    doc.push_centered_text(std::string(title), Bold::Yes);
    // The time is read when the document is built, so printing the same document later keeps it.
    doc.push_text_line("Fecha: " + timestamp_to_display(now_timestamp()));
    doc.push_text_line(fmt::format("Atendió: {}", cashier));
    return doc;
}

TicketDoc new_sale_ticket_doc(const GeneralSettings& settings, std::string_view cashier, std::string_view title,
                              Id ticket, std::span<const SaleItem> items, Cents ticket_discount)
{
    TicketDoc doc = new_ticket_doc(settings, cashier, title);
    doc.push_text_line(fmt::format("Ticket: {}", ticket));
    push_item_lines(doc, items);
    push_totals(doc, items, ticket_discount);
    return doc;
}

void push_item_lines(TicketDoc& doc, std::span<const SaleItem> items)
{
    doc.push_separator();
    for (const SaleItem& item : items) {
        // A single piece fits its price beside the description; other quantities need a second
        // line to show the multiplication.
        if (item.qty == 1) {
            doc.push_label_value(item.description, format_money(item.price));
        } else {
            doc.push_text_line(item.description);
            doc.push_label_value(fmt::format("  {} x {}", item.qty, format_money(item.price)),
                                 format_money(multiply_money(item.price, item.qty)));
        }
        if (item.discount > 0)
            doc.push_label_value("  Descuento", "-" + format_money(item.discount));
    }
    doc.push_separator();
}

void push_ticket_footer(TicketDoc& doc, const GeneralSettings& settings)
{
    doc.push_separator();
    push_centered_lines(doc, settings.ticket_footer);
}

} // namespace tendora
