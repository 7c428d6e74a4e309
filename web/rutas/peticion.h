/// What is read out of a request: cookie, address, body and query.
#pragma once

#include "web/rutas/respuestas.h"

namespace tendora::web {

inline constexpr std::string_view session_cookie = "tnw_sesion";

/// The header, unless it holds more than tabs and visible ASCII.
std::optional<std::string_view> read_visible_header(const Request& request, std::string_view name);

std::optional<std::string_view> read_cookie(const Request& request, std::string_view name);

/// The peer's address; only a tunnel on this computer may name another.
std::string client_ip(const Request& request);

std::string percent_decode(std::string_view text); ///< a "%" without two hexadecimal digits stays

/// The query of a GET or the JSON body of a POST as a record; as a `std::string`, the body as it came.
template <class T>
ApiResult<T> read_input(const Request& request);

/// What `read_input` would refuse, at little cost: before it is known whether the caller may ask at all.
template <class T>
ApiResult<void> check_input(const Request& request);

// ---------------------------------------------------------------------------------------------------------------------

ApiResult<void> check_text_body(const Request& request);
ApiResult<void> read_input_into(detail::JsonSlot record, const Request& request, bool only_check = false);

template <class T>
ApiResult<void> check_input(const Request& request)
{
    if constexpr (std::same_as<T, std::string>) {
        return check_text_body(request);
    } else {
        T record{};
        return read_input_into(detail::slot_of(record), request, true);
    }
}

template <class T>
ApiResult<T> read_input(const Request& request)
{
    if constexpr (std::same_as<T, std::string>) {
        TRY(check_text_body(request));
        return request.body;
    } else {
        T record{};
        TRY(read_input_into(detail::slot_of(record), request));
        return record;
    }
}

} // namespace tendora::web
