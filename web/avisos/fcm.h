/// Firebase Cloud Messaging: notifications for the shop's Android app. They need `firebase.json`, the project's
/// service account, beside the web part's own database.
#pragma once

#include "web/avisos/envio.h"
#include "web/base/error.h"

namespace tendora::web {

bool firebase_account_exists(const std::filesystem::path& bitacora);

struct AppToken {
    std::string token;
    std::string usuario;
    std::int64_t usuario_id = 0;
};

/// A known token takes the new user.
WebResult<void> save_app_token(const std::filesystem::path& bitacora, const AppToken& phone);
WebResult<void> delete_app_token(const std::filesystem::path& bitacora, std::string_view token);
WebResult<bool> app_token_exists(const std::filesystem::path& bitacora, std::string_view token);

/// Failures go to the log, and tokens that Firebase no longer knows are deleted.
void add_app_notifications(std::vector<Delivery>& deliveries, const PushBatch& batch);

void forget_fcm_access_token(); ///< the next batch asks Google for another

} // namespace tendora::web
