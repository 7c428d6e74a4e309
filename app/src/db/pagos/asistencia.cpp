#include "db/pagos/asistencia.h"

#include "comun/codigos.h"
#include "comun/origen_dinero.h"
#include "db/base/bitacora.h"
#include "db/pagos/nomina.h"
#include "db/pagos/pendientes.h"
#include "db/pagos/reglas.h"
#include "db/pagos/sueldos.h"
#include "db/usuarios/usuarios.h"

#include <fmt/format.h>

#include <algorithm>

namespace tendora {
namespace {

/// All of a person's line but the name.
Result<AttendanceRow> read_attendance(Db& db, const PayProfileRow& stored, Date day)
{
    const std::optional<Date> first_day = parse_stored_day(stored.start_day);
    AttendanceRow line{.user_id = stored.user_id, .worked = !first_day || *first_day <= day};
    TRY(db.each_row(
        "SELECT worked, payroll_id IS NOT NULL FROM attendance WHERE day=?1 AND user_id=?2",
        [&](const Row& row) {
            line.recorded = true;
            line.worked = row.flag(0);
            line.paid = row.flag(1);
        },
        to_stored_day(day), stored.user_id));
    if (stored.weekly < 1)
        return line;

    const PayFrequency frequency = to_pay_profile(stored).frequency;
    line.frequency_label = pay_frequency_label(frequency);
    if (frequency == PayFrequency::Daily) {
        const PeriodPay pay = TRY(compute_period_pay(db, stored.user_id, day));
        line.day_pay = pay.total();
        line.paid = line.paid || pay.already_paid;
    }
    return line;
}

/// Before the first one is written: what no second try could mend.
Result<void> check_marks(Db& db, std::span<const AttendanceMark> marks)
{
    for (const AttendanceMark& mark : marks) {
        TRY(get_payee(db, mark.user_id));
        if (mark.worked && mark.pay > highest_amount)
            return invalid("Una de las cantidades no es válida.");
    }
    return {};
}

/// Whether the day was still to be paid. One transaction: the till and a phone may try at the same moment.
YesOrNo pay_day(Db& db, const User& actor, Id user_id, Date day, Cents amount, std::string_view source)
{
    auto tx = TRY(Transaction::begin(db));
    const PayProfileRow profile = TRY(get_pay_profile(db, user_id));
    const AttendanceRow line = TRY(read_attendance(db, profile, day));
    if (line.paid)
        return false;

    const PeriodPay earned = TRY(compute_period_pay(db, user_id, day));
    const Cents extra = std::min(earned.extra_pay, amount);
    const PayrollPayment payment{
        .user_id = user_id,
        .kind = PayrollKind::wage,
        .period_from = to_stored_day(day),
        .period_to = to_stored_day(day),
        .base = subtract_money(amount, extra),
        .extra_minutes = earned.extra_minutes,
        .extra_pay = extra,
        .source = std::string(source),
        .note = "Pago del día",
    };
    const Id id = TRY(insert_payroll_payment(db, actor, payment));
    TRY(db.run("UPDATE attendance SET payroll_id=?3 WHERE day=?1 AND user_id=?2", payment.period_to, user_id, id));
    TRY(tx.commit());
    return true;
}

/// A week back. Who is paid by the day is owed each of them, so for them it goes as far back as the list of what is
/// owed, though not into the time before anybody noted anything, nor before their own first day: their start or,
/// where nobody gave it, the first on which they were noted as working.
Result<Date> find_first_day_to_note(Db& db, Date today)
{
    Date first = add_days(today, -7);
    const auto staff = TRY(list_paid_staff(db));
    const auto first_noted =
        parse_stored_day(TRY(db.value<std::string>("SELECT COALESCE(MIN(day),'') FROM attendance")));
    if (!first_noted)
        return first;
    const Date earliest = std::max(*first_noted, add_days(today, -days_owed_by_the_day));
    for (const PaidPerson& person : staff) {
        const PayProfile profile = to_pay_profile(person.profile);
        if (profile.frequency != PayFrequency::Daily)
            continue;
        const std::string first_worked = TRY(db.value<std::string>(
            "SELECT COALESCE(MIN(day),'') FROM attendance WHERE user_id=?1 AND worked=1", person.user.id));
        if (const auto known = profile.start_day ? profile.start_day : parse_stored_day(first_worked))
            first = std::min(first, std::max(earliest, *known));
    }
    return first;
}

} // namespace

Result<std::vector<AttendanceRow>> get_attendance_sheet(Db& db, std::string_view day)
{
    const Date date = TRY(require_stored_day(day));
    const auto staff = TRY(list_active_staff(db));
    std::vector<AttendanceRow> sheet;
    for (const User& user : staff) {
        const PayProfileRow profile = TRY(get_pay_profile(db, user.id));
        if (user.is_admin() && profile.weekly < 1)
            continue;
        AttendanceRow line = TRY(read_attendance(db, profile, date));
        line.name = user.name;
        sheet.push_back(std::move(line));
    }
    return sheet;
}

Result<std::int64_t> mark_attendance(Db& db, const User& actor, std::string_view day,
                                     std::span<const AttendanceMark> marks, std::string_view source)
{
    TRY(require_payments_admin(actor));
    const Date date = TRY(require_stored_day(day));
    TRY(check_money_source(source));
    TRY(check_marks(db, marks));

    // Apart from the payments: should one fail, everybody's day is on record as worked and owed.
    for (const AttendanceMark& mark : marks)
        TRY(db.run("INSERT INTO attendance(day,user_id,worked,created_at,created_by) VALUES(?1,?2,?3,?4,?5)"
                   " ON CONFLICT(day,user_id) DO UPDATE SET worked=?3",
                   to_stored_day(date), mark.user_id, mark.worked, now_timestamp(), actor.id));
    std::int64_t payments = 0;
    for (const AttendanceMark& mark : marks) {
        if (!mark.worked || mark.pay.value_or(0) < 1)
            continue;
        const bool paid_now = TRY(pay_day(db, actor, mark.user_id, date, *mark.pay, source));
        payments += paid_now ? 1 : 0;
    }
    TRY(write_audit(db, actor.id, "asistencia",
                    fmt::format("{}: {} personas, {} pagadas", date_to_display(date), marks.size(), payments)));
    return payments;
}

Result<bool> is_attendance_noted(Db& db, Date day)
{
    return db.value<bool>("SELECT EXISTS(SELECT 1 FROM attendance WHERE day=?1)", to_stored_day(day));
}

Result<std::vector<Date>> list_unrecorded_shift_days(Db& db, Date day)
{
    const Date first = TRY(find_first_day_to_note(db, day));
    std::vector<Date> days;
    TRY(db.each_row(
        // A cut may be made after midnight, the next morning, or days later.
        "SELECT d FROM (SELECT substr(opened_at,1,10) d FROM shifts WHERE opened_at>=?1 AND opened_at<?2"
        " UNION SELECT substr(closed_at,1,10) FROM shifts WHERE closed_at>=?1 AND closed_at<?2"
        " UNION SELECT substr(created_at,1,10) FROM sales JOIN shifts ON shifts.id=shift_id"
        " WHERE created_at>=?1 AND created_at<?2 AND substr(created_at,1,10)>substr(opened_at,1,10))"
        " WHERE d NOT IN (SELECT day FROM attendance) ORDER BY d",
        [&](const Row& row) {
            if (const auto worked = parse_stored_day(row.text(0)))
                days.push_back(*worked);
        },
        to_stored_day(first), to_stored_day(day)));
    return days;
}

} // namespace tendora
