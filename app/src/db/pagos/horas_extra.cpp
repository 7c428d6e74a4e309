/*
 * Keeps the overtime entries and prices further minutes against the week they fall in. Adding and
 * deleting are for administrators, and each writes its change and the audit entry in one
 * transaction. Quoting and warning only read: neither is called when an entry is added, so the
 * agreed pay comes from the caller.
 */
#include "db/pagos/horas_extra.h"

#include "comun/codigos.h"
#include "comun/texto.h"
#include "db/base/bitacora.h"
#include "db/pagos/nomina.h"
#include "db/pagos/reglas.h"
#include "db/pagos/sueldos.h"

#include <fmt/format.h>

#include <algorithm>

namespace tendora {
namespace {

constexpr std::int64_t minutes_a_day = 24 * 60;

// Reads by position: the order must match both the SELECT in `list_overtime` and the fields of
// `OvertimeEntry`.
OvertimeEntry read_entry(const Row& row)
{
    return {row.integer(0), row.text(1), row.text(2), row.integer(3), row.text(4), row.integer(5)};
}

} // namespace

Result<std::vector<OvertimeEntry>> list_overtime(Db& db, std::string_view from, std::string_view to)
{
    // The LEFT JOIN keeps hours whose user row is gone, with a dash for the name.
    return db.rows("SELECT o.id, COALESCE(u.name,'—'), o.day, o.minutes, o.note, o.pay FROM overtime o"
                   " LEFT JOIN users u ON u.id=o.user_id WHERE o.day>=?1 AND o.day<=?2"
                   " ORDER BY o.day DESC, o.id DESC",
                   read_entry, from, to);
}

Result<std::int64_t> sum_overtime_minutes(Db& db, Id user_id, Date from, Date to)
{
    return db.value<std::int64_t>(
        "SELECT COALESCE(SUM(minutes),0) FROM overtime WHERE user_id=?1 AND day>=?2 AND day<=?3", user_id,
        to_stored_day(from), to_stored_day(to));
}

Result<std::int64_t> sum_week_overtime_minutes(Db& db, Id user_id, Date day)
{
    const Date monday = monday_of(day);
    return sum_overtime_minutes(db, user_id, monday, add_days(monday, 6));
}

Result<Cents> quote_overtime_pay(Db& db, Id user_id, Date day, std::int64_t minutes)
{
    const PayProfile profile = to_pay_profile(TRY(get_pay_profile(db, user_id)));
    // Minutes already stored for this week count here, so quote before adding the entry, or it is
    // counted twice.
    const std::int64_t so_far = TRY(sum_week_overtime_minutes(db, user_id, day));
    const std::int64_t more = std::clamp<std::int64_t>(minutes, 0, 7 * minutes_a_day);
    // The difference between two whole weeks, as the rate may depend on the week's total: with 480
    // minutes noted, 120 more cost the pay for 600 less the pay for 480. Both use the year of
    // `day`, even in a week that spans two.
    return subtract_money(compute_overtime_pay(profile, add_money(so_far, more), day.year).amount,
                          compute_overtime_pay(profile, so_far, day.year).amount);
}

std::string warn_of_paid_day(Db& db, Id user_id, Date day)
{
    const std::string stored_day = to_stored_day(day);
    // A failed query counts as unpaid: the warning is left out, and the caller gets no error.
    return is_any_day_paid(db, user_id, PayrollKind::wage, stored_day, stored_day).value_or(false)
               ? " Ese periodo ya está pagado: estas horas se pagan aparte."
               : "";
}

Result<Id> add_overtime(Db& db, const User& actor, Id user_id, std::string_view day, std::int64_t minutes,
                        Cents pay, std::string_view note)
{
    TRY(require_payments_admin(actor));
    if (pay < 0 || pay > highest_amount)
        return invalid("El pago de las horas extra no es válido.");
    const Date date = TRY(require_stored_day(day));
    // Both ends are allowed: 1 and 1440 minutes pass, 0 and 1441 do not.
    if (minutes < 1 || minutes > minutes_a_day)
        return invalid(fmt::format("Escribe las horas extra de ese día (máximo {}).", minutes_a_day / 60));

    auto tx = TRY(Transaction::begin(db));
    const User person = TRY(get_payee(db, user_id));
    TRY(db.run("INSERT INTO overtime(user_id,day,minutes,note,created_at,created_by,pay)"
               " VALUES(?1,?2,?3,?4,?5,?6,?7)",
               user_id, to_stored_day(date), minutes, trim(note), now_timestamp(), actor.id, pay));
    // Must be read before the audit entry is written, since another insert on this connection
    // would replace it.
    const Id id = db.last_insert_id();
    TRY(write_audit(db, actor.id, "horas_extra",
                    fmt::format("{}: {} el {}{}", person.name, format_minutes_as_hours(minutes),
                                date_to_display(date), pay == 0 ? "" : " · pago " + format_money(pay))));
    TRY(tx.commit());
    return id;
}

Result<void> delete_overtime(Db& db, const User& actor, Id id)
{
    TRY(require_payments_admin(actor));
    auto tx = TRY(Transaction::begin(db));
    TRY(db.run("DELETE FROM overtime WHERE id=?1", id));
    // Looks at the DELETE just run, so no other statement may come between. An unknown id ends
    // here, without an audit entry.
    if (db.changes() == 0)
        return not_found("esas horas extra");
    TRY(write_audit(db, actor.id, "horas_extra_borradas", fmt::format("Registro {}", id)));
    return tx.commit();
}

} // namespace tendora
