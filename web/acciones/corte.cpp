/*
 * Prepares the closing of the open shift from a phone. The request must name the shift that is
 * open now and carry the expected cash as the phone saw it; then the counted cash is compared with
 * it for the preview, the change log and the closing sentence. Nothing is closed until the plan's
 * `change` runs.
 */
#include "comun/totales.h"
#include "web/acciones/plan.h"
#include "web/datos/cortes.h"

#include <fmt/core.h>

namespace tendora::web {
namespace {

std::string compare_count(Cents counted, Cents expected)
{
    const Cents difference = subtract_money(counted, expected);
    // The difference is counted less expected, so a negative one means missing cash.
    if (difference == 0)
        return "cuadra exacto";
    const std::string gap = (difference < 0 ? "faltan " : "sobran ") + format_money(std::abs(difference));
    // A gap equal to the tolerance still counts as a match, but is named. With 100000 cents
    // expected and 99500 counted, the difference is -500, and the text says that it matches within
    // the margin and that $5.00 is missing.
    if (std::abs(difference) > cut_tolerance)
        return gap;
    return fmt::format("cuadra exacto (con el margen de $10; {})", gap);
}

} // namespace

BackendResult<ActionPlan> cash_cut_action(const ActionRequest& request)
{
    const Pedido& pedido = request.pedido;
    if (!request.open_shift)
        return refused("No hay un turno abierto para hacer el corte.");
    // Another shift may have been opened since the phone loaded the page; its cash must not be
    // closed by mistake.
    if (pedido.id != *request.open_shift)
        return changed_meanwhile();
    const auto cut = TRY(build_cash_cut_detail(request.context.till, pedido.id));
    if (!cut)
        return missing("el turno");
    // The fingerprint of a cut is the expected cash in cents as plain digits, such as "125000". A
    // cash sale made meanwhile changes it.
    if (pedido.huella != std::to_string(cut->esperado))
        return changed_meanwhile();
    const Cents counted = TRY(parse_typed_amount(pedido.monto, "el efectivo contado"));

    const std::string comparison = compare_count(counted, cut->esperado);
    const std::vector<std::string> lines{
        fmt::format("Se cerrará el Turno {}, que abrió {}.", cut->id, cut->abrio),
        fmt::format("Debe haber {} en efectivo y contaste {}: {}.", cut->esperado_texto, format_money(counted),
                    comparison),
        "Después de cerrarlo, la caja tendrá que abrir un turno nuevo para seguir vendiendo."};
    return ActionPlan{
        .preview = {.texto = lines},
        .entry = new_action_entry(request.context, "Corte de caja", fmt::format("Turno {}", cut->id),
                                  "Abierto · debe haber " + cut->esperado_texto,
                                  fmt::format("Cerrado · contado {} ({})", format_money(counted), comparison),
                                  request.motivo),
        .change =
            [&request, seen = cut->esperado, counted](Backend& till) {
                // The expected cash goes along as `seen`, because a sale may still come between
                // this plan and its execution. `request` is held by reference and must outlive the
                // plan.
                return till.close_shift_from_web(request.context.usuario_id, request.pedido.nip.value_or(""),
                                                 request.pedido.id, seen, counted, request.motivo);
            },
        .done = fmt::format("Listo: el Turno {} quedó cerrado ({}).", cut->id, comparison),
        .needs_pin = true};
}

} // namespace tendora::web
