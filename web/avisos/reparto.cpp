/*
 * Sends one message to the phones of the active administrators from a background thread.
 * spawn_push_sender copies what the thread needs and returns at once. The thread looks up the
 * recipients, takes out the excluded ones, gathers deliveries for the app and then for the
 * browsers, and runs them one after another. Failures end in the log, since the caller has moved
 * on.
 */
#include "web/avisos/reparto.h"

#include "comun/texto.h"
#include "web/avisos/fcm.h"
#include "web/avisos/push.h"
#include "web/base/registro.h"
#include "web/datos/bitacora.h"
#include "web/datos/usuarios.h"

#include <algorithm>

namespace tendora::web {
namespace {

/// Asked anew for every message: who was dismissed a minute ago hears no more of the shop.
WebResult<std::set<std::int64_t>> list_active_admin_ids(const std::filesystem::path& till_db)
{
    TillReader till = TRY(open_till_reader(till_db));
    const auto ids = TRY(till.values<std::int64_t>("SELECT id FROM users WHERE active=1 AND role='admin'"));
    return std::set(ids.begin(), ids.end());
}

/// One at a time. Once a service has hung, its other phones go last: the rest wait for it only that once.
void deliver(std::vector<Delivery> deliveries)
{
    using std::chrono::steady_clock;
    for (auto next = deliveries.begin(); next != deliveries.end(); ++next) {
        const auto start = steady_clock::now();
        next->send();
        // With a limit of 900 ms, a send of more than 300 ms counts as slow. The partition is
        // stable, so each group keeps its order, and nothing before `next` moves.
        if (steady_clock::now() - start > push_services().time_limit / 3)
            std::stable_partition(next + 1, deliveries.end(),
                                  [&](const Delivery& later) { return later.host != next->host; });
    }
}

void send_pushes(const Config& config, PushBatch batch, const std::set<std::int64_t>& excluded_user_ids)
{
    const auto admins = list_active_admin_ids(config.ruta_base);
    // Without the list of administrators nobody is notified: the message is dropped rather than
    // sent to someone dismissed.
    if (!admins)
        return log_error("Avisos push: {}", admins.error().text);
    batch.user_ids = *admins;
    std::erase_if(batch.user_ids, [&](std::int64_t user) { return excluded_user_ids.contains(user); });
    std::vector<Delivery> deliveries;
    add_app_notifications(deliveries, batch);
    if (const std::string_view dominio = trim(config.dominio); !dominio.empty())
        add_web_pushes(deliveries, batch, dominio);
    deliver(std::move(deliveries));
}

} // namespace

void spawn_push_sender(WebState& state, PushMessage message, std::optional<std::string> only_target,
                       std::set<std::int64_t> excluded_user_ids)
{
    // Browsers need a domain and the app needs an account; with neither, no thread is started.
    if (trim(state.config.dominio).empty() && !firebase_account_exists(state.bitacora_path))
        return;
    Errands& errands = state.notices->errands;
    const PushBatch batch{.bitacora = state.bitacora_path,
                          .message = std::move(message),
                          .only_target = std::move(only_target),
                          .stop = errands.stop_token()};
    // The thread may outlive this call, so it works on copies and never touches `state`.
    errands.start("push", [config = state.config, batch, excluded = std::move(excluded_user_ids)] {
        send_pushes(config, batch, excluded);
    });
}

void notify_admins(WebState& state, std::string_view title, std::string_view text, std::string tag)
{
    // An alert excludes nobody, so it also reaches those who hide from the till.
    const bool is_alert = tag.starts_with("alerta-");
    spawn_push_sender(
        state, {.titulo = first_characters(title, 80), .texto = first_characters(text, 300), .tag = tag},
        std::nullopt, is_alert ? std::set<std::int64_t>() : list_hidden_admin_ids(state.bitacora_path));
}

WebResult<std::vector<std::int64_t>> list_notified_user_ids(const std::filesystem::path& bitacora)
{
    Connection db = TRY(open_bitacora(bitacora));
    // UNION drops duplicates, so someone with both a browser and the app is listed once.
    return TRY(db.values<std::int64_t>(
        "SELECT usuario_id FROM push_celulares UNION SELECT usuario_id FROM fcm_celulares ORDER BY usuario_id"));
}

} // namespace tendora::web
