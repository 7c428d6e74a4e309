/// One notification to the phones of all active administrators. The caller waits for nothing and learns nothing.
#pragma once

#include "web/avisos/envio.h"
#include "web/avisos/estado.h"

namespace tendora::web {

void spawn_push_sender(WebState& state, PushMessage message, std::optional<std::string> only_target,
                       std::set<std::int64_t> excluded_user_ids = {});

/// Administrators who hide from the till get only what is tagged "alerta-…".
void notify_admins(WebState& state, std::string_view title, std::string_view text, std::string tag);

/// Who has a phone registered, in either way; ascending.
WebResult<std::vector<std::int64_t>> list_notified_user_ids(const std::filesystem::path& bitacora);

} // namespace tendora::web
