/*
 * Gives both senders what one HTTPS exchange needs: the services' settings, the POST itself and
 * helpers for hosts, log texts, time and identifiers. A batch picks its phones through `is_for`.
 * The settings are one global without a lock, and `post_to_service` reads its time limit from them
 * at every call.
 */
#include "web/avisos/envio.h"

#include "comun/texto.h"

#include <fmt/core.h>

#include <algorithm>

namespace tendora::web {
namespace {

PushServices services_in_use;

} // namespace

bool PushBatch::is_for(std::int64_t user, std::string_view target) const
{
    return user_ids.contains(user) && (!only_target || *only_target == target);
}

const PushServices& push_services()
{
    return services_in_use;
}

void set_push_services_for_tests(PushServices services)
{
    services_in_use = std::move(services);
}

std::string host_of(std::string_view url)
{
    if (!url.starts_with(secure_scheme))
        return "";
    url.remove_prefix(secure_scheme.size());
    return std::string(url.substr(0, url.find('/')));
}

Result<HttpAnswer> post_to_service(std::string url, std::vector<std::string> headers, std::string body,
                                   std::stop_token stop)
{
    return send_http_request({.url = std::move(url),
                              .headers = std::move(headers),
                              .body = std::move(body),
                              .whole_time = push_services().time_limit,
                              .stop = std::move(stop)});
}

std::string describe_refusal(const HttpAnswer& answer)
{
    // The body can hold any bytes, so it becomes valid UTF-8 before characters are counted.
    return fmt::format("{}: {}", answer.status, first_characters(to_valid_utf8(answer.body), 200));
}

std::int64_t seconds_since_epoch()
{
    const auto since = std::chrono::system_clock::now().time_since_epoch();
    // A clock set before 1970 gives 0, not a negative time.
    return std::max<std::int64_t>(0, std::chrono::floor<std::chrono::seconds>(since).count());
}

bool is_plain_word(std::string_view text, std::string_view signs)
{
    return std::ranges::all_of(text, [&](char byte) {
        const char letter = lower_ascii_letter(byte);
        return (letter >= 'a' && letter <= 'z') || (byte >= '0' && byte <= '9') || signs.contains(byte);
    });
}

} // namespace tendora::web
