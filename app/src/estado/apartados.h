/// What the screen "Apartados" remembers.
#pragma once

#include "comun/codigos.h"
#include "db/apartados/apartados.h"
#include "widgets/tabla.h"

#include <optional>
#include <string>

namespace tendora {

struct LayawaysState {
    std::string layaway_search;
    LayawayFilter layaway_filter = LayawayFilter::Active;
    SortState layaway_sort;

    std::string layaway_gone; ///< why what was begun on one went with it, until the status line is free

    // The chosen one
    std::optional<Id> layaway_customer;
    std::optional<Id> layaway_selected;
    std::string layaway_made_at; ///< as last read: its number may be given to another
    std::string layaway_payment_text;
    std::string layaway_payment_method = PaymentMethod::cash;
    bool layaway_refund_cash = false;
    bool layaway_cancel_open = false;
    bool layaway_delete_open = false;

    /// A question that was asked about one layaway never passes to another.
    void select(std::optional<Id> layaway)
    {
        layaway_selected = layaway;
        layaway_made_at.clear();
        layaway_cancel_open = false;
        layaway_delete_open = false;
    }

    void clear_at_logout() {} // it all waits for whoever comes next
};

} // namespace tendora
