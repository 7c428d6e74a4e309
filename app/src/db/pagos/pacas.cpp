/*
 * Records the purchase of a bale and the instalments that pay off its debt. Both functions check
 * the actor and the input before they write, then take the money through
 * require_open_shift_for_cash and store the movement it returns beside the payment. The debt is
 * kept in packs.owed: a purchase sets it to price minus paid, and an instalment lowers it.
 * Withdrawal, row and audit entry share one transaction, so a failure in a later step also undoes
 * the earlier ones.
 */
#include "db/pagos/pacas.h"

#include "comun/fechas.h"
#include "comun/origen_dinero.h"
#include "comun/texto.h"
#include "db/base/bitacora.h"
#include "db/pagos/reglas.h"
#include "db/reportes/pacas.h"

#include <fmt/format.h>

namespace tendora {
namespace {

// The price is checked before the part paid, so that price minus paid, the debt, can neither be
// negative nor overflow: for a price of 900, paying 900 passes and 901 is refused. Paying 0 is a
// purchase wholly on credit.
Result<void> check_purchase(const PackPurchase& purchase)
{
    TRY(check_money_source(purchase.source));
    if (purchase.price < 1 || purchase.price > highest_amount)
        return invalid("Escribe el precio total de la paca.");
    if (purchase.paid < 0 || purchase.paid > purchase.price)
        return invalid("Lo pagado no puede ser mayor al precio de la paca.");
    if (purchase.pieces < 0 || purchase.pieces > 100'000)
        return invalid("Las piezas no son válidas.");
    return {};
}

} // namespace

Result<Id> buy_pack_from_supplier(Db& db, const User& actor, const PackPurchase& purchase)
{
    TRY(require_payments_admin(actor));
    const Date day = TRY(require_stored_day(purchase.day));
    TRY(check_purchase(purchase));
    const std::string supplier = proper_case_name(purchase.supplier);
    const Cents owed = purchase.price - purchase.paid;

    auto tx = TRY(Transaction::begin(db));
    std::optional<Id> movement;
    // With nothing paid now, no money moves: the movement stays NULL, and even a purchase from
    // "caja" needs no open shift.
    if (purchase.paid > 0)
        movement = TRY(require_open_shift_for_cash(db, actor, purchase.source, purchase.paid,
                                                   supplier.empty() ? "Paca" : "Paca de " + supplier));
    // The id must not be one that a deleted bale had, since that bale can be restored and its
    // instalments refer to it by pack_id.
    const Id id = TRY(next_pack_id(db));
    TRY(db.run("INSERT INTO packs(id,day,created_at,user_id,amount,note,supplier,pieces,source,movement_id,owed)"
               " VALUES(?1,?2,?3,?4,?5,?6,?7,?8,?9,?10,?11)",
               id, to_stored_day(day), now_timestamp(), actor.id, purchase.price, trim(purchase.note), supplier,
               purchase.pieces, purchase.source, movement, owed));
    TRY(write_audit(
        db, actor.id, "paca_comprada",
        fmt::format("{} · {} · {} piezas · {} · {}{}", date_to_display(day), format_money(purchase.price),
                    purchase.pieces, supplier.empty() ? "sin proveedor" : supplier,
                    get_money_source_label(purchase.source), owed > 0 ? " · debe " + format_money(owed) : "")));
    TRY(tx.commit());
    return id;
}

Result<void> pay_pack_instalment(Db& db, const User& actor, Id pack_id, Cents amount, std::string_view source)
{
    TRY(require_payments_admin(actor));
    TRY(check_money_source(source));

    // The debt is read inside the transaction that lowers it, so the check against it still holds
    // at the UPDATE when two connections pay the same bale.
    auto tx = TRY(Transaction::begin(db));
    const auto pack = TRY(db.maybe_row(
        "SELECT owed, supplier FROM packs WHERE id=?1",
        [](const Row& row) { return std::pair(row.integer(0), row.text(1)); }, pack_id));
    if (!pack)
        return not_found("esa paca");
    const auto& [owed, supplier] = *pack;
    if (amount < 1)
        return invalid("Escribe cuánto se abona.");
    if (amount > owed)
        return invalid(fmt::format("El abono es mayor a lo que se debe ({}).", format_money(owed)));

    const std::string note = supplier.empty() ? "Abono de paca" : "Abono de paca a " + supplier;
    const auto movement = TRY(require_open_shift_for_cash(db, actor, source, amount, note));
    TRY(db.run("INSERT INTO pack_payments(pack_id,day,amount,source,movement_id,created_at,user_id)"
               " VALUES(?1,?2,?3,?4,?5,?6,?7)",
               pack_id, today_text(), amount, source, movement, now_timestamp(), actor.id));
    // Nothing here stops the debt from falling below zero; the check of amount against owed above
    // does. Of 70'000 owed, 70'000 leaves 0 and 70'001 is refused.
    TRY(db.run("UPDATE packs SET owed=owed-?2 WHERE id=?1", pack_id, amount));
    TRY(write_audit(db, actor.id, "paca_abono",
                    fmt::format("{} · {} · {} · resta {}", note, format_money(amount),
                                get_money_source_label(source), format_money(owed - amount))));
    return tx.commit();
}

} // namespace tendora
