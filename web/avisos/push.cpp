/*
 * Stores the browsers' push subscriptions in the bitácora and turns those a batch is meant for
 * into deliveries. add_web_pushes only queues them: encrypting, signing and posting happen when
 * the caller runs a delivery's send, with the key and the subscription as they were read before.
 * One key, kept in a single row, signs for all of them. The service's answer decides the rest: a
 * subscription reported as ended is deleted, while other failures are logged and leave it in
 * place.
 */
#include "web/avisos/push.h"

#include "comun/fechas.h"
#include "comun/texto.h"
#include "web/base/registro.h"
#include "web/datos/bitacora.h"

#include <algorithm>

namespace tendora::web {
namespace {

using std::filesystem::path;

constexpr std::string_view log_target = "tendora_web::push";
constexpr std::size_t longest_endpoint = 1000;

// The dot put before the service makes it match whole labels: notfcm.googleapis.com does not end
// in .fcm.googleapis.com. The character check belongs to the second case only; an exact match
// needs none.
bool is_at(std::string_view endpoint, const std::string& service)
{
    const std::string host = to_ascii_lower(host_of(endpoint));
    // "other.example?.allowed.host" has the right ending too, and leads to other.example.
    return host == service || (is_plain_word(host, "-.") && host.ends_with('.' + service));
}

bool is_push_service(std::string_view endpoint)
{
    return std::ranges::any_of(push_services().hosts,
                               [&](const std::string& service) { return is_at(endpoint, service); });
}

struct VapidClaims {
    std::string aud;
    std::int64_t exp;
    std::string sub;

