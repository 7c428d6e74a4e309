/*
 * Keeps the web's own SQLite file, with the log of actions, the notices and who has seen them, the
 * hidden administrators and the tables for push. Each call opens its own connection through
 * `open_bitacora`, which makes a missing file and its tables and has a damaged one replaced. An
 * action is first inserted as pending, and the id this gives is later passed to
 * `set_action_result` with the outcome. Inserts of actions and notices go through `use_bitacora`,
 * which tries once more on a new file if the old one proves damaged. Functions that return a plain
 * set or map give what they could read, down to nothing, instead of an error.
 */
#include "web/datos/bitacora.h"

#include "comun/archivos.h"
#include "web/base/registro.h"
#include "web/base/textos.h"

#include <sqlite3.h>

#include <algorithm>
#include <mutex>

namespace tendora::web {
namespace {

using std::filesystem::path;

// Runs at every opening, so each statement must do no harm when repeated. A column added to a
// table here does not reach files that already have that table. `push_llave` can hold only one
// row, and the double key of `notas_vistas` lets a user see a notice only once.
constexpr const char* schema = R"(
CREATE TABLE IF NOT EXISTS acciones(
    id INTEGER PRIMARY KEY, en TEXT NOT NULL, usuario_id INTEGER NOT NULL, usuario TEXT NOT NULL,
    ip TEXT NOT NULL DEFAULT '', accion TEXT NOT NULL, objeto TEXT NOT NULL, antes TEXT NOT NULL DEFAULT '',
    despues TEXT NOT NULL DEFAULT '', motivo TEXT NOT NULL DEFAULT '', resultado TEXT NOT NULL DEFAULT 'pendiente',
    turno_original INTEGER, turno_aplicado INTEGER);
CREATE INDEX IF NOT EXISTS ix_acciones_turno ON acciones(turno_original);

CREATE TABLE IF NOT EXISTS notas_caja(
    id INTEGER PRIMARY KEY, en TEXT NOT NULL, de_id INTEGER NOT NULL, de TEXT NOT NULL, texto TEXT NOT NULL,
    visto_por TEXT, visto_en TEXT);
CREATE TABLE IF NOT EXISTS notas_vistas(
    nota_id INTEGER NOT NULL, usuario_id INTEGER NOT NULL, en TEXT NOT NULL, PRIMARY KEY(nota_id, usuario_id));
CREATE TABLE IF NOT EXISTS admin_oculto(usuario_id INTEGER PRIMARY KEY, desde TEXT NOT NULL);

CREATE TABLE IF NOT EXISTS push_llave(id INTEGER PRIMARY KEY CHECK (id = 1), privada TEXT NOT NULL);
CREATE TABLE IF NOT EXISTS push_celulares(
    endpoint TEXT PRIMARY KEY, p256dh TEXT NOT NULL, auth TEXT NOT NULL, usuario_id INTEGER NOT NULL,
    usuario TEXT NOT NULL, creado TEXT NOT NULL);

CREATE TABLE IF NOT EXISTS fcm_celulares(
    token TEXT PRIMARY KEY, usuario_id INTEGER NOT NULL, usuario TEXT NOT NULL, creado TEXT NOT NULL);
)";

// The log gets the technical text and the user only the sentence. A full disk replaces the
// caller's sentence, since that is something the user can put right.
std::unexpected<Unavailable> failure(std::string_view where, const AppError& error, std::string sentence)
{
    log_error("{}: {}", where, error.text);
    if (error.is_sql(SQLITE_FULL))
        sentence = "El disco de la caja está lleno. No se hizo ningún cambio. Libera espacio e intenta de nuevo.";
    return std::unexpected(Unavailable(std::move(sentence)));
}

bool is_missing(const path& file)
{
    // If the look itself fails, `exists` gives false and the file counts as missing.
    std::error_code ignored;
    return !std::filesystem::exists(file, ignored);
}

// Only these two codes may lead to a replacement; a busy or full database must keep its file.
bool is_damage(const AppError& error)
{
    return error.is_sql(SQLITE_CORRUPT) || error.is_sql(SQLITE_NOTADB);
}

Result<Connection> open_file(const path& file)
{
    // Without the flag to create, a missing file is an error here. NOMUTEX leaves out SQLite's own
    // locking, so a connection must not be used by two threads at once.
    Connection db = TRY(Connection::open(file, SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX));
    db.wait_when_busy(3000);
    return db;
}

/// Locked, read-only or on a full disk, it is as good as ever.
bool is_damaged(const path& file)
{
    // A lambda, so that a failure to open and a failure to check end up in the same result.
    const auto look = [&]() -> Result<std::string> {
        Connection db = TRY(open_file(file));
        // Stops at the first problem; a sound file gives the single row "ok".
        return db.value<std::string>("PRAGMA quick_check(1)");
    };
    const Result<std::string> found = look();
    return found ? *found != "ok" : is_damage(found.error());
}

/// The journal first: left behind, it would be played back into the new file.
Result<void> move_aside(const path& file, const path& aside)
{
    // Both parts get the same new name before their suffix, so the journal stays with the database
    // it belongs to.
    for (const std::string_view part : {"-journal", ""}) {
        std::error_code failure;
        std::filesystem::rename(file.string().append(part), aside.string().append(part), failure);
        // A missing journal is the usual case and no failure.
        if (failure && failure != std::errc::no_such_file_or_directory)
            return file_error(failure.value());
    }
    return {};
}

/// Its number is higher than all that were given before: the phones remember which ones they have put away.
Result<void> tell_of_the_new_file(const path& file)
{
    // Opened with `open_file` because the caller holds the lock of `replace_damaged_bitacora`:
    // `open_bitacora` could call that function again and wait for itself forever.
    Connection db = TRY(open_file(file));
    TRY(db.run_batch(schema));
    // SQLite numbers the next row one above the highest id, so later notices go on from this one.
    return db.run("INSERT INTO notas_caja(id,en,de_id,de,texto) VALUES(unixepoch(),?1,?2,'Alerta',?3)",
                  now_timestamp(), alert_sender_id,
                  "Se dañó la bitácora de la página y se empezó otra. Para que te lleguen avisos con sonido, "
                  "actívalos otra vez en cada celular: Más › Avisos con sonido.");
}

/// With the file itself, for a call that may run again on a new one.
template <class Use>
auto use_bitacora(const path& file, Use use) -> WebResult<std::invoke_result_t<Use, Connection&>>
{
    {
        // The inner block closes this connection before the file is moved away.
        Connection db = TRY(open_bitacora(file));
        auto result = use(db);
        // Two kinds of failure stay apart: the outer result says that the file could not be
        // opened, the inner one is what `use` gave. Anything but damage goes back to the caller
        // after one try.
        if (result || !is_damage(result.error()))
            return result;
    }
    // Its answer is not needed: if the file could not be replaced, the second try fails and
    // reports that. `use` can run twice, so it should do nothing outside the database it is given.
    replace_damaged_bitacora(file);
    Connection db = TRY(open_bitacora(file));
    return use(db);
}

/// As far as they can be read.
template <class... Args>
std::set<std::int64_t> collect_ids(const path& file, std::string_view sql, const Args&... args)
{
    std::set<std::int64_t> ids;
    const auto take = [&](const Row& row) {
        // SQLite can hold another type in an integer column; such a value is passed over.
        if (const SqlValue value = row.value(0); std::holds_alternative<std::int64_t>(value))
            ids.insert(std::get<std::int64_t>(value));
    };
    // A mere question does not create the file. A read that breaks off keeps the ids found so far.
    if (!is_missing(file))
        if (auto db = open_bitacora(file))
            (void)db->each_row(sql, take, args...);
    return ids;
}

ActionLogRow read_action_log_row(const Row& row)
{
    // Holds "hecho", "pendiente" or else the reason for the failure, which is shown after "No se
    // hizo". An action whose outcome was never written stays "pendiente" and is shown as
    // unfinished.
    const std::string result = row.text(8);
    return {.id = row.integer(0),
            .fecha = day_text_to_display(row.text(1)),
            .hora = time_text_12h(row.text(1)),
            .usuario = row.text(2),
            .accion = row.text(3),
            .objeto = row.text(4),
            .antes = row.text(5),
            .despues = row.text(6),
            .motivo = row.text(7),
            .resultado = result == "hecho"       ? "Hecho"
                         : result == "pendiente" ? "Sin terminar (revisa en la caja)"
                                                 : "No se hizo: " + result,
            .hecho = result == "hecho",
            .turno_original = row.maybe_integer(9)};
}

Notice read_notice(const Row& row)
{
    // An unseen notice has no time in column 5, and `transform` leaves it empty without calling
    // the formatter.
    Notice notice{.id = row.integer(0),
                  .fecha = day_text_to_display(row.text(1)),
                  .hora = time_text_12h(row.text(1)),
                  .de = row.text(2),
                  .texto = row.text(3),
                  .visto_por = row.maybe_text(4),
                  .visto_hora = row.maybe_text(5).transform(time_text_12h),
                  .alerta = row.integer(6) == alert_sender_id,
                  .en = row.text(1)};
    // Comes last because it judges the notice from the fields filled in above.
    notice.vencida = is_notice_overdue(notice);
    return notice;
}

} // namespace

