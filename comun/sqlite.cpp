/*
 * Wraps SQLite so that errors come back as results and a transaction that SQLite ended by itself
 * is noticed. Connection::State is the shared core: it owns the handle, the statements lying
 * ready, the actions awaiting a commit and the first failure of a lost transaction. prepare hands
 * out a statement, bind and step run it, Row reads its columns, and its destructor may put it
 * back. Transaction spans writes from BEGIN IMMEDIATE to COMMIT, and leaving its scope without a
 * commit rolls back. Statements and transactions use the State, so they must end before their
 * Connection.
 */
#include "comun/sqlite.h"

#include "comun/sqlite_like.h"
#include "comun/sqlite_textos.h"
#include "comun/texto.h"

#include <fmt/format.h>
#include <sqlite3.h>

#include <cassert>
#include <cerrno>
#include <chrono>
#include <cstring>
#include <filesystem>
#include <random>
#include <thread>
#include <unistd.h>

namespace tendora {

namespace {

using Clock = std::chrono::steady_clock;

// Set by DamagedTextsAreReadable and read in Row::text. Being per thread, it leaves what other
// threads read as strict as before.
thread_local bool damaged_texts_are_readable = false;

/// Counting its memory, SQLite takes one lock of the whole process for every allocation: the phones' readers would
/// hold up the till's sale. It can only be switched off before the first use.
[[maybe_unused]] const int counts_no_memory = sqlite3_config(SQLITE_CONFIG_MEMSTATUS, 0);

// Together with std::equal_to<>, is_transparent lets prepare look up a string_view without
// building a string first.
struct TextHash {
    using is_transparent = void;
    std::size_t operator()(std::string_view text) const { return std::hash<std::string_view>{}(text); }
};

AppError has_moved_error()
{
    return make_invalid_error("No se guardó: el archivo de los datos ya no está en su lugar, o ahora hay otro. "
                              "Cierra el programa y vuelve a abrirlo.");
}

AppError write_protected_error(std::string_view kind, const std::filesystem::path& path)
{
    return make_invalid_error(fmt::format("No se puede escribir en {} {}. Revisa que sea de tu usuario y que su "
                                          "disco no esté protegido.",
                                          kind, path.string()));
}

/// SQLite calls a full disk an "I/O error" and a missing permission "unable to open": the system knows better.
AppError error_of(sqlite3* database, const std::filesystem::path& file)
{
    const int code = sqlite3_extended_errcode(database);
    // The low byte of an extended code is its primary code.
    const int plain_code = code & 0xff;
    const int reason =
        plain_code == SQLITE_IOERR || plain_code == SQLITE_CANTOPEN ? sqlite3_system_errno(database) : 0;
    // Reported as SQLITE_FULL, so a disk or quota that ran out gives the same error whichever way
    // SQLite noticed it.
    if (reason == ENOSPC || reason == EDQUOT)
        return convert_sql_error(SQLITE_FULL, sqlite3_errstr(SQLITE_FULL));
    // Has to come before the tests of plain_code: this code's low byte is SQLITE_READONLY, and it
    // would pass for a missing permission.
    if (code == SQLITE_READONLY_DBMOVED)
        return has_moved_error();
    // Only ENOENT proves that the file is missing; after another failure, such as a folder that
    // may not be searched, it still counts as there. A database without a file has an empty path
    // and skips the advice on permissions.
    const bool is_there = !file.empty() && (::access(file.c_str(), F_OK) == 0 || errno != ENOENT);
    const std::filesystem::path folder = file.has_parent_path() ? file.parent_path() : ".";
    // The folder is tested before the file because SQLite creates its journal beside the database,
    // so a writable file alone is not enough.
    if (is_there && (plain_code == SQLITE_READONLY || plain_code == SQLITE_CANTOPEN) &&
        ::access(folder.c_str(), W_OK) != 0)
        return write_protected_error("la carpeta", folder);
    if (is_there && plain_code == SQLITE_READONLY)
        return write_protected_error("el archivo", file);
    if (plain_code == SQLITE_CANTOPEN && reason != 0)
        return file_error(reason).error();
    return convert_sql_error(code, sqlite3_errmsg(database));
}

// For a connection that is already open: the path comes from SQLite, and a null one counts as no
// file.
AppError error_of(sqlite3* database)
{
    const char* file = sqlite3_db_filename(database, "main");
    return error_of(database, file ? file : "");
}

std::string type_name(int storage_class)
{
    switch (storage_class) {
    case SQLITE_INTEGER:
        return "Integer";
    case SQLITE_FLOAT:
        return "Real";
    case SQLITE_TEXT:
        return "Text";
    case SQLITE_BLOB:
        return "Blob";
    default:
        return "Null";
    }
}

} // namespace

// Lives on the heap behind Connection's pointer, so its address stays the same when a Connection
// is moved. The busy handler and the statements handed out rely on that.
struct Connection::State {
    sqlite3* database = nullptr;
    // Statements that are ready to run again; one that is running has been taken out.
    std::unordered_map<std::string, sqlite3_stmt*, TextHash, std::equal_to<>> ready;
    // Filled by Connection::after_commit, run by Transaction::commit and dropped on a rollback.
    std::vector<std::function<void()>> after_commit;
    // The data number that check_same_data demands at the start of each Transaction; without one,
    // any data will do.
    std::optional<std::int64_t> data_held_to;
    bool writing = false;            ///< a `Transaction` is open, as far as its owner knows
    std::optional<AppError> failure; ///< of the statement with which SQLite rolled that transaction back
    // The limit for one whole wait, not for a single nap.
    std::chrono::milliseconds patience{5000};
    Clock::time_point waiting_since;
    std::minstd_rand dice{std::random_device{}()};

