/// Permission requests: the till asks, an administrator answers on a phone. They live in the hub and nowhere else.
#pragma once

#include "web/avisos/central.h"

namespace tendora::web {

// -- at the till

/// None while the server is down or no administrator has the page open.
std::optional<std::uint64_t> request_permission(NoticeHub& hub, std::string_view name, std::string_view what);

/// None while it waits, which it does for three minutes; also when there is no such request.
std::optional<PermissionStatus> poll_permission_request(NoticeHub& hub, std::uint64_t id);

/// A granted permission lasts: the phones show it again, and may withdraw it.
void mark_permission_used(NoticeHub& hub, std::uint64_t id);
std::optional<std::string> get_permission_withdrawer(NoticeHub& hub, std::uint64_t id);
void remove_permission_request(NoticeHub& hub, std::uint64_t id);

// -- on the phones

std::vector<PermissionRequest> list_open_permission_requests(NoticeHub& hub); ///< waiting or in use, oldest first

// Whether it was taken: only one that waits can be answered, only one in use withdrawn.
bool answer_permission_request(NoticeHub& hub, std::uint64_t id, PermissionStatus answer);
bool withdraw_permission(NoticeHub& hub, std::uint64_t id, std::string name);

} // namespace tendora::web
