/*
 * Plans a stock correction for one product without writing anything. The product's row is found in
 * the till's inventory, the count that the phone last saw is compared with the present one, and
 * only then is the typed count checked. The plan carries the texts to show, the log entry and a
 * closure that does the write once it is run.
 */
#include "web/acciones/plan.h"
#include "web/datos/catalogo.h"

#include <fmt/core.h>

#include <algorithm>

namespace tendora::web {
namespace {

constexpr std::int64_t most_typed_pieces = 1'000'000;

BackendResult<std::int64_t> read_new_stock(const Pedido& pedido, std::int64_t stock)
{
    if (!pedido.nueva)
        return refused("Escribe la nueva cantidad de piezas.");
    if (*pedido.nueva < 0 || *pedido.nueva > most_typed_pieces)
        return refused("La cantidad debe ser 0 o más.");
    if (*pedido.nueva == stock)
        return refused("Esa ya es la cantidad actual.");
    return *pedido.nueva;
}

} // namespace

BackendResult<ActionPlan> adjust_stock_action(const ActionRequest& request)
{
    const auto inventory = TRY(list_inventory(request.context.till, 0));
    const auto row = std::ranges::find(inventory, request.pedido.id, &InventoryRow::id);
    if (row == inventory.end())
        return missing("ese producto");
    const std::int64_t seen = row->existencia;
    // The fingerprint here is the count itself in decimal: a phone that showed 12 pieces sends
    // "12", and a sale in between makes it stale.
    if (request.pedido.huella != std::to_string(seen))
        return changed_meanwhile();
    const std::int64_t stock = TRY(read_new_stock(request.pedido, seen));

    const std::string before = pieces_text(seen);
    const std::string after = pieces_text(stock);
    // The sign is chosen apart from the absolute difference, so going from 12 to 9 reads "(−3)".
    const std::string line = fmt::format("{} pasará de {} a {} ({}{}).", row->nombre, before, after,
                                         stock > seen ? "+" : "−", std::abs(subtract_money(stock, seen)));
    return ActionPlan{
        .preview = {.texto = {line}},
        .entry =
            new_action_entry(request.context, "Ajustar inventario", row->nombre, before, after, request.motivo),
        .change =
            [&request, seen, stock](Backend& till) {
                // The old count goes along with the new one. Both are captured by value, but the
                // request by reference, so it must outlive the plan.
                return till.set_category_stock(request.context.usuario_id, request.pedido.id, seen, stock);
            },
        .done = fmt::format("Listo: {} ahora tiene {}.", row->nombre, after)};
}

} // namespace tendora::web
