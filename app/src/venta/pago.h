/// What the fields of the window "Cobrar" add up to.
#pragma once

#include "db/ventas/ventas.h"

#include <optional>
#include <string>
#include <string_view>

namespace tendora {

struct ChargeDialog;

struct AmountDue {
    Cents net = 0; ///< of the ticket
    Cents exchange_credit = 0;
    Cents wallet_limit = 0; ///< the most that the customer's wallet may pay
    bool unread_wallet = false;

    Cents to_collect() const { return std::max<Cents>(net - exchange_credit, 0); }
};

struct Tender {
    CashPayment payment; ///< its four amounts
    Cents rest = 0;      ///< what the wallet leaves to pay
    Cents change = 0;    ///< below 0: missing
    std::string problem; ///< why the amounts cannot be taken at all

    bool covers() const { return problem.empty() && change >= 0; }
};

/// With nothing typed for cash, card and transfer, the customer pays the exact amount in cash.
Tender read_tender(const ChargeDialog& typed, const AmountDue& due);

} // namespace tendora
