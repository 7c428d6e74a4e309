/*
 * Builds the state that the handlers share and keeps a copy of the hidden administrators in
 * memory, so that asking for one needs no query. `new_web_state` fills that set before anyone else
 * holds the state, hence without the lock. Afterwards `hide_admin` writes the database and then
 * the set, under `hidden_mutex`.
 */
#include "web/avisos/estado.h"

#include "web/datos/bitacora.h"
#include "web/datos/usuarios.h"

namespace tendora::web {

// The later members read `config` and `notices`, not the parameters, which have been moved from by
// then. This relies on both being declared before the members that use them, and on a hub that is
// not null.
WebState::WebState(Config loaded, std::shared_ptr<BackendFactory> factory, std::shared_ptr<NoticeHub> hub)
    : config(std::move(loaded)), till_db_path(config.ruta_base), bitacora_path(config.ruta_bitacora),
      backends(std::move(factory)), notices(std::move(hub)), auth(config.minutos_sesion, notices->clock)
{
}

std::shared_ptr<std::string> LargeCopies::begin()
{
    const std::lock_guard lock(m_mutex);
    for (std::weak_ptr<std::string>& place : m_places)
        if (place.expired()) {
            // The place holds a weak pointer, so the caller's pointer alone keeps the text alive.
            auto copy = std::make_shared<std::string>();
            place = copy;
            return copy;
        }
    return nullptr;
}

std::shared_ptr<WebState> new_web_state(Config config, std::shared_ptr<BackendFactory> backends,
                                        std::shared_ptr<NoticeHub> hub)
{
    auto state = std::make_shared<WebState>(std::move(config), std::move(backends), std::move(hub));
    state->hidden_admins = list_hidden_admin_ids(state->bitacora_path);
    return state;
}

bool is_hidden_admin(WebState& state, std::int64_t user)
{
    const std::lock_guard lock(state.hidden_mutex);
    return state.hidden_admins.contains(user);
}

WebResult<void> hide_admin(WebState& state, std::int64_t user, bool hidden)
{
    TRY(set_admin_hidden(state.bitacora_path, user, hidden));
    const std::lock_guard lock(state.hidden_mutex);
    if (hidden)
        state.hidden_admins.insert(user);
    else
        state.hidden_admins.erase(user);
    return {};
}

std::vector<std::string> name_visible_admins(WebState& state, std::vector<std::int64_t> users, TillReader& till)
{
    std::erase_if(users, [&](std::int64_t user) { return is_hidden_admin(state, user); });
    return collect_admin_names(users, till);
}

} // namespace tendora::web
