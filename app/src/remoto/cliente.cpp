/*
 * Turns each remote operation into an HTTP request to the till's page, and its outcome into a
 * `RemoteResult`. `build_remote_request` prepares the request; `receive` sends it and sorts
 * connection failures, HTTP errors and the tunnel's login page into kinds of `RemoteError`;
 * `ask_till` adds the check that the till itself said yes. Login goes through `receive` and looks
 * for the session cookie itself, while logout ignores its outcome. Nothing is kept here between
 * calls, so the caller logs in first and passes the cookie to the others.
 */
#include "remoto/cliente.h"

#include "comun/copia.h"
#include "comun/dinero.h"
#include "comun/http.h"
#include "comun/json.h"
#include "comun/texto.h"

#include <fmt/core.h>

namespace tendora {
namespace {

using namespace std::chrono_literals;

/// Where the tunnel sends whoever it does not let through.
constexpr std::string_view tunnel_login_domain = "cloudflareaccess.com";

constexpr std::string_view key_not_allowed =
    "Cloudflare reconoce la llave pero no la deja pasar: agrega la regla \"Service Auth\" con esta llave a la "
    "aplicación de la página (pestaña Policies).";

// The text can carry bytes from the network, such as a refusal or an address, so it is made valid
// UTF-8 here, once for all callers.
std::unexpected<RemoteError> failed(std::string_view text, RemoteError::Kind kind = RemoteError::Kind::Failed)
{
    return std::unexpected(RemoteError{kind, to_valid_utf8(text)});
}

/// With a body it is a POST.
HttpRequest build_remote_request(const RemoteConfig& config, std::string_view path, std::string_view cookie,
                                 std::optional<std::string> body = std::nullopt)
{
    HttpRequest request{.url = config.url + std::string(path),
                        .body = std::move(body),
                        .connect_time = 10s,
                        .whole_time = 60s,
                        .most_redirects = 5,
                        .plain_to_loopback = true,
                        .head_is_enough = true};
    // Half a key counts as none: with an id but no secret, neither header is sent.
    if (!config.cf_id.empty() && !config.cf_secret.empty())
        request.headers = {"CF-Access-Client-Id: " + config.cf_id, "CF-Access-Client-Secret: " + config.cf_secret};
    if (!cookie.empty())
        request.headers.push_back(fmt::format("Cookie: {}", cookie));
    // `body` has been moved from, so the test has to look at `request.body`.
    if (request.body)
        request.headers.push_back("Content-Type: application/json");
    return request;
}

bool is_tunnel_login(const HttpAnswer& answer)
{
    // This is the address the redirects ended at. The status is no help, as a login page can
    // answer 200.
    return answer.url.contains(tunnel_login_domain);
}

std::optional<std::string> read_tills_refusal(const HttpAnswer& answer)
{
    // None when the body is not JSON or `error` is not text. `{"error":1}` with a 502 is therefore
    // no refusal, and the status decides.
    const auto body = parse_json(answer.body);
    return body ? text_member(*body, "error") : std::nullopt;
}

std::string describe_bad_response(const HttpAnswer& answer)
{
    const std::vector<std::string> pieces = split(answer.url, '/');
    return fmt::format("La página del negocio no respondió bien (código {} desde {}).", answer.status,
                       pieces.size() > 2 ? pieces[2] : "");
}

std::unexpected<RemoteError> classify_remote_error(const HttpAnswer& answer)
{
    // Has to come before the refusal text is read: a 428 may carry an `error` too, and would then
    // pass for a plain refusal.
    if (answer.status == 428)
        return std::unexpected(RemoteError{RemoteError::Kind::NeedPin, ""});
    // A readable `error` means the till spoke, so this goes before the 401 and 403 that are put
    // down to the tunnel's key. A 401, or the text for administrators only, ends the session; of
    // the rest, 409 gives `Refused` and 503 gives `Failed`.
    if (const auto refusal = read_tills_refusal(answer))
        return answer.status == 401 || refusal == only_for_administration
                   ? std::unexpected(RemoteError{RemoteError::Kind::SessionEnded, *refusal})
                   : failed(*refusal,
                            answer.status >= 500 ? RemoteError::Kind::Failed : RemoteError::Kind::Refused);
    // The login page is looked for before the plain 401, so a 401 from that page still reads as a
    // key that is not let through.
    if (answer.status == 403 || is_tunnel_login(answer))
        return failed(key_not_allowed);
    if (answer.status == 401)
        return failed("Cloudflare no reconoce la llave: el Client ID o el Client Secret están mal, o la llave se "
                      "borró o se renovó.");
    // A tunnel that has lost the till on the way says so with one of these.
    return failed(describe_bad_response(answer),
                  answer.status >= 500 ? RemoteError::Kind::Unanswered : RemoteError::Kind::Failed);
}

std::string_view advise(HttpFailure failure)
{
    switch (failure) {
    case HttpFailure::ExpiredCertificate:
        return "El certificado de su página no vale en esta fecha: revisa la fecha y la hora de esta computadora, "
               "y si están bien, renuévalo en la caja.";
    case HttpFailure::ForeignCertificate:
        return "El certificado de esa página no es el del negocio, o esta computadora no confía en él: revisa que "
               "la dirección sea la correcta.";
    // Both share the general advice below; `receive` tells them apart by the kind of error.
    case HttpFailure::NoAnswer:
    case HttpFailure::NoConnection:
        break;
    }
    return "Revisa el internet de esta computadora y que la caja del negocio esté prendida.";
}

/// An answer that is neither a refusal nor the tunnel's login page.
RemoteResult<HttpAnswer> receive(const RemoteConfig& config, const HttpRequest& request)
{
    auto answer = send_http_request(request);
    if (!answer) {
        // Only `NoAnswer` becomes `Unanswered`, which warns the caller that the till may have
        // acted on the request.
        const auto failure = static_cast<HttpFailure>(answer.error().code);
        return failed(fmt::format("No se pudo conectar con el negocio. {} (Detalle: {})", advise(failure),
                                  answer.error().text),
                      failure == HttpFailure::NoAnswer ? RemoteError::Kind::Unanswered : RemoteError::Kind::Failed);
    }
    if (answer->status >= 400)
        return classify_remote_error(*answer);
    // Below 400 the login page looks like a success, so it is caught by its address. The advice
    // depends on whether a key is configured.
    if (is_tunnel_login(*answer))
        return failed(!config.cf_id.empty() ? key_not_allowed
                                            : "Cloudflare pidió correo para entrar. Escribe abajo la llave de "
                                              "servicio de Cloudflare (Client ID y Client Secret).");
    // Without the move the whole answer would be copied, and a mirror's body may have up to 512
    // MiB.
    return std::move(*answer);
}

/// Only the till's own yes: some other page at the end of a redirect has saved nothing.
RemoteResult<HttpAnswer> ask_till(const RemoteConfig& config, const HttpRequest& request)
{
    auto answer = receive(config, request);
    // A 307 to another path of the till passes, as the body is sent again; a 302 after a POST does
    // not, as the body is lost on the way.
    if (answer && (answer->is_diverted || answer->status >= 300))
        return failed(describe_bad_response(*answer));
    return answer;
}

RemoteResult<void> tell_till(const RemoteConfig& config, const HttpRequest& request)
{
    if (const auto answer = ask_till(config, request); !answer)
        return std::unexpected(answer.error());
    return {};
}

std::int64_t read_user_id(const HttpAnswer& answer)
{
    // The name is compared in lower case, and a till that writes "X-Usuario" still matches. A
    // value that is no number gives 0, like a missing header.
    for (const auto& [name, value] : answer.headers)
        if (name == "x-usuario")
            return parse_signed_int(value).value_or(0);
    return 0;
}

} // namespace

std::string remote_error_text(const RemoteError& error)
{
    return error.kind == RemoteError::Kind::NeedPin ? "Por seguridad, escribe tu NIP otra vez." : error.text;
}

RemoteResult<std::string> remote_login(const RemoteConfig& config, std::string_view name, std::string_view pin)
{
    // `receive` is used instead of `ask_till` so that a page without the cookie gets the message
    // at the end, which names the address reached.
    const std::string body = format_json({{"nombre", name}, {"nip", pin}});
    const auto answer = receive(config, build_remote_request(config, "/api/entrar", "", body));
    if (!answer)
        return std::unexpected(answer.error());
    // The first match wins and loses its attributes: "tnw_sesion=galleta; Secure" gives
    // "tnw_sesion=galleta", ready for the `Cookie` header. Without a ";" the whole value is kept.
    // A diverted answer's cookie is never taken.
    for (const auto& [header, value] : answer->headers)
        if (header == "set-cookie" && value.starts_with("tnw_sesion=") && !answer->is_diverted)
            return value.substr(0, value.find(';'));
    return failed(
        fmt::format("La página del negocio no abrió la sesión (código {}, {}). Revisa que la dirección sea "
                    "la misma que abre el celular.",
                    answer->status, answer->url.substr(0, answer->url.find('?'))));
}

RemoteResult<void> post_pin(const RemoteConfig& config, std::string_view cookie, std::string_view pin)
{
    return tell_till(config, build_remote_request(config, "/api/nip", cookie, format_json({{"nip", pin}})));
}

RemoteResult<void> post_changes(const RemoteConfig& config, std::string_view cookie, std::string change_list,
                                std::string_view key, std::chrono::milliseconds most_time)
{
    HttpRequest request = build_remote_request(config, "/api/cambios", cookie, std::move(change_list));
    // Replaces the usual 60 seconds; the 10 seconds for connecting stay as they are.
    request.whole_time = most_time;
    request.headers.push_back(fmt::format("Idempotency-Key: {}", key));
    return tell_till(config, request);
}

RemoteResult<Mirror> download_mirror(const RemoteConfig& config, std::string_view cookie, std::stop_token stop)
{
    HttpRequest request = build_remote_request(config, "/api/espejo", cookie);
    request.most_bytes = 512 << 20;
    request.stop = std::move(stop);
    auto answer = ask_till(config, request);
    if (!answer)
        return std::unexpected(answer.error());
    // With `head_is_enough` a body that breaks off is no error for `ask_till`. That does for a
    // yes, but a mirror needs all its bytes.
    if (!answer->is_whole)
        return failed("Se cortó la conexión mientras llegaban los datos.");
    // The body is moved out first; `read_user_id` looks at the headers alone, so the order does no
    // harm.
    return Mirror{std::move(answer->body), read_user_id(*answer)};
}

void post_logout(const RemoteConfig& config, std::string_view cookie, std::stop_token stop)
{
    // The "{}" makes this a POST, and the outcome is dropped: the caller is not told whether the
    // till heard it.
    HttpRequest request = build_remote_request(config, "/api/salir", cookie, "{}");
    request.stop = std::move(stop);
    (void)send_http_request(request);
}

} // namespace tendora
