/// The only way in which the web part reads the till: a connection that cannot write, for one request.
#pragma once

#include "comun/sqlite.h"
#include "web/base/error.h"

#include <filesystem>

namespace tendora::web {

/// Logs what the database said, and gives the one sentence that phones get in its place.
std::string to_till_read_error(const AppError& error);

/// What TRY makes of a database error in a function that returns a `ReadResult`.
struct TillReadError : Unavailable {
    explicit TillReadError(std::string sentence) : Unavailable(std::move(sentence)) {}
    TillReadError(const AppError& error) : Unavailable(to_till_read_error(error)) {}
};

template <class T>
using ReadResult = std::expected<T, TillReadError>;

class TillReader : public Connection {
public:
    explicit TillReader(Connection connection) : Connection(std::move(connection)) {}

    // Files of older versions lack these columns.
    bool has_credit_used = false;      ///< of `sales`
    bool has_user_male = false;        ///< of `users`
    bool has_category_barcode = false; ///< of `categories`
};

ReadResult<TillReader> open_till_reader(const std::filesystem::path& path);

/// The twenty columns that every list of sales starts from, without WHERE or ORDER BY. The sale is `s`.
std::string build_sale_row_query(const TillReader& till);

ReadResult<std::optional<std::int64_t>> find_open_shift_id(TillReader& till); ///< the newest of the open ones

/// The numbers mean nothing; that they differ from the last ones does.
struct ChangeCounters {
    std::int64_t sales = 0;
    std::int64_t data = 0;

    bool operator==(const ChangeCounters&) const = default;
};
Result<ChangeCounters> read_change_counters(TillReader& till); ///< logs nothing: it runs every second

/// `open_till_reader` without the entry in the log.
Result<TillReader> open_till_reader_quietly(const std::filesystem::path& path);

} // namespace tendora::web
