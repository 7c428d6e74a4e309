/*
 * Opens the till's database for a web change and records how the change ended. The file's version
 * is checked through a separate read-only connection before the backend opens it, and then come
 * the check for unchanged data and the one for an administrator. `run_logged_change` inserts the
 * entry first and calls `close_action_entry` after the change, which puts the outcome into that
 * same entry.
 */
#include "web/acciones/cambio.h"

#include "web/base/registro.h"

#include <sqlite3.h>

namespace tendora::web {
namespace {

Result<std::int64_t> read_file_version(const std::filesystem::path& path)
{
    // Read-only, so that looking at the version can't alter the file. NOMUTEX fits because the
    // connection stays within this call.
    Connection till = TRY(Connection::open(path, SQLITE_OPEN_READONLY | SQLITE_OPEN_NOMUTEX));
    // The till may hold a lock just now; waiting up to two seconds keeps a short write from
    // looking like a failure.
    till.wait_when_busy(2000);
    return till.value<std::int64_t>("PRAGMA user_version");
}

/// Opening an older file for writing would migrate it, which is the till's business.
BackendResult<void> check_file_version(const std::filesystem::path& path, std::int64_t ours)
{
    const auto version = read_file_version(path);
    if (!version) {
        // The technical cause goes to the program's log, while the phone gets a general sentence.
        log_error("Versión de la base: {}", version.error().text);
        return std::unexpected(Unavailable("No se pudo abrir la base de la caja."));
    }
    // Any difference is refused, in both directions: with version 12 here, a file at 11 and one at
    // 13 are turned away alike.
    if (*version != ours)
        return refused(fmt::format("La base de la caja es de otra versión (v{}; esta web usa la v{}). Abre el "
                                   "programa de la caja para que se actualice y vuelve a intentar.",
                                   *version, ours));
    return {};
}

// `Changed` and `WrongPin` carry no text, so they get words here. Otherwise the view points into
// `failure`, which must live as long as the result is used.
std::string_view describe_failure(const BackendError& failure)
{
    switch (failure.kind) {
    case BackendError::Kind::Changed:
        return "cambió en la caja";
    case BackendError::Kind::WrongPin:
        return "NIP incorrecto";
    default:
        return failure.text;
    }
}

} // namespace

BackendResult<std::unique_ptr<Backend>> open_backend_of_this_version(BackendFactory& backends,
                                                                     const std::filesystem::path& till_db)
{
    // Zero means that the program's version isn't known; there is nothing to compare with, and the
    // file is opened unchecked.
    if (const std::int64_t ours = backends.schema_version(); ours != 0)
        TRY(check_file_version(till_db, ours));
    return backends.open_backend(till_db);
}

BackendResult<std::unique_ptr<Backend>> open_backend_for_action(const ActionContext& context)
{
    auto backend = TRY(open_backend_of_this_version(*context.backends, context.till_db_path));
    // The backend holds to the data that it found. Those may be a restore's, and the ids in the request others.
    TRY(context.till.check_same_data());
    if (!backend->is_admin(context.usuario_id))
        return refused(std::string(only_for_admins));
    return backend;
}

NewActionEntry new_action_entry(const ActionContext& context, std::string accion, std::string objeto,
                                std::string antes, std::string despues, std::string motivo)
{
    return {.usuario_id = context.usuario_id,
            .usuario = context.usuario,
            .ip = context.ip,
            .accion = std::move(accion),
            .objeto = std::move(objeto),
            .antes = std::move(antes),
            .despues = std::move(despues),
            .motivo = std::move(motivo)};
}

void close_action_entry(const std::filesystem::path& bitacora, std::int64_t id, const NewActionEntry& entry,
                        const BackendError* failure)
{
    set_action_result(bitacora, id, failure ? describe_failure(*failure) : "hecho");
    // A failed change is marked in the change log but gets no line here.
    if (!failure)
        log_info("{} hizo «{}» en {} desde {}: {}", entry.usuario, entry.accion, entry.objeto, entry.ip,
                 entry.motivo);
}

} // namespace tendora::web
