/*
 * Tests wages, overtime, attendance, bales on credit and the monthly summary through the public
 * functions, against the database of the CashTest fixture. The clock stands at 11 March 2026, and
 * "today" is passed as an argument where a test needs another day. A typical test saves a pay
 * profile, records attendance, overtime or payments, and then reads back what is still owed. Rosa
 * acts as the administrator and Ana is the employee who is refused such actions. Refusals are
 * compared by their exact text, where an empty text means success, and amounts are in cents.
 */
#include "db/pagos/asistencia.h"
#include "db/pagos/horas_extra.h"
#include "db/pagos/nomina.h"
#include "db/pagos/pacas.h"
#include "db/pagos/pendientes.h"
#include "db/pagos/resumen.h"
#include "db/pagos/sueldos.h"
#include "db/papelera/papelera.h"
#include "db/papelera/restaurar.h"
#include "db/reportes/pacas.h"
#include "pruebas/almacen/almacen.h"
#include "pruebas/mundo/carpeta.h"

#include <thread>

namespace tendora {
namespace {

constexpr std::string_view only_admins = "Solo administración puede ver y hacer pagos.";
constexpr std::string_view no_date = "La fecha no es válida.";
constexpr std::string_view no_source = "Elige de dónde sale el dinero.";
constexpr std::string_view no_shift = "Para sacar el dinero de la caja tiene que haber un turno abierto.";

// A wage for the seven days that end on the given one: 6 March gives 28 February to 6 March. The
// length is the same whatever the person's pay frequency, so tests for fortnightly or daily pay
// rely on its last day. It is for Ana unless the test changes user_id.
PayrollPayment wage_for(Date end, std::string source = "bolsa")
{
    return {.user_id = ana.id,
            .kind = "sueldo",
            .period_from = to_stored_day(add_days(end, -6)),
            .period_to = to_stored_day(end),
            .base = 200'000,
            .source = std::move(source)};
}

// Every test starts with the clock at one second before midnight, so that a payment made now still
// belongs to 11 March. The destructor clears the clock, or the fixed time would leak into tests of
// other fixtures.
class Pagos : public CashTest {
protected:
    Pagos() { set_clock_for_tests(DateTime{{2026, 3, 11}, 23, 59, 59}); }
    ~Pagos() override { set_clock_for_tests(std::nullopt); }

