/// What a second computer remembers of its connection to the till.
#pragma once

#include "comun/tarea.h"
#include "db/base/db.h"
#include "db/base/reglas_ajustes.h"
#include "db/base/tipos.h"
#include "db/clientes/clientes.h"
#include "db/inventario/inventario.h"
#include "remoto/cliente.h"

#include <map>
#include <optional>
#include <set>
#include <stop_token>
#include <string>
#include <utility>

namespace tendora {

/// Ends the calls that were given its token when it is dropped.
struct CallStopper : std::stop_source {
    CallStopper() = default;
    CallStopper(const CallStopper&) = delete;
    CallStopper& operator=(const CallStopper&) = delete;
    ~CallStopper() { request_stop(); }
};

/// Opened by whoever downloaded it: for a large shop that is longer than a picture may take.
struct ReceivedCopy {
    Result<Db> db;
    Id user_id = 0;
};

struct MirrorDownload {
    Task<RemoteResult<ReceivedCopy>> task;
    CallStopper stopper;
};

/// What the open forms were filled from before a change that is perhaps not stored at the till. None: the change
/// was no such form's.
struct FormsBefore {
    struct OfCustomer {
        Id form = 0; ///< the id that it had then
        Customer stored;
    };
    struct OfCategory {
        Id form = 0;
        Category stored;
        std::int64_t pieces_moved = 0;
    };

    std::optional<OfCustomer> customer;
    std::optional<OfCategory> category;
    std::optional<SettingTexts> settings;
    std::map<Id, std::string> letters; ///< of the free price, as they were typed
};

struct RemoteState {
    explicit RemoteState(RemoteConfig saved)
        : config(std::move(saved)), key_id_input(config.cf_id), key_secret_input(config.cf_secret)
    {
    }

    RemoteConfig config;

    // The login page
    std::string name_input;
    std::string pin_input; ///< also of the window that asks for the NIP again
    std::string key_id_input;
    std::string key_secret_input;
    bool show_key_fields = false;
    std::string login_message; ///< a refusal, or why the session ended

    // The session. Instants are on the window's clock.
    std::optional<std::string> cookie; ///< present exactly while logged in to the till
    std::optional<MirrorDownload> download;
    std::optional<double> last_sync; ///< the last download began, or its copy was put in place
    std::string data_time;           ///< "19:58", of the copy in use
    std::string status;              ///< the last problem of a download or of the NIP
    bool needs_pin = false;
    /// The times ("19:58") and tables of changes that may be stored or not; until somebody has looked.
    std::set<std::pair<std::string, std::string>> in_doubt;
    std::optional<FormsBefore> before_doubt;          ///< until a fresh copy tells which
    std::map<std::string, std::string> sent_settings; ///< until one tells whether the till has kept its own
    std::optional<double> waited_in;                  ///< the picture that last had to wait for the till
    CallStopper logouts;
};

} // namespace tendora
