#include "web/avisos/reparto.h"

#include "comun/texto.h"
#include "web/avisos/fcm.h"
#include "web/avisos/push.h"
#include "web/base/registro.h"
#include "web/datos/bitacora.h"
#include "web/datos/usuarios.h"

namespace tendora::web {
namespace {

/// Asked anew for every message: who was dismissed a minute ago hears no more of the shop.
WebResult<std::set<std::int64_t>> list_active_admin_ids(const std::filesystem::path& till_db)
{
    TillReader till = TRY(open_till_reader(till_db));
    const auto ids = TRY(till.values<std::int64_t>("SELECT id FROM users WHERE active=1 AND role='admin'"));
    return std::set(ids.begin(), ids.end());
}

void send_pushes(const Config& config, PushBatch batch, const std::set<std::int64_t>& excluded_user_ids)
{
    const auto admins = list_active_admin_ids(config.ruta_base);
    if (!admins)
        return log_error("Avisos push: {}", admins.error().text);
    batch.user_ids = *admins;
    std::erase_if(batch.user_ids, [&](std::int64_t user) { return excluded_user_ids.contains(user); });
    send_app_notifications(batch);
    if (const std::string_view dominio = trim(config.dominio); !dominio.empty())
        send_web_pushes(batch, dominio);
}

} // namespace

void spawn_push_sender(WebState& state, PushMessage message, std::optional<std::string> only_target,
                       std::set<std::int64_t> excluded_user_ids)
{
    if (trim(state.config.dominio).empty() && !firebase_account_exists(state.bitacora_path))
        return;
    Errands& errands = state.notices->errands;
    const PushBatch batch{.bitacora = state.bitacora_path,
                          .message = std::move(message),
                          .only_target = std::move(only_target),
                          .stop = errands.stop_token()};
    errands.start("push", [config = state.config, batch, excluded = std::move(excluded_user_ids)] {
        send_pushes(config, batch, excluded);
    });
}

void notify_admins(WebState& state, std::string_view title, std::string_view text, std::string tag)
{
    const bool is_alert = tag.starts_with("alerta-");
    spawn_push_sender(
        state, {.titulo = first_characters(title, 80), .texto = first_characters(text, 300), .tag = tag},
        std::nullopt, is_alert ? std::set<std::int64_t>() : list_hidden_admin_ids(state.bitacora_path));
}

WebResult<std::vector<std::int64_t>> list_notified_user_ids(const std::filesystem::path& bitacora)
{
    Connection db = TRY(open_bitacora(bitacora));
    return TRY(db.values<std::int64_t>(
        "SELECT usuario_id FROM push_celulares UNION SELECT usuario_id FROM fcm_celulares ORDER BY usuario_id"));
}

} // namespace tendora::web
