/// What every change from a phone goes through: the till is opened for it alone, and it is written down before it
/// is made.
#pragma once

#include "web/acciones/backend.h"
#include "web/datos/bitacora.h"
#include "web/datos/lector.h"

namespace tendora::web {

/// Who asks, and where the shop's files are.
struct ActionContext {
    std::int64_t usuario_id = 0;
    std::string usuario;
    std::string ip;
    std::filesystem::path till_db_path;
    std::filesystem::path bitacora_path;
    std::shared_ptr<BackendFactory> backends;
    TillReader& till; ///< as the session's user was found in it
};

BackendResult<std::unique_ptr<Backend>> open_backend_of_this_version(BackendFactory& backends,
                                                                     const std::filesystem::path& till_db);

/// Only a file of this program's version, and only for an active administrator.
BackendResult<std::unique_ptr<Backend>> open_backend_for_action(const ActionContext& context);

NewActionEntry new_action_entry(const ActionContext& context, std::string accion, std::string objeto,
                                std::string antes, std::string despues, std::string motivo);

/// `failure` is null after a change that was made.
void close_action_entry(const std::filesystem::path& bitacora, std::int64_t id, const NewActionEntry& entry,
                        const BackendError* failure);

/// Gives what `change` gives. When the change log cannot be written, `change` does not run.
template <class Change>
auto run_logged_change(const std::filesystem::path& bitacora, const NewActionEntry& entry, Change change)
    -> decltype(change())
{
    const std::int64_t id = TRY(insert_action_entry(bitacora, entry));
    auto result = change();
    close_action_entry(bitacora, id, entry, result ? nullptr : &result.error());
    return result;
}

} // namespace tendora::web
