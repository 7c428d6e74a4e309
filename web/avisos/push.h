/// Web Push: notifications for the web app in the phones' browsers.
#pragma once

#include "web/avisos/cifrado.h"
#include "web/avisos/envio.h"
#include "web/base/error.h"

namespace tendora::web {

/// The key by which push services know this till (RFC 8292). Every subscription depends on it: it is made once.
WebResult<PushKey> load_or_create_push_key(const std::filesystem::path& bitacora);
std::string get_push_public_key(const PushKey& key);

struct PushSubscription {
    std::string endpoint;
    std::string p256dh;
    std::string auth;
    std::string usuario;
    std::int64_t usuario_id = 0;
};

Result<void> validate_push_subscription(const PushSubscription& subscription);

/// Validates it first. A known endpoint takes the new keys and the new user.
WebResult<void> save_push_subscription(const std::filesystem::path& bitacora, const PushSubscription& subscription);
WebResult<void> delete_push_subscription(const std::filesystem::path& bitacora, std::string_view endpoint);
WebResult<std::vector<PushSubscription>> list_push_subscriptions(const std::filesystem::path& bitacora);

/// Failures go to the log, and subscriptions that are gone are deleted.
void add_web_pushes(std::vector<Delivery>& deliveries, const PushBatch& batch, std::string_view dominio);

} // namespace tendora::web
