/*
 * Turns a phone's request to cancel a layaway or pay towards it into a plan, without changing any
 * data itself. Both actions first load the layaway and compare it with what the phone saw, then
 * need an open shift. The plan carries the preview text, the change log entry, the closing
 * sentence and a `change` callback that does the work on a `Backend`. The amount already paid
 * travels in that callback, so that the backend can detect a payment made in between.
 */
#include "comun/codigos.h"
#include "web/acciones/plan.h"
#include "web/datos/apartados.h"

#include <fmt/core.h>

namespace tendora::web {
namespace {

/// Active, and still what the phone saw.
BackendResult<LayawayDetail> load_seen_layaway(const ActionRequest& request)
{
    // TRY passes on a failed read, while an empty result means that no layaway has this id.
    const auto detail = TRY(load_layaway_detail(request.context.till, request.pedido.id));
    if (!detail)
        return missing("ese apartado");
    // Compared before the state: a layaway whose fingerprint no longer matches is reported as
    // changed, even if it is also no longer active.
    if (request.pedido.huella != detail->apartado.huella)
        return changed_meanwhile();
    if (detail->apartado.estado_base != LayawayStatus::active)
        return refused("Ese apartado ya no está activo.");
    return *detail;
}

std::string name_layaway(const LayawayView& layaway)
{
    return fmt::format("Apartado A-{} ({})", layaway.id, layaway.cliente);
}

std::vector<std::string> describe_cancellation(const LayawayDetail& detail, bool refund)
{
    const LayawayView& layaway = detail.apartado;
    std::int64_t pieces = 0;
    // Counts pieces, not lines: quantities of 2 and 1 announce 3 pieces going back to stock.
    for (const auto& [description, quantity, total] : detail.renglones)
        pieces += quantity;
    std::vector lines{fmt::format("Se cancelará el apartado A-{} de {} y {} al inventario.", layaway.id,
                                  layaway.cliente, restock_phrase(pieces))};
    // The two money sentences exclude each other, and a layaway with nothing paid gets neither.
    if (layaway.paid > 0 && refund)
        lines.push_back(
            fmt::format("Saldrán {} en efectivo de la caja para devolver lo abonado.", layaway.abonado_texto));
    else if (layaway.paid > 0)
        lines.push_back(
            fmt::format("No se devuelve dinero: lo abonado ({}) se queda en la tienda.", layaway.abonado_texto));
    return lines;
}

// Accepts from one cent up to the whole balance. With 15000 cents outstanding, 15000 passes and
// 15001 is refused, so the balance left can't become negative.
BackendResult<Cents> read_payment(const Pedido& pedido, const LayawayView& layaway)
{
    const Cents amount = TRY(parse_typed_amount(pedido.monto, "el monto del abono"));
    if (amount < 1)
        return refused("Escribe el monto del abono.");
    if (amount > layaway.saldo)
        return refused(fmt::format("El abono es mayor a lo que falta ({}).", layaway.saldo_texto));
    return amount;
}

} // namespace

BackendResult<ActionPlan> cancel_layaway_action(const ActionRequest& request)
{
    const LayawayDetail detail = TRY(load_seen_layaway(request));
    const std::int64_t shift = TRY(require_open_shift(request.open_shift));
    const LayawayView& layaway = detail.apartado;
    // A request that doesn't say whether to refund counts as no refund.
    const bool refund = request.pedido.devolver.value_or(false);

    const std::string after =
        refund ? "Cancelado · se devolvieron " + layaway.abonado_texto : "Cancelado · sin devolución";
    return ActionPlan{.preview = {.texto = describe_cancellation(detail, refund)},
                      .entry = new_action_entry(request.context, "Cancelar apartado", name_layaway(layaway),
                                                "Activo · abonado " + layaway.abonado_texto, after, request.motivo),
                      .change =
                          [&request, shift, seen = layaway.paid, refund](Backend& till) {
                              return till.cancel_layaway_from_web(request.context.usuario_id, shift,
                                                                  request.pedido.id, seen, refund);
                          },
                      .done = fmt::format("Listo: el apartado A-{} quedó cancelado.", layaway.id)};
}

BackendResult<ActionPlan> layaway_payment_action(const ActionRequest& request)
{
    const LayawayDetail detail = TRY(load_seen_layaway(request));
    const std::int64_t shift = TRY(require_open_shift(request.open_shift));
    const LayawayView& layaway = detail.apartado;
    const Cents amount = TRY(read_payment(request.pedido, layaway));
    // A missing payment method means cash; any other text than the three known methods is refused
    // before a plan exists.
    const std::string method = request.pedido.forma.value_or(PaymentMethod::cash);
    if (method != PaymentMethod::cash && method != PaymentMethod::card && method != PaymentMethod::transfer)
        return refused("Forma de pago no válida.");

    const std::string paid = format_money(amount);
    // Can't go below zero, since `read_payment` has limited the amount: 50000 owed less 20000
    // leaves 30000 cents, and paying all 50000 leaves 0 and selects the fully paid sentence.
    const std::string left = format_money(layaway.saldo - amount);
    const std::vector lines{fmt::format("Se registrará un abono de {} en {} al apartado A-{} de {}.", paid, method,
                                        layaway.id, layaway.cliente),
                            amount == layaway.saldo
                                ? "Con este abono queda pagado por completo; la entrega se hace en la caja."
                                : fmt::format("Después del abono faltarán {}.", left)};
    return ActionPlan{
        .preview = {.texto = lines},
        .entry = new_action_entry(request.context, "Abono a apartado", name_layaway(layaway),
                                  "Falta " + layaway.saldo_texto,
                                  fmt::format("Abono {} en {} · falta {}", paid, method, left), request.motivo),
        .change =
            [&request, shift, seen = layaway.paid, amount, method](Backend& till) {
                return till.pay_layaway(request.context.usuario_id, shift, request.pedido.id, seen, amount, method);
            },
        .done = fmt::format("Listo: se registró el abono de {}.", paid)};
}

} // namespace tendora::web
