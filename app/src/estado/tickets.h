/// What the screen "Tickets" remembers.
#pragma once

#include "comun/fechas.h"
#include "db/base/tipos.h"
#include "estado/periodo.h"
#include "widgets/tabla.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace tendora {

/// What the card "Cancelación o cambio" shows.
enum class CardMode : std::uint8_t { ConfirmCancel, Exchange, Idle };

struct TicketsState {
    // At most one of the two
    std::optional<Id> selected_sale;
    std::optional<Id> selected_layaway;

    SortState sort;
    std::string search; ///< a ticket's number; it goes before the day and before `show_all`
    std::string date_text = date_to_display(local_today());
    FollowedPeriod followed;
    bool show_all = false;

    std::string made_at; ///< the chosen one, as last read

    // What was begun with it
    bool delete_pending = false;
    CardMode card_mode = CardMode::Idle;
    std::string reason;
    std::string card_error;
    std::vector<std::int64_t> return_qty; ///< for each line, the pieces that come back in an exchange

    bool lists_one_day() const { return search.empty() && !show_all; }

    /// A question that was asked about one record never passes to another.
    void clear_selection()
    {
        selected_sale.reset();
        selected_layaway.reset();
        made_at.clear();
        drop_questions();
    }

    /// The chosen number may have been given to another record.
    void keep_to(const std::string& record_made_at)
    {
        if (!made_at.empty() && made_at != record_made_at)
            drop_questions();
        made_at = record_made_at;
    }

    void drop_questions()
    {
        delete_pending = false;
        card_mode = CardMode::Idle;
        card_error.clear();
    }

    void clear_at_logout() {} // it all waits for whoever comes next
};

} // namespace tendora
