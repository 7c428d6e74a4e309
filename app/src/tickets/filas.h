/// The rows of the ticket history: which tickets and layaways a filter lets through, and in what order.
#pragma once

#include "db/apartados/apartados.h"
#include "db/ventas/ventas.h"
#include "widgets/tabla.h"

#include <string_view>
#include <variant>
#include <vector>

namespace tendora {

using TicketRow = std::variant<Sale, Layaway>;

inline constexpr TableColumn ticket_columns[]{
    {"Ticket", TableColumn::whole}, {"Fecha", TableColumn::whole},  {"Atendió"}, {"Tipo"}, {"Cliente"},
    {"Total", TableColumn::amount}, {"Estado", TableColumn::whole},
};

/// With a `number`, that ticket alone. Else the latest tickets and layaways (`show_all`), or those of the day in
/// `date_text`. Newest first, also where `sort` finds two rows equal.
Result<std::vector<TicketRow>> list_ticket_rows(Db& db, std::string_view number, std::string_view date_text,
                                                bool show_all, const SortState& sort);

} // namespace tendora
