/*
 * Records what employees are paid and answers questions about those payments.
 * `insert_payroll_payment` does the work: it checks the right to pay, the days, the amounts and
 * the payee, then books the money movement, the payroll row and the audit entry. It opens no
 * transaction, so its caller must hold one; `pay_employee` is the form that brings its own. The
 * reading functions share one SELECT and one row reader.
 */
#include "db/pagos/nomina.h"

#include "comun/codigos.h"
#include "comun/fechas.h"
#include "comun/origen_dinero.h"
#include "comun/texto.h"
#include "db/base/bitacora.h"
#include "db/pagos/reglas.h"

#include <fmt/format.h>

namespace tendora {
namespace {

// The column order is tied to the positions in `read_entry`; change both together. `users` is
// joined twice, for who was paid and who paid, and a missing user shows as a dash instead of
// dropping the payment.
const std::string select_entries =
    "SELECT p.id, COALESCE(payee.name,'—'), p.kind, p.period_from, p.period_to, p.base, p.extra_minutes,"
    " p.extra_pay, p.other, p.deductions, p.total, p.source, p.note, p.paid_at, COALESCE(payer.name,'—')"
    " FROM payroll p LEFT JOIN users payee ON payee.id=p.user_id LEFT JOIN users payer ON payer.id=p.paid_by";

PayrollEntry read_entry(const Row& row)
{
    return {
        .id = row.integer(0),
        .user_name = row.text(1),
        .kind = row.text(2),
        .period_from = row.text(3),
        .period_to = row.text(4),
        .base = row.integer(5),
        .extra_minutes = row.integer(6),
        .extra_pay = row.integer(7),
        .other = row.integer(8),
        .deductions = row.integer(9),
        .total = row.integer(10),
        .source = row.text(11),
        .note = row.text(12),
        .paid_at = row.text(13),
        .paid_by_name = row.text(14),
    };
}

Result<void> check_payment(const PayrollPayment& payment)
{
    TRY(check_money_source(payment.source));
    const std::string_view kind = payment.kind;
    if (kind != PayrollKind::wage && kind != PayrollKind::christmas_bonus &&
        kind != PayrollKind::vacation_premium && kind != PayrollKind::other)
        return invalid("Tipo de pago no válido.");
    // Each part is checked before `total()` combines them, so a negative part can't hide behind a
    // positive sum. The minutes share the limit of the money.
    for (const std::int64_t amount :
         {payment.base, payment.extra_minutes, payment.extra_pay, payment.other, payment.deductions})
        if (amount < 0 || amount > highest_amount)
            return invalid("Una de las cantidades no es válida.");
    if (payment.total() <= 0)
        return invalid("El total a pagar debe ser mayor a $0.");
    return {};
}

} // namespace

Result<Id> pay_employee(Db& db, const User& actor, const PayrollPayment& payment)
{
    auto tx = TRY(Transaction::begin(db));
    const Id id = TRY(insert_payroll_payment(db, actor, payment));
    TRY(tx.commit());
    return id;
}

// Callers with more to write, such as `pay_day`, which also marks the attendance, use this inside
// their own transaction so that all of it is kept or none.
Result<Id> insert_payroll_payment(Db& db, const User& actor, const PayrollPayment& payment)
{
    TRY(require_payments_admin(actor));
    const Date from = TRY(require_stored_day(payment.period_from));
    const Date to = TRY(require_stored_day(payment.period_to));
    TRY(check_payment(payment));
    const User payee = TRY(get_payee(db, payment.user_id));

    // Comes before the INSERT because its result is stored as `movement_id`. If it fails, no
    // payroll row is written.
    const auto movement = TRY(require_open_shift_for_cash(
        db, actor, payment.source, payment.total(), fmt::format("Pago de {} a {}", payment.kind, payee.name)));
    TRY(db.run("INSERT INTO payroll(user_id,kind,period_from,period_to,base,extra_minutes,extra_pay,other,"
               "deductions,total,source,movement_id,note,paid_at,paid_by)"
               " VALUES(?1,?2,?3,?4,?5,?6,?7,?8,?9,?10,?11,?12,?13,?14,?15)",
               payee.id, payment.kind, to_stored_day(from), to_stored_day(to), payment.base, payment.extra_minutes,
               payment.extra_pay, payment.other, payment.deductions, payment.total(), payment.source, movement,
               trim(payment.note), now_timestamp(), actor.id));
    // Taken before the audit entry, as a later insert would change it.
    const Id id = db.last_insert_id();
    TRY(write_audit(db, actor.id, "pago_empleada",
                    fmt::format("{} · {} {}–{} · {} · {}", payee.name, payment.kind, date_to_display(from),
                                date_to_display(to), format_money(payment.total()),
                                get_money_source_label(payment.source))));
    return id;
}

Result<PayrollEntry> get_payroll_entry(Db& db, Id id)
{
    return db.row(select_entries + " WHERE p.id=?1", read_entry, id);
}

Result<bool> is_any_day_paid(Db& db, Id user_id, std::string_view kind, std::string_view from, std::string_view to)
{
    // Two periods with both ends included overlap when each starts no later than the other ends. A
    // wage for the 1st to the 7th matches a question about the 7th to the 10th, but not one about
    // the 8th to the 10th.
    return db.value<bool>(
        "SELECT EXISTS(SELECT 1 FROM payroll WHERE user_id=?1 AND kind=?2 AND period_to>=?3 AND period_from<=?4)",
        user_id, kind, from, to);
}

Result<std::vector<PayrollEntry>> list_payroll(Db& db, std::string_view from, std::string_view to)
{
    // Filters by the day of payment, not by the period paid for. Cutting the time off keeps
    // payments of the last day: "2026-03-05 10:00:00" as text sorts after "2026-03-05" and would
    // be left out.
    return db.rows(select_entries + " WHERE substr(p.paid_at,1,10)>=?1 AND substr(p.paid_at,1,10)<=?2"
                                    " ORDER BY p.paid_at DESC, p.id DESC",
                   read_entry, from, to);
}

} // namespace tendora
