/// SQLite with strict reads and transactions that cannot be forgotten. A connection serves one thread at a time.
#pragma once

#include "comun/error.h"

#include <concepts>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <variant>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

namespace tendora {

using Blob = std::vector<std::byte>;

/// A value with the storage class it has in the database.
using SqlValue = std::variant<std::monostate, std::int64_t, double, std::string, Blob>;

/// The current row of a query. A column of another type than the one asked for fails the whole read, and so does a
/// text that is not UTF-8.
class Row {
public:
    explicit Row(sqlite3_stmt* statement) : m_statement(statement) {}

    std::int64_t integer(int column) const;
    bool flag(int column) const { return integer(column) != 0; }
    double real(int column) const;
    std::string text(int column) const;
    std::optional<std::int64_t> maybe_integer(int column) const;
    std::optional<std::string> maybe_text(int column) const;
    SqlValue value(int column) const;
    int column_count() const;
    std::string column_name(int column) const;

    template <class T>
    T get(int column) const
    {
        if constexpr (std::same_as<T, bool>)
            return flag(column);
        else if constexpr (std::integral<T>)
            return static_cast<T>(integer(column));
        else if constexpr (std::same_as<T, double>)
            return real(column);
        else if constexpr (std::same_as<T, std::string>)
            return text(column);
        else if constexpr (std::same_as<T, std::optional<std::int64_t>>)
            return maybe_integer(column);
        else if constexpr (std::same_as<T, std::optional<std::string>>)
            return maybe_text(column);
        else
            return value(column);
    }

    /// The first column that did not hold what was asked of it.
    const std::optional<AppError>& error() const { return m_error; }

private:
    int storage_class(int column) const;
    void fail(int column) const;

    sqlite3_stmt* m_statement;
    mutable std::optional<AppError> m_error;
};

class Connection {
public:
    /// `flags` are SQLite's own. A locked database is waited for, see `wait_when_busy`. LIKE compares as every
    /// search does (`to_search_form`).
    static Result<Connection> open(const std::string& path, int flags);

    Connection(Connection&&) noexcept;
    Connection& operator=(Connection&&) noexcept;
    ~Connection(); ///< rolls back a transaction left open

    /// Runs one statement to its end. Parameters are bound to ?1, ?2, …; their number must be the statement's.
    /// A vector or span of `SqlValue` stands for as many parameters as it holds. A text that is not UTF-8 is
    /// refused: nobody could read it again.
    template <class... Args>
    Result<void> run(std::string_view sql, const Args&... args);

    /// Several statements without parameters.
    Result<void> run_batch(const std::string& sql);

    /// All rows, each made by `read(const Row&)`. One row that cannot be read fails the whole list.
    template <class Read, class... Args>
    auto rows(std::string_view sql, Read&& read, const Args&... args)
        -> Result<std::vector<std::invoke_result_t<Read, const Row&>>>;

    /// Hands every row to `take(const Row&)`. After a failure, what was taken is incomplete.
    template <class Take, class... Args>
    Result<void> each_row(std::string_view sql, Take&& take, const Args&... args);

    /// The first row, if there is one.
    template <class Read, class... Args>
    auto maybe_row(std::string_view sql, Read&& read, const Args&... args)
        -> Result<std::optional<std::invoke_result_t<Read, const Row&>>>;

    /// The first row; none is an error (`AppError::no_row`).
    template <class Read, class... Args>
    auto row(std::string_view sql, Read&& read, const Args&... args)
        -> Result<std::invoke_result_t<Read, const Row&>>;

    /// The first column of the first row; no row is an error.
    template <class T, class... Args>
    Result<T> value(std::string_view sql, const Args&... args)
    {
        return row(sql, [](const Row& row) { return row.get<T>(0); }, args...);
    }

    template <class T, class... Args>
    Result<std::optional<T>> maybe_value(std::string_view sql, const Args&... args)
    {
        return maybe_row(sql, [](const Row& row) { return row.get<T>(0); }, args...);
    }

    /// The first column of all rows.
    template <class T, class... Args>
    Result<std::vector<T>> values(std::string_view sql, const Args&... args)
    {
        return rows(sql, [](const Row& row) { return row.get<T>(0); }, args...);
    }

    std::string file() const; ///< the whole path; empty for a database in memory
    std::int64_t last_insert_id() const;
    std::int64_t changes() const;       ///< rows changed by the last statement
    std::int64_t total_changes() const; ///< rows changed since the connection was opened
    bool in_transaction() const;

    /// How long a locked database is waited for before the statement fails.
    void wait_when_busy(int milliseconds);

    /// Runs `action` once the open transaction has been committed for good, never if it is rolled back.
    /// Without an open transaction it runs at once.
    void after_commit(std::function<void()> action);

    /// From now on a `Transaction` is refused once a restore has put other data in the place of this: what its
    /// caller has read, and every id it holds, belongs to the former.
    Result<void> hold_to_this_data();

    Result<void> check_same_data(); ///< refuses what such a `Transaction` is refused

    /// Marks this as other data than `former`, in whose place it is about to be put.
    Result<void> follow_data_of(Connection& former);

    /// Which data this is: another number than before tells that a restore replaced it.
    Result<std::int64_t> data_number();

    /// For SQLite's own interfaces (online backup, deserialize).
    sqlite3* handle() const;

private:
    friend class Transaction;
    class Statement;
    struct State;

    explicit Connection(std::unique_ptr<State> state);

    /// A prepared statement, kept for the next time the same text is run.
    Result<Statement> prepare(std::string_view sql);

