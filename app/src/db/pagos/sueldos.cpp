/*
 * Reads, converts and saves what each person earns. A stored row becomes a PayProfileRow, which
 * to_pay_profile turns into the typed form that the wage calculations use. Reading tolerates odd
 * values by bringing them into range, while saving refuses a wrong wage, hours or first day.
 * People without a row get the defaults, whose wage of 0 keeps them off the paid staff.
 */
#include "db/pagos/sueldos.h"

#include "db/base/bitacora.h"
#include "db/pagos/reglas.h"
#include "db/usuarios/usuarios.h"

#include <fmt/format.h>

#include <algorithm>

namespace tendora {
namespace {

int weekday_or_sunday(int weekday)
{
    // Whatever lies outside 0 to 5 becomes 6, so both 9 and -1 mean Sunday.
    return weekday >= 0 && weekday < 6 ? weekday : 6;
}

PayProfileRow read_profile(const Row& row)
{
    // The weekday is clamped while still 64 bits wide, so the cast to int can't cut off a large
    // number.
    return {
        .user_id = row.integer(0),
        .weekly = row.integer(1),
        .hours = row.integer(2),
        .frequency = row.text(3),
        .pay_weekday = static_cast<int>(std::clamp<std::int64_t>(row.integer(4), 0, 6)),
        .imss = row.integer(5) == 1,
        .start_day = row.text(6),
    };
}

} // namespace

PayProfile to_pay_profile(const PayProfileRow& row)
{
    // At least one hour, so that the calculations never receive a week of zero or negative hours.
    return {
        .weekly = row.weekly,
        .hours = std::max<std::int64_t>(row.hours, 1),
        .pay_weekday = weekday_or_sunday(row.pay_weekday),
        .start_day = parse_stored_day(row.start_day),
        .frequency = parse_pay_frequency(row.frequency),
        .imss = row.imss,
    };
}

Result<PayProfileRow> get_pay_profile(Db& db, Id user_id)
{
    const auto stored = TRY(db.maybe_row(
        "SELECT user_id,weekly,hours,frequency,pay_weekday,imss,start_day FROM pay_profiles WHERE user_id=?1",
        read_profile, user_id));
    return stored.value_or(PayProfileRow{.user_id = user_id});
}

Result<std::vector<PaidPerson>> list_paid_staff(Db& db)
{
    const auto staff = TRY(list_active_staff(db));
    std::vector<PaidPerson> paid;
    // Moving the profile is fine here, as the condition has already been tested and it lives only
    // for this turn.
    for (const User& user : staff)
        if (PayProfileRow profile = TRY(get_pay_profile(db, user.id)); profile.weekly > 0)
            paid.push_back({user, std::move(profile)});
    return paid;
}

Result<void> save_pay_profile(Db& db, const User& actor, const PayProfileRow& row)
{
    TRY(require_payments_admin(actor));
    // A wage of 0 is allowed, and takes the person off the paid staff.
    if (row.weekly < 0 || row.weekly > highest_amount)
        return invalid("El sueldo no es válido.");
    constexpr int most_weekly_hours = 72;
    if (row.hours < 1 || row.hours > most_weekly_hours)
        return invalid(fmt::format("Las horas de la semana van de 1 a {}.", most_weekly_hours));
    std::string start_day;
    if (!row.start_day.empty())
        start_day = to_stored_day(TRY(require_stored_day(row.start_day)));
    // Parsing and writing it back gives the spelling that is stored, which the comparison with the
    // stored row depends on.
    const std::string_view frequency = pay_frequency_text(parse_pay_frequency(row.frequency));

    auto tx = TRY(Transaction::begin(db));
    const User person = TRY(get_payee(db, row.user_id));
    const PayProfileRow wanted{.user_id = row.user_id,
                               .weekly = row.weekly,
                               .hours = row.hours,
                               .frequency = std::string(frequency),
                               .pay_weekday = weekday_or_sunday(row.pay_weekday),
                               .imss = row.imss,
                               .start_day = start_day};
    // Saving an unchanged profile writes neither the row nor an audit entry; the transaction is
    // left without a commit. For somebody without a row, the defaults count as unchanged too.
    if (TRY(get_pay_profile(db, row.user_id)) == wanted)
        return {};
    TRY(db.run("INSERT INTO pay_profiles(user_id,weekly,hours,frequency,pay_weekday,imss,start_day)"
               " VALUES(?1,?2,?3,?4,?5,?6,?7) ON CONFLICT(user_id)"
               " DO UPDATE SET weekly=?2,hours=?3,frequency=?4,pay_weekday=?5,imss=?6,start_day=?7",
               row.user_id, row.weekly, row.hours, frequency, weekday_or_sunday(row.pay_weekday), row.imss,
               start_day));
    // In the same transaction as the row, so neither is kept without the other.
    TRY(write_audit(db, actor.id, "sueldo",
                    fmt::format("{}: {} a la semana, {} h, pago {}{}", person.name, format_money(row.weekly),
                                row.hours, frequency, row.imss ? ", con IMSS" : "")));
    return tx.commit();
}

} // namespace tendora
