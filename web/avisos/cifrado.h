/// The cryptography of notifications, all of it OpenSSL's. Bytes travel in strings.
#pragma once

#include "comun/cifrado.h"

#include <optional>
#include <string>
#include <string_view>

namespace tendora::web {

/// A pair on the curve P-256.
struct PushKey {
    std::string secret; ///< 32 bytes
    std::string point;  ///< the public part, uncompressed: 65 bytes
};

Result<PushKey> make_push_key();
Result<PushKey> read_push_key(std::string secret);

/// What a browser's messages are encrypted for.
struct BrowserKeys {
    std::string point;
    std::string auth; ///< 16 bytes
};

/// From the texts that the browser gave, which may have blanks around them.
Result<BrowserKeys> read_browser_keys(std::string_view p256dh, std::string_view auth);

/// RFC 8291, in one record. The second form is given what the first one draws by chance.
Result<std::string> encrypt_push_payload(const BrowserKeys& browser, std::string_view payload);
Result<std::string> encrypt_push_payload(const BrowserKeys& browser, std::string_view payload,
                                         const PushKey& ephemeral, std::string_view salt);

// JSON web tokens with these claims.

Result<std::string> sign_es256_token(const PushKey& key, std::string_view claims);
std::optional<std::string> sign_rs256_token(std::string_view pem_key,
                                            std::string_view claims); ///< none: no RSA key

} // namespace tendora::web
