/*
 * Decides from the data folder how the program starts, and builds the App from that decision.
 * open_store looks for a connection to another computer first, then for a first start, then for
 * lost data, and opens the database file last. If that fails, the reason travels in the
 * OpenedStore beside an empty database in memory, so the window can still open and explain it.
 * init_app takes over the result and loads settings, shift and the unfinished ticket, in that
 * order.
 */
#include "app/arranque.h"

#include "comun/archivos.h"
#include "comun/texto.h"
#include "db/base/abrir.h"
#include "db/respaldos/rescate.h"
#include "estado/remoto.h"
#include "plataforma/carpeta_datos.h"
#include "servicios/sesion.h"
#include "servicios/ticket_en_curso.h"
#include "servicios/turno.h"

#include <fmt/format.h>
#include <sqlite3.h>

#include <system_error>
#include <utility>

namespace tendora {

namespace {

namespace fs = std::filesystem;

/// Without its file, or with an empty one, this may be a first start; not where copies of former data lie.
bool has_lost_its_data(const fs::path& data_dir)
{
    std::error_code unreadable;
    const fs::path store = data_dir / store_file;
    // A missing file counts as empty only if the system is sure that it is missing. If the check
    // fails the answer is no, and likewise if the size can't be read, since file_size then returns
    // its largest value and not 0.
    const bool is_empty = !fs::exists(store, unreadable) ? !unreadable : fs::file_size(store, unreadable) == 0;
    return is_empty && holds_backups(data_dir / "respaldos");
}

/// The usual advice for a failed read, to make a backup, is of no use here.
std::string describe_opening_error(const fs::path& store, const AppError& error)
{
    std::string reason =
        error.kind == AppError::Kind::Sql ? fmt::format("no se puede leer ({})", error.text) : error.text;
    std::string_view advice = "Cierra el programa y avisa.";
    if (error.is_sql(SQLITE_FULL)) {
        reason = "ya no hay espacio en el disco";
        advice = "Cierra el programa, libera espacio y vuelve a abrirlo.";
    } else if (error.is_sql(SQLITE_BUSY)) {
        reason = "otro programa la está usando";
        advice = "Cierra los dos y vuelve a abrir este.";
    }
    // The sentence below adds a period of its own and puts the reason after a colon: "Sin
    // permiso." becomes "sin permiso".
    if (reason.ends_with('.'))
        reason.pop_back();
    if (!reason.empty())
        reason[0] = lower_ascii_letter(reason[0]);
    return fmt::format("No se pudo abrir la base de datos en {}: {}. Tus datos no se tocaron. {}", store.string(),
                       reason, advice);
}

/// Somebody else's, after a start as another user: this is no new shop.
std::optional<std::string> describe_unreadable_connection(const fs::path& data_dir)
{
    const fs::path file = data_dir / connection_file;
    const Result<std::string> text = read_file(file);
    // A readable or missing file is no problem to report here. Past this line the read has failed,
    // so text.error() may be used.
    if (std::error_code unreadable; text || !fs::exists(file, unreadable))
        return std::nullopt;
    return fmt::format("Esta computadora está conectada a la caja, pero no se puede leer {}: {} Cierra el programa "
                       "y avisa.",
                       file.string(), text.error().text);
}

} // namespace

Result<OpenedStore> open_store(const std::filesystem::path& data_dir)
{
    // Comes before any look at the store: a connected computer does not open a database file, even
    // if one lies in the folder.
    if (std::optional<RemoteConfig> remote = read_remote_config(data_dir)) {
        Db empty = TRY(open_memory_database());
        return OpenedStore{
            .db = std::move(empty), .mode = Mode::SecondComputer, .data_dir = data_dir, .remote = remote};
    }
    const fs::path path = data_dir / store_file;
    const bool has_lost_it = has_lost_its_data(data_dir);
    std::error_code unreadable;
    // A first start needs certainty that both store and marker are missing. Each exists overwrites
    // the error code, so it is tested after each call; in doubt the code goes on to open the store
    // and reports what happens.
    if (!has_lost_it && !fs::exists(path, unreadable) && !unreadable &&
        !fs::exists(data_dir / till_marker, unreadable) && !unreadable) {
        std::optional<std::string> failure = describe_unreadable_connection(data_dir);
        // With a connection that can't be read, Till keeps the setup of a new shop from being
        // offered.
        const Mode mode = failure ? Mode::Till : Mode::FirstRun;
        Db empty = TRY(open_memory_database());
        return OpenedStore{.db = std::move(empty), .mode = mode, .data_dir = data_dir, .error = std::move(failure)};
    }
    std::string error;
    // Not even tried to open: SQLite takes an empty file for a new database, which would hide the
    // loss.
    if (has_lost_it) {
        error =
            fmt::format("El archivo de los datos, {}, está vacío o ya no está. {}\n\nSi de verdad quieres empezar "
                        "de cero, mueve también la carpeta «respaldos».",
                        path.string(), describe_way_back(data_dir));
    } else {
        prepare_store_file(path);
        Result<Db> db = open_database(path);
        if (db)
            return OpenedStore{.db = std::move(*db), .data_dir = data_dir};
        // Damage leads to the backups; a full disk or a file in use leaves the data intact and
        // gets its own advice.
        error = is_damage(db.error())
                    ? fmt::format("El archivo de los datos, {}, está dañado. Tus datos no se tocaron. {}",
                                  path.string(), describe_way_back(data_dir))
                    : describe_opening_error(path, db.error());
    }
    return OpenedStore{.db = TRY(open_memory_database()), .data_dir = data_dir, .error = std::move(error)};
}

std::unique_ptr<App> init_app(OpenedStore store)
{
    auto app = std::make_unique<App>(std::move(store.db));
    app->mode = store.mode;
    app->data_dir = std::move(store.data_dir);
    app->db_error = std::move(store.error);
    if (store.remote)
        app->remote.emplace(std::move(*store.remote));
    // These also run when the store could not be opened, and then work on the empty database in
    // memory.
    reload_settings(*app);
    reload_shift(*app);
    claim_draft(*app);
    recover_draft(*app);
    return app;
}

} // namespace tendora
