/*
 * Works out what a ticket is worth after some pieces come back, and takes those pieces off it.
 * `offer_exchange` only reads and records the ticket as it stood; `take_back_exchange_items` later
 * repeats the calculation and writes if nothing has changed in between. Both go through
 * `check_returned_pieces`, so the credit offered and the credit granted follow one rule.
 */
#include "db/ventas/devolucion.h"

#include "db/inventario/inventario.h"
#include "db/usuarios/usuarios.h"
#include "db/ventas/ventas.h"

#include <fmt/format.h>

#include <algorithm>

namespace tendora {
namespace {

Result<void> check_may_exchange(Db& db, const User& user, const std::optional<User>& approver)
{
    const Result<void> own_right = require_permission(db, user, Permission::Cancellations);
    // The approver counts only when the user lacks the right, and must still be an administrator
    // now. Without an approver the user's own refusal is returned.
    return own_right || !approver ? own_right : check_still_admin(db, *approver);
}

Result<void> shrink_line(Db& db, const StoredLine& before, const SaleItem& after)
{
    // Carries just the pieces that came back, so the stock rises by the difference and not by the
    // whole line.
    SaleItem returned = before.item;
    returned.qty -= after.qty;
    TRY(adjust_category_stock(db, {&returned, 1}, +1));
    if (after.qty == 0)
        return db.run("DELETE FROM sale_items WHERE id=?1", before.id);
    return db.run("UPDATE sale_items SET qty=?2, discount=?3 WHERE id=?1", before.id, after.qty, after.discount);
}

} // namespace

Result<TicketAfterReturn> check_returned_pieces(std::span<const SaleItem> lines, Cents discount, Cents total,
                                                std::span<const ReturnedPiece> pieces)
{
    TicketAfterReturn after{.lines = {lines.begin(), lines.end()}};
    for (const ReturnedPiece& piece : pieces) {
        if (piece.line < 0 || piece.line >= std::ssize(lines))
            return invalid("Esa prenda no está en el ticket.");
        if (piece.qty < 1)
            continue;
        SaleItem& line = after.lines[static_cast<std::size_t>(piece.line)];
        // Compares with what earlier entries left, so naming a line twice cannot return more than
        // it had.
        if (line.qty < piece.qty)
            return invalid("No puedes regresar más piezas de las que se vendieron.");
        take_off_pieces(line, piece.qty);
    }
    if (std::ranges::equal(lines, after.lines))
        return invalid("Elige las prendas que se van a cambiar.");

    // Lines of 20000 and 10000 with a ticket discount of 3000 were sold for 27000. If the second
    // comes back, 20000 is kept with a discount of 2000, and the credit is 27000 − 18000 = 9000.
    // It stops at 0 when the total is already below what is kept.
    const Cents kept = lines_amount(after.lines);
    after.discount = prorate(discount, kept, lines_amount(lines));
    after.credit = std::max<Cents>(0, subtract_money(total, subtract_money(kept, after.discount)));
    return after;
}

Result<ExchangeReturn> offer_exchange(Db& db, Id sale_id, const std::vector<ReturnedPiece>& pieces)
{
    const auto [sale, items] = TRY(require_sale(db, sale_id));
    const TicketAfterReturn after = TRY(check_returned_pieces(items, sale.discount, sale.total, pieces));
    return ExchangeReturn{pieces, sale_id, after.credit, sale.created_at, items};
}

Result<Cents> take_back_exchange_items(Db& db, const User& user, const ExchangeReturn& exchange)
{
    TRY(check_may_exchange(db, user, exchange.approver));
    const auto [sale, items] = TRY(require_sale(db, exchange.sale_id));
    if (!sale.is_cash_sale() || sale.is_cancelled())
        return invalid("Solo se hacen cambios de ventas de contado vigentes.");
    const TicketAfterReturn after = TRY(check_returned_pieces(items, sale.discount, sale.total, exchange.pieces));
    // The offer may be old: a correction or another exchange since then would make its credit
    // wrong.
    if (sale.created_at != exchange.sold_at || items != exchange.lines || after.credit != exchange.credit)
        return invalid(fmt::format("El ticket {} cambió desde que elegiste las prendas. Cancela el cambio y "
                                   "empiézalo otra vez en Tickets.",
                                   sale.id));

    // Lines are matched by position, so this must list them in the same order as `require_sale`.
    const std::vector<StoredLine> stored = TRY(load_sale_lines_with_ids(db, sale.id));
    for (std::size_t place = 0; place < stored.size(); ++place)
        if (after.lines[place].qty != stored[place].item.qty)
            TRY(shrink_line(db, stored[place], after.lines[place]));
    // Lowering the total by the credit keeps a later cancellation from paying it back again.
    TRY(db.run("UPDATE sales SET total=total-?2, discount=?3 WHERE id=?1", sale.id, after.credit, after.discount));
    return after.credit;
}

} // namespace tendora
