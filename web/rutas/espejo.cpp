/*
 * Gives a second computer a copy of the till's data and takes back the changes made there. The
 * copy goes out as one large binary answer with its schema version and the user's id in the
 * headers. The changes come back as a text, pass through `change_once` so that a repeat is not
 * applied twice, and are answered with the tables they touched.
 */
#include "web/datos/espejo.h"

#include "comun/texto.h"
#include "web/acciones/administracion.h"
#include "web/base/registro.h"
#include "web/rutas/cambios.h"

namespace tendora::web {
namespace {

struct AppliedChanges {
    bool ok = true;
    std::vector<std::string> tablas;

    JSON_FIELDS(ok, tablas)
};

ApiResult<Answer> handle_mirror_copy(const Call& call)
{
    // Asks for a place before exporting, so a request too many costs no work. Null means that none
    // is free.
    const std::shared_ptr<std::string> image = call.state.copies.begin();
    if (!image)
        return status_error(503, std::string(mirror_failed));
    MirrorImage mirror = TRY(export_mirror(call.state.till_db_path));
    *image = std::move(mirror.image);
    if (!call.user.automatic)
        log_info("{}, abrió los datos en otra computadora desde {}.", call.user.name, call.ip);
    // The answer shares `image`, which keeps the place taken until the answer is gone.
    return Answer{.headers = {{"content-type", "application/octet-stream"},
                              {"cache-control", "no-store"},
                              {"x-version", std::to_string(mirror.schema_version)},
                              {"x-usuario", std::to_string(call.user.id)}},
                  .large_body = image};
}

ApiResult<std::string> apply_changes(const Call& call, const std::string& changes)
{
    auto tables = forward_remote_changes(new_action_context(call), changes);
    // 409 means the till refused the changes themselves; 503 is for other failures.
    if (!tables)
        return status_error(tables.error().kind == BackendError::Kind::Refused ? 409 : 503, tables.error().text);
    // The names are joined for the log before the next line moves them away.
    log_info("{} guardó cambios desde otra computadora ({}).", call.user.name, join(*tables, ", "));
    return write_json(AppliedChanges{.tablas = std::move(*tables)});
}

ApiResult<Answer> handle_remote_changes(const Call& call, const std::string& changes)
{
    return change_once(call, [&] { return apply_changes(call, changes); });
}

} // namespace

Routes mirror_routes()
{
    using namespace guard;
    return {
        {"GET", "/api/espejo", session | admin | recent_pin, handle_mirror_copy, "Algo falló."},
        {"POST", "/api/cambios", session | origin | admin | recent_pin, handle_remote_changes, "Algo falló."},
    };
}

} // namespace tendora::web