    std::unique_ptr<State> m_state;
};

/// Locks the database for writing at once and rolls back unless committed. Does not nest: an operation that opens
/// one must not be called inside another. Once SQLite has rolled it back by itself (a full disk), every further
/// statement fails, and so does the commit.
class Transaction {
public:
    static Result<Transaction> begin(Connection& connection);

    Transaction(Transaction&& other) noexcept : m_connection(std::exchange(other.m_connection, nullptr)) {}
    Transaction& operator=(Transaction&&) = delete;
    ~Transaction();

    /// Afterwards, what `after_commit` was given runs. A commit that fails has changed nothing.
    Result<void> commit();

private:
    explicit Transaction(Connection& connection) : m_connection(&connection) {}

    Connection* m_connection;
};

/// While it lives, all reads see the same state of the database, whatever others commit. It keeps nobody from
/// writing and is not for writing. Inside another transaction it does nothing.
class ReadTransaction {
public:
    static Result<ReadTransaction> begin(Connection& connection);

    ReadTransaction(ReadTransaction&& other) noexcept : m_connection(std::exchange(other.m_connection, nullptr)) {}
    ReadTransaction& operator=(ReadTransaction&&) = delete;
    ~ReadTransaction();

private:
    explicit ReadTransaction(Connection* connection) : m_connection(connection) {}

    Connection* m_connection;
};

// ---------------------------------------------------------------------------------------------------------------------

class Connection::Statement {
public:
    Statement(sqlite3_stmt* statement, State& state, bool kept)
        : m_statement(statement), m_state(&state), m_kept(kept)
    {
    }
    Statement(Statement&& other) noexcept
        : m_statement(std::exchange(other.m_statement, nullptr)), m_state(other.m_state), m_kept(other.m_kept)
    {
    }
    ~Statement(); ///< ready for its next use

    template <class... Args>
    Result<void> bind_all(const Args&... args)
    {
        TRY(check_parameter_count((std::size_t{0} + ... + count_values(args))));
        [[maybe_unused]] int position = 0;
        if ((bind_next(position, args) && ...))
            return {};
        return std::unexpected(binding_error());
    }

    Result<bool> step(); ///< whether there is a row
    sqlite3_stmt* get() const { return m_statement; }

private:
    Result<void> check_parameter_count(std::size_t given) const;
    AppError binding_error() const;

    template <class T>
    static constexpr bool is_list = std::convertible_to<const T&, std::span<const SqlValue>>;

    template <class T>
    static std::size_t count_values([[maybe_unused]] const T& argument)
    {
        if constexpr (is_list<T>)
            return std::size(argument);
        else
            return 1;
    }

    template <class T>
    bool bind_next(int& position, const T& argument)
    {
        if constexpr (is_list<T>) {
            for (const SqlValue& value : argument)
                if (!bind(++position, value))
                    return false;
            return true;
        } else {
            return bind(++position, argument);
        }
    }

    bool bind(int position, std::nullptr_t);
    bool bind(int position, std::int64_t value);
    bool bind(int position, double value);
    bool bind(int position, std::string_view value);
    bool bind(int position, const Blob& value);
    bool bind(int position, const SqlValue& value);
    bool bind(int position, const char* value) { return bind(position, std::string_view(value)); }
    bool bind(int position, const std::string& value) { return bind(position, std::string_view(value)); }
    template <std::integral T>
    bool bind(int position, T value)
    {
        return bind(position, static_cast<std::int64_t>(value));
    }
    template <class T>
    bool bind(int position, const std::optional<T>& value)
    {
        return value ? bind(position, *value) : bind(position, nullptr);
    }

    sqlite3_stmt* m_statement;
    State* m_state;
    bool m_kept;
    bool m_refused_text = false;
};

template <class... Args>
Result<void> Connection::run(std::string_view sql, const Args&... args)
{
    Statement statement = TRY(prepare(sql));
    TRY(statement.bind_all(args...));
    while (TRY(statement.step())) {
    }
    return {};
}

template <class Take, class... Args>
Result<void> Connection::each_row(std::string_view sql, Take&& take, const Args&... args)
{
    Statement statement = TRY(prepare(sql));
    TRY(statement.bind_all(args...));
    while (TRY(statement.step())) {
        const Row current(statement.get());
        take(current);
        if (current.error())
            return std::unexpected(*current.error());
    }
    return {};
}

template <class Read, class... Args>
auto Connection::rows(std::string_view sql, Read&& read, const Args&... args)
    -> Result<std::vector<std::invoke_result_t<Read, const Row&>>>
{
    std::vector<std::invoke_result_t<Read, const Row&>> list;
    TRY(each_row(sql, [&](const Row& row) { list.push_back(read(row)); }, args...));
    return list;
}

template <class Read, class... Args>
auto Connection::maybe_row(std::string_view sql, Read&& read, const Args&... args)
    -> Result<std::optional<std::invoke_result_t<Read, const Row&>>>
{
    Statement statement = TRY(prepare(sql));
    TRY(statement.bind_all(args...));
    if (!TRY(statement.step()))
        return std::nullopt;
    const Row current(statement.get());
    std::optional<std::invoke_result_t<Read, const Row&>> made(read(current));
    if (current.error())
        return std::unexpected(*current.error());
    return made;
}

template <class Read, class... Args>
auto Connection::row(std::string_view sql, Read&& read, const Args&... args)
    -> Result<std::invoke_result_t<Read, const Row&>>
{
    auto found = TRY(maybe_row(sql, std::forward<Read>(read), args...));
    if (!found)
        return std::unexpected(AppError{AppError::Kind::Sql, "Query returned no rows", AppError::no_row});
    return std::move(*found);
}

} // namespace tendora
