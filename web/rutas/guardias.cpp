/*
 * Decides whether a request may go on, and answers with an error if not. The session cookie
 * becomes `call.user`, and the later guards read the user's role and token from there, so the
 * session must be extracted first. A PIN typed again passes the lock-out check, then the
 * comparison with the stored hash, then the counter of wrong tries. Sessions, counters and the
 * lock on PIN changes are shared between requests through `AuthState`.
 */
#include "web/rutas/guardias.h"

#include "comun/copia.h"
#include "comun/texto.h"
#include "web/base/registro.h"
#include "web/base/textos.h"

namespace tendora::web {
namespace {

// An id that the list lacks gives false, like a wrong PIN; a failed read is an error instead.
ReadResult<bool> recheck_user_pin(TillReader& till, std::string_view nip, std::int64_t id)
{
    const auto users = TRY(list_login_users(till));
    for (const LoginUser& user : users)
        if (user.id == id)
            return check_nip_hash(user.pin_hash, nip);
    return false;
}

std::unexpected<ApiError> count_wrong_pin(const Call& call)
{
    // Name and address together are the key, the same that `check_not_locked` asks for.
    const auto lock = call.state.auth.record_failed_login(normalize_login_name(call.user.name), call.ip);
    if (!lock)
        return status_error(403, std::string(wrong_pin));
    call.state.auth.delete_session(call.user.token);
    return lockout_error(*lock);
}

/// None also when her PIN is no longer the one with which the session was opened: whoever else knew it is out.
ReadResult<std::optional<ActiveUser>> load_session_user(AuthState& auth, TillReader& till, std::int64_t id,
                                                        std::string_view token)
{
    auto user = TRY(load_active_user(till, id));
    if (!user || auth.goes_with_pin(token, user->pin_hash))
        return user;
    // `change_pin` holds this lock until the session has its new hash. Waiting for it and then
    // reading again keeps a request that fell between the two from being thrown out.
    const std::lock_guard after_the_change(auth.changing_pin); // It may be this session's own.
    user = TRY(load_active_user(till, id));
    if (user && !auth.goes_with_pin(token, user->pin_hash))
        user.reset();
    return user;
}

bool is_our_origin(const Config& config, const Request& request)
{
    const auto origin = read_visible_header(request, "origin").transform(remove_scheme);
    // A request without the header passes; an origin that is empty without its scheme is refused.
    return !origin || (!origin->empty() && (origin == read_visible_header(request, "host") ||
                                            to_ascii_lower(*origin) == config.dominio));
}

/// The request comes from our own page, and says that it is JSON: no form of another site can.
ApiResult<void> check_request_origin(const Config& config, const Request& request)
{
    const bool is_json = read_visible_header(request, "content-type").value_or("").starts_with("application/json");
    if (!is_json || !is_our_origin(config, request))
        return status_error(403, "Solicitud no permitida.");
    return {};
}

} // namespace

std::unexpected<ApiError> session_ended_error()
{
    return status_error(401, "Tu sesión terminó. Vuelve a entrar con tu NIP.");
}

ApiResult<TillReader> extract_session_user(Call& call)
{
    const std::string token(read_cookie(call.request, session_cookie).value_or(""));
    const bool automatic = call.request.header("x-auto").has_value();
    const std::int64_t known = call.state.data_number; // first: the ticker ends the sessions, then changes it
    const auto id = call.state.auth.lookup_session(token, !automatic);
    if (!id)
        return session_ended_error();

    TillReader till = TRY(open_till_reader(call.state.till_db_path));
    // After a restore it takes the ticker a moment to end the sessions.
    if (known != WebState::no_data_seen && till.data_number().value_or(known) != known)
        return session_ended_error();
    // A failed read returns here and leaves the session alone; it is deleted below if the user is
    // gone or her PIN changed.
    const auto user = TRY(load_session_user(call.state.auth, till, *id, token));
    if (!user) {
        call.state.auth.delete_session(token);
        return session_ended_error();
    }
    call.user = {*user, token, automatic};
    return till;
}

ApiResult<std::string> change_pin(const Call& call, std::string_view new_pin,
                                  const std::function<ApiResult<std::string>()>& change)
{
    AuthState& auth = call.state.auth;
    const std::lock_guard lock(auth.changing_pin);
    ApiResult<std::string> answer = change();
    // Read anew, since the change may have stored another hash. If the new PIN matches it, the
    // session is tied to that hash; if the change gave someone else a different PIN, this session
    // is left as it was.
    const auto user = load_active_user(call.till(), call.user.id);
    if (answer && user && *user && check_nip_hash((*user)->pin_hash, trim(new_pin)))
        auth.keep_with_pin(call.user.token, (*user)->pin_hash);
    return answer;
}

// 403 comes before 428, so an employee isn't asked for her PIN for a page that she may not see.
ApiResult<void> check_later_guards(const Call& call, unsigned guards)
{
    if (guards & guard::origin)
        TRY(check_request_origin(call.state.config, call.request));
    if (guards & guard::admin && !call.user.is_admin())
        return status_error(403, std::string(only_for_administration));
    if (guards & guard::recent_pin && !call.state.auth.nip_is_recent(call.user.token, !call.user.automatic))
        return status_error(428, "Por seguridad, escribe tu NIP otra vez para ver reportes y cortes.");
    return {};
}

ApiResult<void> check_not_locked(const Call& call, std::string_view name)
{
    if (const auto remaining = call.state.auth.login_lock_remaining(normalize_login_name(name), call.ip))
        return lockout_error(*remaining);
    return {};
}

ApiResult<void> verify_nip_again(const Call& call, std::string_view nip)
{
    // During a lock even the right PIN is refused, and the try isn't counted.
    TRY(check_not_locked(call, call.user.name));
    nip = trim(nip);
    // An empty or too long PIN skips the read but still counts as wrong. A failed read leaves
    // through TRY without being counted.
    if (!nip.empty() && nip.size() <= longest_nip && TRY(recheck_user_pin(call.till(), nip, call.user.id))) {
        call.state.auth.clear_failed_logins(normalize_login_name(call.user.name), call.ip);
        return {};
    }
    log_failed_attempt("NIP incorrecto: \"{}\" desde {}", loggable_name(call.user.name), call.ip);
    return count_wrong_pin(call);
}

} // namespace tendora::web