WebResult<Connection> open_bitacora(const path& file)
{
    // Made here, not by SQLite, which would let everybody read the push key. Nor is the file opened once it is
    // there: closing a descriptor drops the locks that other threads' connections hold on it.
    if (is_missing(file)) {
        (void)create_folders(file.parent_path());
        (void)create_empty_file(file, Access::OwnerOnly);
    }
    auto db = open_file(file);
    if (!db)
        return failure("Bitácora " + file.string(), db.error(),
                       "No se pudo abrir la bitácora de la web. No se hizo ningún cambio.");
    // SQLite may not read the file until its first statement, so damage can show here after an
    // opening that went well.
    auto made = db->run_batch(schema);
    if (!made && is_damage(made.error()) && replace_damaged_bitacora(file)) {
        // One more try on the new file. If that cannot be opened, its error goes into `made`, so
        // past the check below `db` does hold a connection.
        db = open_file(file);
        made = db ? db->run_batch(schema) : std::unexpected(db.error());
    }
    if (!made)
        return failure("Bitácora", made.error(),
                       "No se pudo preparar la bitácora de la web. No se hizo ningún cambio.");
    return std::move(*db);
}

bool replace_damaged_bitacora(const path& file)
{
    static std::mutex& one_at_a_time = *new std::mutex; // outlives the threads
    const std::lock_guard lock(one_at_a_time);
    // Looked at again under the lock: when two threads meet the same damage, the second finds the
    // new file and must not move that one away too.
    if (is_missing(file) || !is_damaged(file))
        return true; // another thread was first
    // "2026-01-09 10:15:30" becomes "2026-01-09_101530", as Windows allows no colons in file
    // names. The time also keeps earlier damaged files from being overwritten by later ones.
    std::string when = now_timestamp();
    std::ranges::replace(when, ' ', '_');
    std::erase(when, ':');
    path aside = file;
    aside.replace_filename(fmt::format("{}_danada_{}{}", file.stem().string(), when, file.extension().string()));
    // The damaged file stays in use, and false tells `open_bitacora` not to try again.
    if (const auto moved = move_aside(file, aside); !moved) {
        log_error("La bitácora está dañada y no se pudo apartar: {}", moved.error().text);
        return false;
    }
    log_error("La bitácora estaba dañada. Se guardó como {} y se empezó otra; los celulares deben activar otra vez "
              "sus avisos con sonido.",
              aside.filename().string());
    (void)create_empty_file(file, Access::OwnerOnly);
    // The file counts as replaced even without the notice; the next opening makes any tables that
    // are absent.
    if (const auto told = tell_of_the_new_file(file); !told)
        log_error("Bitácora: {}", told.error().text);
    return true;
}

