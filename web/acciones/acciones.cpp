/*
 * Turns a phone's request into a preview or a finished change. run_phone_action tidies the reason,
 * finds the open shift and lets plan_action pick, by `tipo`, the function that builds the plan.
 * Both modes share that path and part only at the end: a preview tries the plan's change on a
 * backend set to rehearse, while a confirmed request runs the same change inside
 * run_logged_change.
 */
#include "web/acciones/acciones.h"

#include "comun/texto.h"
#include "web/acciones/plan.h"

#include <fmt/core.h>

#include <algorithm>

namespace tendora::web {
namespace {

constexpr std::size_t longest_reason = 300;

BackendResult<ActionPlan> plan_action(const ActionRequest& request)
{
    const std::string& tipo = request.pedido.tipo;
    if (tipo == "inventario")
        return adjust_stock_action(request);
    if (tipo == "cancelar_ticket")
        return cancel_ticket_action(request);
    if (tipo == "cancelar_apartado")
        return cancel_layaway_action(request);
    if (tipo == "abono")
        return layaway_payment_action(request);
    if (tipo == "corte")
        return cash_cut_action(request);
    return refused("Acción no válida.");
}

/// What the till would refuse isn't promised. A PIN, and the change that it is for, waits for the confirmation.
BackendResult<void> rehearse(const ActionRequest& request, const ActionPlan& plan)
{
    if (plan.needs_pin)
        return {};
    const auto backend = TRY(open_backend_for_action(request.context));
    backend->only_rehearse();
    return plan.change(*backend);
}

BackendResult<void> carry_out(const ActionRequest& request, const ActionPlan& plan)
{
    const std::string pin = request.pedido.nip.value_or("");
    if (plan.needs_pin && trim(pin).empty())
        return refused("Escribe tu NIP para confirmar el corte.");
    const auto backend = TRY(open_backend_for_action(request.context));
    // This comes before run_logged_change, so a wrong PIN ends the request without an entry in the
    // change log.
    if (plan.needs_pin && !TRY(backend->check_pin(request.context.usuario_id, pin)))
        return std::unexpected(BackendError(BackendError::Kind::WrongPin));
    return run_logged_change(request.context.bitacora_path, plan.entry, [&] { return plan.change(*backend); });
}

} // namespace

ActionOutcome run_phone_action(const ActionContext& context, const Pedido& pedido)
{
    const std::string motivo(trim(pedido.motivo));
    // A preview may come without a reason. The plan then gets a placeholder text, which can't
    // reach a confirmed change because of this check.
    if (motivo.empty() && pedido.confirmar)
        return refused("Escribe el motivo. Es obligatorio.");
    if (count_characters(motivo) > longest_reason)
        return refused(fmt::format("El motivo es muy largo (máximo {} letras).", longest_reason));
    const auto open_shift = TRY(find_open_shift_id(context.till));

    const ActionRequest request{context, pedido, motivo.empty() ? "Sin motivo todavía" : motivo, open_shift};
    const ActionPlan plan = TRY(plan_action(request));
    if (!pedido.confirmar) {
        TRY(rehearse(request, plan));
        return plan.preview;
    }
    TRY(carry_out(request, plan));
    return ActionDone{.mensaje = plan.done};
}

BackendResult<Cents> parse_typed_amount(const std::optional<std::string>& text, std::string_view what)
{
    std::string_view typed = trim(text ? std::string_view(*text) : "");
    // "$ 150" loses its sign and then the space, leaving "150". For "$$" the search gives npos,
    // which the minimum cuts to the length, so substr yields an empty text instead of throwing.
    typed = trim(typed.substr(std::min(typed.find_first_not_of('$'), typed.size())));
    const auto amount = parse_money(typed);
    if (!amount || typed.find_first_of("$ ") != typed.npos) // "1$50" is no amount that anybody means
        return refused(fmt::format("Escribe {} como número, por ejemplo 1250.50.", what));
    return *amount;
}

std::string pieces_text(std::int64_t pieces)
{
    // Only 1 takes the singular; 0 gives "0 piezas".
    return fmt::format("{} {}", pieces, pieces == 1 ? "pieza" : "piezas");
}

std::string restock_phrase(std::int64_t pieces)
{
    return (pieces == 1 ? "regresará " : "regresarán ") + pieces_text(pieces);
}

} // namespace tendora::web
