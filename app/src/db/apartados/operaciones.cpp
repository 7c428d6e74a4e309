/// A layaway's life: made, paid, and then delivered, cancelled or deleted.
#include "comun/fechas.h"
#include "comun/texto.h"
#include "db/apartados/apartados.h"
#include "db/base/bitacora.h"
#include "db/caja/asientos.h"
#include "db/caja/caja.h"
#include "db/clientes/clientes.h"
#include "db/inventario/inventario.h"
#include "db/monedero/monedero.h"
#include "db/papelera/papelera.h"
#include "db/usuarios/usuarios.h"
#include "db/ventas/ventas.h"

#include <fmt/format.h>

#include <utility>

namespace tendora {
namespace {

// Accepts today or later, written exactly as the store writes a day. Formatting the parsed day and
// comparing it with the input rejects any other spelling that the parser might let through, such
// as a day followed by a time.
Result<void> check_due_date(std::string_view due_date)
{
    const auto day = parse_stored_day(due_date);
    if (!day || to_stored_day(*day) != due_date || *day < local_today())
        return invalid("La fecha límite no es válida.");
    return {};
}

/// The ticket's discount comes off the first line, even below zero: the lines must add up to the total.
Result<void> insert_layaway_items(Db& db, Id id, const Cart& cart)
{
    // `std::exchange` hands the discount to the first line and leaves zero for the rest. The
    // stored price is the amount of the whole line, not of one piece: 2 × 500 with a ticket
    // discount of 5,000 is stored as qty 2, price -4,000.
    Cents ticket_discount = cart.discount;
    for (const SaleItem& item : cart.items)
        TRY(db.run("INSERT INTO layaway_items(layaway_id,category_id,description,qty,price) VALUES(?1,?2,?3,?4,?5)",
                   id, item.category_id, trim(item.description), item.qty,
                   line_amount(item) - std::exchange(ticket_discount, 0)));
    return {};
}

/// What paying, delivering and cancelling all begin with.
Result<Layaway> require_active_layaway(Db& db, Id shift_id, Id id)
{
    // Callers run this inside their transaction, so the status and the amounts they decide on
    // belong to the same transaction as what they then write.
    TRY(check_shift_open(db, shift_id));
    Layaway layaway = TRY(require_layaway(db, id));
    if (!layaway.is_active())
        return invalid("Ese apartado ya no está activo.");
    return layaway;
}

// Doesn't look at the former status; callers must have passed `require_active_layaway` first.
Result<void> close_layaway(Db& db, Id id, std::string_view status, std::string_view at)
{
    return db.run("UPDATE layaways SET status=?2, closed_at=?3 WHERE id=?1", id, status, at);
}

// Needs the true quantities. The sale form of the items can turn three blouses into one piece, and
// would put back only one.
Result<void> restock_layaway(Db& db, Id id)
{
    const auto items = TRY(list_layaway_items_for_restock(db, id));
    return adjust_category_stock(db, items, +1);
}

// Gives back `paid` as it was read, card payments and the imported part included, so the drawer
// may need more cash than this layaway ever brought in. The check comes before the movement, which
// would otherwise change the cash being checked.
Result<void> refund_layaway(Db& db, const User& user, Id shift_id, const Layaway& layaway)
{
    TRY(check_drawer_holds(db, shift_id, layaway.paid));
    TRY(insert_movement(db,
                        {shift_id, user.id, now_timestamp(), MovementKind::layaway_refund, layaway.customer_id,
                         layaway.id, "Devolución por cancelación"},
                        PaymentMethod::cash, layaway.paid));
    return {};
}

/// The lines of an imported layaway are the previous system's words: they make no categories here.
Result<void> insert_delivered_items(Db& db, Id sale_id, Id layaway_id)
{
    const auto items = TRY(load_layaway_items_as_sale_items(db, layaway_id));
    const std::string import_ref = TRY(get_layaway_import_ref(db, layaway_id));
    if (import_ref.empty())
        return insert_sale_items(db, sale_id, items);
    // Leaves out `category_id`, so the lines stay without a category.
    for (const SaleItem& item : items)
        TRY(db.run("INSERT INTO sale_items(sale_id,description,qty,price) VALUES(?1,?2,?3,?4)", sale_id,
                   item.description, item.qty, item.price));
    return {};
}

} // namespace

// Checks the cart, the permission, the method, the deposit and the date before opening the
// transaction; the shift and the customer are checked inside it, ahead of the first write. From
// there the layaway, its items, the stock, the deposit and the audit row stand or fall together.
Result<Id> create_layaway(Db& db, const User& user, Id shift_id, Id customer_id, const Cart& cart,
                          std::string_view due_date, Cents deposit, std::string_view method, CartSource source)
{
    TRY(validate_cart(cart));
    const CartTotal total = cart_total(cart);
    if (total.discounts > 0)
        TRY(require_permission(db, user, Permission::Discounts));
    TRY(check_payment_method(method));
    // A deposit equal to the total passes: such a layaway can be delivered at once.
    if (deposit > total.net)
        return invalid("El anticipo no puede ser mayor al total.");
    TRY(check_due_date(due_date));

    auto tx = TRY(Transaction::begin(db));
    TRY(check_shift_open(db, shift_id));
    TRY(require_active_customer(db, customer_id));
    // One reading of the clock, so the layaway and its deposit carry the same time.
    const std::string now = now_timestamp();
    TRY(db.run("INSERT INTO layaways(customer_id,user_id,created_at,due_date,total) VALUES(?1,?2,?3,?4,?5)",
               customer_id, user.id, now, due_date, total.net));
    // Must be read before the items go in, because each insert replaces it.
    const Id id = db.last_insert_id();
    TRY(insert_layaway_items(db, id, cart));
    TRY(adjust_category_stock(db, cart.items, -1));
    // Without a deposit there is no movement at all, rather than one of zero.
    if (deposit > 0)
        TRY(insert_movement(db,
                            {shift_id, user.id, now, MovementKind::layaway_payment, customer_id, id, "Anticipo"},
                            method, deposit));
    TRY(write_audit(
        db, user.id, "apartado",
        fmt::format("Apartado {}: {}, anticipo {}", id, format_money(total.net), format_money(deposit))));
    // Inside the transaction, so a failure here undoes the layaway as well.
    TRY(empty_sold_draft(db, source));
    TRY(tx.commit());
    return id;
}

// Updates no column of the layaway: the movement is the payment, and the next reading of the
// layaway counts it in `paid`.
Result<void> write_layaway_payment(Db& db, const User& user, Id shift_id, Id id, Cents amount,
                                   std::string_view method)
{
    TRY(check_instalment(amount, method));
    const Layaway layaway = TRY(require_active_layaway(db, shift_id, id));
    // Paying exactly what remains is allowed and leaves the layaway active; delivery is a separate
    // step. With 50 remaining, 50 goes in and 51 is refused.
    if (amount > layaway.remaining())
        return invalid(fmt::format("El abono es mayor a lo que resta ({}).", format_money(layaway.remaining())));
    TRY(insert_movement(
        db, {shift_id, user.id, now_timestamp(), MovementKind::layaway_payment, layaway.customer_id, id, "Abono"},
        method, amount));
    return write_audit(db, user.id, "abono_apartado",
                       fmt::format("Apartado {}: {} ({})", id, format_money(amount), method));
}

Result<void> register_layaway_payment(Db& db, const User& user, Id shift_id, Id id, Cents amount,
                                      std::string_view method)
{
    // Opened before the layaway is read, so that the amount remaining and the payment checked
    // against it share a transaction.
    auto tx = TRY(Transaction::begin(db));
    TRY(write_layaway_payment(db, user, shift_id, id, amount, method));
    return tx.commit();
}

Result<void> write_layaway_cancellation(Db& db, const User& user, Id shift_id, Id id, bool refund)
{
    TRY(require_permission(db, user, Permission::CancelLayaways));
    const Layaway layaway = TRY(require_active_layaway(db, shift_id, id));
    // With nothing paid there is nothing to return, and the drawer isn't checked. Without
    // `refund`, the payments stay where they are as movements of their shifts.
    if (refund && layaway.paid > 0)
        TRY(refund_layaway(db, user, shift_id, layaway));
    // The new status also keeps a later deletion from putting the pieces back a second time, as
    // `purge_layaway_records` restocks only active ones.
    TRY(close_layaway(db, id, LayawayStatus::cancelled, now_timestamp()));
    TRY(restock_layaway(db, id));
    return write_audit(db, user.id, "cancelar_apartado",
                       fmt::format("Apartado {}{}", id, refund ? " con devolución" : ""));
}

Result<void> cancel_layaway(Db& db, const User& user, Id shift_id, Id id, bool refund)
{
    auto tx = TRY(Transaction::begin(db));
    TRY(write_layaway_cancellation(db, user, shift_id, id, refund));
    return tx.commit();
}

Result<Id> deliver_layaway(Db& db, const User& user, Id shift_id, Id id)
{
    auto tx = TRY(Transaction::begin(db));
    const Layaway layaway = TRY(require_active_layaway(db, shift_id, id));
    // Tests for more than zero, so an imported layaway that was paid beyond its total can still be
    // delivered.
    if (layaway.remaining() > 0)
        return invalid(fmt::format("Todavía resta {}.", format_money(layaway.remaining())));
    // Shared by the closing of the layaway and the ticket, which therefore carry the same time.
    const std::string now = now_timestamp();
    TRY(close_layaway(db, id, LayawayStatus::delivered, now));
    // No stock and no money move: the pieces left when it was made, and the money came with the payments.
    TRY(db.run("INSERT INTO sales(shift_id,user_id,customer_id,created_at,kind,total,ref_id)"
               " VALUES(?1,?2,?3,?4,'apartado',?5,?6)",
               shift_id, user.id, layaway.customer_id, now, layaway.total, id));
    // Read before the wallet and the items insert rows of their own. The ticket points back to its
    // layaway through `kind` and `ref_id`, which is how a deletion finds it.
    const Id sale_id = db.last_insert_id();
    // The credit carries the ticket's id, so that deleting the layaway can take it away again.
    TRY(earn_wallet_credit(db, user, layaway.customer_id, layaway.total, sale_id, "Apartado entregado"));
    TRY(insert_delivered_items(db, sale_id, id));
    TRY(write_audit(db, user.id, "entrega_apartado", fmt::format("Apartado {} → ticket {}", id, sale_id)));
    TRY(tx.commit());
    return sale_id;
}

// Needs no open shift, unlike the other operations: it may change shifts that are already closed.
// The order matters: the copy goes to the recycle bin while the rows still exist, and the shifts
// are recomputed once the movements are gone.
Result<void> delete_layaway(Db& db, const User& user, Id id)
{
    TRY(require_permission(db, user, Permission::Settings));
    auto tx = TRY(Transaction::begin(db));
    const Layaway layaway = TRY(require_layaway(db, id));
    const Id entry = TRY(create_trash_entry(
        db, user, "apartado",
        fmt::format("Apartado {} · {} · {}", id, layaway.customer_name, format_money(layaway.total))));
    TRY(snapshot_layaway_to_trash(db, entry, id));
    const PurgedLayaway purged = TRY(purge_layaway_records(db, id));
    TRY(recompute_closed_shift(db, purged.shift_ids));
    // The text was put together by the purge, as the layaway can no longer be read.
    TRY(write_audit(db, user.id, "borrar_apartado", purged.detail));
    return tx.commit();
}

Result<PurgedLayaway> purge_layaway_records(Db& db, Id id)
{
    // Read first: its status decides on the stock, and its customer and total are needed for the
    // text after the rows are deleted.
    const Layaway layaway = TRY(require_layaway(db, id));
    // Must come before the items are deleted, since they say what to put back. A cancelled layaway
    // has already returned its pieces, and those of a delivered one went home with the customer.
    if (layaway.is_active())
        TRY(restock_layaway(db, id));
    // Collected before the movements go, as nothing else here tells which shifts held the money. A
    // shift that took several payments appears once.
    auto shift_ids = TRY(
        db.values<Id>(fmt::format("SELECT DISTINCT shift_id FROM movements WHERE {}", movements_of_layaway), id));
    TRY(db.run(fmt::format("DELETE FROM movements WHERE {}", movements_of_layaway), id));
    // The ticket's lines and wallet credit are found through `sales`, so its row must outlast
    // them. Matching on `kind` and `ref_id` spares a plain sale whose own id happens to equal the
    // layaway's.
    for (const std::string_view deletion : {
             "DELETE FROM sale_items WHERE sale_id IN (SELECT id FROM sales WHERE kind='apartado' AND ref_id=?1)",
             "DELETE FROM wallet WHERE sale_id IN (SELECT id FROM sales WHERE kind='apartado' AND ref_id=?1)",
             "DELETE FROM sales WHERE kind='apartado' AND ref_id=?1",
             "DELETE FROM layaway_items WHERE layaway_id=?1",
             "DELETE FROM layaways WHERE id=?1",
         })
        TRY(db.run(deletion, id));
    return PurgedLayaway{
        fmt::format("Apartado {} de {} ({})", id, layaway.customer_name, format_money(layaway.total)),
        std::move(shift_ids),
    };
}

} // namespace tendora
