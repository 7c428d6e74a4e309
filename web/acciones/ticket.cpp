/*
 * Plans the cancellation of a ticket: which pieces return to stock, how the money goes back, and
 * in which shift it counts. The sale is loaded and checked against what the phone saw, then the
 * open shift is required, and the plan is built from both. If the ticket's own shift has already
 * been cut, the finished plan gets a warning and the two shift numbers. The till is changed only
 * when the plan's closure runs.
 */
#include "web/datos/ticket.h"

#include "comun/totales.h"
#include "web/acciones/plan.h"
#include "web/datos/cortes.h"

#include <fmt/core.h>

namespace tendora::web {
namespace {

std::vector<std::string> describe_cancellation(const SaleRow& sale, std::int64_t pieces)
{
    std::vector lines{fmt::format("Se cancelará el ticket {} por {} y {} al inventario.", sale.id, sale.total_texto,
                                  restock_phrase(pieces))};
    // The refund is split by means of payment, with the change given taken into the computation. A
    // part of zero gets no line, so a ticket paid only by card yields two lines in all.
    const Refund refund =
        compute_refund({sale.total, sale.cash, sale.card, sale.change_given, sale.transfer, sale.monedero});
    if (refund.cash > 0)
        lines.push_back(
            fmt::format("Saldrán {} en efectivo de la caja para devolverlos.", format_money(refund.cash)));
    if (refund.card > 0)
        lines.push_back(fmt::format("Se registra la devolución de {} a la tarjeta.", format_money(refund.card)));
    if (refund.transfer > 0)
        lines.push_back(
            fmt::format("Se registra la devolución de {} por transferencia.", format_money(refund.transfer)));
    if (refund.wallet > 0)
        lines.push_back(fmt::format("Regresan {} al monedero del cliente.", format_money(refund.wallet)));
    return lines;
}

// Touches just the preview and the log entry. The closure needs no change, since it already
// cancels in the open shift.
void mark_as_after_the_cut(ActionPlan& plan, std::int64_t sold_in, std::int64_t open_shift)
{
    plan.preview.avisos.push_back(
        fmt::format("Este ticket es del Turno {}, que ya tiene corte. Ese corte NO se cambia: la cancelación entra "
                    "al corte en curso (Turno {}) como ajuste posterior al corte.",
                    sold_in, open_shift));
    plan.entry.turno_original = sold_in;
    plan.entry.turno_aplicado = open_shift;
}

} // namespace

BackendResult<ActionPlan> cancel_ticket_action(const ActionRequest& request)
{
    const auto sale = TRY(load_sale(request.context.till, request.pedido.id));
    if (!sale)
        return missing("ese ticket");
    // This comes before the check for a cancelled ticket: a phone that still shows the ticket as
    // valid learns that it changed, and only one that saw it cancelled gets the plain refusal.
    if (request.pedido.huella != sale->estado)
        return changed_meanwhile();
    if (sale->is_cancelled())
        return refused("Ese ticket ya estaba cancelado.");
    const TicketDetail detail = TRY(build_ticket_detail(request.context.till, *sale));
    const std::int64_t shift = TRY(require_open_shift(request.open_shift));

    ActionPlan plan{
        .preview = {.texto = describe_cancellation(*sale, detail.piezas)},
        .entry = new_action_entry(request.context, "Cancelar ticket", fmt::format("Ticket {}", sale->id),
                                  sale->estado_texto + " · " + sale->total_texto, "Cancelado", request.motivo),
        .change =
            [&request, shift](Backend& till) {
                // The shift is fixed when the plan is made, while the id and reason are read from
                // the request when this runs.
                return till.cancel_ticket(request.context.usuario_id, shift, request.pedido.id, request.motivo);
            },
        .done = fmt::format("Listo: el ticket {} quedó cancelado.", sale->id)};
    if (sale->turno_id != shift) {
        // Another shift number is not enough; that shift must also be closed. A ticket from closed
        // shift 7 cancelled in shift 9 is logged with 7 as original and 9 as applied.
        const auto cut = TRY(build_cash_cut_detail(request.context.till, sale->turno_id));
        if (cut && !cut->abierto)
            mark_as_after_the_cut(plan, sale->turno_id, shift);
    }
    return plan;
}

} // namespace tendora::web
