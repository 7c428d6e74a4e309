/// The rows of the ticket history: which tickets and layaways a filter lets through, and in what order.
#pragma once

#include "db/apartados/apartados.h"
#include "db/ventas/ventas.h"
#include "widgets/tabla.h"

#include <cstdint>
#include <string_view>
#include <variant>
#include <vector>

namespace tendora {

using TicketRow = std::variant<Sale, Layaway>;

struct TicketList {
    std::vector<TicketRow> rows;
    std::int64_t count = 0; ///< of all there are: of "Todos", these rows are only the first
};

inline constexpr TableColumn ticket_columns[]{
    // as in `HistoryColumn`
    {"Ticket", TableColumn::whole}, {"Fecha", TableColumn::whole},     {"Atendió"},
    {"Tipo", TableColumn::whole},   {"Cliente", TableColumn::stretch}, {"Total", TableColumn::amount},
    {"Estado", TableColumn::whole},
};

/// With a `number`, that ticket alone. Else all tickets and layaways (`show_all`), or those of the day in
/// `date_text`. Newest first, also where `sort` finds two rows equal.
Result<TicketList> list_ticket_rows(Db& db, std::string_view number, std::string_view date_text, bool show_all,
                                    const SortState& sort);

} // namespace tendora
