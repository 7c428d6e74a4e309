/*
 * Builds the answers that routes send. Refusals travel as `ApiError`, made by the small helpers or
 * converted from a `BackendError`, until `json_error_response` writes them as JSON or, if
 * `is_plain` is set, as text. `set_header` replaces a header of the same name, so the security
 * headers added by `add_security_headers` override earlier ones.
 */
#include "web/rutas/respuestas.h"

#include <fmt/core.h>

namespace tendora::web {
namespace {

struct ErrorBody {
    // A view of the error's text: the body must be written while that error still exists.
    std::string_view error;

    JSON_FIELDS(error)
};

// Ordinary refusals lack `ya_guardado` altogether; it is not sent as false.
struct AlreadyStoredBody {
    std::string_view error;
    bool ya_guardado = true;

    JSON_FIELDS(error, ya_guardado)
};

ApiError to_api_error(const BackendError& error)
{
    switch (error.kind) {
    case BackendError::Kind::Refused:
    // Shares the 422 with a refusal; the flag set in the constructor below tells them apart.
    case BackendError::Kind::AlreadyStored:
        return {422, error.text};
    case BackendError::Kind::Changed:
        return {409, "Esto cambió en la caja mientras lo veías. Vuelve a cargar y revisa."};
    case BackendError::Kind::WrongPin:
        return {403, std::string(wrong_pin)};
    case BackendError::Kind::NotFound:
        return {404, error.text};
    // Kinds not named above count as a backend that can't serve now, with its own text.
    default:
        return {503, error.text};
    }
}

} // namespace

// `to_api_error` uses the constructor with status and text, so this one doesn't call itself. The
// flag has to be set afterwards, since that constructor leaves it false.
ApiError::ApiError(const BackendError& error) : ApiError(to_api_error(error))
{
    already_stored = error.kind == BackendError::Kind::AlreadyStored;
}

std::unexpected<ApiError> status_error(int status, std::string text)
{
    return std::unexpected(ApiError(status, std::move(text)));
}

std::unexpected<ApiError> not_found_error(std::string text)
{
    return status_error(404, std::move(text));
}

std::unexpected<ApiError> lockout_error(std::chrono::seconds remaining)
{
    // Rounded up, so that nobody is told to come back too early: 61 seconds give 2 minutes. Zero
    // or less gives 1.
    const auto minutes = std::max<std::int64_t>(std::chrono::ceil<std::chrono::minutes>(remaining).count(), 1);
    return status_error(429, fmt::format("Hubo varios intentos con datos incorrectos. Por seguridad, espera {} "
                                         "minuto{} y vuelve a intentarlo.",
                                         minutes, minutes == 1 ? "" : "s"));
}

std::unexpected<ApiError> plain_error(int status, std::string text)
{
    auto refusal = status_error(status, std::move(text));
    refusal.error().is_plain = true;
    return refusal;
}

Answer json_answer(std::string json)
{
    return {.headers = {{"content-type", "application/json"}}, .body = std::move(json)};
}

Answer json_error_response(const ApiError& error)
{
    if (error.is_plain)
        return {
            .status = error.status, .headers = {{"content-type", "text/plain; charset=utf-8"}}, .body = error.text};
    Answer answer = json_answer(error.already_stored ? write_json(AlreadyStoredBody{error.text})
                                                     : write_json(ErrorBody{error.text}));
    answer.status = error.status;
    return answer;
}

void set_header(Answer& answer, std::string_view name, std::string_view value)
{
    // Names are compared letter by letter, so they must be spelled in lower case throughout.
    // `name` and `value` must not point into a header that is erased here.
    std::erase_if(answer.headers, [&](const auto& header) { return header.first == name; });
    answer.headers.emplace_back(name, value);
}

void add_security_headers(Answer& answer, bool is_api)
{
    // Inline scripts and styles are blocked, so pages must load them as files from this server.
    // Images may also be `data:` URLs.
    set_header(answer, "content-security-policy",
               "default-src 'self'; img-src 'self' data:; style-src 'self'; script-src 'self'; connect-src 'self'; "
               "frame-ancestors 'none'; base-uri 'none'; form-action 'self'");
    set_header(answer, "x-content-type-options", "nosniff");
    set_header(answer, "referrer-policy", "no-referrer");
    set_header(answer, "x-frame-options", "DENY");
    // Keeps browsers from storing API answers; other answers keep the caching they came with.
    if (is_api)
        set_header(answer, "cache-control", "no-store");
}

} // namespace tendora::web
