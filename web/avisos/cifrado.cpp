/*
 * Encrypts push messages for a browser and signs the tokens that go with them, using OpenSSL. For
 * a message, a one-time key pair and the browser's public point give a shared secret, from which
 * the content key and nonce are derived; the result is a single record with its header in front.
 * Tokens are signed over their encoded header and claims, with either an elliptic-curve or an RSA
 * key. Keys travel as raw bytes and become OpenSSL objects only for the time of a call.
 */
#include "web/avisos/cifrado.h"

#include "comun/openssl.h"
#include "comun/texto.h"

#include <openssl/core_names.h>
#include <openssl/ec.h>
#include <openssl/kdf.h>
#include <openssl/param_build.h>

namespace tendora::web {
namespace {

using namespace std::literals;

using OwnedNumber = Owned<BIGNUM, BN_clear_free>;
using OwnedContext = Owned<EVP_PKEY_CTX, EVP_PKEY_CTX_free>;

constexpr int scalar_size = 32;
// An uncompressed point: one format byte and two coordinates of 32 bytes.
constexpr int point_size = 65;
constexpr int auth_size = 16;
constexpr int salt_size = 16;

std::unexpected<AppError> bad_key()
{
    return invalid("Llave no válida.");
}

std::unexpected<AppError> cipher_failure()
{
    return invalid("No se pudo cifrar el aviso.");
}

// Big-endian. Empty input gives the number zero, not null, which is why `import_key` can go on
// without a secret.
OwnedNumber read_number(std::string_view bytes)
{
    return OwnedNumber(BN_bin2bn(bytes_of(bytes), size_of(bytes), nullptr));
}

/// Null unless the point lies on the curve. Without a secret, only the public part.
OwnedKey import_key(std::string_view point, std::string_view secret = {})
{
    const Owned<OSSL_PARAM_BLD, OSSL_PARAM_BLD_free> build(OSSL_PARAM_BLD_new());
    const OwnedNumber number = read_number(secret);
    if (!build || !number)
        return nullptr;
    // The builder may hold only pointers to these values until `OSSL_PARAM_BLD_to_param` copies
    // them, so the point and the number must live until then.
    OSSL_PARAM_BLD_push_utf8_string(build.get(), OSSL_PKEY_PARAM_GROUP_NAME, SN_X9_62_prime256v1, 0);
    OSSL_PARAM_BLD_push_octet_string(build.get(), OSSL_PKEY_PARAM_PUB_KEY, point.data(), point.size());
    if (!secret.empty())
        OSSL_PARAM_BLD_push_BN(build.get(), OSSL_PKEY_PARAM_PRIV_KEY, number.get());
    const Owned<OSSL_PARAM, OSSL_PARAM_free> parameters(OSSL_PARAM_BLD_to_param(build.get()));
    const OwnedContext context(EVP_PKEY_CTX_new_from_name(nullptr, "EC", nullptr));
    // Stays null if any step fails, and the checks below then turn that into a null result.
    EVP_PKEY* made = nullptr;
    if (parameters && context && EVP_PKEY_fromdata_init(context.get()) == 1)
        EVP_PKEY_fromdata(context.get(), &made, EVP_PKEY_KEYPAIR, parameters.get());
    OwnedKey key(made);
    const OwnedContext check(key ? EVP_PKEY_CTX_new(made, nullptr) : nullptr);
    return check && EVP_PKEY_public_check(check.get()) == 1 ? std::move(key) : nullptr;
}

// Elliptic-curve Diffie-Hellman: our secret with their point gives the same 32 bytes as their
// secret with our point. A key that could not be imported leaves the context null and ends as a
// cipher failure.
Result<std::string> agree_on_secret(const PushKey& ours, std::string_view their_point)
{
    const OwnedKey own = import_key(ours.point, ours.secret);
    const OwnedKey other = import_key(their_point);
    const OwnedContext context(own && other ? EVP_PKEY_CTX_new(own.get(), nullptr) : nullptr);
    std::string secret(scalar_size, '\0');
    std::size_t size = secret.size();
    if (!context || EVP_PKEY_derive_init(context.get()) != 1 ||
        EVP_PKEY_derive_set_peer(context.get(), other.get()) != 1 ||
        EVP_PKEY_derive(context.get(), room_in(secret), &size) != 1)
        return cipher_failure();
    return secret;
}

/// HKDF with SHA-256.
Result<std::string> derive(std::string_view salt, std::string_view input, std::string_view info, std::size_t size)
{
    // The salt and input are first condensed into one key, which is then stretched to `size` bytes
    // bound to `info`. All of them must be set between the init and the derive call.
    const OwnedContext context(EVP_PKEY_CTX_new_id(EVP_PKEY_HKDF, nullptr));
    std::string derived(size, '\0');
    if (!context || EVP_PKEY_derive_init(context.get()) != 1 ||
        EVP_PKEY_CTX_set_hkdf_md(context.get(), EVP_sha256()) != 1 ||
        EVP_PKEY_CTX_set1_hkdf_salt(context.get(), bytes_of(salt), size_of(salt)) != 1 ||
        EVP_PKEY_CTX_set1_hkdf_key(context.get(), bytes_of(input), size_of(input)) != 1 ||
        EVP_PKEY_CTX_add1_hkdf_info(context.get(), bytes_of(info), size_of(info)) != 1 ||
        EVP_PKEY_derive(context.get(), room_in(derived), &size) != 1)
        return cipher_failure();
    return derived;
}

std::optional<std::string> sign(const OwnedKey& key, std::string_view text)
{
    const Owned<EVP_MD_CTX, EVP_MD_CTX_free> context(EVP_MD_CTX_new());
    // Accepting a null key here lets callers pass the result of an import straight on.
    if (!key || !context || EVP_DigestSignInit(context.get(), nullptr, EVP_sha256(), nullptr, key.get()) != 1)
        return std::nullopt;
    // This is the largest possible size. An ECDSA signature in DER varies in length, so the text
    // is cut to the size really written.
    auto size = static_cast<std::size_t>(EVP_PKEY_get_size(key.get()));
    std::string signature(size, '\0');
    if (EVP_DigestSign(context.get(), room_in(signature), &size, bytes_of(text), text.size()) != 1)
        return std::nullopt;
    signature.resize(size);
    return signature;
}

/// OpenSSL writes the two numbers of an ECDSA signature in DER; a token has them side by side.
std::optional<std::string> to_fixed_form(std::string_view der)
{
    // `d2i_ECDSA_SIG` moves the pointer it is given, hence a variable of its own.
    const unsigned char* start = bytes_of(der);
    const Owned<ECDSA_SIG, ECDSA_SIG_free> signature(d2i_ECDSA_SIG(nullptr, &start, size_of(der)));
    if (!signature)
        return std::nullopt;
    std::string fixed(2 * scalar_size, '\0');
    // Padding keeps each number at 32 bytes. Without it, a number with a leading zero byte would
    // be written shorter and the halves would no longer line up.
    BN_bn2binpad(ECDSA_SIG_get0_r(signature.get()), room_in(fixed), scalar_size);
    BN_bn2binpad(ECDSA_SIG_get0_s(signature.get()), room_in(fixed) + scalar_size, scalar_size);
    return fixed;
}

std::string begin_token(std::string_view header, std::string_view claims)
{
    return encode_base64url(header) + '.' + encode_base64url(claims);
}

} // namespace

Result<PushKey> make_push_key()
{
    const auto draw = []() -> Result<PushKey> { return read_push_key(TRY(draw_random_bytes(scalar_size))); };
    const Result<PushKey> key = draw();
    // The second draw also covers a first one that failed for want of random bytes.
    return key ? key : draw(); // one draw in four thousand million is no scalar of the curve
}

Result<PushKey> read_push_key(std::string secret)
{
    const Owned<EC_GROUP, EC_GROUP_free> curve(EC_GROUP_new_by_curve_name(NID_X9_62_prime256v1));
    const OwnedNumber number = read_number(secret);
    // A usable scalar runs from 1 to the curve's order less one. The length is checked as well, so
    // a small number must still come with its leading zeros.
    if (!curve || !number || secret.size() != scalar_size || BN_is_zero(number.get()) ||
        BN_cmp(number.get(), EC_GROUP_get0_order(curve.get())) >= 0)
        return bad_key();
    const Owned<EC_POINT, EC_POINT_free> product(EC_POINT_new(curve.get()));
    std::string point(point_size, '\0');
    // The public point is computed from the secret, so the two halves of a pair cannot disagree.
    if (!product || EC_POINT_mul(curve.get(), product.get(), number.get(), nullptr, nullptr, nullptr) != 1 ||
        EC_POINT_point2oct(curve.get(), product.get(), POINT_CONVERSION_UNCOMPRESSED, room_in(point), point.size(),
                           nullptr) != point.size())
        return bad_key();
    return PushKey{std::move(secret), std::move(point)};
}

Result<BrowserKeys> read_browser_keys(std::string_view p256dh, std::string_view auth)
{
    const auto point = decode_base64url(trim(p256dh));
    const auto secret = decode_base64url(trim(auth));
    // Importing the point here, just to see whether it works, refuses a bad one when the keys are
    // read and not at the first message.
    if (!point || !import_key(*point) || !secret || secret->size() != auth_size)
        return bad_key();
    return BrowserKeys{*point, *secret};
}

Result<std::string> encrypt_push_payload(const BrowserKeys& browser, std::string_view payload)
{
    // A fresh key pair and salt for every message keep the derived key and nonce from repeating,
    // which AES-GCM depends on. The other overload takes both from its caller, so equal input
    // gives equal output there.
    const PushKey ephemeral = TRY(make_push_key());
    const std::string salt = TRY(draw_random_bytes(salt_size));
    return encrypt_push_payload(browser, payload, ephemeral, salt);
}

Result<std::string> encrypt_push_payload(const BrowserKeys& browser, std::string_view payload,
                                         const PushKey& ephemeral, std::string_view salt)
{
    // This delimiter follows the payload inside the encryption and tells the browser that no
    // further record comes.
    constexpr char last_record = 2;
    // Four bytes, big-endian: 0x1000 is 4096. The `s` suffix keeps the zero bytes, at which a
    // plain C string would end.
    const std::string record_size_4096 = "\0\0\x10\0"s;
    const std::string shared = TRY(agree_on_secret(ephemeral, browser.point));
    // The browser's auth secret serves as the salt, and both public points go into the info, the
    // browser's first. The browser repeats this derivation, so a changed order or a lost zero byte
    // would make the message unreadable.
    const std::string input =
        TRY(derive(browser.auth, shared, "WebPush: info\0"s + browser.point + ephemeral.point, 32));
    // Key and nonce share salt and input; only the info text sets them apart. AES-128 needs 16
    // bytes, and GCM's usual nonce is 12.
    const std::string key = TRY(derive(salt, input, "Content-Encoding: aes128gcm\0"sv, 16));
    const std::string nonce = TRY(derive(salt, input, "Content-Encoding: nonce\0"sv, 12));
    const std::string sealed = TRY(seal_with_aes_gcm(key, nonce, std::string(payload) + last_record));
    // With a salt of 16 bytes the header takes 16 + 4 + 1 + 65 = 86 bytes. It stays unencrypted
    // because the browser needs the salt and our point to derive the key.
    return std::string(salt) + record_size_4096 + char{point_size} + ephemeral.point + sealed;
}

Result<std::string> sign_es256_token(const PushKey& key, std::string_view claims)
{
    const std::string text = begin_token(R"({"typ":"JWT","alg":"ES256"})", claims);
    // A missing signature skips the conversion, so one check covers both failures.
    const auto signature = sign(import_key(key.point, key.secret), text).and_then(to_fixed_form);
    if (!signature)
        return cipher_failure();
    return text + '.' + encode_base64url(*signature);
}

std::optional<std::string> sign_rs256_token(std::string_view pem_key, std::string_view claims)
{
    const OwnedKey key = read_key(open_pem(pem_key));
    // The header promises RS256, but `sign` would take a key of another kind too, so the kind is
    // checked first.
    if (!key || !EVP_PKEY_is_a(key.get(), "RSA"))
        return std::nullopt;
    const std::string text = begin_token(R"({"alg":"RS256","typ":"JWT"})", claims);
    // An RSA signature goes into the token as it is, without the conversion that ECDSA needs.
    return sign(key, text).transform([&](const std::string& made) { return text + '.' + encode_base64url(made); });
}

} // namespace tendora::web
