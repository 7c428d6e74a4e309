/*
 * Serves what the phones show and send about notices, the till's permission requests and the
 * registration of browsers and Android apps for push messages. Notices and registrations are kept
 * under the bitacora's path, whereas permission requests are held by the hub that the web part
 * shares with its owner. Handlers take the person's name and number from `call.user`, not from the
 * body. The route table at the end asks a session and an admin of all of them, and the origin
 * check of those called by POST.
 */
#include "comun/texto.h"
#include "web/avisos/fcm.h"
#include "web/avisos/notas.h"
#include "web/avisos/permisos.h"
#include "web/avisos/push.h"
#include "web/avisos/reparto.h"
#include "web/base/registro.h"
#include "web/datos/bitacora.h"
#include "web/rutas/entradas.h"
#include "web/rutas/guardias.h"

#include <algorithm>

namespace tendora::web {
namespace {

// -- notices

ApiResult<std::vector<Notice>> handle_notices(const Call& call)
{
    auto notices = TRY(list_recent_notices(call.state.bitacora_path));
    const auto seen = list_seen_notice_ids(call.state.bitacora_path, call.user.id);
    for (Notice& notice : notices)
        notice.yo_visto = seen.contains(notice.id);
    // Such an admin keeps only the notices with `alerta` set, and below gets an empty list of
    // permission requests rather than an error.
    if (is_hidden_admin(call.state, call.user.id))
        std::erase_if(notices, [](const Notice& notice) { return !notice.alerta; });
    return notices;
}

struct SeenMark {
    bool cambio;
    bool hecho = true;

    JSON_FIELDS(cambio, hecho)
};

ApiResult<SeenMark> handle_notice_seen(const Call& call)
{
    const Seen seen = TRY(mark_notice_seen(call.state.bitacora_path, call.id, call.user.id, call.user.name));
    // Reloaded first, signalled after, so whoever reacts to the signal finds the new list. A
    // repeated mark does neither and is answered with `cambio` false, still as done.
    if (seen == Seen::First) {
        reload_notices(call.state);
        call.state.notice_signal.increment();
    }
    return SeenMark{seen == Seen::First};
}

// -- permission requests

std::unexpected<ApiError> no_longer_pending_error()
{
    return status_error(409, "Esta solicitud ya no está pendiente (se respondió, se canceló o pasó el tiempo).");
}

ApiResult<std::vector<PermissionRequest>> handle_permission_requests(const Call& call)
{
    if (is_hidden_admin(call.state, call.user.id))
        return {};
    return list_open_permission_requests(*call.state.notices);
}

// Whether the request is still open is checked twice. The listing comes before the PIN, so that a
// late tap costs nobody a failed attempt; the hub's own answer comes after it, because another
// admin may have been quicker while the PIN was being checked. Only an answer that the hub took is
// logged.
ApiResult<Ok> handle_permission_answer(const Call& call, const RespuestaPermiso& body)
{
    using enum PermissionStatus::Kind;
    NoticeHub& hub = *call.state.notices;
    const auto id = static_cast<std::uint64_t>(call.id);
    // The open list also holds permissions that are already active; those can be withdrawn but not
    // answered again.
    const auto is_this_one = [&](const PermissionRequest& open) { return open.id == id && !open.activo; };
    if (std::ranges::none_of(list_open_permission_requests(hub), is_this_one))
        return no_longer_pending_error(); // before a wrong PIN is counted
    // Refusing needs no PIN; only granting does.
    if (body.aceptar)
        TRY(verify_nip_again(call, body.nip));
    if (!answer_permission_request(hub, id, {body.aceptar ? Granted : Refused, call.user.name, call.user.id}))
        return no_longer_pending_error();
    log_info("{} {} un permiso pedido desde la caja.", call.user.name, body.aceptar ? "autorizó" : "rechazó");
    return Ok();
}

ApiResult<Ok> handle_permission_withdraw(const Call& call)
{
    if (!withdraw_permission(*call.state.notices, static_cast<std::uint64_t>(call.id), call.user.name))
        return status_error(409, "Ese permiso ya no está activo.");
    log_info("{} quitó un permiso desde el celular.", call.user.name);
    return Ok();
}

// -- the browsers' notifications

/// Whatever keeps a phone from being registered is told with 400.
template <class T>
ApiResult<T> as_bad_request(WebResult<T> result)
{
    if (!result)
        return status_error(400, result.error().text);
    // A void result has no value to copy, so its success is an empty one.
    if constexpr (std::is_void_v<T>)
        return {};
    else
        return *result;
}

// Used for browsers and the Android app alike: `target` is the endpoint or the token that the
// phone sent. The answer says nothing about whether the message arrived.
Done send_test(const Call& call, std::string text, const std::string& target)
{
    spawn_push_sender(call.state, {.titulo = "Tendora", .texto = std::move(text), .tag = "prueba"}, target);
    return {};
}

struct PushOffer {
    bool disponible;
    std::string dominio;
    std::string llave;