    // Finalizes the ready statements before closing. It also closes the handle of a failed open,
    // which SQLite leaves to the caller.
    ~State()
    {
        for (const auto& [sql, statement] : ready)
            sqlite3_finalize(statement);
        sqlite3_close_v2(database);
    }

    // SQLite is back in autocommit although the owner has neither committed nor given up.
    bool is_rolled_back() const { return writing && sqlite3_get_autocommit(database) != 0; }

    // Call it right after the failing call, while SQLite still holds that error. Only the first
    // failure that ended the transaction is kept, so later refusals name the cause and not its
    // consequences.
    AppError note_failure()
    {
        AppError error = error_of(database);
        if (is_rolled_back() && !failure)
            failure = error;
        return error;
    }

    /// What follows a transaction that is gone would be committed alone.
    Result<void> check_not_rolled_back() const
    {
        if (!is_rolled_back())
            return {};
        return std::unexpected(failure.value_or(convert_sql_error(SQLITE_ABORT, sqlite3_errstr(SQLITE_ABORT))));
    }

    // Random naps below a millisecond: SQLite's own waiting sleeps ever longer, so that under a steady load of
    // short writes from elsewhere its turn may not come in time.
    static int nap(void* self, int times_asked)
    {
        State& state = *static_cast<State*>(self);
        const auto now = Clock::now();
        // SQLite counts from 0 again for each new wait, which restarts the clock.
        if (times_asked == 0)
            state.waiting_since = now;
        // Returning 0 makes SQLite give up, and the statement fails as busy.
        if (now - state.waiting_since >= state.patience)
            return 0;
        std::this_thread::sleep_for(std::chrono::microseconds(100 + state.dice() % 800));
        return 1;
    }
};

DamagedTextsAreReadable::DamagedTextsAreReadable()
{
    damaged_texts_are_readable = true;
}

DamagedTextsAreReadable::~DamagedTextsAreReadable()
{
    // Turns the flag off whatever it was before, so one such object per thread at a time.
    damaged_texts_are_readable = false;
}

// ------------------------------------------------------------------------------------------------------------ Row

void Row::fail(int column) const
{
    // After a failure the getters go on with 0 or an empty text, so the first error is kept and
    // those that follow are dropped.
    if (m_error)
        return;
    // The index is checked first because SQLite has a null name for a column that does not exist,
    // and a string cannot be made from null.
    const std::string text = column < column_count()
                                 ? fmt::format("Invalid column type {} at index: {}, name: {}",
                                               type_name(storage_class(column)), column, column_name(column))
                                 : fmt::format("Invalid column index: {}", column);
    m_error = AppError{AppError::Kind::Sql, text, SQLITE_MISMATCH};
}

int Row::column_count() const
{
    return sqlite3_column_count(m_statement);
}

std::string Row::column_name(int column) const
{
    return sqlite3_column_name(m_statement, column);
}

int Row::storage_class(int column) const
{
    return sqlite3_column_type(m_statement, column);
}

// Nothing is converted: a REAL or a numeric text is an error here, whereas real() also takes an
// INTEGER.
std::int64_t Row::integer(int column) const
{
    if (storage_class(column) == SQLITE_INTEGER)
        return sqlite3_column_int64(m_statement, column);
    fail(column);
    return 0;
}

double Row::real(int column) const
{
    if (storage_class(column) == SQLITE_FLOAT || storage_class(column) == SQLITE_INTEGER)
        return sqlite3_column_double(m_statement, column);
    fail(column);
    return 0;
}

std::string Row::text(int column) const
{
    if (storage_class(column) == SQLITE_TEXT) {
        const auto* bytes = reinterpret_cast<const char*>(sqlite3_column_text(m_statement, column));
        // The length comes from SQLite rather than from a closing zero, so a zero inside the text
        // does not cut it short. It is asked for after sqlite3_column_text, which settles the
        // encoding that it counts.
        const std::string_view text(bytes, static_cast<std::size_t>(sqlite3_column_bytes(m_statement, column)));
        if (is_valid_utf8(text))
            return std::string(text);
        if (damaged_texts_are_readable)
            return to_valid_utf8(text);
        // The call of fail() below finds this error set and leaves it, so the message names the
        // bad UTF-8 and not the column type.
        if (!m_error)
            m_error = AppError{AppError::Kind::Sql,
                               fmt::format("Invalid UTF-8 at index: {}, name: {}", column, column_name(column)),
                               SQLITE_MISMATCH};
    }
    fail(column);
    return {};
}

std::optional<std::int64_t> Row::maybe_integer(int column) const
{
    // SQLite reports NULL for a column that does not exist. Without the check of the count, a
    // wrong index would read as an absent value; now integer() records it as an error.
    if (column < column_count() && storage_class(column) == SQLITE_NULL)
        return std::nullopt;
    return integer(column);
}

std::optional<std::string> Row::maybe_text(int column) const
{
    if (column < column_count() && storage_class(column) == SQLITE_NULL)
        return std::nullopt;
    return text(column);
}

SqlValue Row::value(int column) const
{
    switch (storage_class(column)) {
    case SQLITE_INTEGER:
        return integer(column);
    case SQLITE_FLOAT:
        return real(column);
    case SQLITE_TEXT:
        return text(column);
    case SQLITE_BLOB: {
        const auto* bytes = static_cast<const std::byte*>(sqlite3_column_blob(m_statement, column));
        return Blob(bytes, bytes + sqlite3_column_bytes(m_statement, column));
    }
    default:
        return {};
    }
}

// ------------------------------------------------------------------------------------------------------ Statement

Connection::Statement::~Statement()
{
    if (!m_statement)
        return;
    // The reset ends the run, and with it the hold on the database of a query that was not read to
    // its end. Cleared bindings keep old values out of the next use.
    sqlite3_reset(m_statement);
    sqlite3_clear_bindings(m_statement);
    // If the same SQL was in use twice at once, the first one back takes the place in the map;
    // emplace refuses the second, which is finalized.
    if (!m_kept || !m_state->ready.emplace(sqlite3_sql(m_statement), m_statement).second)
        sqlite3_finalize(m_statement);
}

AppError Connection::Statement::binding_error() const
{
    // Such a text was turned down before SQLite saw it, so SQLite's own error would belong to some
    // other call.
    if (m_refused_text)
        return AppError{AppError::Kind::Sql, "Invalid UTF-8 in a parameter", SQLITE_MISMATCH};
    return error_of(m_state->database);
}

// SQLite treats a parameter that was never bound as NULL, so a forgotten argument would otherwise
// run unnoticed.
Result<void> Connection::Statement::check_parameter_count(std::size_t given) const
{
    const int wanted = sqlite3_bind_parameter_count(m_statement);
    if (static_cast<std::size_t>(wanted) == given)
        return {};
    return std::unexpected(AppError{AppError::Kind::Sql,
                                    fmt::format("Invalid parameter count: {} given, {} wanted", given, wanted),
                                    SQLITE_MISUSE});
}

bool Connection::Statement::bind(int position, std::nullptr_t)
{
    return sqlite3_bind_null(m_statement, position) == SQLITE_OK;
}

bool Connection::Statement::bind(int position, std::int64_t value)
{
    return sqlite3_bind_int64(m_statement, position, value) == SQLITE_OK;
}

bool Connection::Statement::bind(int position, double value)
{
    return sqlite3_bind_double(m_statement, position, value) == SQLITE_OK;
}

bool Connection::Statement::bind(int position, std::string_view value)
{
    m_refused_text = !is_valid_utf8(value);
    if (m_refused_text)
        return false;
    // A null pointer would bind NULL, not the empty text.
    const char* bytes = value.data() ? value.data() : "";
    // SQLITE_TRANSIENT makes SQLite copy the bytes, so the caller's text may end before the
    // statement runs.
    return sqlite3_bind_text64(m_statement, position, bytes, value.size(), SQLITE_TRANSIENT, SQLITE_UTF8) ==
           SQLITE_OK;
}

bool Connection::Statement::bind(int position, const Blob& value)
{
    // An empty vector may have a null pointer, which would bind NULL; a zeroblob of length 0 stays
    // an empty blob.
    if (value.empty())
        return sqlite3_bind_zeroblob(m_statement, position, 0) == SQLITE_OK;
    return sqlite3_bind_blob64(m_statement, position, value.data(), value.size(), SQLITE_TRANSIENT) == SQLITE_OK;
}

bool Connection::Statement::bind(int position, const SqlValue& value)
{
    return std::visit(
        [&]<class T>(const T& held) {
            if constexpr (std::same_as<T, std::monostate>)
                return bind(position, nullptr);
            else
                return bind(position, held);
        },
        value);
}

// True means that a row is ready to read, false that the statement is done. An error goes through
// note_failure, as it may have ended the transaction.
Result<bool> Connection::Statement::step()
{
    switch (sqlite3_step(m_statement)) {
    case SQLITE_ROW:
        return true;
    case SQLITE_DONE:
        return false;
    default:
        return std::unexpected(m_state->note_failure());
    }
}

// ----------------------------------------------------------------------------------------------------- Connection

Connection::Connection(std::unique_ptr<State> state) : m_state(std::move(state))
{
}
// Defaulted here, where State is complete: its unique_ptr cannot delete an incomplete type.
Connection::Connection(Connection&&) noexcept = default;
Connection& Connection::operator=(Connection&&) noexcept = default;
Connection::~Connection() = default;

Result<Connection> Connection::open(const std::string& path, int flags)
{
    auto state = std::make_unique<State>();
    if (sqlite3_open_v2(path.c_str(), &state->database, flags, nullptr) != SQLITE_OK)
        return std::unexpected(error_of(state->database, path));
    sqlite3_extended_result_codes(state->database, 1);
    // The handler gets the State and not the Connection, whose address changes when it is returned
    // from here.
    sqlite3_busy_handler(state->database, &State::nap, state.get());
    compare_as_searched(state->database);
    return Connection(std::move(state));
}

// For several statements in one text, which prepare refuses.
Result<void> Connection::run_batch(const std::string& sql)
{
    TRY(m_state->check_not_rolled_back());
    if (sqlite3_exec(handle(), sql.c_str(), nullptr, nullptr, nullptr) != SQLITE_OK)
        return std::unexpected(m_state->note_failure());
    return {};
}

Result<Connection::Statement> Connection::prepare(std::string_view sql)
{
    TRY(m_state->check_not_rolled_back());
    if (const auto found = m_state->ready.find(sql); found != m_state->ready.end()) {
        sqlite3_stmt* ready = found->second;
        // Taken out while it runs, so that preparing the same SQL meanwhile gives a separate
        // statement instead of resetting this one.
        m_state->ready.erase(found);
        return Statement(ready, *m_state, true);
    }
    sqlite3_stmt* fresh = nullptr;
    const char* end = nullptr;
    if (sqlite3_prepare_v3(handle(), sql.data(), static_cast<int>(sql.size()), SQLITE_PREPARE_PERSISTENT, &fresh,
                           &end) != SQLITE_OK)
        return std::unexpected(error_of(handle()));
    const bool is_last = trim(sql.substr(static_cast<std::size_t>(end - sql.data()))).empty();
    // SQLite gives no statement for a text of blanks or comments alone; finalizing null does
    // nothing.
    if (!fresh || !is_last) { // what follows the first statement would silently never run
        sqlite3_finalize(fresh);
        return std::unexpected(AppError{AppError::Kind::Sql, "not a single statement", SQLITE_MISUSE});
    }
    // Bounds what piles up when SQL texts keep differing: once this many lie ready, a new
    // statement is finalized after its use.
    constexpr std::size_t most_kept = 400;
    return Statement(fresh, *m_state, m_state->ready.size() < most_kept);
}

std::string Connection::file() const
{
    // A database that was loaded from an image has a name too.
    sqlite3_vfs* files = nullptr;
    sqlite3_file_control(handle(), "main", SQLITE_FCNTL_VFS_POINTER, &files);
    const char* path = sqlite3_db_filename(handle(), "main");
    return path && files && std::string_view(files->zName) != "memdb" ? path : "";
}

std::int64_t Connection::last_insert_id() const
{
    return sqlite3_last_insert_rowid(handle());
}

std::int64_t Connection::changes() const
{
    return sqlite3_changes64(handle());
}

std::int64_t Connection::total_changes() const
{
    return sqlite3_total_changes64(handle());
}

// Stays true for a Transaction that SQLite has already rolled back, until its owner lets go; an
// after_commit action is then still queued and not run at once.
bool Connection::in_transaction() const
{
    return m_state->writing || sqlite3_get_autocommit(handle()) == 0;
}

// With 0, nap gives up the first time it is asked.
void Connection::wait_when_busy(int milliseconds)
{
    m_state->patience = std::chrono::milliseconds(milliseconds);
}

// Inside a Transaction the action waits for the commit, and a rollback drops it; outside, it runs
// at once.
void Connection::after_commit(std::function<void()> action)
{
    if (in_transaction())
        m_state->after_commit.push_back(std::move(action));
    else
        action();
}

// application_id is stored in the database itself, so connections to the same file see the same
// number.
Result<std::int64_t> Connection::data_number()
{
    return value<std::int64_t>("PRAGMA application_id");
}

Result<void> Connection::hold_to_this_data()
{
    m_state->data_held_to = TRY(data_number());
    return {};
}

// Going one above the former number makes connections held to that one fail check_same_data.
Result<void> Connection::follow_data_of(Connection& former)
{
    const std::int64_t number = TRY(former.data_number());
    return run(fmt::format("PRAGMA application_id={}", number + 1));
}

Result<void> Connection::check_same_data()
{
    // Asks whether the open file is still the one at its path; otherwise writes would go to a file
    // that nobody opens again.
    int has_moved = 0; // it stays so for a database in memory
    sqlite3_file_control(handle(), "main", SQLITE_FCNTL_HAS_MOVED, &has_moved);
    if (has_moved != 0)
        return std::unexpected(has_moved_error());
    if (!m_state->data_held_to || TRY(data_number()) == *m_state->data_held_to)
        return {};
    return invalid(
        "No se guardó: en la caja se acaba de restaurar un respaldo. Vuelve a entrar y revisa los datos.");
}

sqlite3* Connection::handle() const
{
    return m_state->database;
}

// ---------------------------------------------------------------------------------------------------- Transaction

Result<Transaction> Transaction::begin(Connection& connection)
{
    assert(!connection.in_transaction());
    // IMMEDIATE takes the write lock now, so any waiting happens before the first change, and no
    // other connection can replace the data between the check below and the commit.
    TRY(connection.run("BEGIN IMMEDIATE"));
    connection.m_state->writing = true;
    connection.m_state->failure.reset();
    // Built before the check, so that if it fails the destructor rolls back the transaction just
    // begun.
    Transaction transaction(connection);
    TRY(connection.check_same_data());
    return transaction;
}

Transaction::~Transaction()
{
    // Null after a commit, when nothing is left to undo.
    if (!m_connection)
        return;
    m_connection->m_state->after_commit.clear();
    // Cleared first, so that in_transaction below answers from SQLite alone and ROLLBACK is not
    // refused as part of a lost transaction.
    m_connection->m_state->writing = false;
    // Some failures, a full disk among them, have rolled it back already.
    if (m_connection->in_transaction())
        (void)m_connection->run("ROLLBACK");
}

Result<void> Transaction::commit()
{
    // If this fails, m_connection stays set and the destructor does the rollback.
    TRY(m_connection->run("COMMIT"));
    m_connection->m_state->writing = false;
    // Taken out, and the connection released, before they run: an action may then begin a
    // Transaction of its own, and one that it passes to after_commit runs at once.
    const auto actions = std::exchange(m_connection->m_state->after_commit, {});
    m_connection = nullptr;
    for (const auto& action : actions)
        action();
    return {};
}

Result<ReadTransaction> ReadTransaction::begin(Connection& connection)
{
    // Within an open transaction the reads already share one view, so this one owns nothing and
    // its end leaves the outer one open.
    if (connection.in_transaction())
        return ReadTransaction(nullptr);
    // A plain BEGIN takes no lock yet; the view of the data is fixed by the first read.
    TRY(connection.run("BEGIN"));
    return ReadTransaction(&connection);
}

ReadTransaction::~ReadTransaction()
{
    // Ends the shared view; since this is meant for reading, there is nothing to commit.
    if (m_connection && m_connection->in_transaction())
        (void)m_connection->run("ROLLBACK");
}

} // namespace tendora
