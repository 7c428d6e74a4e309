/*
 * Writes the shop's wages and its purchases of packs, day by day up to yesterday. All the paid
 * staff are hired first; then each day gives every person an attendance row, perhaps overtime, and
 * pay when it falls due, and every third day a pack is bought. Within a day overtime goes in
 * before the pay is worked out, because the calculation is given the store and not the minutes.
 */
#include "muestra/pagos.h"

#include "db/pagos/pendientes.h"
#include "db/pagos/sueldos.h"
#include "muestra/azar.h"
#include "muestra/surtido.h"

namespace tendora {
namespace {

constexpr Id admin = 1;
constexpr Cents peso = 100;

// Everything of one day carries the same time, eight in the evening.
std::string evening_of(Date day)
{
    return to_stored_timestamp({day, 20, 0, 0});
}

/// The employees follow the administrator; the new ones share the PIN of the first.
Result<PayProfileRow> hire(Db& db, std::int64_t number, Date start)
{
    constexpr std::string_view frequencies[] = {"semanal", "diaria", "semanal", "quincenal"};
    // Number 0 becomes id 2. An id already in use keeps its row, and only the missing ones are
    // added, copied from user 2, who therefore has to exist.
    const Id id = admin + 1 + number;
    TRY(db.run(
        "INSERT OR IGNORE INTO users(id,name,pin_hash,role) SELECT ?1,?2,pin_hash,role FROM users WHERE id=?3", id,
        sample_customer_name(4'000 + 37 * number), admin + 1));
    // Wages rise with the number, from 2,520 pesos a week for number 0 to 2,940 for number 3; the
    // frequency repeats after four people.
    TRY(db.run("INSERT INTO pay_profiles(user_id,weekly,frequency,imss,start_day) VALUES(?1,?2,?3,?4,?5)", id,
               (2'520 + 140 * number) * peso, frequencies[number % 4], number % 2 == 0, to_stored_day(start)));
    return get_pay_profile(db, id);
}

Result<Id> pay_period(Db& db, Id user_id, Date end)
{
    // `end` is the last day of the period; its first day comes back with the calculation.
    const PeriodPay pay = TRY(compute_period_pay(db, user_id, end));
    TRY(db.run("INSERT INTO payroll(user_id,kind,period_from,period_to,base,extra_minutes,extra_pay,total,source,"
               "paid_at,paid_by) VALUES(?1,'sueldo',?2,?3,?4,?5,?6,?7,'ventas',?8,?9)",
               user_id, pay.period_from, pay.period_to, pay.base, pay.extra_minutes, pay.extra_pay, pay.total(),
               evening_of(end), admin));
    return db.last_insert_id();
}

Result<void> work_day(Db& db, Dice& dice, const PayProfileRow& person, Date day)
{
    const PayProfile profile = to_pay_profile(person);
    const bool by_the_day = profile.frequency == PayFrequency::Daily;
    const bool worked = dice.chance(85);
    // Overtime only on a day worked, in half hours from 30 to 180 minutes.
    if (worked && dice.chance(15))
        TRY(db.run("INSERT INTO overtime(user_id,day,minutes,created_at,created_by) VALUES(?1,?2,?3,?4,?5)",
                   person.user_id, to_stored_day(day), 30 * (1 + dice.below(6)), evening_of(day), admin));
    std::optional<Id> payment;
    // Those paid by the day get paid for each day worked. The others are paid on the last day of
    // their period, even if they missed that day.
    if (by_the_day ? worked : get_period_end(profile, day) == day)
        payment = TRY(pay_period(db, person.user_id, day));
    // Only a daily wage is tied to its attendance row; a longer period covers many days, so the
    // link stays empty.
    return db.run("INSERT INTO attendance(day,user_id,worked,payroll_id,created_at,created_by)"
                  " VALUES(?1,?2,?3,?4,?5,?6)",
                  to_stored_day(day), person.user_id, worked, by_the_day ? payment : std::nullopt, evening_of(day),
                  admin);
}

Result<void> buy_pack(Db& db, Dice& dice, Date day, bool half_owed)
{
    constexpr std::string_view suppliers[] = {"Bodega El Puente", "Don Efraín", "Importadora Paso Del Norte"};
    // From 6,000 to 11,900 pesos in whole hundreds, so half of it is still an exact sum.
    const Cents price = (60 + dice.below(60)) * 100 * peso;
    return db.run("INSERT INTO packs(day,created_at,user_id,amount,supplier,pieces,source,owed)"
                  " VALUES(?1,?2,?3,?4,?5,?6,'cuenta',?7)",
                  to_stored_day(day), evening_of(day), admin, price, suppliers[dice.below(3)],
                  150 + dice.below(100), half_owed ? price / 2 : 0);
}

} // namespace

Result<void> write_payments(Db& db, const ShopOptions& options)
{
    const Date today = local_today();
    std::vector<PayProfileRow> staff;
    for (std::int64_t number = 0; number < options.paid_staff; ++number) {
        // The start is the first day of the loop below: with 60 days, both begin 59 days ago.
        PayProfileRow person = TRY(hire(db, number, add_days(today, 1 - options.days)));
        staff.push_back(std::move(person));
    }
    Dice dice{2022};
    // Stops before today. Without paid staff it does not run at all, so no packs are bought
    // either.
    for (std::int64_t days_ago = options.days - 1; days_ago > 0 && !staff.empty(); --days_ago) {
        const Date day = add_days(today, -days_ago);
        for (const PayProfileRow& person : staff)
            TRY(work_day(db, dice, person, day));
        // The packs bought 9, 6 and 3 days ago are still half owed; earlier ones are settled.
        if (days_ago % 3 == 0)
            TRY(buy_pack(db, dice, day, days_ago < 10));
    }
    return {};
}

} // namespace tendora
