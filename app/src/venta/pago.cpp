/*
 * Turns the amounts typed in the charge window into a payment with its change, or into the reason
 * for refusing them. The wallet is taken off first, and cash, card and transfer have to cover the
 * rest. The checks run in order, so only the first problem is reported.
 */
#include "venta/pago.h"

#include "comun/texto.h"
#include "venta/cobro.h"

#include <fmt/format.h>

namespace tendora {

Tender read_tender(const ChargeDialog& typed, const AmountDue& due)
{
    const auto read = [](std::string_view text) { return parse_optional_money(text, DecimalComma::Ignored); };
    const std::optional<Cents> wallet = due.wallet_limit > 0 ? read(typed.wallet_amount) : 0;
    const Cents rest = std::max<Cents>(due.to_collect() - wallet.value_or(0), 0);
    const bool untouched = trim(typed.cash_received + typed.card + typed.transfer).empty();
    const std::optional<Cents> cash = untouched ? rest : read(typed.cash_received);
    const std::optional<Cents> card = read(typed.card);
    const std::optional<Cents> transfer = read(typed.transfer);

    const auto refuse = [&](std::string why) { return Tender{.rest = rest, .problem = std::move(why)}; };
    if (due.unread_wallet)
        return refuse("No se pudo leer el monedero del cliente. Intenta de nuevo.");
    // A ticket of 250.00 against a credit of 300.00 is refused and asks for 50.00 more.
    if (due.net < due.exchange_credit)
        return refuse(fmt::format("En un cambio no se devuelve dinero: agrega prendas por al menos {}.",
                                  format_money(due.exchange_credit - due.net)));
    if (!wallet || *wallet > due.wallet_limit)
        return refuse(fmt::format("Del monedero se pueden usar hasta {}.", format_money(due.wallet_limit)));
    if (!cash || !card || !transfer)
        return refuse("Revisa las cantidades.");
    // Only cash may exceed the rest, since change is given from it: with 210.00 left, 200.00 by
    // card and 20.00 in cash give 10.00 back.
    if (*card + *transfer > rest)
        return refuse("Lo cobrado con tarjeta o transferencia no puede ser mayor al total.");
    return {.payment = {.cash = *cash, .card = *card, .transfer = *transfer, .wallet = *wallet},
            .rest = rest,
            .change = *cash + *card + *transfer - rest};
}

} // namespace tendora
