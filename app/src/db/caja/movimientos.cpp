/*
 * Records cash that is taken out of the drawer or put in, and lists movements of all kinds. Amount
 * and reason are checked, then who authorises is settled, by role, policy, PIN or an approver
 * already known. The insert runs in a transaction that also checks that the shift is open and, for
 * a withdrawal, that the drawer should hold enough. The lists share one query, and the small
 * functions on kinds and methods give the rules that other code relies on.
 */
#include "comun/codigos.h"
#include "comun/fechas.h"
#include "comun/texto.h"
#include "db/base/ajustes.h"
#include "db/base/bitacora.h"
#include "db/caja/caja.h"
#include "db/usuarios/usuarios.h"

#include <fmt/format.h>

#include <array>

namespace tendora {
namespace {

// Reads by position: the order must match the SELECT in `list_movements`. `ref_id` is the one
// column that may be NULL here.
Movement read_movement(const Row& row)
{
    return {
        .id = row.integer(0),
        .created_at = row.text(1),
        .user_name = row.text(2),
        .kind = row.text(3),
        .method = row.text(4),
        .amount = row.integer(5),
        .note = row.text(6),
        .customer_name = row.text(7),
        .ref_id = row.maybe_integer(8),
        .authorizer = row.text(9),
    };
}

// The upper bound keeps absurd amounts out; both ends get the same message.
Result<void> check_amount(Cents amount)
{
    if (amount < 1 || amount > highest_amount)
        return invalid("Escribe una cantidad mayor a $0.");
    return {};
}

// A reason of nothing but blanks counts as none.
Result<void> check_reason(std::string_view reason, std::string_view message)
{
    if (trim(reason).empty())
        return invalid(std::string(message));
    return {};
}

Result<void> check_withdrawal(Cents amount, std::string_view reason)
{
    TRY(check_amount(amount));
    return check_reason(reason, "Escribe el motivo del retiro.");
}

Result<void> check_deposit(Cents amount, std::string_view reason)
{
    TRY(check_amount(amount));
    return check_reason(reason, "Escribe el motivo del ingreso.");
}

/// The administrator behind the PIN, or `no_pin_message` when none was typed.
Result<Id> authorize(Db& db, const PinApproval& approval, std::string_view no_pin_message)
{
    // No PIN at all gets the message of the caller, who knows what it is needed for; a wrong one
    // is refused by `authorize_admin_pin`.
    if (!approval.pin)
        return invalid(std::string(no_pin_message));
    const User admin = TRY(authorize_admin_pin(db, approval.admin_id, *approval.pin));
    return admin.id;
}

/// `kind` is the action of the audit row too. In the caller's transaction.
Result<Id> insert_cash_movement(Db& db, const User& user, Id shift_id, std::string_view kind, Cents amount,
                                std::string_view reason, std::optional<Id> authorizer)
{
    const std::string_view note = trim(reason);
    // The method is fixed to cash, as this is money in the drawer. `authorized_by` stays NULL when
    // nobody had to approve.
    TRY(db.run("INSERT INTO movements(shift_id,user_id,created_at,kind,method,amount,note,authorized_by)"
               " VALUES(?1,?2,?3,?4,'efectivo',?5,?6,?7)",
               shift_id, user.id, now_timestamp(), kind, amount, note, authorizer));
    // Read before the audit row is written, as that insert would change the last id.
    const Id id = db.last_insert_id();
    TRY(write_audit(db, user.id, kind, fmt::format("{}: {}", format_money(amount), note)));
    return id;
}

constexpr std::string_view withdrawal_needs_pin = "Este retiro necesita el NIP de administración.";

// An administrator needs no policy. For others the policy decides by the amount.
YesOrNo may_withdraw_alone(Db& db, const User& user, Cents amount)
{
    if (user.is_admin())
        return true;
    const WithdrawPolicy policy = TRY(get_withdraw_policy(db));
    return policy.allows(amount);
}

/// In the caller's transaction.
Result<Id> insert_deposit(Db& db, const User& user, Id shift_id, Cents amount, std::string_view reason,
                          Id authorizer)
{
    // Checked in the same transaction as the insert, so that both see one state of the shift.
    TRY(check_shift_open(db, shift_id));
    return insert_cash_movement(db, user, shift_id, MovementKind::deposit, amount, reason, authorizer);
}

} // namespace

// `condition` goes into the SQL as it is, so it must be fixed text that uses the aliases m, u and
// c; values belong in `parameters`. Newest come first and the list is cut at
// `most_listed_movements`, so it is no basis for totals. A movement without a customer is kept by
// the LEFT JOIN and gets an empty name.
Result<std::vector<Movement>> list_movements(Db& db, std::string_view condition,
                                             std::span<const SqlValue> parameters)
{
    const std::string sql =
        fmt::format("SELECT m.id, m.created_at, u.name, m.kind, m.method, m.amount, m.note, COALESCE(c.name,''),"
                    " m.ref_id, COALESCE((SELECT name FROM users WHERE id=m.authorized_by),'')"
                    " FROM movements m JOIN users u ON u.id=m.user_id LEFT JOIN customers c ON c.id=m.customer_id"
                    " WHERE {} ORDER BY m.id DESC LIMIT {}",
                    condition, most_listed_movements);
    return db.rows(sql, read_movement, parameters);
}

Result<std::vector<Movement>> list_shift_movements(Db& db, Id shift_id)
{
    return list_movements(db, "m.shift_id=?1", {{shift_id}});
}

Result<std::vector<Movement>> list_shift_withdrawals(Db& db, Id shift_id)
{
    return list_movements(db, "m.shift_id=?1 AND m.kind='retiro'", {{shift_id}});
}

// Both days are included. The bare first day sorts before every time on it ("2026-03-05" <
// "2026-03-05 20:00:00"), and `end_of_day` covers the last.
Result<std::vector<Movement>> list_movements_between(Db& db, std::string_view first_day, std::string_view last_day)
{
    // The sub-select spares the reading of whole rows: of a long period, only the newest are wanted.
    return list_movements(db, "m.id IN (SELECT id FROM movements WHERE created_at>=?1 AND created_at<=?2)",
                          {{std::string(first_day), end_of_day(last_day)}});
}

// The shifts that a sale touches: its own and those of the movements that `condition` picks. UNION
// drops duplicates, so each id comes once. Inside `condition`, ?1 is the sale's id as well.
Result<std::vector<Id>> list_sale_shift_ids(Db& db, std::string_view condition, Id sale_id)
{
    return db.rows(
        fmt::format("SELECT shift_id FROM movements WHERE {} UNION SELECT shift_id FROM sales WHERE id=?1",
                    condition),
        [](const Row& row) { return row.integer(0); }, sale_id);
}

// For people to read. The returned view points into a literal, so it outlives the local table.
std::string_view movement_kind_label(std::string_view kind)
{
    constexpr std::array<std::pair<std::string_view, std::string_view>, 6> labels{{
        {MovementKind::sale, "Venta de contado"},
        {MovementKind::cancellation, "Cancelación de venta"},
        {MovementKind::credit_payment, "Abono a crédito"},
        {MovementKind::layaway_payment, "Abono a apartado"},
        {MovementKind::layaway_refund, "Devolución de apartado"},
        {MovementKind::withdrawal, "Retiro de efectivo"},
    }};
    for (const auto& [code, label] : labels)
        if (code == kind)
            return label;
    return "Otro"; // cash put in, too
}

Result<void> check_payment_method(std::string_view method)
{
    if (method != PaymentMethod::cash && method != PaymentMethod::card && method != PaymentMethod::transfer)
        return invalid("Forma de pago no válida.");
    return {};
}

// A kind that is not named here, even an unknown one, counts as money that does not go out.
bool is_money_out(std::string_view kind)
{
    return kind == MovementKind::withdrawal || kind == MovementKind::cancellation ||
           kind == MovementKind::layaway_refund;
}

// Compares with the cash that the shift's movements add up to. Taking exactly that is allowed: of
// 30000, 30000 may go and 30001 may not. Call it in the transaction that inserts, or the drawer
// may change in between.
Result<void> check_withdrawable(Db& db, Id shift_id, Cents amount)
{
    const CashSummary summary = TRY(get_shift_summary(db, shift_id));
    if (const Cents in_drawer = expected_cash(summary); in_drawer < amount)
        return invalid(fmt::format("En caja solo debe haber {}.", format_money(in_drawer)));
    return {};
}

// Runs in the caller's transaction and repeats the checks on amount and reason, so it can be
// called without `withdraw_cash`. An `authorizer` is taken as already verified.
Result<Id> insert_withdrawal(Db& db, const User& user, Id shift_id, Cents amount, std::string_view reason,
                             std::optional<Id> authorizer)
{
    TRY(check_withdrawal(amount, reason));
    // Asked again, because the policy may have been changed since the caller looked.
    if (!authorizer && !TRY(may_withdraw_alone(db, user, amount)))
        return invalid(std::string(withdrawal_needs_pin));
    TRY(check_shift_open(db, shift_id));
    TRY(check_withdrawable(db, shift_id, amount));
    return insert_cash_movement(db, user, shift_id, MovementKind::withdrawal, amount, reason, authorizer);
}

// A PIN takes a good part of a blink to check, so that happens before the store is locked.

Result<Id> withdraw_cash(Db& db, const User& user, Id shift_id, Cents amount, std::string_view reason,
                         const PinApproval& approval)
{
    TRY(check_withdrawal(amount, reason));
    // Stays empty when the user may withdraw alone, even if a PIN was sent along: that PIN is not
    // looked at.
    std::optional<Id> authorizer;
    if (!TRY(may_withdraw_alone(db, user, amount)))
        authorizer = TRY(authorize(db, approval, withdrawal_needs_pin));
    auto tx = TRY(Transaction::begin(db));
    const Id id = TRY(insert_withdrawal(db, user, shift_id, amount, reason, authorizer));
    TRY(tx.commit());
    return id;
}

Result<Id> deposit_cash(Db& db, const User& user, Id shift_id, Cents amount, std::string_view reason,
                        const PinApproval& approval)
{
    Id authorizer = user.id;
    // No policy applies to deposits: whoever is not an administrator needs a PIN, whatever the
    // amount. An administrator is recorded as their own authorizer.
    if (!user.is_admin())
        authorizer = TRY(authorize(db, approval, "Meter dinero necesita el NIP de administración."));
    TRY(check_deposit(amount, reason));
    auto tx = TRY(Transaction::begin(db));
    const Id id = TRY(insert_deposit(db, user, shift_id, amount, reason, authorizer));
    TRY(tx.commit());
    return id;
}

// For an approval that was given without a PIN at the till. The approver is recorded even if the
// policy would have let the user withdraw alone.
Result<Id> withdraw_cash_approved_by(Db& db, const User& user, Id shift_id, Cents amount, std::string_view reason,
                                     const User& approver)
{
    TRY(check_withdrawal(amount, reason));
    auto tx = TRY(Transaction::begin(db));
    // `approver` was read earlier and may have lost the role since, so the database is asked once
    // more, inside the transaction.
    TRY(check_still_admin(db, approver));
    const Id id = TRY(insert_withdrawal(db, user, shift_id, amount, reason, approver.id));
    TRY(tx.commit());
    return id;
}

Result<Id> deposit_cash_approved_by(Db& db, const User& user, Id shift_id, Cents amount, std::string_view reason,
                                    const User& approver)
{
    auto tx = TRY(Transaction::begin(db));
    // As for withdrawals: the role has to hold at the moment of the insert.
    TRY(check_still_admin(db, approver));
    TRY(check_deposit(amount, reason));
    const Id id = TRY(insert_deposit(db, user, shift_id, amount, reason, approver.id));
    TRY(tx.commit());
    return id;
}

} // namespace tendora
