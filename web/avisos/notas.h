/// What the till tells the administrators: notices that somebody types, and alerts that the books raise. Each is
/// stored, shown on the open pages and pushed to the phones, in a thread of its own.
#pragma once

#include "web/avisos/central.h"

namespace tendora::web {

inline constexpr std::size_t longest_notice = 300; ///< characters

/// One at a time. A failure to store it comes later, through `take_notice_error`.
Result<void> send_till_notice(NoticeHub& hub, std::int64_t user_id, std::string name, std::string_view text);
bool is_notice_sending(NoticeHub& hub);
std::optional<std::string> take_notice_error(NoticeHub& hub);

/// While the server is down, 200 wait for it: the last ones once they are stored, else the first.
void enqueue_admin_alert(NoticeHub& hub, std::string_view text);

/// The server may never come up: those that wait are at least in the list of notices. For the web part's thread.
void store_waiting_alerts(NoticeHub& hub, const std::filesystem::path& web_folder);

// -- for the server, whose state knows its hub

void attach_web_notifier(WebState& state); ///< it is up: the alerts that waited go out
void reload_notices(WebState& state);
void resend_overdue_notices(WebState& state); ///< today's, each of them once

} // namespace tendora::web
