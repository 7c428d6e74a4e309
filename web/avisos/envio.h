/// What the two ways to a phone, Web Push and Firebase, have in common.
#pragma once

#include "comun/http.h"
#include "comun/json_registro.h"

#include <functional>
#include <set>

namespace tendora::web {

inline constexpr std::string_view secure_scheme = "https://";

struct PushMessage {
    std::string titulo;
    std::string texto;
    std::string url = "/";
    std::string tag; ///< a later notification with the same one takes this one's place

    JSON_FIELDS(titulo, texto, url, tag)
};

/// One message on its way.
struct PushBatch {
    std::filesystem::path bitacora;
    PushMessage message;
    std::set<std::int64_t> user_ids;        ///< whose phones get it
    std::optional<std::string> only_target; ///< of those, only this endpoint or app token
    std::stop_token stop;

    bool is_for(std::int64_t user, std::string_view target) const;
};

/// The message for one phone. `send` logs its own failure.
struct Delivery {
    std::string host;
    std::function<void()> send;
};

struct PushServices {
    /// The only hosts, with those below them, that a subscription can make the till call.
    std::vector<std::string> hosts{"web.push.apple.com", "fcm.googleapis.com", "updates.push.services.mozilla.com",
                                   "notify.windows.com", "push.services.mozilla.com"};
    /// It answers 400 to some lengths of the optional `Topic`.
    std::string without_topic = "web.push.apple.com";
    std::string firebase_url = "https://fcm.googleapis.com";
    std::chrono::milliseconds time_limit = std::chrono::seconds(15); ///< of one exchange
};

const PushServices& push_services();
void set_push_services_for_tests(PushServices services); ///< while nothing is being sent

std::string host_of(std::string_view url); ///< all up to the first "/"; empty without the secure scheme

/// Follows no redirect. `headers` are whole lines.
Result<HttpAnswer> post_to_service(std::string url, std::vector<std::string> headers, std::string body,
                                   std::stop_token stop);
std::string describe_refusal(const HttpAnswer& answer); ///< "413: …", for the log

std::int64_t seconds_since_epoch();

/// Whether it holds nothing but ASCII letters, digits and these signs.
bool is_plain_word(std::string_view text, std::string_view signs);

} // namespace tendora::web
