/*
 * Turns a batch into one delivery for each app token it is meant for, and keeps those tokens in
 * the table `fcm_celulares`. `add_apps` reads the account file, picks the phones, gets an access
 * token and queues closures; `send_to_app` does the sending when a closure is run. The access
 * token is shared by all batches through `token_cache`, until it is about to expire or a 401 makes
 * `send_to_app` forget it.
 */
#include "web/avisos/fcm.h"

#include "comun/archivos.h"
#include "comun/fechas.h"
#include "comun/json.h"
#include "web/avisos/cifrado.h"
#include "web/base/registro.h"
#include "web/datos/bitacora.h"

#include <mutex>

namespace tendora::web {
namespace {

using std::filesystem::path;

constexpr std::string_view log_target = "tendora_web::fcm";
constexpr std::string_view default_token_uri = "https://oauth2.googleapis.com/token";
constexpr std::int64_t hour_seconds = 3600;

struct Cuenta {
    std::string project_id;
    std::string client_email;
    std::string private_key;
    std::string token_uri{default_token_uri};

    JSON_FIELDS(project_id, client_email, private_key, token_uri)
    JSON_MAY_LACK(token_uri)
    JSON_OBJECT_ONLY
};

// The claims of the signed assertion that is exchanged for an access token. `aud` has to name the
// token endpoint, so it takes the same address that the request is posted to.
struct AssertionClaims {
    std::string aud;
    std::int64_t exp;
    std::int64_t iat;
    std::string iss;
    std::string scope = "https://www.googleapis.com/auth/firebase.messaging";

    JSON_FIELDS(aud, exp, iat, iss, scope)
};

struct AccessToken {
    std::string text;
    std::int64_t expires_at = 0;
};

// Hands out copies under its lock, which is not held while a token is fetched: two batches that
// start together may each fetch one, and the one set last stays. The initial token expires at 0,
// so it counts as expired.
class FcmTokenCache {
public:
    AccessToken get()
    {
        const std::lock_guard lock(m_mutex);
        return m_token;
    }

