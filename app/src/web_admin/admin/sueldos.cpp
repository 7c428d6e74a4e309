/*
 * Turns the pages' wage requests into calls on the payroll functions, and their results into JSON
 * or a short message. A failed TRY leaves the handler with its error, so the closing message is
 * reached only once the write before it has succeeded. The writing handlers pass the acting user
 * along with the data.
 */
#include "web_admin/admin/sueldos.h"

#include "comun/texto.h"
#include "db/pagos/nomina.h"
#include "db/pagos/resumen.h"
#include "db/pagos/sueldos.h"
#include "web_admin/admin/operaciones.h"

#include <fmt/format.h>

namespace tendora::web_admin {

Json period_pay_json(const PeriodPay& pay)
{
    return {
        {"desde", pay.period_from},          {"hasta", pay.period_to},        {"base", pay.base},
        {"extra_min", pay.extra_minutes},    {"extra", pay.extra_pay},        {"paso_tope", pay.over_cap},
        {"abajo_minimo", pay.below_minimum}, {"ya_pagado", pay.already_paid},
    };
}

Answer show_period_pay(Db& db, const User&, const PreviewQ& body)
{
    const Date end = TRY(parse_day(body.dia));
    const PeriodPay pay = TRY(compute_period_pay(db, body.usuario, end));
    return period_pay_json(pay);
}

Answer edit_wage(Db& db, const User& user, const SueldoD& body)
{
    // Highest weekday stored. A larger dia_pago is brought down to it, so 9 is saved as 6, and the
    // cast to int cannot overflow.
    constexpr std::uint32_t sunday = 6;
    // The text must survive parsing and writing back unchanged. The profile stores it as sent, so
    // a spelling the parser reads as something else has to stop here.
    if (pay_frequency_text(parse_pay_frequency(body.frecuencia)) != body.frecuencia)
        return web::refused("Elige cada cuándo se le paga.");
    const PayProfileRow profile{
        .user_id = body.usuario,
        .weekly = body.semanal,
        .hours = body.horas,
        .frequency = body.frecuencia,
        .pay_weekday = static_cast<int>(std::min(body.dia_pago, sunday)),
        .imss = body.imss,
        .start_day = std::string(trim(body.inicio)),
    };
    TRY(save_pay_profile(db, user, profile));
    return done("Sueldo guardado.");
}

Answer add_payment(Db& db, const User& user, const PagoD& body)
{
    const PayrollPayment payment{
        .user_id = body.usuario,
        .kind = body.tipo,
        .period_from = body.desde,
        .period_to = body.hasta,
        .base = body.base,
        .extra_minutes = body.extra_min,
        .extra_pay = body.extra,
        .other = body.otros,
        .deductions = body.descuentos,
        .source = body.origen,
        .note = body.nota,
    };
    TRY(pay_employee(db, user, payment));
    return done(fmt::format("Pago de {} registrado.", format_money(payment.total())));
}

Answer change_regime(Db& db, const User& user, const RegimenD& body)
{
    // Only two texts pass, so the false handed to set_tax_regime below can mean nothing but
    // "resico".
    if (body.regimen != "empresarial" && body.regimen != "resico")
        return web::refused("Régimen no válido.");
    TRY(set_tax_regime(db, user, body.regimen == "empresarial"));
    return done("Régimen guardado.");
}

} // namespace tendora::web_admin
