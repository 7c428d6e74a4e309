/// The notice hub: all that the till and the web part tell each other. Any thread may call, the window's in every
/// picture.
#pragma once

#include "comun/error.h"
#include "web/avisos/recados.h"
#include "web/base/aviso.h"

#include <condition_variable>
#include <filesystem>
#include <memory>
#include <mutex>
#include <set>

namespace tendora::web {

struct WebState;

/// Asks the server to stop. A signal that nobody waits for is kept, but only one.
class StopSignal {
public:
    void give();          ///< the server starts again at once
    void give_for_good(); ///< the program is ending

    /// Whether a signal came within that time; it is used up.
    bool wait_for(std::chrono::milliseconds time);
    bool is_for_good();

private:
    std::mutex m_mutex;
    std::condition_variable m_changed;
    bool m_given = false;
    bool m_for_good = false;
};

/// Raised while the server is down.
struct WaitingAlert {
    std::string text;
    std::optional<std::int64_t> stored_as; ///< the notice that it already is; it has still to reach the phones

    bool is_stored() const { return stored_as.has_value(); }
};

struct NoticeHub {
    /// Guards the fields down to `notice_sending`. Nothing is called while it is held.
    std::mutex mutex;
    std::vector<std::string> page_viewers;    ///< administrators who have the page open
    std::vector<std::string> notified_admins; ///< administrators whose phones get notifications
    std::vector<Notice> notices;              ///< newest first
    std::vector<WaitingAlert> pending_alerts;
    std::vector<PermissionRequest> permission_requests;
    std::set<std::int64_t> resent_notices; ///< as overdue
    std::optional<std::string> notice_error;
    std::optional<std::string> page_url;
    std::optional<std::filesystem::path> page_folder;
    std::optional<AppError> page_error;
    std::shared_ptr<WebState> notifier; ///< there while the server is up
    std::uint64_t next_request_id = 0;
    bool notice_sending = false;

    StopSignal stop_signal;
    Errands errands;
    Clock clock;

    std::mutex repaint_mutex;
    std::function<void()> repaint_hook;
};

std::shared_ptr<NoticeHub> new_notice_hub(Clock clock = monotonic_now);

void set_repaint_hook(NoticeHub& hub, std::function<void()> hook);
void request_repaint(NoticeHub& hub); ///< not under the hub's lock

// -- the page
void set_page_started(NoticeHub& hub, const std::filesystem::path& folder, std::optional<std::string> url);
void set_page_stopped(NoticeHub& hub);
void set_page_error(NoticeHub& hub, AppError error);
std::optional<std::string> get_page_url(NoticeHub& hub);
std::optional<AppError> get_page_error(NoticeHub& hub);
std::optional<std::string> read_page_ip(NoticeHub& hub);          ///< reads the file: not in every picture
Result<void> change_page_ip(NoticeHub& hub, std::string_view ip); ///< and the server starts again

// -- who can be reached
void set_page_viewers(NoticeHub& hub, std::vector<std::string> names);
void set_notified_admins(NoticeHub& hub, std::vector<std::string> names);
std::vector<std::string> get_page_viewers(NoticeHub& hub);
std::vector<std::string> list_notice_receivers(NoticeHub& hub); ///< the viewers first, each name once

// -- the recent notices
void set_notices(NoticeHub& hub, std::vector<Notice> notices);
std::vector<Notice> list_till_notices(NoticeHub& hub); ///< without the alerts

} // namespace tendora::web
