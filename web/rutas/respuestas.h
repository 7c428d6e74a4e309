/// Answers and refusals.
#pragma once

#include "web/acciones/backend.h"
#include "web/servidor/http.h"

#include <chrono>

namespace tendora::web {

struct ApiError {
    ApiError(int with_status, std::string sentence) : status(with_status), text(std::move(sentence)) {}
    ApiError(const Unavailable& error) : status(503), text(error.text) {}
    /// 422, 409, 403, 404 or 503. A route with statuses or texts of its own looks at the kind first.
    ApiError(const BackendError& error);

    int status;
    std::string text;
    bool is_plain = false; ///< a request that could not be read is refused in plain text, not in JSON
    /// Another change was stored under this one's key. The phone must not take it for a refusal of that one.
    bool already_stored = false;
};

template <class T>
using ApiResult = std::expected<T, ApiError>;

// These make the value to return: `return status_error(400, "Mes no válido.");`
std::unexpected<ApiError> status_error(int status, std::string text);
std::unexpected<ApiError> not_found_error(std::string text);
std::unexpected<ApiError> lockout_error(std::chrono::seconds remaining);
std::unexpected<ApiError> plain_error(int status, std::string text);

inline constexpr std::string_view something_failed = "Algo falló. Intenta de nuevo.";
inline constexpr std::string_view wrong_pin = "El NIP no es correcto.";

struct Ok {
    bool ok = true;

    JSON_FIELDS(ok)
};

struct Done {
    bool hecho = true;

    JSON_FIELDS(hecho)
};

Answer json_answer(std::string json);
Answer json_error_response(const ApiError& error);

void set_header(Answer& answer, std::string_view name, std::string_view value); ///< in place of an earlier one
void add_security_headers(Answer& answer, bool is_api);

} // namespace tendora::web