    JSON_FIELDS(disponible, dominio, llave)
};

ApiResult<Answer> handle_push_key(const Call& call)
{
    const std::string& dominio = call.state.config.dominio;
    // Without a domain no key is made, and the phone gets just the flag, without the two other
    // fields. A domain of blanks counts as none.
    if (trim(dominio).empty())
        return json_answer(R"({"disponible":false})");
    const PushKey key = TRY(load_or_create_push_key(call.state.bitacora_path));
    // Only the public half of the key is put in the answer.
    return json_answer(write_json(PushOffer{true, dominio, get_push_public_key(key)}));
}

ApiResult<Done> handle_push_subscribe(const Call& call, const Suscripcion& body)
{
    const PushSubscription phone{body.endpoint, body.keys.p256dh, body.keys.auth, call.user.name, call.user.id};
    TRY(as_bad_request(save_push_subscription(call.state.bitacora_path, phone)));
    log_info("{} activó los avisos en un celular.", call.user.name);
    return Done();
}

ApiResult<Done> handle_push_unsubscribe(const Call& call, const SoloEndpoint& body)
{
    TRY(delete_push_subscription(call.state.bitacora_path, body.endpoint));
    return Done();
}

ApiResult<Done> handle_push_test(const Call& call, const SoloEndpoint& body)
{
    return send_test(call, fmt::format("¡Listo, {}! Así te van a llegar los avisos de la caja.", call.user.name),
                     body.endpoint);
}

// -- the Android app's

struct AppNoticesStatus {
    bool disponible;
    bool registrada;

    JSON_FIELDS(disponible, registrada)
};

ApiResult<AppNoticesStatus> handle_app_notices_status(const Call& call, const TokenQuery& query)
{
    // Two independent facts: `registrada` is about this token, `disponible` about the Firebase
    // account, so a phone can be registered while notices are unavailable.
    const bool registered = TRY(as_bad_request(app_token_exists(call.state.bitacora_path, query.token)));
    return AppNoticesStatus{firebase_account_exists(call.state.bitacora_path), registered};
}

ApiResult<Done> handle_app_notices_register(const Call& call, const TokenApp& body)
{
    const AppToken phone{body.token, call.user.name, call.user.id};
    TRY(as_bad_request(save_app_token(call.state.bitacora_path, phone)));
    log_info("{} activó los avisos en la app de Android.", call.user.name);
    return Done();
}

ApiResult<Done> handle_app_notices_remove(const Call& call, const TokenApp& body)
{
    TRY(as_bad_request(delete_app_token(call.state.bitacora_path, body.token)));
    return Done();
}

ApiResult<Done> handle_app_notices_test(const Call& call, const TokenApp& body)
{
    return send_test(call, fmt::format("{}, así te llegarán los avisos de la caja.", call.user.name), body.token);
}

} // namespace

Routes notice_routes()
{
    using namespace guard;
    // Flags joined with `|`: `writes` is `reads` plus the origin check, so a POST put under
    // `reads` would go without it.
    constexpr unsigned reads = session | admin;
    constexpr unsigned writes = session | origin | admin;
    constexpr std::string_view failed = "Algo falló.";
    return {
        {"GET", "/api/notas", reads, handle_notices, failed},
        {"POST", "/api/notas/{id}/visto", writes, handle_notice_seen, failed},
        {"GET", "/api/permisos", reads, handle_permission_requests},
        {"POST", "/api/permisos/{id}", writes | in_turn, handle_permission_answer},
        {"POST", "/api/permisos/{id}/quitar", writes, handle_permission_withdraw},
        {"GET", "/api/push", reads, handle_push_key, failed},
        {"POST", "/api/push/suscribir", writes, handle_push_subscribe, failed},
        {"POST", "/api/push/quitar", writes, handle_push_unsubscribe, failed},
        {"POST", "/api/push/prueba", writes, handle_push_test},
        {"GET", "/api/app/avisos", reads, handle_app_notices_status, failed},
        {"POST", "/api/app/avisos", writes, handle_app_notices_register, failed},
        {"POST", "/api/app/avisos/quitar", writes, handle_app_notices_remove, failed},
        {"POST", "/api/app/avisos/prueba", writes, handle_app_notices_test},
    };
}

} // namespace tendora::web
