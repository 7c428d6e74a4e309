#include "app/arranque.h"

#include "db/base/abrir.h"
#include "estado/remoto.h"
#include "plataforma/carpeta_datos.h"
#include "servicios/sesion.h"
#include "servicios/ticket_en_curso.h"
#include "servicios/turno.h"

#include <fmt/format.h>

#include <system_error>
#include <utility>

namespace tendora {

Result<OpenedStore> open_store(const std::filesystem::path& data_dir)
{
    if (std::optional<RemoteConfig> remote = read_remote_config(data_dir)) {
        Db empty = TRY(open_memory_database());
        return OpenedStore{
            .db = std::move(empty), .mode = Mode::SecondComputer, .data_dir = data_dir, .remote = remote};
    }
    const std::filesystem::path path = data_dir / store_file;
    std::error_code unreadable;
    if (!std::filesystem::exists(path, unreadable) && !std::filesystem::exists(data_dir / till_marker, unreadable))
        return OpenedStore{.db = TRY(open_memory_database()), .mode = Mode::FirstRun, .data_dir = data_dir};
    Result<Db> db = open_database(path);
    if (db)
        return OpenedStore{.db = std::move(*db), .data_dir = data_dir};
    std::string reason = display_app_error(db.error());
    if (reason.ends_with('.'))
        reason.pop_back();
    return OpenedStore{.db = TRY(open_memory_database()),
                       .data_dir = data_dir,
                       .error = fmt::format("No se pudo abrir la base de datos en {}: {}. Tus datos no se tocaron. "
                                            "Cierra el programa y avisa.",
                                            path.string(), reason)};
}

std::unique_ptr<App> init_app(OpenedStore store)
{
    auto app = std::make_unique<App>(std::move(store.db));
    app->mode = store.mode;
    app->data_dir = std::move(store.data_dir);
    app->db_error = std::move(store.error);
    if (store.remote)
        app->remote.emplace(std::move(*store.remote));
    reload_settings(*app);
    reload_shift(*app);
    claim_draft(*app);
    recover_draft(*app);
    return app;
}

} // namespace tendora
