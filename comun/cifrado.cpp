/*
 * Wraps OpenSSL for base64url text, random bytes and AES-GCM. Sealing and opening share one start
 * routine, which checks the sizes of key and nonce and picks the cipher. A sealed text is the
 * encrypted bytes, as many as the plain ones, followed by the 16 bytes of the tag. Opening yields
 * nothing unless that tag matches.
 */
#include "comun/cifrado.h"

#include "comun/openssl.h"

#include <openssl/rand.h>

#include <algorithm>

namespace tendora {
namespace {

constexpr int tag_size = 16;

using OwnedCipher = Owned<EVP_CIPHER_CTX, EVP_CIPHER_CTX_free>;

// The values are those EVP_CipherInit_ex expects for decrypting and encrypting.
enum Direction { Opening = 0, Sealing = 1 };

std::unexpected<AppError> cipher_failure()
{
    return invalid("No se pudo cifrar.");
}

/// Null when the key or the nonce has a wrong size.
OwnedCipher start_aes_gcm(Direction direction, std::string_view key, std::string_view nonce)
{
    // Any size but 16 selects the 256-bit cipher, whose key length check below then refuses all
    // but 32.
    const EVP_CIPHER* const cipher = key.size() == 16 ? EVP_aes_128_gcm() : EVP_aes_256_gcm();
    OwnedCipher context(EVP_CIPHER_CTX_new());
    if (!context || size_of(key) != EVP_CIPHER_get_key_length(cipher) || nonce.size() != gcm_nonce_size ||
        EVP_CipherInit_ex(context.get(), cipher, nullptr, bytes_of(key), bytes_of(nonce), direction) != 1)
        return nullptr;
    return context;
}

} // namespace

std::string encode_base64url(std::string_view bytes)
{
    // Room for the padded text and the zero byte that EVP_EncodeBlock appends: 16 bytes give 24
    // characters, and 16 / 3 * 4 + 5 is 25.
    std::string text(bytes.size() / 3 * 4 + 5, '\0');
    text.resize(static_cast<std::size_t>(EVP_EncodeBlock(room_in(text), bytes_of(bytes), size_of(bytes))));
    std::erase(text, '=');
    std::ranges::replace(text, '+', '-');
    std::ranges::replace(text, '/', '_');
    return text;
}

std::optional<std::string> decode_base64url(std::string_view text)
{
    std::string padded(text);
    std::ranges::replace(padded, '-', '+');
    std::ranges::replace(padded, '_', '/');
    // OpenSSL wants whole groups of four: 22 characters get two "=".
    padded.append((4 - text.size() % 4) % 4, '=');
    std::string bytes(padded.size(), '\0');
    if (EVP_DecodeBlock(room_in(bytes), bytes_of(padded), size_of(padded)) < 0)
        return std::nullopt;
    // EVP_DecodeBlock counts padding as zero bytes: 22 characters, padded to 24, decode to 18
    // bytes, of which 22 * 3 / 4 = 16 are real.
    bytes.resize(text.size() * 3 / 4);
    if (encode_base64url(bytes) != text) // OpenSSL forgives more than the alphabet does
        return std::nullopt;
    return bytes;
}

Result<std::string> draw_random_bytes(int count)
{
    std::string bytes(static_cast<std::size_t>(count), '\0');
    if (RAND_priv_bytes(room_in(bytes), count) != 1)
        return cipher_failure();
    return bytes;
}

Result<std::string> seal_with_aes_gcm(std::string_view key, std::string_view nonce, std::string_view plain)
{
    const OwnedCipher context = start_aes_gcm(Sealing, key, nonce);
    std::string sealed(plain.size() + tag_size, '\0');
    unsigned char* const tag = room_in(sealed) + plain.size();
    int written = 0;
    if (!context ||
        EVP_EncryptUpdate(context.get(), room_in(sealed), &written, bytes_of(plain), size_of(plain)) != 1 ||
        EVP_EncryptFinal_ex(context.get(), tag, &written) != 1 ||
        EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_GET_TAG, tag_size, tag) != 1)
        return cipher_failure();
    return sealed;
}

std::optional<std::string> open_with_aes_gcm(std::string_view key, std::string_view nonce, std::string_view sealed)
{
    const OwnedCipher context = start_aes_gcm(Opening, key, nonce);
    if (!context || sealed.size() < tag_size)
        return std::nullopt;
    std::string plain(sealed.size() - tag_size, '\0');
    std::string tag(sealed.substr(plain.size()));
    int written = 0;
    // The expected tag has to be set before the final call, which compares it. Until that succeeds
    // the decrypted bytes are unverified, so a failure discards them.
    if (EVP_DecryptUpdate(context.get(), room_in(plain), &written, bytes_of(sealed), size_of(plain)) != 1 ||
        EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_SET_TAG, tag_size, tag.data()) != 1 ||
        EVP_DecryptFinal_ex(context.get(), room_in(plain) + plain.size(), &written) != 1)
        return std::nullopt;
    return plain;
}

} // namespace tendora