// Leaves `resultado` to its default, "pendiente", until `set_action_result` is called with the id
// returned.
WebResult<std::int64_t> insert_action_entry(const path& file, const NewActionEntry& entry)
{
    const auto write = [&](Connection& db) -> Result<std::int64_t> {
        TRY(db.run("INSERT INTO acciones(en,usuario_id,usuario,ip,accion,objeto,antes,despues,motivo,"
                   "turno_original,turno_aplicado) VALUES(?1,?2,?3,?4,?5,?6,?7,?8,?9,?10,?11)",
                   now_timestamp(), entry.usuario_id, entry.usuario, entry.ip, entry.accion, entry.objeto,
                   entry.antes, entry.despues, entry.motivo, entry.turno_original, entry.turno_aplicado));
        // The id belongs to the connection, so it must be read from the one that did the insert.
        return db.last_insert_id();
    };
    // `TRY` passes on a failure to open, which already has its sentence; a failure of the insert
    // still needs one and gets it below.
    const auto written = TRY(use_bitacora(file, write));
    if (!written)
        return failure("Bitácora", written.error(),
                       "No se pudo escribir en la bitácora de la web. No se hizo ningún cambio.");
    return *written;
}

// Returns nothing, so the caller does not learn of a failure: it is logged and the entry goes on
// showing as unfinished.
void set_action_result(const path& file, std::int64_t id, std::string_view result)
{
    const auto write = [&]() -> WebResult<void> {
        Connection db = TRY(open_bitacora(file));
        TRY(db.run("UPDATE acciones SET resultado=?2 WHERE id=?1", id, result));
        return {};
    };
    if (const auto written = write(); !written)
        log_error("No se pudo cerrar la anotación {} de la bitácora: {}", id, written.error().text);
}

