/*
 * Charges a card sale sent from a phone and enters it in the open shift. The phone number is
 * reduced to digits, the backend is opened, and an order already answered under its key returns
 * its earlier result. After that the order is checked, the shift is looked up and the sale is
 * registered through `run_logged_change`. A refusal before that last step therefore writes no
 * change log entry.
 */
#include "web/acciones/cobro.h"

#include "comun/telefono.h"
#include "comun/texto.h"
#include "web/base/registro.h"

#include <fmt/core.h>

namespace tendora::web {
namespace {

// Limits the lines of one sale; the next constant limits the pieces of a single line, not their
// sum.
constexpr std::size_t most_lines = 100;
constexpr std::int64_t most_pieces = 999;

BackendResult<void> check_order(const VentaTarjeta& sale)
{
    if (sale.lineas.empty())
        return refused("Agrega al menos una prenda.");
    if (sale.lineas.size() > most_lines)
        return refused("Son demasiadas líneas para una venta.");
    // Lines are checked in order and the first fault decides the sentence.
    for (const LineaVenta& line : sale.lineas) {
        if (line.piezas < 1 || line.piezas > most_pieces)
            return refused(fmt::format("Las piezas van de 1 a {}.", most_pieces));
        // Once the card has been passed, the shown price is what gets booked, so a category line
        // must bring it. Before payment it may be missing.
        if (line.categoria && sale.pagada && line.precio < 1)
            return refused("Falta el precio de una de las prendas.");
        // A free price has no category to take a price from, so it is needed whether or not the
        // card has been passed.
        if (!line.categoria && (line.precio < 1 || line.precio > highest_free_price))
            return refused(
                fmt::format("El precio libre va de $0.01 a {}.", format_money_short(highest_free_price)));
    }
    // An empty number means a sale without a customer, and is allowed.
    if (!sale.telefono.empty() && sale.telefono.size() != phone_digits)
        return refused(fmt::format("El teléfono debe tener {} números.", phone_digits));
    return {};
}

std::string describe_order(const VentaTarjeta& sale)
{
    // Two blouses and one free-price piece are logged as "3 pieza(s)".
    std::int64_t pieces = 0;
    for (const LineaVenta& line : sale.lineas)
        pieces += line.piezas;
    return fmt::format("{} pieza(s){}", pieces, sale.telefono.empty() ? "" : " · cliente " + sale.telefono);
}

} // namespace

BackendResult<ChargeResult> charge_card_sale(const ActionContext& context, VentaTarjeta sale)
{
    // Done first, so that the lookup by key, the length check and the sale see the same number:
    // "614 123 4567" becomes 6141234567.
    sale.telefono = keep_digits(sale.telefono);
    const auto backend = TRY(open_backend_for_action(context));
    // Before any refusal: what once was charged stays so, whatever has changed since.
    if (const auto earlier = TRY(backend->find_page_sale(sale)))
        return *earlier;
    TRY(check_order(sale));
    const auto open_shift = TRY(find_open_shift_id(context.till));
    const std::int64_t shift = TRY(require_open_shift(open_shift));
    const NewActionEntry entry = new_action_entry(context, "Venta con tarjeta", fmt::format("Turno {}", shift), "",
                                                  describe_order(sale), "Cobro con tarjeta desde la página");
    const ChargeResult charged = TRY(run_logged_change(context.bitacora_path, entry, [&] {
        return backend->register_page_sale(context.usuario_id, shift, sale);
    }));
    log_info("{} cobró con tarjeta el ticket {} desde {}.", context.usuario, charged.ticket, context.ip);
    return charged;
}

} // namespace tendora::web
