/// Who may ask for what.
#pragma once

#include "web/rutas/ruta.h"

namespace tendora::web {

std::unexpected<ApiError> session_ended_error();

/// Fills `call.user`, read from the till anew, and gives the reader that did it.
ApiResult<TillReader> extract_session_user(Call& call);

/// Runs a change that may give the caller herself `new_pin`: then her other sessions end, and this one goes on.
ApiResult<std::string> change_pin(const Call& call, std::string_view new_pin,
                                  const std::function<ApiResult<std::string>()>& change);

// The two that follow are for routes with the guard `in_turn`. `name` is as typed or as stored.

ApiResult<void> check_not_locked(const Call& call, std::string_view name); ///< 429

/// The logged-in user's PIN, typed again, with the lock-out of the login. A lock that it starts also ends the
/// session.
ApiResult<void> verify_nip_again(const Call& call, std::string_view nip);

inline constexpr std::size_t longest_nip = 20; ///< bytes; a longer one is wrong without being checked

} // namespace tendora::web