// `clause` is pasted after the table's name and may hold WHERE, ORDER BY and LIMIT. Values from
// outside belong in `parameters`.
WebResult<std::vector<ActionLogRow>> list_action_entries(const path& file, std::string_view clause,
                                                         std::span<const SqlValue> parameters)
{
    if (is_missing(file))
        return {};
    Connection db = TRY(open_bitacora(file));
    const std::string sql = fmt::format(
        "SELECT id,en,usuario,accion,objeto,antes,despues,motivo,resultado,turno_original FROM acciones {}",
        clause);
    return TRY(db.rows(sql, read_action_log_row, parameters));
}

// Gives each shift the time of its latest finished adjustment: with entries at 10:00 and 12:00
// done and one at 13:00 pending, it is 12:00. An unreadable file looks the same as one without
// adjustments.
std::map<std::int64_t, std::string> list_shift_adjustments(const path& file)
{
    std::map<std::int64_t, std::string> adjustments;
    if (!is_missing(file))
        if (auto db = open_bitacora(file))
            (void)db->each_row("SELECT turno_original, MAX(en) FROM acciones"
                               " WHERE turno_original IS NOT NULL AND resultado='hecho' GROUP BY turno_original",
                               [&](const Row& row) { adjustments.emplace(row.integer(0), row.text(1)); });
    return adjustments;
}

WebResult<std::int64_t> insert_notice(const path& file, std::int64_t de_id, std::string_view de,
                                      std::string_view texto)
{
    const auto write = [&](Connection& db) -> Result<std::int64_t> {
        TRY(db.run("INSERT INTO notas_caja(en,de_id,de,texto) VALUES(?1,?2,?3,?4)", now_timestamp(), de_id, de,
                   texto));
        return db.last_insert_id();
    };
    const auto written = TRY(use_bitacora(file, write));
    if (!written)
        return failure("Nota de la caja", written.error(), "No se pudo guardar el aviso. Intenta de nuevo.");
    return *written;
}

WebResult<Seen> mark_notice_seen(const path& file, std::int64_t notice, std::int64_t user, std::string_view name)
{
    Connection db = TRY(open_bitacora(file));
    // Each user's own view is kept here; seeing the notice again leaves the first time in place.
    TRY(db.run("INSERT OR IGNORE INTO notas_vistas(nota_id,usuario_id,en) VALUES(?1,?2,?3)", notice, user,
               now_timestamp()));
    // The test and the change are one statement, so of two phones at the same moment only one
    // becomes the first, and its name stays.
    TRY(db.run("UPDATE notas_caja SET visto_por=?2, visto_en=?3 WHERE id=?1 AND visto_por IS NULL", notice, name,
               now_timestamp()));
    // Counts the rows of the latest statement only, so nothing may run between it and the UPDATE.
    // A notice that does not exist also gives `Again`.
    return db.changes() > 0 ? Seen::First : Seen::Again;
}

WebResult<std::vector<Notice>> list_recent_notices(const path& file)
{
    Connection db = TRY(open_bitacora(file));
    // Unseen notices appear whatever their age, seen ones only on the day they were written. The
    // limit keeps the newest 50 of both together.
    return TRY(db.rows("SELECT id,en,de,texto,visto_por,visto_en,de_id FROM notas_caja"
                       " WHERE visto_por IS NULL OR en >= ?1 ORDER BY id DESC LIMIT 50",
                       read_notice, today_text() + " 00:00:00"));
}

std::set<std::int64_t> list_seen_notice_ids(const path& file, std::int64_t user)
{
    return collect_ids(file, "SELECT nota_id FROM notas_vistas WHERE usuario_id=?1", user);
}

WebResult<void> set_admin_hidden(const path& file, std::int64_t user, bool hidden)
{
    Connection db = TRY(open_bitacora(file));
    // Hiding someone already hidden sets `desde` anew; showing someone who was not hidden deletes
    // nothing and still succeeds.
    TRY(hidden
            ? db.run("INSERT OR REPLACE INTO admin_oculto(usuario_id,desde) VALUES(?1,?2)", user, now_timestamp())
            : db.run("DELETE FROM admin_oculto WHERE usuario_id=?1", user));
    return {};
}

std::set<std::int64_t> list_hidden_admin_ids(const path& file)
{
    // If the file cannot be read, nobody counts as hidden.
    return collect_ids(file, "SELECT usuario_id FROM admin_oculto");
}

} // namespace tendora::web
