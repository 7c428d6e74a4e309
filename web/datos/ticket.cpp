/*
 * Gathers what a phone shows of one ticket: its lines and their sums, the ways it was paid, and
 * the entries of the audit log that name it. `load_ticket_page` decides whether the user may see
 * the sale and hands it to `build_ticket_detail`, which fills one `TicketDetail` step by step. The
 * history has to be read before the status is settled, because an exchange is known only from
 * there.
 */
#include "web/datos/ticket.h"

#include "comun/codigos.h"
#include "web/base/textos.h"

#include <fmt/core.h>

#include <algorithm>

namespace tendora::web {
namespace {

// An amount of 0 or less gives nothing, so a ticket without discount or change carries no text for
// it.
std::optional<std::string> money_if_any(Cents amount)
{
    return amount > 0 ? std::optional(format_money(amount)) : std::nullopt;
}

ReadResult<void> add_lines(TillReader& till, TicketDetail& ticket)
{
    Cents subtotal = 0;
    // Starts with the discount on the whole ticket, and each line adds its own: 1000 on the ticket
    // and 500 on a line are shown as 1500.
    Cents discounts = ticket.venta.discount;
    const auto add_line = [&](const Row& row) {
        const std::int64_t pieces = row.integer(1);
        const Cents price = row.integer(2);
        const Cents discount = row.integer(3);
        const Cents gross = multiply_money(price, pieces);
        ticket.renglones.push_back({row.text(0), pieces, format_money(price), discount, format_money(discount),
                                    format_money(subtract_money(gross, discount))});
        ticket.piezas += pieces;
        // The subtotal is taken before discounts, the line's own amount after them: 2 pieces at
        // 15000 with 1000 off add 30000 here and show 29000.
        subtotal = add_money(subtotal, gross);
        discounts = add_money(discounts, discount);
    };
    TRY(till.each_row("SELECT description, qty, price, discount FROM sale_items WHERE sale_id=?1 ORDER BY id",
                      add_line, ticket.venta.id));
    ticket.subtotal_texto = format_money(subtotal);
    ticket.descuentos_texto = money_if_any(discounts);
    return {};
}

void add_payments(TicketDetail& ticket)
{
    const SaleRow& sale = ticket.venta;
    const auto add = [&](std::string label, Cents amount) {
        if (amount > 0)
            ticket.pagos.push_back({std::move(label), format_money(amount)});
    };
    // A delivered layaway gets a note in place of payments, since its money came in earlier.
    if (sale.kind == SaleKind::layaway) {
        ticket.nota = sale.ref_id
                          ? fmt::format("Se pagó con el anticipo y los abonos del apartado A-{}.", *sale.ref_id)
                          : "Se pagó con el anticipo y los abonos del apartado.";
    } else if (sale.kind == SaleKind::credit) {
        add("Pago inicial en efectivo", sale.cash);
        add("Pago inicial con tarjeta", sale.card);
        add("Pago inicial por transferencia", sale.transfer);
        // Reached with an empty list only if none of the three amounts was above 0.
        if (ticket.pagos.empty())
            ticket.nota = "Venta a crédito sin pago inicial.";
    } else {
        // What the customer handed over, with the change still in it; `cambio_texto` tells the
        // change.
        add("Efectivo recibido", sale.cash);
        add("Tarjeta", sale.card);
        add("Transferencia", sale.transfer);
        add("Saldo a favor de un cambio", sale.credit_used);
        add("Monedero del cliente", sale.monedero);
    }
}

TicketEvent make_event(std::string_view at, std::string who, std::string what, std::string detail)
{
    return {day_text_to_display(at), time_text_12h(at), std::move(who), std::move(what), std::move(detail)};
}

/// The audit log names a ticket only in its text. What follows the number keeps ticket 1 apart from ticket 12; what
/// is older than the ticket was said of a deleted one, which may have left its number in the same second.
Result<std::vector<TicketEvent>> read_history(TillReader& till, const SaleRow& sale)
{
    // The inner SELECT finds the last deletion of a ticket with this number in the second of the
    // sale, and only entries with a higher id count; without one it gives 0 and excludes nothing.
    // The last pattern finds exchanges that led to this ticket.
    return till.rows(
        "SELECT a.at, COALESCE(u.name,'—'), a.action, a.detail FROM audit a LEFT JOIN users u ON u.id=a.user_id"
        " WHERE a.at>=?2 AND a.id>(SELECT COALESCE(MAX(id),0) FROM audit"
        "  WHERE at=?2 AND action='borrar_ticket' AND detail LIKE 'Ticket '||?1||' (%') AND instr(a.detail,?1)"
        " AND (a.detail LIKE 'Ticket '||?1||':%' OR a.detail LIKE 'Ticket '||?1||' (%'"
        " OR a.detail LIKE 'Ticket '||?1||' →%' OR a.detail LIKE '%→ ticket '||?1||':%') ORDER BY a.id",
        [](const Row& row) {
            return make_event(row.text(0), row.text(1), audit_action_text(row.text(2)), row.text(3));
        },
        std::to_string(sale.id), sale.creada);
}

// The ticket before the arrow is the one that gave garments back; the one behind it came out of
// the exchange and must not be marked. The action is compared by its shown text, because the
// history no longer holds the code.
bool gave_garments_back(const TicketDetail& ticket)
{
    const std::string opening = fmt::format("Ticket {} →", ticket.venta.id);
    return std::ranges::any_of(ticket.historial, [&](const TicketEvent& event) {
        return event.que == audit_action_text("cambio") && event.detalle.starts_with(opening);
    });
}

} // namespace

ReadResult<TicketDetail> build_ticket_detail(TillReader& till, const SaleRow& sale)
{
    const auto reading = TRY(ReadTransaction::begin(till));
    TicketDetail ticket{.venta = sale,
                        .tipo = sale.tipo,
                        .total_texto = sale.total_texto,
                        .cambio_texto = money_if_any(sale.change_given)};
    TRY(add_lines(till, ticket));
    add_payments(ticket);
    ticket.historial = TRY(read_history(till, sale));
    // Cancellation goes first, so a cancelled ticket keeps that status even if garments were
    // exchanged before.
    if (sale.is_cancelled()) {
        ticket.cancelacion =
            make_event(sale.cancelled_at.value_or(""), sale.canceller.empty() ? "—" : sale.canceller, "Cancelación",
                       sale.cancel_reason);
    } else if (gave_garments_back(ticket)) {
        ticket.venta.estado = "cambio";
        ticket.venta.estado_texto = "Con cambio de prendas";
    }
    return ticket;
}

ReadResult<std::optional<TicketDetail>> load_ticket_page(TillReader& till, const ActiveUser& user, std::int64_t id)
{
    const auto reading = TRY(ReadTransaction::begin(till));
    const auto sale = TRY(load_sale(till, id));
    if (!sale)
        return std::nullopt;
    if (!user.is_admin()) {
        const auto open_shift = TRY(find_open_shift_id(till));
        // With no shift open, `open_shift` is empty and differs from whatever `turno_id` holds, so
        // an employee then sees no ticket.
        if (sale->user_id != user.id || sale->turno_id != open_shift)
            return std::nullopt;
    }
    return TRY(build_ticket_detail(till, *sale));
}

} // namespace tendora::web
