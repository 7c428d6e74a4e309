/*
 * Opens the till's database for reading and holds the queries that several pages share. Opening
 * also records which optional columns the database has, and build_sale_row_query relies on that to
 * fit its SQL to the file at hand.
 */
#include "web/datos/lector.h"

#include "comun/texto.h"
#include "web/base/registro.h"

#include <sqlite3.h>

namespace tendora::web {
namespace {

YesOrNo has_column(Connection& connection, std::string_view table, std::string_view column)
{
    return TRY(
        connection.value<bool>("SELECT EXISTS(SELECT 1 FROM pragma_table_info(?1) WHERE name=?2)", table, column));
}

} // namespace

// The details go only to the log; the user gets a general text.
std::string to_till_read_error(const AppError& error)
{
    log_error("Error al leer la base: {}", error.text);
    return "No se pudo leer la información de la caja. Intenta de nuevo en un momento.";
}

Result<TillReader> open_till_reader_quietly(const std::filesystem::path& path)
{
    std::error_code failure;
    const std::filesystem::path whole = std::filesystem::absolute(path, failure); // never taken for a URI
    if (!std::filesystem::exists(whole, failure))
        return invalid(fmt::format("No se encontró la base de datos en {}. Cierra el programa de la caja y "
                                   "vuelve a abrirlo.",
                                   to_valid_utf8(path.string())));

    // NOMUTEX leaves out SQLite's own locking of the connection, so two threads must not use one
    // reader at the same time.
    Connection connection = TRY(Connection::open(whole, SQLITE_OPEN_READONLY | SQLITE_OPEN_NOMUTEX));
    TillReader till(std::move(connection));
    // Set before the first queries, as those can already meet a lock held by the till.
    till.wait_when_busy(2000);
    TRY(till.hold_to_this_data());
    TRY(till.run("PRAGMA query_only=1"));
    till.has_credit_used = TRY(has_column(till, "sales", "credit_used"));
    till.has_user_male = TRY(has_column(till, "users", "male"));
    till.has_category_barcode = TRY(has_column(till, "categories", "barcode"));
    return till;
}

ReadResult<TillReader> open_till_reader(const std::filesystem::path& path)
{
    // An Invalid error, such as the missing file, keeps its own text because that tells the user
    // what to do.
    auto till = open_till_reader_quietly(path);
    if (!till && till.error().kind == AppError::Kind::Invalid)
        return std::unexpected(TillReadError(till.error().text));
    return till;
}

// Ends before WHERE, so the caller adds the condition. A missing credit_used column is replaced by
// 0, which keeps all later columns at their positions.
std::string build_sale_row_query(const TillReader& till)
{
    return fmt::format(
        "SELECT s.id, s.created_at, COALESCE(u.name,'—'), COALESCE(c.name,''), s.kind, s.total, s.cash, s.card,"
        " s.change_given, s.status, {}, s.user_id, s.shift_id, s.discount, s.ref_id, s.cancel_reason,"
        " s.cancelled_at, COALESCE((SELECT name FROM users WHERE id=s.cancelled_by),''), s.transfer, s.wallet_used"
        " FROM sales s LEFT JOIN users u ON u.id=s.user_id LEFT JOIN customers c ON c.id=s.customer_id",
        till.has_credit_used ? "s.credit_used" : "0");
}

// Should several be open, the newest counts.
ReadResult<std::optional<std::int64_t>> find_open_shift_id(TillReader& till)
{
    return TRY(
        till.maybe_value<std::int64_t>("SELECT id FROM shifts WHERE closed_at IS NULL ORDER BY id DESC LIMIT 1"));
}

// The second number only serves to notice a change. Closing a shift adds no row to shifts, but
// raises COUNT(closed_at) by 1 and so the sum. MAX is null for an empty table and would make the
// whole sum null without COALESCE.
Result<ChangeCounters> read_change_counters(TillReader& till)
{
    return till.row("SELECT (SELECT COALESCE(MAX(id),0) FROM sales),"
                    " (SELECT COALESCE(MAX(id),0) FROM audit) + (SELECT COALESCE(MAX(id),0) FROM movements)"
                    " + (SELECT COUNT(closed_at) FROM shifts) + (SELECT COUNT(*) FROM shifts)"
                    " + (SELECT COUNT(closed_at) FROM layaways) + (SELECT COALESCE(MAX(id),0) FROM layaways)"
                    " + (SELECT COALESCE(MAX(id),0) FROM stock_entries)",
                    [](const Row& row) { return ChangeCounters{row.integer(0), row.integer(1)}; });
}

} // namespace tendora::web