    // Saves a whole profile, so hours, payday and first day go back to their defaults when a test
    // calls it again to change the frequency. A failed assertion leaves only this helper, not the
    // test that called it.
    void hire(const User& user, std::string frequency, Cents weekly = 200'000, bool imss = false)
    {
        ASSERT_TRUE(save_pay_profile(
            db, rosa, {.user_id = user.id, .weekly = weekly, .frequency = std::move(frequency), .imss = imss}));
    }

    // The last days of the periods that are listed as pending, in the order of the list. The
    // present period can be among them before it has ended.
    Texts pending(Date today)
    {
        Texts ends;
        const auto list = list_pending_pays(db, today).value();
        for (const PendingPay& due : list)
            ends.push_back(due.pay.period_to);
        return ends;
    }

    // Records one day of Ana's attendance. Without a pay the day is only marked; with one it is
    // also paid on the spot, and the result counts the payments made, 0 if the day was already
    // paid.
    Result<std::int64_t> mark(std::string_view day, bool worked, std::optional<Cents> pay,
                              std::string_view source = "bolsa")
    {
        return mark_attendance(db, rosa, day, {{{ana.id, worked, pay}}}, source);
    }

    Cents in_drawer(Id shift) { return expected_cash(get_shift_summary(db, shift).value()); }
};

// The refusals come first, and an administrator who is inactive is refused like an employee. The
// last row is accepted but corrected: an unknown frequency becomes weekly, payday 7 becomes 6 and
// the time is cut from the first day. Rosa's profile, saved without a wage, does not put her among
// the paid staff.
TEST_F(Pagos, ProfilesAreCheckedAndKeptInTheirStoredForm)
{
    const struct {
        User actor;
        PayProfileRow row;
        std::string_view answer;
    } cases[] = {
        {ana, {.user_id = ana.id, .weekly = -1}, only_admins},
        {{.id = 1, .role = "admin", .active = false}, {.user_id = ana.id}, only_admins},
        {rosa, {.user_id = ana.id, .weekly = highest_amount + 1}, "El sueldo no es válido."},
        {rosa, {.user_id = ana.id, .hours = 73}, "Las horas de la semana van de 1 a 72."},
        {rosa, {.user_id = ana.id, .start_day = "01/03/2025"}, no_date},
        {rosa, {.user_id = 99}, "No se encontró la persona."},
        {rosa, {.user_id = rosa.id}, ""},
        {rosa, {ana.id, 210'000, 48, "Diaria", 7, true, "2025-03-01 10:00:00"}, ""},
    };
    for (const auto& c : cases)
        EXPECT_EQ(message(save_pay_profile(db, c.actor, c.row)), c.answer);

    const auto staff = list_paid_staff(db).value();
    ASSERT_EQ(staff.size(), 1u);
    EXPECT_EQ(staff[0].profile, (PayProfileRow{ana.id, 210'000, 48, "semanal", 6, true, "2025-03-01"}));
    EXPECT_EQ(audited("sueldo").back(), "Ana: $2,100.00 a la semana, 48 h, pago semanal, con IMSS");
}

// 11 March 2026 is a Wednesday. Ana's week ends on Friday the 13th and Rosa's fortnight on the
// 15th, and both are listed before they end. On the 20th their missed periods are not asked for,
// as neither has a wage on record.
TEST_F(Pagos, WhoWasNeverPaidIsOwedOnlyThePresentPeriod)
{
    hire(ana, "semanal");
    hire(rosa, "quincenal", 700'000);
    EXPECT_EQ(pending({2026, 3, 11}), (Texts{"2026-03-13", "2026-03-15"}));
    EXPECT_EQ(pending({2026, 3, 20}), (Texts{"2026-03-20"})); // her fortnight ends in eleven days

    // One old wage is enough for missed periods to count. Rosa's 1'500'000 is 700'000 / 7 for each
    // of the 15 days from 1 to 15 March. Ana's week that ends today is not in her sum, which holds
    // only the one to the 13th.
    PayrollPayment long_ago = wage_for({2026, 1, 2});
    ASSERT_TRUE(pay_employee(db, rosa, long_ago));
    long_ago.user_id = rosa.id;
    ASSERT_TRUE(pay_employee(db, rosa, long_ago));
    EXPECT_EQ(summarize_pending_pays(db, {2026, 3, 20}).value(),
              (std::vector<PendingPaySummary>{{rosa.id, 1'500'000, 1, {2026, 3, 15}},
                                              {ana.id, 200'000, 1, {2026, 3, 13}}}));
}

// The first wage is the starting point: paid up to Friday 17 April, nothing is due that day. The
// next week shows from Saturday on, and stays in the list beside the one after it until it is
// paid.
TEST_F(Pagos, TheFirstWageLeavesNothingOwedForTheTimeBeforeIt)
{
    hire(ana, "semanal");
    ASSERT_TRUE(pay_employee(db, rosa, wage_for({2026, 4, 17})));
    EXPECT_EQ(pending({2026, 4, 17}), Texts{});
    EXPECT_EQ(pending({2026, 4, 18}), Texts{"2026-04-24"});
    EXPECT_EQ(pending({2026, 4, 25}), (Texts{"2026-04-24", "2026-05-01"}));
}

// The weeks around 11 March run from 28 February to 6 March and from 7 to 13 March. Beginning on
// the 7th leaves out the earlier one, while beginning on the 6th, its last day, brings it in. The
// week to 27 February is too far back to be listed, even for someone who began that day. Beginning
// within the fortnight to the 15th makes it due although no wage was ever paid.
TEST_F(Pagos, NothingIsOwedForTheTimeBeforeTheFirstDay)
{
    const struct {
        std::string frequency, first_day;
        bool paid_before; ///< years ago: she comes back
        Date today;
        Texts owed;
    } cases[] = {
        {"semanal", "2026-03-07", true, {2026, 3, 11}, {"2026-03-13"}},
        {"semanal", "2026-03-06", true, {2026, 3, 11}, {"2026-03-06", "2026-03-13"}},
        {"semanal", "2026-02-27", true, {2026, 3, 11}, {"2026-03-06", "2026-03-13"}}, // long enough ago
        {"semanal", "2026-02-27", false, {2026, 3, 11}, {"2026-03-13"}},
        {"semanal", "2026-03-16", true, {2026, 3, 11}, {}},                // she begins next Monday
        {"quincenal", "2026-03-02", false, {2026, 3, 16}, {"2026-03-15"}}, // a Sunday, and the shop was closed
        {"quincenal", "2026-03-16", true, {2026, 3, 16}, {}},
    };
    for (const auto& c : cases) {
        // Without this the old wage of one case would make the next person look as if she had been
        // paid before.
        ASSERT_TRUE(db.run("DELETE FROM payroll"));
        if (c.paid_before) {
            // So old that it covers none of the listed periods; only its existence matters.
            ASSERT_TRUE(pay_employee(db, rosa, wage_for({2024, 6, 28})));
        }
        ASSERT_TRUE(save_pay_profile(
            db, rosa, {.user_id = ana.id, .weekly = 200'000, .frequency = c.frequency, .start_day = c.first_day}));
        EXPECT_EQ(pending(c.today), c.owed) << c.frequency << " since " << c.first_day;
    }
}

// Walks one person through changes of frequency, first day and payments, and reads the sentence
// after each. Periods with a known amount are named as a sum, and days whose pay is not settled by
// the day from which they count.
TEST_F(Pagos, WhoIsSwitchedOffLeavesWithWhatSheIsOwed)
{
    // The given text comes back unchanged when nothing is owed; otherwise the debt is put in front
    // of it.
    const auto farewell = [&] { return name_unpaid_wages(db, ana.id, "Usuario guardado."); };
    EXPECT_EQ(farewell(), "Usuario guardado.");
    hire(ana, "diaria", 280'000);
    // By the day, 280'000 a week is 40'000 a day, so two days marked and unpaid make $800.00.
    ASSERT_TRUE(mark("2026-03-10", true, std::nullopt));
    ASSERT_TRUE(mark("2026-03-11", true, std::nullopt));
    ASSERT_TRUE(db.run("UPDATE users SET active=0 WHERE id=?1", ana.id));
    EXPECT_EQ(farewell(), "Se le deben $800.00 de sueldo. Usuario guardado.");
    // A shift on a day without attendance shows that she may have worked, but not what she is
    // owed, so the sentence names the day and leaves the sum as it was.
    ASSERT_TRUE(db.run("INSERT INTO shifts(user_id,opened_at,opening_cash) VALUES(1,'2026-03-09 10:00:00',0)"));
    EXPECT_EQ(farewell(), "Se le deben $800.00 de sueldo y lo que haya trabajado desde el 09/03/2026. "
                          "Usuario guardado.");

    // Paid by the week again, the marked days no longer make a sum. With no wage on record only
    // the running week counts, which began on Saturday 7 March, or on her first day if that is
    // later.
    hire(ana, "semanal", 280'000);
    EXPECT_EQ(farewell(), "Se le debe lo que haya trabajado desde el 07/03/2026. Usuario guardado.");
    ASSERT_TRUE(db.run("UPDATE pay_profiles SET start_day='2026-03-09'"));
    EXPECT_EQ(farewell(), "Se le debe lo que haya trabajado desde el 09/03/2026. Usuario guardado.");
    ASSERT_TRUE(db.run("UPDATE pay_profiles SET start_day='2026-03-12'"));
    EXPECT_EQ(farewell(), "Usuario guardado.") << "she was to begin tomorrow";
    ASSERT_TRUE(db.run("UPDATE pay_profiles SET start_day=''"));
    // Paid up to 27 February, she is owed the full week to 6 March, $2,800.00, and the running one
    // from the 7th.
    ASSERT_TRUE(pay_employee(db, rosa, wage_for({2026, 2, 27})));
    EXPECT_EQ(farewell(), "Se le deben $2,800.00 de sueldo y lo que haya trabajado desde el 07/03/2026. "
                          "Usuario guardado.");
    ASSERT_TRUE(pay_employee(db, rosa, wage_for({2026, 3, 6})));
    // A wage that reaches today, the 11th, settles the running week as well as one that reaches
    // its end on the 13th. Deleting it leaves her paid up to 6 March for the next round.
    for (const Date last_day_paid : {Date{2026, 3, 11}, Date{2026, 3, 13}}) {
        ASSERT_TRUE(pay_employee(db, rosa, wage_for(last_day_paid)));
        EXPECT_EQ(farewell(), "Usuario guardado.");
        ASSERT_TRUE(db.run("DELETE FROM payroll WHERE period_to>'2026-03-06'"));
    }
}

// Eight weeks are worked and paid, from 21 February to Friday 17 April. Changing the frequency or
// the payday moves the borders of the periods, and days already covered by a wage must not be
// asked for again under the new ones.
TEST_F(Pagos, AChangedRuleAsksAgainForNoPaidDay)
{
    hire(ana, "semanal");
    for (Date day{2026, 2, 21}; day < Date{2026, 4, 18}; day = add_days(day, 1))
        ASSERT_TRUE(mark(to_stored_day(day), true, std::nullopt));
    for (Date friday{2026, 2, 27}; friday < Date{2026, 4, 18}; friday = add_days(friday, 7))
        ASSERT_TRUE(pay_employee(db, rosa, wage_for(friday)));

    // By the day, the paid weeks cover each marked day up to the 17th, which leaves only the 18th.
    hire(ana, "diaria");
    ASSERT_TRUE(mark("2026-04-18", true, std::nullopt));
    EXPECT_EQ(pending({2026, 4, 18}), Texts{"2026-04-18"});

    // Weekdays count from Monday as 0. With Saturday as payday the week runs from Sunday 12 to
    // Saturday 18 April, and the wage to the 17th covers all of it but the 18th. The period is
    // still listed with the full base of 200'000, and already_paid tells that part of it was paid.
    constexpr int saturday = 5;
    ASSERT_TRUE(save_pay_profile(db, rosa, {.user_id = ana.id, .weekly = 200'000, .pay_weekday = saturday}));
    const auto due = list_pending_pays(db, {2026, 4, 17}).value();
    ASSERT_EQ(due.size(), 1u) << "the week to 11 April is paid by two others";
    EXPECT_EQ(due[0].pay.period_to, "2026-04-18");
    EXPECT_TRUE(due[0].pay.already_paid) << "but for one day";
    EXPECT_EQ(due[0].pay.base, 200'000);
}

// Goes through 2028 day by day and compares the list with a simple model, the vector owed: a
// period enters it on its last day and leaves it when it is paid. A period that is skipped, listed
// twice or dropped too early makes the two differ on that day.
TEST_F(Pagos, EveryPeriodOfALeapYearFallsDueOnceAndStaysUntilItIsPaid)
{
    const struct {
        const char* frequency;
        int days_late; ///< as late as the list looks back
        std::size_t periods;
    } cases[] = {{"semanal", 7, 52}, {"quincenal", 14, 24}, {"diaria", 3, 366}};
    for (const auto& c : cases) {
        ASSERT_TRUE(db.run("DELETE FROM payroll"));
        hire(ana, c.frequency);
        const PayProfile profile = to_pay_profile(get_pay_profile(db, ana.id).value());
        // A week, a fortnight and a day all end here, so each frequency starts the year with
        // nothing owed from before and nothing paid in advance.
        ASSERT_TRUE(pay_employee(db, rosa, wage_for({2027, 12, 31}))); // a Friday, and a month's end

        Texts owed;
        std::size_t fell_due = 0;
        for (Date today{2028, 1, 1}; today.year == 2028; today = add_days(today, 1)) {
            const std::string day = to_stored_day(today);
            // By the day, only days marked as worked fall due, so each one is marked before the
            // list is read.
            if (profile.frequency == PayFrequency::Daily) {
                ASSERT_TRUE(mark(day, true, std::nullopt));
            }
            if (get_period_end(profile, today) == today) {
                owed.push_back(day);
                ++fell_due;
            }
            Texts listed = pending(today);
            // The list may already hold the present period, which the model adds only on its last
            // day.
            std::erase_if(listed, [&](const std::string& end) { return end > day; });
            ASSERT_EQ(listed, owed) << c.frequency << " on " << day;

            // Pays a period as late as the case allows, after the comparison, so it had to be
            // listed up to then. The week that ends on 7 January is paid on the 14th, when both
            // are owed. std::erase returns how many it removed, so nothing is paid on days when no
            // period reaches that age.
            if (const Date late = add_days(today, -c.days_late); std::erase(owed, to_stored_day(late))) {
                ASSERT_TRUE(pay_employee(db, rosa, wage_for(late)));
            }
        }
        EXPECT_EQ(fell_due, c.periods);
    }
    // The last case leaves Ana paid by the day, with the whole year marked as worked. Without
    // payments, only the limit of the list decides how far back it goes.
    ASSERT_TRUE(db.run("DELETE FROM payroll"));
    EXPECT_EQ(pending({2028, 12, 31}).front(), "2028-11-01"); // 60 days back
}

// An hour costs 200'000 / 46, rounded to 4'348. The first 9 overtime hours of a week are paid
// double, 8'696, and those beyond them triple, 13'044. For a fortnight the weeks are counted from
// its first day, here 16 to 22 and 23 to 29 April.
TEST_F(Pagos, OvertimeIsPricedWeekByWeekFromThePeriodsFirstDay)
{
    hire(ana, "quincenal");
    ASSERT_TRUE(add_overtime(db, rosa, ana.id, "2026-04-22", 300, 0, ""));
    ASSERT_TRUE(add_overtime(db, rosa, ana.id, "2026-04-23", 300, 0, "")); // the same calendar week
    // The two entries fall into different weeks of the period, 5 hours each, so all 10 are double:
    // 86'960. Counted by the calendar week they would share one and pass the cap. The base is 15
    // days of 200'000 / 7.
    EXPECT_EQ(compute_period_pay(db, ana.id, {2026, 4, 30}).value(),
              (PeriodPay{"2026-04-16", "2026-04-30", ana.id, 428'571, 600, 86'960, false, true, false}));
    // A quote goes by the calendar week instead. The one that ends on Sunday the 26th already
    // holds 10 hours, so another is triple; Monday the 27th begins a new one.
    EXPECT_EQ(quote_overtime_pay(db, ana.id, {2026, 4, 26}, 60), 13'044); // triple
    EXPECT_EQ(quote_overtime_pay(db, ana.id, {2026, 4, 27}, 60), 8'696);
    // An absurd number of minutes must not overflow into a negative amount.
    EXPECT_GT(quote_overtime_pay(db, ana.id, {2026, 4, 26}, INT64_MAX).value(), 0);

    // Agreed hours count towards the cap, and push the others beyond it.
    const Id agreed = add_overtime(db, rosa, ana.id, "2026-04-16", 300, 50'000, " Inventario ").value();
    // The 5 agreed hours of the 16th and the 5 of the 22nd make 10 in the first week, so one of
    // the latter is triple. That gives 4 double and 1 triple hours there and 5 double in the
    // second week: 21 times 4'348, or 91'308. The agreed 50'000 is added as it stands.
    const PeriodPay pay = compute_period_pay(db, ana.id, {2026, 4, 30}).value();
    EXPECT_EQ(pay.extra_pay, 50'000 + 91'308);
    EXPECT_TRUE(pay.over_cap);
    EXPECT_EQ(audited("horas_extra").back(), "Ana: 5 h el 16/04/2026 · pago $500.00");
    EXPECT_EQ(list_overtime(db, "2026-04-16", "2026-04-22").value().back(),
              (OvertimeEntry{agreed, "Ana", "2026-04-16", 300, "Inventario", 50'000}));

    EXPECT_EQ(message(add_overtime(db, rosa, ana.id, "x", 60, -1, "")), "El pago de las horas extra no es válido.");
    // One minute more than a day has.
    EXPECT_EQ(message(add_overtime(db, rosa, ana.id, "2026-04-16", 1441, 0, "")),
              "Escribe las horas extra de ese día (máximo 24).");
    EXPECT_EQ(message(delete_overtime(db, ana, agreed)), only_admins);
    EXPECT_EQ(message(delete_overtime(db, rosa, agreed)), "");
    EXPECT_EQ(message(delete_overtime(db, rosa, agreed)), "No se encontró esas horas extra.");
}

// Double is $100 and triple $150. The 8 hours of Monday leave one below the cap of 9, so the 2
// hours of Tuesday cost 100 + 150. The hour of Sunday the 8th is triple, and Monday the 9th starts
// afresh. Each day is a period of its own here, yet the hours of earlier days in its week must
// count.
TEST_F(Pagos, WhoIsPaidByTheDayGetsWhatWasQuotedBeyondTheWeeksCap)
{
    hire(ana, "diaria", 230'000); // $50 an hour
    const struct {
        Date day;
        std::int64_t minutes;
        Cents pay;
        bool over_cap;
    } days[] = {
        {{2026, 3, 2}, 480, 800'00, false}, // a Monday
        {{2026, 3, 3}, 120, 250'00, true},
        {{2026, 3, 8}, 60, 150'00, true},
        {{2026, 3, 9}, 60, 100'00, false},
    };
    // Quotes depend on the hours already recorded, so each day is quoted before its own entry is
    // added.
    for (const auto& worked : days) {
        EXPECT_EQ(quote_overtime_pay(db, ana.id, worked.day, worked.minutes), worked.pay);
        ASSERT_TRUE(add_overtime(db, rosa, ana.id, to_stored_day(worked.day), worked.minutes, 0, ""));
    }
    // Runs once all entries are in: hours recorded for later days must not change the price of an
    // earlier one.
    for (const auto& worked : days) {
        const PeriodPay pay = compute_period_pay(db, ana.id, worked.day).value();
        EXPECT_EQ(pay.extra_pay, worked.pay);
        EXPECT_EQ(pay.over_cap, worked.over_cap);
    }
    // A day without overtime is not flagged, although its week is past the cap.
    EXPECT_FALSE(compute_period_pay(db, ana.id, {2026, 3, 4}).value().over_cap);
}

// Each case spoils one field of a payment that is otherwise valid, so the answer can only come
// from that field. Deductions equal to the base bring the total to 0, which is refused too.
TEST_F(Pagos, APaymentThatIsRefusedWritesNothing)
{
    const struct {
        void (*spoil)(PayrollPayment&);
        std::string_view answer;
    } cases[] = {
        {[](PayrollPayment& p) { p.period_to = "2026-02-30"; }, no_date},
        {[](PayrollPayment& p) { p.source = "Caja"; }, no_source},
        {[](PayrollPayment& p) { p.kind = "Sueldo"; }, "Tipo de pago no válido."},
        {[](PayrollPayment& p) { p.deductions = -1; }, "Una de las cantidades no es válida."},
        {[](PayrollPayment& p) { p.deductions = p.base; }, "El total a pagar debe ser mayor a $0."},
        {[](PayrollPayment& p) { p.user_id = 99; }, "No se encontró la persona."},
        {[](PayrollPayment& p) { p.source = "caja"; }, no_shift},
    };
    for (const auto& c : cases) {
        PayrollPayment payment = wage_for({2026, 3, 6});
        c.spoil(payment);
        EXPECT_EQ(message(pay_employee(db, rosa, payment)), c.answer);
    }
    // An empty payment breaks several rules at once; the answer shows that the actor is checked
    // first.
    EXPECT_EQ(message(pay_employee(db, ana, {})), only_admins);
    // Counts the audit along with the payroll, as a refused payment must leave no trace in either.
    EXPECT_EQ(db.value<int>("SELECT (SELECT COUNT(*) FROM payroll) + (SELECT COUNT(*) FROM audit)"), 0);
}

// Makes each kind of payment fail after its money has been taken from the drawer, and checks that
// the withdrawal is undone with it.
TEST_F(Pagos, MoneyLeavesTheDrawerOnlyWithItsPayment)
{
    const Id shift = open_shift(db, ana, 300'000).value();
    const PackPurchase purchase{.day = "2026-03-11", .price = 900, .paid = 500, .source = "caja"};
    const Id pack = buy_pack_from_supplier(db, rosa, purchase).value();
    // Drops the alerts of the steps above, so that those found later can only come from the
    // failing payments.
    alerts.clear();

    // Lets the audit entry of the withdrawal through and aborts the next one, which belongs to the
    // payment. The failure thus comes when the movement and the payment are already written.
    ASSERT_TRUE(db.run("CREATE TRIGGER full BEFORE INSERT ON audit WHEN NEW.action<>'retiro'"
                       " BEGIN SELECT RAISE(ABORT,'disk full'); END"));
    EXPECT_FALSE(pay_employee(db, rosa, wage_for({2026, 3, 6}, "caja")));
    EXPECT_FALSE(buy_pack_from_supplier(db, rosa, purchase));
    EXPECT_FALSE(pay_pack_instalment(db, rosa, pack, 100, "caja"));
    // Only the 500 paid for the first bale has left the 300'000, and no alert went out for a
    // withdrawal that was undone.
    EXPECT_EQ(in_drawer(shift), 299'500);
    EXPECT_EQ(alerts, Texts{});

    ASSERT_TRUE(db.run("DROP TRIGGER full"));
    const Id id = pay_employee(db, rosa, wage_for({2026, 3, 6}, "caja")).value();
    EXPECT_EQ(in_drawer(shift), 99'500);
    EXPECT_EQ(db.value<std::string>("SELECT m.note FROM payroll JOIN movements m ON m.id=movement_id"),
              "Pago de sueldo a Ana");
    EXPECT_EQ(audited("pago_empleada"),
              Texts{"Ana · sueldo 28/02/2026–06/03/2026 · $2,000.00 · Efectivo de la caja"});
    EXPECT_EQ(list_payroll(db, "2026-03-11", "2026-03-11").value(), std::vector{get_payroll_entry(db, id).value()});
    // After the wage of 200'000 the drawer holds 99'500, too little for a second one.
    EXPECT_EQ(message(pay_employee(db, rosa, wage_for({2026, 3, 13}, "caja"))), "En caja solo debe haber $995.00.");
}

// Follows 7 March through refusal, payment and repeated marking, then the 8th, which is paid by
// another way. At 70'000 a week a day is worth 10'000.
TEST_F(Pagos, ADayIsPaidOnTheSpotAndOnlyOnce)
{
    EXPECT_EQ(get_attendance_sheet(db, "2026-03-07").value(), (std::vector<AttendanceRow>{{"Ana", "", ana.id}}));
    hire(ana, "diaria", 70'000);
    ASSERT_TRUE(add_overtime(db, rosa, ana.id, "2026-03-07", 60, 2'500, ""));
    // The source is checked even when nobody is to be paid.
    EXPECT_EQ(message(mark("2026-03-07", false, std::nullopt, "")), no_source);

    // The payment is refused, but the day stays marked as worked, so it shows as pending. Its
    // value of 12'500 is the day's 10'000 and the 2'500 agreed for overtime.
    EXPECT_EQ(message(mark("2026-03-07", true, 10'000, "caja")), no_shift);
    EXPECT_EQ(get_attendance_sheet(db, "2026-03-07").value()[0],
              (AttendanceRow{"Ana", "Cada día", ana.id, 12'500, true, true, false}));
    EXPECT_EQ(pending({2026, 3, 11}), Texts{"2026-03-07"});

    EXPECT_EQ(mark("2026-03-07", true, 10'000), 1);
    // Marking a paid day again, as absent or as worked, neither pays it twice nor takes the
    // payment back.
    EXPECT_EQ(mark("2026-03-07", false, std::nullopt), 0);
    EXPECT_EQ(mark("2026-03-07 08:00:00", true, 10'000), 0); // the same day, however it is written
    // Listed by the day on which the money was paid, the 11th, not by the day worked. The 10'000
    // given is the whole payment: overtime takes its 2'500 first and the base is the remaining
    // 7'500.
    const auto paid = list_payroll(db, "2026-03-11", "2026-03-11").value();
    ASSERT_EQ(paid.size(), 1u);
    EXPECT_EQ(std::tuple(paid[0].base, paid[0].extra_pay, paid[0].note), std::tuple(7'500, 2'500, "Pago del día"));
    EXPECT_EQ(audited("asistencia").front(), "07/03/2026: 1 personas, 1 pagadas");

    // This wage covers 2 to 8 March, so the sheet shows the 8th as paid and marking it pays
    // nothing more.
    ASSERT_TRUE(pay_employee(db, rosa, wage_for({2026, 3, 8}))); // in the pay dialog
    EXPECT_TRUE(get_attendance_sheet(db, "2026-03-08").value()[0].paid);
    EXPECT_EQ(mark("2026-03-08", true, 10'000), 0);
    EXPECT_EQ(pending({2026, 3, 11}), Texts{});
}

// Two connections to one database file make the same payments from two threads. Whichever comes
// second must see what the first has written, or a day would be paid twice or the bale paid beyond
// its debt.
TEST_F(Pagos, TillAndPhoneAtOncePayNothingTwice)
{
    hire(ana, "diaria");
    const Id pack =
        buy_pack_from_supplier(db, rosa, {.day = "2026-03-11", .price = 2'000, .source = "bolsa"}).value();
    const TestFolder folder;
    ASSERT_TRUE(vacuum_into(db, folder / "tendora.db"));
    Db till = open_database(folder / "tendora.db").value();
    Db phone = open_database(folder / "tendora.db").value();
    // Marking a day that the other has paid is no error, so an empty message is expected from
    // both. The instalment's result is dropped, because it is refused once the debt is below 300.
    const auto pay_all = [&](Db& store) {
        for (int day = 1; day <= 20; ++day) {
            const std::string text = to_stored_day({2026, 3, day});
            EXPECT_EQ(message(mark_attendance(store, rosa, text, {{{ana.id, true, 100}}}, "bolsa")), "");
            (void)pay_pack_instalment(store, rosa, pack, 300, "bolsa");
        }
    };
    std::thread other([&] { pay_all(phone); });
    pay_all(till);
    other.join();
    // Forty calls pay 20 days once each. Of the 40 instalments six fit into 2'000, which leaves
    // 200.
    EXPECT_EQ(till.value<int>("SELECT COUNT(*) FROM payroll"), 20);
    EXPECT_EQ(till.value<int>("SELECT owed FROM packs"), 200);
}

// Looks for days on which the shop was at work but nobody recorded attendance, as seen on 10
// March. The moments lie on the borders: the 2nd is a second too early for the seven days, and the
// 10th is today and not listed.
TEST_F(Pagos, DaysWithAShiftAndWithoutAttendance)
{
    const auto work = [&](std::string_view opened, std::optional<std::string_view> closed) {
        ASSERT_TRUE(db.run("INSERT INTO shifts(user_id,opened_at,opening_cash,closed_at) VALUES(1,?1,0,?2)", opened,
                           closed));
    };
    for (const char* moment : {"2026-03-02 23:59:59", "2026-03-03 00:00:01", "2026-03-05 14:00:00",
                               "2026-03-09 14:00:00", "2026-03-09 21:00:00", "2026-03-10 00:00:00"})
        work(moment, moment);
    // A shift left open counts on the day it was opened and on days with a sale. So the 6th and
    // the 7th are listed, but not the 8th.
    work("2026-03-06 10:00:00", "2026-03-09 09:00:00"); // the cut was forgotten
    ASSERT_TRUE(db.run("INSERT INTO sales(shift_id,user_id,created_at,kind,total)"
                       " VALUES(?1,1,'2026-03-07 12:00:00','contado',1)",
                       db.last_insert_id()));
    // Being recorded as absent is also a record, so the 5th drops out. The 9th appears once in
    // spite of its two shifts.
    ASSERT_TRUE(mark("2026-03-05", false, std::nullopt));
    const std::vector<Date> week{{2026, 3, 3}, {2026, 3, 6}, {2026, 3, 7}, {2026, 3, 9}};
    EXPECT_EQ(list_unrecorded_shift_days(db, {2026, 3, 10}), week);

    // Who is paid by the day is owed each of the last 60, from the first on which she is known to have worked.
    for (const char* moment : {"2026-01-08 20:00:00", "2026-01-09 20:00:00", "2026-02-10 20:00:00"})
        work(moment, moment);
    // The change to daily pay alone does not reach further back, since no day is recorded on which
    // she worked. Neither Rosa's attendance nor Ana's own absence on 5 January changes that.
    hire(ana, "diaria");
    EXPECT_EQ(list_unrecorded_shift_days(db, {2026, 3, 10}), week);
    ASSERT_TRUE(mark_attendance(db, rosa, "2026-01-05", {{{rosa.id, true, {}}, {ana.id, false, {}}}}, "bolsa"));
    EXPECT_EQ(list_unrecorded_shift_days(db, {2026, 3, 10}), week);
    // Work recorded on 9 February opens the time after it, so the shift of the 10th is listed.
    // Once she is known to have worked in December, the limit of 60 days decides: it lets in 9
    // January and leaves out the 8th.
    ASSERT_TRUE(mark("2026-02-09", true, std::nullopt));
    EXPECT_EQ(list_unrecorded_shift_days(db, {2026, 3, 10}).value().front(), (Date{2026, 2, 10}));
    ASSERT_TRUE(mark("2025-12-01", true, std::nullopt));
    EXPECT_EQ(list_unrecorded_shift_days(db, {2026, 3, 10}).value().front(), (Date{2026, 1, 9}));
    // A first day in the profile cuts off what lies before it, even where older attendance is
    // recorded.
    ASSERT_TRUE(db.run("UPDATE pay_profiles SET start_day='2026-02-10'"));
    EXPECT_EQ(list_unrecorded_shift_days(db, {2026, 3, 10}).value().front(), (Date{2026, 2, 10}));
    hire(ana, "semanal");
    EXPECT_EQ(list_unrecorded_shift_days(db, {2026, 3, 10}), week);
}

// For a day without a record the sheet proposes that she worked, but only from her first day on. A
// record takes precedence, so helping out on the 8th shows as worked.
TEST_F(Pagos, NobodyIsTakenToHaveWorkedBeforeTheFirstDay)
{
    ASSERT_TRUE(save_pay_profile(db, rosa, {.user_id = ana.id, .weekly = 200'000, .start_day = "2026-03-09"}));
    EXPECT_FALSE(get_attendance_sheet(db, "2026-03-08").value()[0].worked);
    EXPECT_TRUE(get_attendance_sheet(db, "2026-03-09").value()[0].worked);
    ASSERT_TRUE(mark("2026-03-08", true, std::nullopt)); // she helped
    EXPECT_TRUE(get_attendance_sheet(db, "2026-03-08").value()[0].worked);
}

// If a new bale got the id of a deleted one, it would take over its instalments, and the old one
// could not be restored beside it. Both deletions are followed by a purchase, one through each
// function, to check that ids are not reused.
TEST_F(Pagos, TheInstalmentsOfADeletedBaleStayItsOwn)
{
    const PackPurchase on_credit{"2026-03-07", 900, 0, "", "", 0, "bolsa"};
    const Id id = buy_pack_from_supplier(db, rosa, on_credit).value();
    ASSERT_TRUE(pay_pack_instalment(db, rosa, id, 400, "bolsa"));
    ASSERT_TRUE(delete_pack(db, rosa, id));
    const Id plain = record_pack_purchase(db, rosa, "2026-03-08", 100, "").value();
    EXPECT_NE(plain, id);
    ASSERT_TRUE(delete_pack(db, rosa, plain));
    EXPECT_GT(buy_pack_from_supplier(db, rosa, on_credit).value(), plain);

    // The last entry of the trash is the bale deleted first. The join finds just one row, the
    // restored bale with 900 - 400 = 500 owed; the newer one, which owes 900, has no instalment.
    ASSERT_TRUE(restore_from_trash(db, rosa, list_trash(db, 9).value().back().id));
    EXPECT_EQ(db.values<Cents>("SELECT owed FROM packs p JOIN pack_payments ON pack_id=p.id"),
              std::vector<Cents>{500});
}

// Follows a bale of 120'000 from a purchase wholly on credit to its last instalment, after the
// purchases that are refused.
TEST_F(Pagos, ABaleOnCreditIsPaidOff)
{
    const std::pair<PackPurchase, std::string_view> refused[] = {
        {{.day = "2026-02-30"}, no_date},
        {{.day = "2026-03-07"}, no_source},
        {{"2026-03-07", 0, 0, "", "", 0, "bolsa"}, "Escribe el precio total de la paca."},
        {{"2026-03-07", 5, 6, "", "", 0, "bolsa"}, "Lo pagado no puede ser mayor al precio de la paca."},
        {{"2026-03-07", 5, 5, "", "", 100'001, "bolsa"}, "Las piezas no son válidas."},
        {{"2026-03-07", 5, 5, "", "", 0, "caja"}, no_shift},
    };
    for (const auto& [purchase, answer] : refused)
        EXPECT_EQ(message(buy_pack_from_supplier(db, rosa, purchase)), answer);

    // Nothing is paid yet, so no shift is needed.
    const Id id =
        buy_pack_from_supplier(db, rosa, {"2026-03-07", 120'000, 0, " Blusas ", "ropa  del norte", 37, "caja"})
            .value();
    // Paid in full, so it is missing from the list of debts, and its audit text names no debt. The
    // blank supplier is stored as empty and shown as "sin proveedor".
    ASSERT_TRUE(buy_pack_from_supplier(db, rosa, {"2026-03-06", 500, 500, "", "  ", 0, "cuenta"}));
    EXPECT_EQ(list_owed_packs(db).value(), (std::vector<Pack>{{id, "2026-03-07", 120'000, "Blusas", "Rosa",
                                                               "Ropa Del Norte", 37, "caja", 120'000}}));
    EXPECT_EQ(audited("paca_comprada"),
              (Texts{"07/03/2026 · $1,200.00 · 37 piezas · Ropa Del Norte · Efectivo de la caja · debe $1,200.00",
                     "06/03/2026 · $5.00 · 0 piezas · sin proveedor · Su cuenta (transferencia o tarjeta)"}));

    const Id shift = open_shift(db, ana, 50'000).value();
    // An unknown bale is reported before the amount is looked at, which is 0 here and would be
    // refused as well.
    EXPECT_EQ(message(pay_pack_instalment(db, rosa, 99, 0, "bolsa")), "No se encontró esa paca.");
    EXPECT_EQ(message(pay_pack_instalment(db, rosa, id, 0, "bolsa")), "Escribe cuánto se abona.");
    // Takes all of the 50'000 in the drawer and leaves 70'000 owed. The last instalment comes from
    // another source, so the drawer stays at 0.
    EXPECT_EQ(message(pay_pack_instalment(db, rosa, id, 50'000, "caja")), "");
    EXPECT_EQ(message(pay_pack_instalment(db, rosa, id, 70'001, "bolsa")),
              "El abono es mayor a lo que se debe ($700.00).");
    EXPECT_EQ(message(pay_pack_instalment(db, rosa, id, 70'000, "ventas")), "");
    EXPECT_EQ(audited("paca_abono")[0],
              "Abono de paca a Ropa Del Norte · $500.00 · Efectivo de la caja · resta $700.00");
    EXPECT_EQ(in_drawer(shift), 0);
    EXPECT_TRUE(list_owed_packs(db).value().empty());
}

// Sales and payments are chosen by their moment: the last second of 31 March counts, the first of
// April does not. The three sales of March add up to 1'520'300, whatever their kind.
TEST_F(Pagos, TheMonthUnderEachRegime)
{
    hire(ana, "semanal", 200'000, true);
    ASSERT_TRUE(
        db.run("INSERT INTO sales(shift_id,user_id,created_at,kind,total) VALUES"
               " (1,2,'2026-03-31 23:59:59','contado',1500000), (1,2,'2026-03-01 00:00:00','credito',20000),"
               " (1,2,'2026-03-09 10:00:00','apartado',300), (1,2,'2026-04-01 00:00:00','contado',7)"));
    // Card and transfer money less the cancellation makes 1'160'000; the cash is left out.
    move_money(1, "venta", "tarjeta", 1'000'000);
    move_money(1, "apartado", "transferencia", 200'000);
    move_money(1, "cancelacion", "tarjeta", 40'000);
    move_money(1, "venta", "efectivo", 500'000);
    ASSERT_TRUE(buy_pack_from_supplier(db, rosa, {.day = "2026-03-01", .price = 300'000, .source = "bolsa"}));
    PayrollPayment payment = wage_for({2026, 2, 27}); // counts in the month in which it is paid
    payment.other = 10'000;
    ASSERT_TRUE(pay_employee(db, rosa, payment));
    payment.kind = "aguinaldo";
    ASSERT_TRUE(pay_employee(db, rosa, payment));

    // Of the 1'160'000, 160'000 is the tax contained in it at 16 per cent, and 10'000 is one per
    // cent of the remaining 1'000'000. Two payments of 210'000 make 420'000, of which 16'800 is 4
    // per cent.
    MonthSummary march{10'000,  "RESICO", 1'520'300, 1'160'000, 300'000, 1,
                       420'000, 50'000,   16'800,    160'000,   10,      42'857};
    EXPECT_EQ(get_month_summary(db, rosa, 2026, 3), march);
    // 1'520'300 less 300'000, 420'000, 50'000, 16'800, 160'000 and 10'000. The 42'857 is shown in
    // the summary but not subtracted.
    EXPECT_EQ(month_result(march), 563'500);

    EXPECT_EQ(message(set_tax_regime(db, ana, true)), only_admins);
    // The other regime leaves isr unset rather than 0 and changes no other amount.
    ASSERT_TRUE(set_tax_regime(db, rosa, true));
    march.isr.reset();
    march.isr_rate = 0;
    march.regime_label = "Actividad Empresarial";
    EXPECT_EQ(get_month_summary(db, rosa, 2026, 3), march);

    EXPECT_EQ(message(get_month_summary(db, ana, 2026, 3)), only_admins);
    EXPECT_EQ(message(get_month_summary(db, rosa, 2026, 13)), "Mes no válido.");
    // A year far out of range must be refused before any date is worked out from it.
    EXPECT_EQ(message(get_month_summary(db, rosa, INT64_MAX, 1)), "Mes no válido.");
}

} // namespace
} // namespace tendora
