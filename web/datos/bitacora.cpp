#include "web/datos/bitacora.h"

#include "comun/archivos.h"
#include "web/base/registro.h"
#include "web/base/textos.h"

#include <sqlite3.h>

namespace tendora::web {
namespace {

using std::filesystem::path;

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

std::unexpected<Unavailable> failure(std::string_view where, const AppError& error, std::string sentence)
{
    log_error("{}: {}", where, error.text);
    return std::unexpected(Unavailable(std::move(sentence)));
}

bool is_missing(const path& file)
{
    std::error_code ignored;
    return !std::filesystem::exists(file, ignored);
}

/// As far as they can be read.
template <class... Args>
std::set<std::int64_t> collect_ids(const path& file, std::string_view sql, const Args&... args)
{
    std::set<std::int64_t> ids;
    const auto take = [&](const Row& row) {
        if (const SqlValue value = row.value(0); std::holds_alternative<std::int64_t>(value))
            ids.insert(std::get<std::int64_t>(value));
    };
    if (!is_missing(file))
        if (auto db = open_bitacora(file))
            (void)db->each_row(sql, take, args...);
    return ids;
}

ActionLogRow read_action_log_row(const Row& row)
{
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
    Notice notice{.id = row.integer(0),
                  .fecha = day_text_to_display(row.text(1)),
                  .hora = time_text_12h(row.text(1)),
                  .de = row.text(2),
                  .texto = row.text(3),
                  .visto_por = row.maybe_text(4),
                  .visto_hora = row.maybe_text(5).transform(time_text_12h),
                  .alerta = row.integer(6) == alert_sender_id,
                  .en = row.text(1)};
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
    auto db = Connection::open(file, SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX);
    if (!db)
        return failure("Bitácora " + file.string(), db.error(),
                       "No se pudo abrir la bitácora de la web. No se hizo ningún cambio.");
    db->wait_when_busy(3000);
    if (const auto made = db->run_batch(schema); !made)
        return failure("Bitácora", made.error(),
                       "No se pudo preparar la bitácora de la web. No se hizo ningún cambio.");
    return std::move(*db);
}

WebResult<std::int64_t> insert_action_entry(const path& file, const NewActionEntry& entry)
{
    Connection db = TRY(open_bitacora(file));
    const auto written =
        db.run("INSERT INTO acciones(en,usuario_id,usuario,ip,accion,objeto,antes,despues,motivo,turno_original,"
               "turno_aplicado) VALUES(?1,?2,?3,?4,?5,?6,?7,?8,?9,?10,?11)",
               now_timestamp(), entry.usuario_id, entry.usuario, entry.ip, entry.accion, entry.objeto, entry.antes,
               entry.despues, entry.motivo, entry.turno_original, entry.turno_aplicado);
    if (!written)
        return failure("Bitácora", written.error(),
                       "No se pudo escribir en la bitácora de la web. No se hizo ningún cambio.");
    return db.last_insert_id();
}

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
    Connection db = TRY(open_bitacora(file));
    const auto written =
        db.run("INSERT INTO notas_caja(en,de_id,de,texto) VALUES(?1,?2,?3,?4)", now_timestamp(), de_id, de, texto);
    if (!written)
        return failure("Nota de la caja", written.error(), "No se pudo guardar el aviso. Intenta de nuevo.");
    return db.last_insert_id();
}

WebResult<Seen> set_notice_seen_by(const path& file, std::int64_t notice, std::string_view name)
{
    Connection db = TRY(open_bitacora(file));
    TRY(db.run("UPDATE notas_caja SET visto_por=?2, visto_en=?3 WHERE id=?1 AND visto_por IS NULL", notice, name,
               now_timestamp()));
    return db.changes() > 0 ? Seen::First : Seen::Again;
}

WebResult<Seen> mark_notice_seen(const path& file, std::int64_t notice, std::int64_t user, std::string_view name)
{
    Connection db = TRY(open_bitacora(file));
    TRY(db.run("INSERT OR IGNORE INTO notas_vistas(nota_id,usuario_id,en) VALUES(?1,?2,?3)", notice, user,
               now_timestamp()));
    return set_notice_seen_by(file, notice, name);
}

WebResult<std::vector<Notice>> list_recent_notices(const path& file)
{
    Connection db = TRY(open_bitacora(file));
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
    TRY(hidden
            ? db.run("INSERT OR REPLACE INTO admin_oculto(usuario_id,desde) VALUES(?1,?2)", user, now_timestamp())
            : db.run("DELETE FROM admin_oculto WHERE usuario_id=?1", user));
    return {};
}

std::set<std::int64_t> list_hidden_admin_ids(const path& file)
{
    return collect_ids(file, "SELECT usuario_id FROM admin_oculto");
}

} // namespace tendora::web
