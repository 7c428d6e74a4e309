/// A month of wages, bales and taxes: the short overview, and the whole page from which they are paid.
#include "db/pagos/resumen.h"

#include "comun/codigos.h"
#include "comun/origen_dinero.h"
#include "db/caja/caja.h"
#include "db/pagos/asistencia.h"
#include "db/pagos/horas_extra.h"
#include "db/pagos/nomina.h"
#include "db/pagos/sueldos.h"
#include "db/reportes/pacas.h"
#include "web/base/textos.h"
#include "web_admin/admin/operaciones.h"
#include "web_admin/admin/sueldos.h"

#include <fmt/format.h>

#include <algorithm>

namespace tendora::web_admin {
namespace {

// -- the month

web::PayrollPage to_payroll_page(const MonthSummary& summary)
{
    // The lists "pendientes" and "empleadas" stay empty here, as a month's summary has nothing to
    // fill them with; payroll_overview adds them afterwards.
    return {
        .vendido = summary.sold,
        .tarjeta_transferencia = summary.card_transfer,
        .pacas = summary.packs_total,
        .pacas_n = summary.packs_count,
        .sueldos = summary.wages,
        .imss = summary.imss,
        .isn = summary.payroll_tax,
        .iva = summary.iva,
        .isr = summary.isr,
        .tasa_isr_milesimas = summary.isr_rate,
        .regimen = std::string(summary.regime_label),
        .apartar = summary.provision,
        .queda = month_result(summary),
    };
}

Json month_figures(const MonthSummary& summary)
{
    // Built from the same structure as the short overview, so that the two can't disagree on a
    // figure.
    Json figures = to_json_value(to_payroll_page(summary));
    // The two lists would be empty at this point, and the page has fuller ones under other names.
    // The regime goes too, because describe_month gives its code and its label separately.
    for (const char* key : {"regimen", "pendientes", "empleadas"})
        figures.erase(key);
    return figures;
}

/// Its first day.
BackendResult<Date> parse_month(std::string_view text, Date today)
{
    const std::size_t dash = text.find('-');
    // A text without a dash, be it empty or "2025", means the current month and is not refused.
    if (dash == text.npos)
        return Date{today.year, today.month, 1};
    // Split at the first dash: "2026-3" gives 2026 and 3, which are put together again with
    // leading zeros as "2026-03-01" before being read as a day.
    const auto year = parse_signed_int(text.substr(0, dash));
    const auto month = parse_signed_int(text.substr(dash + 1));
    const auto first =
        year && month ? parse_stored_day(fmt::format("{:04}-{:02}-01", *year, *month)) : std::nullopt;
    // The second test looks at the raw text, so one with a blank or a letter in it is refused even
    // if both halves could be read as numbers.
    if (!first || text.find_first_not_of("0123456789+-") != text.npos)
        return web::refused("Mes no válido.");
    return *first;
}

Json payroll_rows(std::span<const PayrollEntry> payments)
{
    Json rows = Json::array();
    // "nombre" is the person who was paid and "quien" the one who recorded the payment. The total
    // is taken as stored, not added up again here.
    for (const PayrollEntry& payment : payments)
        rows.push_back({
            {"id", payment.id},
            {"nombre", payment.user_name},
            {"tipo", payment.kind},
            {"desde", payment.period_from},
            {"hasta", payment.period_to},
            {"base", payment.base},
            {"extra_min", payment.extra_minutes},
            {"extra", payment.extra_pay},
            {"otros", payment.other},
            {"descuentos", payment.deductions},
            {"total", payment.total},
            {"origen_texto", get_money_source_label(payment.source)},
            {"nota", payment.note},
            {"fecha", payment.paid_at},
            {"quien", payment.paid_by_name},
        });
    return rows;
}

Json overtime_rows(std::span<const OvertimeEntry> entries)
{
    Json rows = Json::array();
    for (const OvertimeEntry& entry : entries)
        rows.push_back({
            {"id", entry.id},
            {"nombre", entry.user_name},
            {"dia", entry.day},
            {"minutos", entry.minutes},
            {"nota", entry.note},
            {"pago", entry.pay},
        });
    return rows;
}

Json pack_rows(std::span<const Pack> packs)
{
    Json rows = Json::array();
    // Serves both the bales bought in the month and those still owed, whichever month they are
    // from. The source goes out as a code for the program and as a label for the reader.
    for (const Pack& pack : packs)
        rows.push_back({
            {"id", pack.id},
            {"dia", pack.day},
            {"total", pack.amount},
            {"nota", pack.note},
            {"quien", pack.user_name},
            {"proveedor", pack.supplier},
            {"piezas", pack.pieces},
            {"origen", pack.source},
            {"origen_texto", get_money_source_label(pack.source)},
            {"debe", pack.owed},
        });
    return rows;
}

Result<Json> describe_month(Db& db, const User& user, Date first)
{
    // The day passed in must be the first of the month, as parse_month returns it, since it is
    // used unchanged as the lower bound. For March 2026 the bounds are 2026-03-01 and 2026-03-31.
    const std::string from = to_stored_day(first);
    const std::string to = to_stored_day(get_last_day_of_month(first));
    // A failure in this or a later query ends the whole description, so a page with a part left
    // out is not sent.
    const MonthSummary summary = TRY(get_month_summary(db, user, first.year, first.month));
    const bool empresarial = TRY(is_regime_empresarial(db));
    const auto payments = TRY(list_payroll(db, from, to));
    const auto overtime = TRY(list_overtime(db, from, to));
    const auto packs = TRY(list_packs(db, user, from, to));
    return Json{
        {"mes", fmt::format("{:04}-{:02}", first.year, first.month)},
        {"resumen", month_figures(summary)},
        {"regimen", empresarial ? "empresarial" : "resico"},
        {"regimen_nombre", tax_regime_label(empresarial)},
        {"pagos_mes", payroll_rows(payments)},
        {"extras_mes", overtime_rows(overtime)},
        {"pacas_mes", pack_rows(packs)},
    };
}

// -- today, whichever month is shown

Json debt_json(std::span<const PendingPaySummary> debts, Id user_id)
{
    // A person without an entry here owes nothing to the list, and the page gets null in place of
    // an object with zeros.
    const auto debt = std::ranges::find(debts, user_id, &PendingPaySummary::user_id);
    if (debt == debts.end())
        return nullptr;
    // "desde" carries the end of the earliest unpaid period, not its first day. For someone paid
    // daily the two coincide.
    return {{"total", debt->total}, {"periodos", debt->periods}, {"desde", to_stored_day(debt->earliest_end)}};
}

Result<Json> christmas_bonus_json(Db& db, Id user_id, const PayProfile& profile, int year)
{
    const std::string first = to_stored_day({year, 1, 1});
    const std::string last = to_stored_day({year, 12, 31});
    // The search covers the whole calendar year, so a bonus already paid in any month is noticed.
    // It adds a warning to the note and leaves the amount as computed.
    const bool is_paid = TRY(is_any_day_paid(db, user_id, PayrollKind::christmas_bonus, first, last));
    return Json{
        {"monto", compute_christmas_bonus(profile, year)},
        {"desde", first},
        {"hasta", last},
        {"nota", describe_christmas_bonus(profile, year) +
                     (is_paid ? " Ojo: ya hay un pago de aguinaldo registrado para este año." : "")},
    };
}

Json vacation_premium_json(const PayProfile& profile, Date today)
{
    return {{"monto", compute_vacation_premium(profile, today)},
            {"nota", describe_vacation_premium(profile, today)}};
}

Result<Json> describe_person(Db& db, const PaidPerson& person, std::span<const PendingPaySummary> debts, Date today)
{
    const PayProfile profile = to_pay_profile(person.profile);
    // The period is the one that today falls in. For someone paid daily it ends today, which makes
    // today the day of the next payment.
    const Date period_end = get_period_end(profile, today);
    const PeriodPay pay = TRY(compute_period_pay(db, person.user.id, period_end));
    // Counts the week of today even when the page shows another month, to be read against the cap
    // for this year below.
    const std::int64_t overtime = TRY(sum_week_overtime_minutes(db, person.user.id, today));
    const Json bonus = TRY(christmas_bonus_json(db, person.user.id, profile, today.year));
    // The shared layout of a period's pay has no payment day, so it is added here under "dia", the
    // same key the reminders use.
    Json coming = period_pay_json(pay);
    coming["dia"] = to_stored_day(period_end);
    return Json{
        {"id", person.user.id},
        {"nombre", person.user.name},
        {"semanal", person.profile.weekly},
        {"horas", person.profile.hours},
        {"frecuencia", pay_frequency_text(profile.frequency)},
        {"frecuencia_nombre", pay_frequency_label(profile.frequency)},
        {"dia_pago", profile.pay_weekday},
        {"dia_pago_nombre", weekday_name(profile.pay_weekday)},
        {"imss", profile.imss},
        {"inicio", person.profile.start_day},
        {"abajo_minimo", check_below_minimum_wage(profile, today.year)},
        {"minimo_diario", get_minimum_daily_wage(today.year)},
        {"extra_semana", overtime},
        {"tope", get_double_pay_cap_minutes(today.year)},
        {"deuda", debt_json(debts, person.user.id)},
        {"proximo", coming},
        {"aguinaldo", bonus},
        {"vacaciones", vacation_premium_json(profile, today)},
    };
}

Json users_without_pay_rows(std::span<const User> staff, std::span<const PaidPerson> paid)
{
    Json rows = Json::array();
    // Staff and pay profiles are matched by user id; an active user with no profile ends up in
    // this list, as Rosa does in the tests.
    for (const User& user : staff)
        if (std::ranges::none_of(paid, [&](const PaidPerson& person) { return person.user.id == user.id; }))
            rows.push_back(
                {{"id", user.id}, {"nombre", user.name}, {"tipo", web::role_text(user.role, user.male)}});
    return rows;
}

Json due_pay_rows(std::span<const PendingPay> pending, Date today)
{
    Json rows = Json::array();
    for (const PendingPay& due : pending) {
        rows.push_back(period_pay_json(due.pay));
        // Adds to the row just pushed who is to be paid and when. A period that ends today is due
        // but not yet late: on 5 March, one that ended on the 3rd is marked "atrasado" and one
        // ending on the 5th is not.
        rows.back().update({
            {"usuario", due.user_id},
            {"nombre", due.name},
            {"dia", to_stored_day(due.period_end)},
            {"atrasado", due.period_end < today},
        });
    }
    return rows;
}

Json day_texts(std::span<const Date> days)
{
    Json texts = Json::array();
    for (const Date day : days)
        texts.push_back(to_stored_day(day));
    return texts;
}

Json money_source_pairs()
{
    Json pairs = Json::array();
    // Pairs in a list keep the order of money_sources, which the keys of an object need not do.
    for (const MoneySource& source : money_sources)
        pairs.push_back(Json::array({source.code, source.label}));
    return pairs;
}

Result<Json> describe_today(Db& db, Date today)
{
    // Summed up once for the whole staff and then searched for each person, instead of one query
    // per person.
    const auto debts = TRY(summarize_pending_pays(db, today));
    const auto paid = TRY(list_paid_staff(db));
    Json people = Json::array();
    for (const PaidPerson& person : paid) {
        Json row = TRY(describe_person(db, person, debts, today));
        people.push_back(std::move(row));
    }
    const auto staff = TRY(list_active_staff(db));
    const auto pending = TRY(list_pending_pays(db, today));
    const auto unrecorded = TRY(list_unrecorded_shift_days(db, today));
    const auto owed_packs = TRY(list_owed_packs(db));
    // Having no open shift is an ordinary answer and not a failure; it just makes "turno_abierto"
    // false.
    const auto shift = TRY(get_open_shift(db));
    return Json{
        {"hoy", to_stored_day(today)},
        {"personal", people},
        {"sin_sueldo", users_without_pay_rows(staff, paid)},
        {"recordatorios", due_pay_rows(pending, today)},
        {"asistencia_falta", day_texts(unrecorded)},
        {"pacas_debe", pack_rows(owed_packs)},
        {"turno_abierto", shift.has_value()},
        {"origenes", money_source_pairs()},
    };
}

} // namespace

Answer show_payments(Db& db, const User& user, const std::optional<Mes>& body)
{
    // Read once and handed on, so that both halves of the page go by the same day even if midnight
    // passes meanwhile.
    const Date today = local_today();
    // A missing body counts as an empty month, which means the current one. An invalid month is
    // refused before the queries of the page are run.
    const Date first = TRY(parse_month(body.value_or(Mes{}).mes, today));
    Json page = TRY(describe_month(db, user, first));
    const Json present = TRY(describe_today(db, today));
    // The two halves have no key in common, and that must stay so: update would silently replace
    // the month's value with today's.
    page.update(present);
    return page;
}

} // namespace tendora::web_admin

