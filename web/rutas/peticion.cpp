/*
 * Turns the raw request into values that handlers can use, or into a refusal in plain text.
 * `read_input_into` sends a POST to `read_body` and other methods to `read_query`; both end in
 * `detail::read_into`, for which a query is first rewritten as a JSON object. Cookies, the content
 * type and the tunnel's address must pass `is_visible` before they are used. No state is kept
 * between calls.
 */
#include "web/rutas/peticion.h"

#include "comun/texto.h"

#include <fmt/core.h>

#include <algorithm>
#include <arpa/inet.h>
#include <charconv>

namespace tendora::web {
namespace {

bool is_visible(std::string_view value)
{
    // Bytes from 0x80 up fail whether `char` is signed or not, being either below the blank or
    // above "~". Empty text passes.
    return std::ranges::all_of(value, [](char byte) { return byte == '\t' || (byte >= ' ' && byte <= '~'); });
}

/// Takes what stands before the first `separator`, or all, off the text.
std::string_view take_until(std::string_view& text, char separator)
{
    const std::string_view piece = text.substr(0, text.find(separator));
    // "a=b=c" cut at "=" gives "a" and leaves "b=c". A last piece has no separator behind it, and
    // `min` then keeps `remove_prefix` within the text.
    text.remove_prefix(std::min(piece.size() + 1, text.size()));
    return piece;
}

/// In its one usual spelling, so that an address has one count of failures.
std::optional<std::string> parse_address(const std::string& text)
{
    // Large enough for both families. "2001:DB8:0:0::1" comes back as "2001:db8::1".
    in6_addr address;
    char spelled[INET6_ADDRSTRLEN];
    for (const int family : {AF_INET, AF_INET6})
        if (inet_pton(family, text.c_str(), &address) == 1)
            return inet_ntop(family, &address, spelled, sizeof spelled);
    return std::nullopt;
}

bool has_json_type(const Request& request)
{
    // "Application/Problem+JSON; charset=utf-8" passes. A missing header reads as "" and fails.
    std::string_view value = read_visible_header(request, "content-type").value_or("");
    const std::string type = to_ascii_lower(trim(take_until(value, ';')));
    return type == "application/json" || (type.starts_with("application/") && type.ends_with("+json"));
}

ApiResult<void> check_body_size(const Request& request)
{
    if (request.body_too_large)
        return plain_error(413, "Failed to buffer the request body: length limit exceeded");
    return {};
}

ApiResult<void> read_body(detail::JsonSlot record, const Request& request, bool only_check)
{
    if (!has_json_type(request))
        return plain_error(415, "Expected request with `Content-Type: application/json`");
    // The type is checked first, so a body that is also too large gets the 415. One over the limit
    // is not parsed.
    TRY(check_body_size(request));
    const auto fault = detail::read_into(record, request.body, only_check);
    if (!fault)
        return {};
    if (fault->malformed)
        return plain_error(400, "Failed to parse the request body as JSON: " + fault->reason);
    return plain_error(422, fmt::format("Failed to deserialize the JSON body into the target type: {}{}{}",
                                        fault->path, fault->path.empty() ? "" : ": ", fault->reason));
}

std::string form_text_as_json(std::string_view text)
{
    std::string spaced(text);
    // This must come before the decoding, or a "+" sent as "%2B" would turn into a blank too:
    // "a+b%2Bc" means "a b+c".
    std::ranges::replace(spaced, '+', ' ');
    return write_json(to_valid_utf8(percent_decode(spaced)));
}

/// Spelled as an object of texts, a query follows the same rules as a body.
ApiResult<void> read_query(detail::JsonSlot record, std::string_view query)
{
    std::vector<std::string> members;
    while (!query.empty()) {
        std::string_view pair = take_until(query, '&');
        const std::string key = form_text_as_json(take_until(pair, '='));
        // "a=1&b=x+y" becomes {"a":"1","b":"x y"}: numbers arrive as texts. A pair without "="
        // gets an empty text.
        members.push_back(key + ':' + form_text_as_json(pair));
    }
    if (const auto fault = detail::read_into(record, '{' + join(members, ",") + '}'))
        return plain_error(400, "Failed to deserialize query string: " + fault->reason);
    return {};
}

} // namespace

std::optional<std::string_view> read_visible_header(const Request& request, std::string_view name)
{
    const auto value = request.header(name);
    return value && is_visible(*value) ? value : std::nullopt;
}

std::optional<std::string_view> read_cookie(const Request& request, std::string_view name)
{
    // There may be several cookie headers; the first cookie of that name wins. The result is a
    // view, so the request must outlive it.
    for (const auto& [header, value] : request.headers) {
        if (header != "cookie" || !is_visible(value))
            continue;
        for (std::string_view rest = value; !rest.empty();) {
            std::string_view cookie = trim(take_until(rest, ';'));
            // Without the `contains` test, a bare name would pass for a cookie with an empty
            // value.
            if (cookie.contains('=') && take_until(cookie, '=') == name)
                return cookie;
        }
    }
    return std::nullopt;
}

std::string client_ip(const Request& request)
{
    if (!request.peer.starts_with("127.") && request.peer != "::1")
        return request.peer;
    const std::string_view told = read_visible_header(request, "cf-connecting-ip").value_or("");
    // Text that is not a whole address leaves the peer's own.
    return parse_address(std::string(trim(told))).value_or(request.peer);
}

std::string percent_decode(std::string_view text)
{
    std::string decoded;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char* digits = text.data() + i + 1;
        unsigned char byte = 0;
        // Both digits must lie within the text, and `ptr` shows that both were read: "%41" gives
        // "A", while "%4G" and a final "%4" stay as they are.
        if (text[i] == '%' && i + 2 < text.size() &&
            std::from_chars(digits, digits + 2, byte, 16).ptr == digits + 2) {
            decoded += static_cast<char>(byte);
            i += 2;
        } else {
            decoded += text[i];
        }
    }
    return decoded;
}

ApiResult<void> check_text_body(const Request& request)
{
    TRY(check_body_size(request));
    if (!is_valid_utf8(request.body))
        return plain_error(400, "Request body didn't contain valid UTF-8");
    return {};
}

ApiResult<void> read_input_into(detail::JsonSlot record, const Request& request, bool only_check)
{
    // `only_check` reaches the body alone; a query is read in full both times.
    return request.method == "POST" ? read_body(record, request, only_check) : read_query(record, request.query);
}

} // namespace tendora::web
