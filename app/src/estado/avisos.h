/// What the till remembers of its dealings with the administrators' phones. The screen "Avisos" remembers only
/// which messages to customers are on their way.
#pragma once

#include "comun/tarea.h"
#include "db/base/tipos.h"
#include "estado/permiso.h"

#include <set>
#include <vector>

namespace tendora {

/// Of a customer's wallet, by WhatsApp.
struct ReminderUnderWay {
    Id customer_id = 0;
    std::string name;
    User sender;
    Task<bool> browser; ///< whether it has opened
};

struct AlertsState {
    std::vector<ReminderUnderWay> reminders;

    // "Avisar a administración"
    bool notice_dialog_open = false;
    bool notice_focus_request = false;
    std::string notice_text; ///< stays until it has been sent, or its writer has left
    std::string notice_error_text;

    // Following the notices until somebody has seen them
    bool notice_tracking_started = false;
    std::set<std::int64_t> unseen_notice_ids;
    std::set<std::int64_t> warned_notice_ids;
    std::optional<std::string> last_seen_by;
    double last_seen_at = 0; ///< on the window's clock

    /// The grant on which `App::temp_auth` rests, if it came from a phone.
    std::shared_ptr<FiledRequest> permission_request;

    void clear_at_logout()
    {
        notice_dialog_open = false;
        notice_text.clear();
        notice_error_text.clear();
    }
};

} // namespace tendora
