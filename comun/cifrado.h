/// Keeping bytes secret, all of it OpenSSL's work. Bytes travel in strings.
#pragma once

#include "comun/error.h"

#include <optional>
#include <string>
#include <string_view>

namespace tendora {

std::string encode_base64url(std::string_view bytes);
std::optional<std::string> decode_base64url(std::string_view text); ///< without "=", as it is written

Result<std::string> draw_random_bytes(int count); ///< good for keys

// The key has 16 or 32 bytes. A nonce must never serve the same key twice.

inline constexpr int gcm_nonce_size = 12;

/// The tag stands at the end.
Result<std::string> seal_with_aes_gcm(std::string_view key, std::string_view nonce, std::string_view plain);

/// None for another key, and when any byte was changed.
std::optional<std::string> open_with_aes_gcm(std::string_view key, std::string_view nonce, std::string_view sealed);

} // namespace tendora
