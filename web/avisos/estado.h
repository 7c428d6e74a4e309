/// What all handlers share for one run of the server.
#pragma once

#include "comun/fechas.h"
#include "web/avisos/central.h"
#include "web/base/config.h"
#include "web/base/repeticiones.h"
#include "web/base/sesiones.h"
#include "web/base/vigilado.h"
#include "web/datos/lector.h"

#include <atomic>
#include <set>

namespace tendora::web {

class BackendFactory;

/// The till's database as the ticker last saw it.
struct TillStatus {
    enum class Kind { NotYetRead, Counters, Unreadable };

    Kind kind = Kind::NotYetRead;
    ChangeCounters counters;
    Date day; ///< the pages that show "hoy" begin anew at midnight

    bool operator==(const TillStatus&) const = default;
};

/// The copies for second computers that are being made or sent. One is as large as the store.
class LargeCopies {
public:
    /// An empty text to be filled. Its place is free again when nobody holds it any more; none while all are taken.
    std::shared_ptr<std::string> begin();

private:
    std::mutex m_mutex;
    std::weak_ptr<std::string> m_places[2];
};

struct WebState : std::enable_shared_from_this<WebState> {
    WebState(Config loaded, std::shared_ptr<BackendFactory> factory, std::shared_ptr<NoticeHub> hub);

    const Config config;
    const std::filesystem::path till_db_path;
    const std::filesystem::path bitacora_path;
    const std::shared_ptr<BackendFactory> backends;
    const std::shared_ptr<NoticeHub> notices;

    AuthState auth;            ///< on the hub's clock
    RememberedAnswers answers; ///< of the phones' changes; a restore of the store must forget them
    LargeCopies copies;
    Watched<TillStatus> till_status;
    Watched<std::uint64_t> notice_signal; ///< `increment()` makes every open page load its notices again

    std::mutex reload_mutex;                  ///< one `reload_notices` at a time
    std::vector<std::int64_t> notified_users; ///< who has a phone registered; the ticker's alone

    static constexpr std::int64_t no_data_seen = -1;
    std::atomic<std::int64_t> data_number = no_data_seen; ///< of the till's data, as the ticker last saw it

    std::mutex hidden_mutex;
    std::set<std::int64_t> hidden_admins;
};

std::shared_ptr<WebState> new_web_state(Config config, std::shared_ptr<BackendFactory> backends,
                                        std::shared_ptr<NoticeHub> hub);

bool is_hidden_admin(WebState& state, std::int64_t user);

/// In the own database first: after a failure, nothing has changed.
WebResult<void> hide_admin(WebState& state, std::int64_t user, bool hidden);

/// The names of the active administrators among these users, without those who hide.
std::vector<std::string> name_visible_admins(WebState& state, std::vector<std::int64_t> users, TillReader& till);

} // namespace tendora::web
