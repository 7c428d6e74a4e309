/*
 * Shows the cash drawer of the open shift and records or deletes its movements. Withdrawals and
 * deposits first get the shift from require_open_shift, which ends the request when there is none,
 * and book the movement on it. The cash on hand is worked out by expected_cash from the shift's
 * summary, both for display and for limiting a withdrawal.
 */
#include "db/caja/caja.h"

#include "comun/texto.h"
#include "db/caja/alcance.h"
#include "db/pagos/reglas.h"
#include "web_admin/admin/operaciones.h"

#include <fmt/format.h>

namespace tendora::web_admin {
namespace {

Json cash_movement_rows(std::span<const Movement> movements)
{
    Json rows = Json::array();
    for (const Movement& movement : movements)
        rows.push_back({
            {"id", movement.id},
            {"fecha", movement.created_at},
            {"quien", movement.user_name},
            {"tipo", movement.kind},
            {"monto", movement.amount},
            {"nota", movement.note},
            {"autorizo", movement.authorizer},
        });
    return rows;
}

} // namespace

BackendResult<Id> require_open_shift(Db& db)
{
    const auto shift = TRY(get_open_shift(db));
    // The shift is reduced to its id, and web::require_open_shift decides what an absent one
    // means, so both handlers that book cash answer alike.
    return web::require_open_shift(shift ? std::optional(shift->id) : std::nullopt);
}

Answer show_drawer(Db& db, const User&, const Json&)
{
    const auto shift = TRY(get_open_shift(db));
    // For looking, a closed drawer is a normal answer and not an error.
    if (!shift)
        return Json{{"abierto", false}};
    const CashSummary summary = TRY(get_shift_summary(db, shift->id));
    // The list holds withdrawals and deposits alone, so its rows needn't add up to "efectivo",
    // which comes from the summary.
    const auto movements =
        TRY(list_movements(db, "m.shift_id=?1 AND m.kind IN ('retiro','ingreso')", {{shift->id}}));
    return Json{
        {"abierto", true},
        {"turno", shift->id},
        {"abrio", shift->opener},
        {"desde", shift->opened_at},
        {"inicial", summary.opening_cash},
        {"efectivo", expected_cash(summary)},
        {"retiros", summary.withdrawals},
        {"ingresos", summary.deposits},
        {"movimientos", cash_movement_rows(movements)},
    };
}

Answer add_withdrawal(Db& db, const User& user, const Efectivo& body)
{
    const Id shift = TRY(require_open_shift(db));
    const CashSummary summary = TRY(get_shift_summary(db, shift));
    // Taking out everything is allowed: with 500.00 expected, 500.00 passes and 500.01 is refused.
    if (const Cents in_drawer = expected_cash(summary); body.monto > in_drawer)
        return web::refused(fmt::format("En la caja solo debe haber {} en efectivo.", format_money(in_drawer)));
    TRY(withdraw_cash(db, user, shift, body.monto, body.motivo, {}));
    return done(fmt::format("Retiro de {} registrado.", format_money(body.monto)));
}

Answer check_payment_from_drawer(Db& db, const User&, const Salida& body)
{
    TRY(check_drawer_can_pay(db, body.monto));
    // An empty object means that the drawer can pay; a refusal has already left through TRY.
    return Json::object();
}

Answer add_deposit(Db& db, const User& user, const Efectivo& body)
{
    // trim serves this check alone; the reason is passed on as it was typed.
    if (trim(body.motivo).empty())
        return web::refused("Escribe el motivo del ingreso.");
    const Id shift = TRY(require_open_shift(db));
    TRY(deposit_cash(db, user, shift, body.monto, body.motivo, {}));
    return done(fmt::format("Ingreso de {} registrado.", format_money(body.monto)));
}

Answer remove_cash_movement(Db& db, const User& user, const SoloId& body)
{
    // Asked before the deletion, while the movement can still be looked up by its id. A text that
    // isn't empty takes the place of the usual message.
    const std::string kept = TRY(describe_kept_payment(db, body.id));
    TRY(delete_cash_movement(db, user, body.id));
    return done(kept.empty() ? "Movimiento borrado. Puedes recuperarlo desde la papelera de la caja." : kept);
}

} // namespace tendora::web_admin
