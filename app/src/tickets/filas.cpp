#include "tickets/filas.h"

#include "comun/fechas.h"
#include "comun/texto.h"

namespace tendora {

namespace {

enum class Column { Ticket, Date, Cashier, Kind, Customer, Total, Status }; // as in `ticket_columns`

SortKey sort_key(const Sale& sale, Column column)
{
    switch (column) {
    case Column::Ticket:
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
    return std::int64_t{sale.is_cancelled()};
}

SortKey sort_key(const Layaway& layaway, Column column)
{
    switch (column) {
    case Column::Ticket:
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
    return std::visit([&](const auto& record) { return sort_key(record, static_cast<Column>(column)); }, row);
}

Result<std::vector<TicketRow>> find_ticket(Db& db, Id id)
{
    std::optional<SaleDetail> found = TRY(get_sale_detail(db, id));
    std::vector<TicketRow> rows;
    if (found)
        rows.emplace_back(std::move(found->sale));
    return rows;
}

/// Without a day, the latest of any.
Result<std::vector<TicketRow>> list_tickets_and_layaways(Db& db, const std::optional<std::string>& day)
{
    constexpr std::int64_t latest = 1000;
    std::vector<Sale> sales = TRY(day ? list_sales(db, *day, *day) : list_latest_sales(db, latest));
    std::vector<Layaway> layaways = TRY(list_layaways(db, "", LayawayFilter::All, std::nullopt));
    std::vector<TicketRow> rows(std::move_iterator(sales.begin()), std::move_iterator(sales.end()));
    for (Layaway& layaway : layaways)
        if (!day || layaway.created_at.starts_with(*day))
            rows.emplace_back(std::move(layaway));
    return rows;
}

} // namespace

Result<std::vector<TicketRow>> list_ticket_rows(Db& db, std::string_view number, std::string_view date_text,
                                                bool show_all, const SortState& sort)
{
    if (const auto id = parse_signed_int(trim(number)))
        return find_ticket(db, *id);
    const std::optional<std::string> day = show_all ? std::nullopt : parse_display_date(trim(date_text));
    if (!show_all && !day)
        return {};
    std::vector<TicketRow> rows = TRY(list_tickets_and_layaways(db, day));
    sort_rows(rows, {.column = static_cast<int>(Column::Date), .descending = true}, ticket_row_sort_key);
    sort_rows(rows, sort, ticket_row_sort_key);
    return rows;
}

} // namespace tendora