    JSON_FIELDS(aud, exp, sub)
};

Result<std::string> make_vapid_jwt(const PushKey& key, std::string_view endpoint, const std::string& vapid_subject,
                                   std::int64_t now)
{
    // RFC 8292 allows an expiry at most 24 hours ahead, so twelve hours, 43200 seconds, leave room
    // for a clock that is off.
    constexpr std::int64_t valid_seconds = 12 * 60 * 60;
    const std::string audience = std::string(secure_scheme) + host_of(endpoint);
    return sign_es256_token(key, write_json(VapidClaims{audience, now + valid_seconds, vapid_subject}));
}

std::string topic_of(std::string tag)
{
    // A Topic may have at most 32 characters of the base64url alphabet (RFC 8030), hence the
    // filter and then the cut: "alerta-7" becomes "alerta7". Tags that differ only in what is
    // dropped share a topic, and the newer message replaces one still waiting.
    std::erase_if(tag, [](char byte) { return !is_plain_word({&byte, 1}, ""); });
    return tag.substr(0, 32);
}

enum class WebPushOutcome { Delivered, Gone };

Result<WebPushOutcome> send_web_push(const PushKey& key, const std::string& vapid_subject,
                                     const PushSubscription& phone, const PushBatch& batch)
{
    const BrowserKeys browser = TRY(read_browser_keys(phone.p256dh, phone.auth));
    const std::string body = TRY(encrypt_push_payload(browser, write_json(batch.message)));
    const std::string token = TRY(make_vapid_jwt(key, phone.endpoint, vapid_subject, seconds_since_epoch()));
    // For 86400 seconds, one day, the service may keep the message for a phone that cannot be
    // reached.
    std::vector<std::string> headers{"TTL: 86400", "Urgency: high"};
    if (!is_at(phone.endpoint, push_services().without_topic))
        headers.push_back("Topic: " + topic_of(batch.message.tag));
    headers.insert(headers.end(),
                   {"Content-Encoding: aes128gcm", "Content-Type: application/octet-stream",
                    fmt::format("Authorization: vapid t={}, k={}", token, get_push_public_key(key))});
    const HttpAnswer answer = TRY(post_to_service(phone.endpoint, headers, body, batch.stop));
    if (answer.status < 400)
        return WebPushOutcome::Delivered;
    // Both mean that the subscription has ended for good, so trying again is pointless.
    if (answer.status == 404 || answer.status == 410)
        return WebPushOutcome::Gone;
    return invalid(describe_refusal(answer));
}

// Returns nothing, so trouble with one phone cannot stop the deliveries after it. If the deletion
// itself fails, the row stays and the next message tries that phone again.
void send_to_browser(const PushBatch& batch, const PushKey& key, const std::string& vapid_subject,
                     const PushSubscription& phone)
{
    const auto outcome = send_web_push(key, vapid_subject, phone, batch);
    if (!outcome) {
        write_log(LogLevel::Warning, fmt::format("Aviso push a {}: {}", phone.usuario, outcome.error().text),
                  log_target);
    } else if (*outcome == WebPushOutcome::Gone) {
        write_log(LogLevel::Info, fmt::format("El celular de {} ya no recibe avisos; se quita.", phone.usuario),
                  log_target);
        (void)delete_push_subscription(batch.bitacora, phone.endpoint);
    }
}

WebResult<void> add_subscriptions(std::vector<Delivery>& deliveries, const PushBatch& batch,
                                  const std::string& vapid_subject)
{
    const PushKey key = TRY(load_or_create_push_key(batch.bitacora));
    const auto phones = TRY(list_push_subscriptions(batch.bitacora));
    // The deliveries run after this function has returned, so the lambda must copy the batch, key,
    // subject and phone; captured by reference, they would dangle.
    for (const PushSubscription& phone : phones)
        if (batch.is_for(phone.usuario_id, phone.endpoint))
            deliveries.push_back(
                {host_of(phone.endpoint), [=] { send_to_browser(batch, key, vapid_subject, phone); }});
    return {};
}

} // namespace

WebResult<PushKey> load_or_create_push_key(const path& bitacora)
{
    constexpr std::string_view select = "SELECT privada FROM push_llave WHERE id=1";
    Connection db = TRY(open_bitacora(bitacora));
    std::optional<std::string> stored = TRY(db.maybe_value<std::string>(select));
    if (!stored) {
        const PushKey made = TRY(make_push_key());
        // The fixed id lets only the first insert win. Replacing the row instead would cut off the
        // browsers already subscribed with the earlier key, so the loser drops its own and reads
        // the stored one.
        TRY(db.run("INSERT OR IGNORE INTO push_llave(id, privada) VALUES(1, ?1)", encode_base64url(made.secret)));
        stored = TRY(db.value<std::string>(select)); // another thread may have been first
    }
    return TRY(read_push_key(decode_base64url(*stored).value_or("")));
}

std::string get_push_public_key(const PushKey& key)
{
    // The uncompressed P-256 point has 65 bytes, which give 87 characters without padding.
    return encode_base64url(key.point);
}

Result<void> validate_push_subscription(const PushSubscription& subscription)
{
    if (subscription.endpoint.size() > longest_endpoint || !is_push_service(subscription.endpoint))
        return invalid("Este navegador no es compatible con los avisos.");
    // Read only to see whether the keys are sound; the result is dropped.
    TRY(read_browser_keys(subscription.p256dh, subscription.auth));
    return {};
}

WebResult<void> save_push_subscription(const path& bitacora, const PushSubscription& subscription)
{
    TRY(validate_push_subscription(subscription));
    Connection db = TRY(open_bitacora(bitacora));
    // The endpoint identifies the browser: whoever subscribes last on it gets its notices. An
    // update leaves creado at the time of the first subscription.
    TRY(db.run(
        "INSERT INTO push_celulares(endpoint,p256dh,auth,usuario_id,usuario,creado) VALUES(?1,?2,?3,?4,?5,?6)"
        " ON CONFLICT(endpoint) DO UPDATE SET p256dh=?2, auth=?3, usuario_id=?4, usuario=?5",
        subscription.endpoint, subscription.p256dh, subscription.auth, subscription.usuario_id,
        subscription.usuario, now_timestamp()));
    return {};
}

WebResult<void> delete_push_subscription(const path& bitacora, std::string_view endpoint)
{
    Connection db = TRY(open_bitacora(bitacora));
    TRY(db.run("DELETE FROM push_celulares WHERE endpoint=?1", endpoint));
    return {};
}

WebResult<std::vector<PushSubscription>> list_push_subscriptions(const path& bitacora)
{
    // The indexes follow the SELECT below, and that follows the order of the struct's fields:
    // usuario comes before usuario_id.
    const auto read = [](const Row& row) {
        return PushSubscription{row.text(0), row.text(1), row.text(2), row.text(3), row.integer(4)};
    };
    Connection db = TRY(open_bitacora(bitacora));
    return TRY(db.rows("SELECT endpoint,p256dh,auth,usuario,usuario_id FROM push_celulares", read));
}

void add_web_pushes(std::vector<Delivery>& deliveries, const PushBatch& batch, std::string_view dominio)
{
    // The domain becomes the contact address in the signed token. On failure the deliveries
    // already in the list, those for the app, still go out.
    if (const auto added = add_subscriptions(deliveries, batch, fmt::format("{}{}", secure_scheme, dominio));
        !added)
        write_log(LogLevel::Error, fmt::format("Avisos push: {}", added.error().text), log_target);
}

} // namespace tendora::web
