/*
 * Answers which sales and layaways the table shows. A number that parses wins over everything and
 * can only find a sale; otherwise the whole history or a single day is read, and both kinds of
 * record are merged into one list. Each row is a variant, so sorting goes through a key per column
 * that both kinds can give. Database errors are passed on by TRY, while an unknown number or an
 * unreadable day gives an empty list.
 */
#include "tickets/filas.h"

#include "comun/fechas.h"
#include "comun/texto.h"
#include "db/ventas/historial.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace tendora {

namespace {

using Column = HistoryColumn;

SortKey sort_key(const Sale& sale, Column column)
{
    switch (column) {
    case Column::Number:
        return sale.id;
    case Column::Date:
        return sale.created_at;
    case Column::Cashier:
        return sort_text_key(sale.cashier_name);
    case Column::Kind:
        return sort_text_key(sale_kind_label(sale.kind));
    case Column::Customer:
        return sort_text_key(sale.customer_name);
    case Column::Total:
        return sale.total;
    case Column::Status:
        break;
    }
    // Uncancelled sales give 0 and cancelled ones 1, so ascending order puts the cancelled ones
    // behind.
    return std::int64_t{sale.is_cancelled()};
}

SortKey sort_key(const Layaway& layaway, Column column)
{
    switch (column) {
    case Column::Number:
        return layaway.id;
    case Column::Date:
        return layaway.created_at;
    case Column::Cashier:
        return sort_text_key(layaway.user_name);
    case Column::Kind:
        return sort_text_key("Apartado");
    case Column::Customer:
        return sort_text_key(layaway.customer_name);
    case Column::Total:
        return layaway.total;
    case Column::Status:
        break;
    }
    return layaway.status;
}

SortKey ticket_row_sort_key(const TicketRow& row, int column)
{
    // The number is a position in ticket_columns, which therefore has to keep the order of
    // HistoryColumn.
    return std::visit([&](const auto& record) { return sort_key(record, static_cast<Column>(column)); }, row);
}

Result<TicketList> find_ticket(Db& db, Id id)
{
    std::optional<SaleDetail> found = TRY(get_sale_detail(db, id));
    TicketList list;
    if (found)
        list = {{std::move(found->sale)}, 1};
    return list;
}

TicketList put_together(std::vector<Sale> sales, std::vector<Layaway> layaways, const SortState& sort)
{
    TicketList list;
    std::ranges::move(sales, std::back_inserter(list.rows));
    std::ranges::move(layaways, std::back_inserter(list.rows));
    // Sorting by date first makes newest-first the order among equals, provided sort_rows keeps
    // equal rows in place: with two totals of 90.00, the later sale stays ahead in either
    // direction.
    sort_rows(list.rows, {.column = std::to_underlying(HistoryColumn::Date), .descending = true},
              ticket_row_sort_key);
    sort_rows(list.rows, sort, ticket_row_sort_key);
    list.count = std::ssize(list.rows);
    return list;
}

Result<TicketList> list_all(Db& db, const SortState& sort)
{
    constexpr std::size_t most_rows = 1000;
    HistoryOrder order;
    if (sort.column)
        order = {static_cast<HistoryColumn>(*sort.column), sort.descending};
    HistoryBeginning history = TRY(read_history(db, order, most_rows));
    TicketList list = put_together(std::move(history.sales), std::move(history.layaways), sort);
    // put_together counted just the rows it was given; of 1,100 records it would say 1,000.
    list.count = history.count;
    return list;
}

} // namespace

Result<TicketList> list_ticket_rows(Db& db, std::string_view number, std::string_view date_text, bool show_all,
                                    const SortState& sort)
{
    if (const auto id = parse_signed_int(trim(number)))
        return find_ticket(db, *id);
    if (show_all)
        return list_all(db, sort);
    const std::optional<std::string> day = parse_display_date(trim(date_text));
    if (!day)
        return {};
    auto sales = TRY(list_sales(db, *day, *day));
    auto layaways = TRY(list_layaways_of_day(db, *day));
    return put_together(std::move(sales), std::move(layaways), sort);
}

} // namespace tendora
