/*
 * Lets users in and out, checks the PIN again, tells who is logged in and hides or shows an admin.
 * A login goes from the lock-out check to `find_login_user`, then `load_user_for_session`, and
 * ends with a session in `auth` and its token in a cookie. A wrong name or PIN goes to
 * `count_failed_login`, which may start a lock-out. The other handlers work on `call.user`, filled
 * in behind the `session` guard, except the logout, which reads the cookie itself.
 */
#include "comun/nip.h"
#include "comun/texto.h"
#include "web/acciones/cambio.h"
#include "web/base/registro.h"
#include "web/base/textos.h"
#include "web/rutas/entradas.h"
#include "web/rutas/guardias.h"

#include <algorithm>

namespace tendora::web {
namespace {

// Bytes of the normalized name, not of what was typed.
constexpr std::size_t longest_name = 60;
constexpr std::size_t most_read_of_a_name = 1000; ///< bytes as typed: blanks and all
constexpr int cookie_seconds = 24 * 60 * 60;      // no session may be idle for longer
constexpr std::string_view wrong_login = "Nombre o NIP incorrectos.";

struct UserInfo {
    std::string nombre;
    std::string rol;
    std::string rol_texto;
    std::int64_t minutos_sesion;
    std::int64_t stock_bajo;
    bool oculto;
    std::int64_t id;    ///< stays hers when her name is corrected
    std::string sesion; ///< another one after each login; tells nothing of its token