    void set(AccessToken token)
    {
        const std::lock_guard lock(m_mutex);
        m_token = std::move(token);
    }

private:
    std::mutex m_mutex;
    AccessToken m_token;
};

FcmTokenCache token_cache;

path account_file(const path& bitacora)
{
    return bitacora.parent_path() / "firebase.json";
}

// Signs a claim that is valid for one hour and trades it for an access token. `now` comes from the
// caller, so the claim and the expiry are reckoned from the same moment.
Result<AccessToken> fetch_access_token(const Cuenta& account, std::int64_t now, std::stop_token stop)
{
    const AssertionClaims claims{account.token_uri, now + hour_seconds, now, account.client_email};
    const auto assertion = sign_rs256_token(account.private_key, write_json(claims));
    if (!assertion)
        return invalid("La llave de firebase.json no es válida.");
    // The assertion needs no percent-encoding: a JSON web token consists of base64url characters
    // and dots.
    const auto answer = post_to_service(
        account.token_uri, {"Content-Type: application/x-www-form-urlencoded"},
        "grant_type=urn%3Aietf%3Aparams%3Aoauth%3Agrant-type%3Ajwt-bearer&assertion=" + *assertion, stop);
    if (!answer || answer->status >= 400)
        return invalid(fmt::format("Google no dio permiso para mandar avisos: {}",
                                   answer ? describe_refusal(*answer) : answer.error().text));
    const Json granted = parse_json(answer->body).value_or(Json());
    const auto token = text_member(granted, "access_token");
    if (!token || token->find_first_of("\r\n") != std::string::npos) // it goes into a header
        return invalid("Google no dio permiso para mandar avisos.");
    const std::int64_t life = integer_member(granted, "expires_in").value_or(-1);
    // With `now` at 1000000, a life of 3599 gives 1003599. A missing or negative life counts as
    // one hour, and the `min` keeps a huge one from overflowing the sum.
    return AccessToken{*token, now + (life < 0 ? hour_seconds : std::min(life, INT64_MAX - now))};
}

Result<std::string> get_access_token(const Cuenta& account, std::stop_token stop)
{
    constexpr std::int64_t spare_seconds = 300;
    const std::int64_t now = seconds_since_epoch();
    AccessToken token = token_cache.get();
    // The spare time keeps a token from running out while a batch is being sent. With `now` at
    // 1000000, one that expires at 1000300 is replaced and one that expires at 1000301 is still
    // used.
    if (token.expires_at <= now + spare_seconds) {
        token = TRY(fetch_access_token(account, now, stop));
        token_cache.set(token);
    }
    return token.text;
}

Json build_fcm_message(const std::string& token, const PushMessage& message)
{
    const Json notification{{"channel_id", "avisos"},
                            {"default_vibrate_timings", true},
                            {"sound", "default"},
                            {"tag", message.tag},
                            {"visibility", "PRIVATE"}};
    // The tag and address are repeated under `data`, where the app itself can read them;
    // `notification` is what the system shows. A phone that is off gets the message if it comes
    // back within a day (86400 s).
    return {{"message",
             {{"android", {{"notification", notification}, {"priority", "high"}, {"ttl", "86400s"}}},
              {"data", {{"tag", message.tag}, {"url", message.url}}},
              {"notification", {{"body", message.texto}, {"title", message.titulo}}},
              {"token", token}}}};
}

// A yes deletes the phone's row, so a 400 alone is not enough: a malformed message gets one too,
// and then every phone would be lost. Its text must also speak of the registration token.
bool says_token_is_gone(const HttpAnswer& refusal)
{
    return refusal.status == 404 || refusal.body.contains("UNREGISTERED") ||
           (refusal.status == 400 && refusal.body.contains("registration token"));
}

void send_to_app(const PushBatch& batch, const std::string& url, const std::string& access, const AppToken& phone)
{
    const auto answer = post_to_service(url, {"Authorization: Bearer " + access, "Content-Type: application/json"},
                                        format_json(build_fcm_message(phone.token, batch.message)), batch.stop);
    if (answer && answer->status < 400)
        return;
    if (answer && says_token_is_gone(*answer)) {
        write_log(LogLevel::Info, fmt::format("La app de {} ya no recibe avisos; se quita.", phone.usuario),
                  log_target);
        (void)delete_app_token(batch.bitacora, phone.token);
        return;
    }
    // Google no longer accepts the access token, so the next batch has to fetch another. This
    // message is not sent again, and the batch's other closures keep their copy of the old token.
    if (answer && answer->status == 401)
        forget_fcm_access_token();
    const std::string why = answer ? describe_refusal(*answer) : answer.error().text;
    write_log(LogLevel::Warning, fmt::format("Aviso a la app de {}: {}", phone.usuario, why), log_target);
}

WebResult<std::vector<AppToken>> list_app_tokens(const path& bitacora)
{
    const auto read = [](const Row& row) { return AppToken{row.text(0), row.text(1), row.integer(2)}; };
    Connection db = TRY(open_bitacora(bitacora));
    return TRY(db.rows("SELECT token,usuario,usuario_id FROM fcm_celulares", read));
}

// Adds to `deliveries` after the last step that can fail, so an error leaves the list as it was.
WebResult<void> add_apps(std::vector<Delivery>& deliveries, const PushBatch& batch)
{
    const path file = account_file(batch.bitacora);
    const Result<std::string> text = read_file(file);
    // Without a readable account file the app's notifications count as not set up, which is no
    // error.
    if (!text)
        return {};
    const auto account = read_json<Cuenta>(*text);
    if (!account) // not why: the reader's wording might quote the key
        return invalid(fmt::format("{} no es una cuenta de servicio válida.", file.string()));
    auto phones = TRY(list_app_tokens(batch.bitacora));
    std::erase_if(phones, [&](const AppToken& phone) { return !batch.is_for(phone.usuario_id, phone.token); });
    // Comes before the access token, so a batch that concerns no app makes no call to Google.
    if (phones.empty())
        return {};
    const std::string access = TRY(get_access_token(*account, batch.stop));
    const std::string url =
        fmt::format("{}/v1/projects/{}/messages:send", push_services().firebase_url, account->project_id);
    // The closures run after this function has returned, so they capture by value: each has its
    // own batch, address, access token and phone.
    for (const AppToken& phone : phones)
        deliveries.push_back({host_of(url), [=] { send_to_app(batch, url, access, phone); }});
    return {};
}

} // namespace

bool firebase_account_exists(const path& bitacora)
{
    std::error_code ignored;
    return std::filesystem::is_regular_file(account_file(bitacora), ignored);
}

WebResult<void> save_app_token(const path& bitacora, const AppToken& phone)
{
    // Checked before the database is opened. The length is in bytes, from 20 to 4096, and an empty
    // token fails it.
    if (phone.token.size() < 20 || phone.token.size() > 4096 || !is_plain_word(phone.token, "-:_"))
        return invalid("El celular no envió un identificador válido.");
    Connection db = TRY(open_bitacora(bitacora));
    // The token is the key, so a phone whose user changes keeps one row and stops getting the
    // former user's messages. `creado` keeps the time of the first registration.
    TRY(db.run("INSERT INTO fcm_celulares(token,usuario_id,usuario,creado) VALUES(?1,?2,?3,?4)"
               " ON CONFLICT(token) DO UPDATE SET usuario_id=?2, usuario=?3",
               phone.token, phone.usuario_id, phone.usuario, now_timestamp()));
    return {};
}

WebResult<void> delete_app_token(const path& bitacora, std::string_view token)
{
    Connection db = TRY(open_bitacora(bitacora));
    TRY(db.run("DELETE FROM fcm_celulares WHERE token=?1", token));
    return {};
}

WebResult<bool> app_token_exists(const path& bitacora, std::string_view token)
{
    Connection db = TRY(open_bitacora(bitacora));
    // The upsert needs `token` to be unique, so the count is 0 or 1 and can be read as a bool.
    return TRY(db.value<bool>("SELECT COUNT(*) FROM fcm_celulares WHERE token=?1", token));
}

void add_app_notifications(std::vector<Delivery>& deliveries, const PushBatch& batch)
{
    // The error ends here, so the caller can go on with the deliveries it has from elsewhere.
    if (const auto added = add_apps(deliveries, batch); !added)
        write_log(LogLevel::Error, fmt::format("Avisos a la app: {}", added.error().text), log_target);
}

void forget_fcm_access_token()
{
    // An empty token expires at 0, which makes `get_access_token` fetch a new one.
    token_cache.set({});
}

} // namespace tendora::web
