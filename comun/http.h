/// The one HTTP client. A call blocks until the whole answer is there; any thread may make one.
#pragma once

#include "comun/error.h"

#include <chrono>
#include <cstddef>
#include <filesystem>
#include <optional>
#include <stop_token>
#include <string>
#include <utility>
#include <vector>

namespace tendora {

struct HttpRequest {
    std::string url; ///< HTTPS only, also after a redirect; the server's certificate is always checked
    std::vector<std::string> headers; ///< "Name: value"
    std::optional<std::string> body;  ///< with one it is a POST, else a GET
    std::chrono::milliseconds connect_time = std::chrono::seconds(30);
    std::chrono::milliseconds whole_time = std::chrono::seconds(60); ///< from the first byte to the last
    std::size_t most_bytes = 1 << 20;                                ///< a longer body is a failure
    int most_redirects = 0;         ///< headers and body never follow one to another host or port
    bool plain_to_loopback = false; ///< lets `url` be "http://" where it names this very machine
    bool head_is_enough = false;    ///< a body that breaks off or is too long still makes an answer
    std::stop_token stop;           ///< ends the exchange within a second
};

struct HttpAnswer {
    int status = 0;
    std::string body;
    std::vector<std::pair<std::string, std::string>> headers; ///< in their order; the names in lower case
    std::string url;                                          ///< where it came from, after all redirects
    bool is_whole = true;
    bool is_diverted = false; ///< a redirect left the request's headers or its body behind
};

/// Any status is an answer. The error, when none came whole, is the library's own wording and no sentence for the
/// screen; its code is an `HttpFailure`.
Result<HttpAnswer> send_http_request(const HttpRequest& request);

enum class HttpFailure {
    NoAnswer,           ///< the server may have had the request, and done what it asks for
    NoConnection,       ///< it has had nothing
    ExpiredCertificate, ///< the same; also one that is not valid yet: a clock may be wrong
    ForeignCertificate, ///< the same; of another place, or by nobody whom this computer trusts
};

/// Trusts the certificates in that file instead of the system's. Empty: the system's again.
void set_http_authority_for_tests(std::filesystem::path certificates);

} // namespace tendora