namespace tendora {

BackendResult<web::PayrollPage> TillBackend::payroll_overview(Id user, int year, int month)
{
    // The user is checked before the figures are read, so an employee gets the refusal and nothing
    // else.
    const User admin = TRY(require_active_admin(m_db, user));
    // Held until the function returns, so that the queries below see one state of the database
    // even if the till writes in between.
    const auto reading = TRY(ReadTransaction::begin(m_db));
    const MonthSummary summary = TRY(get_month_summary(m_db, admin, year, month));
    web::PayrollPage page = web_admin::to_payroll_page(summary);

    // From here on the month that was requested no longer matters: pending payments and overtime
    // go by today.
    const Date today = local_today();
    const auto pending = TRY(list_pending_pays(m_db, today));
    // The total is base plus overtime, as in 32,000 + 7,000 = 39,000, and the last value tells
    // whether the period ended before today.
    for (const PendingPay& due : pending)
        page.pendientes.push_back(
            {due.name, to_stored_day(due.period_end), due.pay.total(), due.period_end < today});
    const auto paid = TRY(list_paid_staff(m_db));
    for (const PaidPerson& person : paid) {
        // These are the minutes of the current week, sent along with the year's cap so that the
        // two can be compared.
        const std::int64_t minutes = TRY(sum_week_overtime_minutes(m_db, person.user.id, today));
        page.empleadas.push_back({person.user.name, minutes, get_double_pay_cap_minutes(today.year)});
    }
    return page;
}

} // namespace tendora