    JSON_FIELDS(nombre, rol, rol_texto, minutos_sesion, stock_bajo, oculto, id, sesion)
};

UserInfo describe_user(WebState& state, const ActiveUser& user, std::string_view token)
{
    // The last value is 64 bits of a hash over the token: it stays the same as long as the session
    // does.
    return {user.name,
            user.role,
            user.role_text,
            state.config.minutos_sesion,
            state.config.stock_bajo,
            is_hidden_admin(state, user.id),
            user.id,
            sha256_hex(fmt::format("sesión {}", token)).substr(0, 16)};
}

Answer with_cookie(std::string json, std::string_view token, int seconds)
{
    Answer answer = json_answer(std::move(json));
    // `HttpOnly` hides the token from scripts, `Secure` keeps it to HTTPS, and `SameSite=Strict`
    // keeps it out of requests started by other sites. A `Max-Age` of 0 makes the browser drop the
    // cookie.
    set_header(answer, "set-cookie",
               fmt::format("{}={}; Path=/; HttpOnly; Secure; SameSite=Strict; Max-Age={}", session_cookie, token,
                           seconds));
    return answer;
}

/// Whoever checks a PIN that is kept in the old form stores it in the new one, as a cut does. Done at the login,
/// that doesn't pass for a new PIN later and end the session. Should it fail, she is in all the same.
void renew_old_pin_hash(const WebState& state, TillReader& till, LoginUser& user, std::string_view nip)
{
    const auto backend = open_backend_of_this_version(*state.backends, state.till_db_path);
    if (!backend || !(*backend)->check_pin(user.id, nip))
        return;
    const auto renewed = load_active_user(till, user.id);
    // The stored hash is taken over only if it fits the PIN just typed. Had the PIN been changed
    // in between, the session would start with the old hash and not pass for one of the new PIN.
    if (renewed && *renewed && check_nip_hash((*renewed)->pin_hash, nip))
        user.pin_hash = (*renewed)->pin_hash;
}

/// Users of one name are told apart by their PINs. Should those be the same too, "Maria" is not María.
ReadResult<std::optional<LoginUser>> find_login_user(const WebState& state, std::string_view name,
                                                     std::string_view nip)
{
    const std::string key = normalize_login_name(name);
    // Overlong input counts as a wrong login, before the database is opened or anything is hashed.
    if (key.size() > longest_name || nip.size() > longest_nip)
        return std::nullopt;
    TillReader till = TRY(open_till_reader(state.till_db_path));
    auto users = TRY(list_login_users(till));
    std::erase_if(users, [&](const LoginUser& user) { return normalize_login_name(user.name) != key; });
    // Spellings equal but for case and outer blanks go first, and the first PIN that matches wins.
    // For "maria", Maria is tried before María even if the list has them the other way round.
    std::ranges::stable_partition(
        users, [&](const LoginUser& user) { return to_lower(trim(user.name)) == to_lower(trim(name)); });
    // An unknown name costs a hash check too, so that a quick answer doesn't give away that nobody
    // has it.
    if (users.empty())
        check_nip_hash(dummy_nip_hash(), nip);
    for (LoginUser& user : users) {
        const PinMatch match = match_pin(user.pin_hash, nip);
        if (match == PinMatch::No)
            continue;
        if (match == PinMatch::YesButOld)
            renew_old_pin_hash(state, till, user, nip);
        return std::move(user);
    }
    return std::nullopt;
}

ReadResult<std::optional<ActiveUser>> load_user_for_session(const WebState& state, std::int64_t id)
{
    // A fresh reader, opened after any renewal of the hash. An empty result means that the user
    // can no longer log in.
    TillReader till = TRY(open_till_reader(state.till_db_path));
    return load_active_user(till, id);
}

std::unexpected<ApiError> count_failed_login(const Call& call, std::string_view typed_name, std::string_view key)
{
    const std::string name = loggable_name(typed_name);
    log_failed_attempt("Intento fallido de entrada para \"{}\" desde {}", name, call.ip);
    // Failures are counted by normalized name and address, so other spellings of a name don't
    // start a new count. The attempt that sets off the lock is itself answered with the 429.
    const auto lock = call.state.auth.record_failed_login(key, call.ip);
    if (!lock)
        return status_error(401, std::string(wrong_login));
    log_failed_attempt("Bloqueo por intentos fallidos: \"{}\" desde {}", name, call.ip);
    return lockout_error(*lock);
}

ApiResult<Answer> handle_login(const Call& call, const Entrada& body)
{
    // Cut before normalizing, which bounds the work on a huge name. The views point into `body`,
    // which outlives them.
    const std::string_view name = std::string_view(body.nombre).substr(0, most_read_of_a_name);
    const std::string key = normalize_login_name(name);
    const std::string_view nip = trim(body.nip);
    // Blank input is refused without counting as a failed attempt.
    if (key.empty() || nip.empty())
        return status_error(400, "Escribe tu nombre y tu NIP.");
    // Comes before the PIN is checked: during a lock-out even the right one is refused.
    TRY(check_not_locked(call, name));

    const auto found = TRY(find_login_user(call.state, name, nip));
    if (!found)
        return count_failed_login(call, name, key);
    const auto user = TRY(load_user_for_session(call.state, found->id));
    // The PIN was right but the user went away between the two reads. The answer is the same as
    // for a wrong PIN, but no failure is counted.
    if (!user)
        return status_error(401, std::string(wrong_login));

    call.state.auth.clear_failed_logins(key, call.ip);
    // Takes the hash that the PIN was checked against, not the one in `user`. If the PIN changed
    // between the two reads, the session holds the old hash and is ended as one of an old PIN.
    const std::string token = call.state.auth.create_session(user->id, found->pin_hash);
    log_info("Entró {} ({}) desde {}", user->name, user->role_text, call.ip);
    return with_cookie(write_json(describe_user(call.state, *user, token)), token, cookie_seconds);
}

ApiResult<Answer> handle_logout(const Call& call)
{
    // Without a cookie, or with one whose session is long over, the answer is the same and the
    // browser still drops the cookie.
    if (const auto token = read_cookie(call.request, session_cookie))
        call.state.auth.delete_session(*token);
    return with_cookie(write_json(Ok()), "", 0);
}

ApiResult<Ok> handle_nip_again(const Call& call, const NipOtraVez& body)
{
    TRY(verify_nip_again(call, body.nip));
    // Reached only if the PIN was right. The mark belongs to this session, not to her others.
    call.state.auth.mark_nip_verified(call.user.token);
    return Ok();
}

ApiResult<UserInfo> handle_me(const Call& call)
{
    return describe_user(call.state, call.user, call.user.token);
}

ApiResult<PedidoOculto> handle_hidden(const Call& call, const PedidoOculto& body)
{
    TRY(hide_admin(call.state, call.user.id, body.oculto));
    log_info("{} {} con el ojito.", call.user.name, body.oculto ? "se ocultó" : "volvió a aparecer");
    // Raised after the change is made, so that whoever wakes up finds the new state. A failed
    // `hide_admin` returns before this.
    call.state.notice_signal.increment();
    return body;
}

} // namespace

Routes session_routes()
{
    using namespace guard;
    // Both routes that check a PIN are `in_turn`, so one address can't try several at once. The
    // logout has no `session` guard, since it must also work once the session is over.
    return {
        {"POST", "/api/entrar", origin | in_turn, handle_login},
        {"POST", "/api/salir", at_once, handle_logout},
        {"POST", "/api/nip", session | origin | in_turn, handle_nip_again},
        {"GET", "/api/yo", session, handle_me},
        {"POST", "/api/oculto", session | origin | admin, handle_hidden, "Algo falló."},
    };
}

} // namespace tendora::web
