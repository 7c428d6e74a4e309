/// PINs ("NIP"), at the till and on the phones: their rules, and how they are kept so that nobody can read them.
#pragma once

#include "comun/error.h"

#include <string>
#include <string_view>

namespace tendora {

inline constexpr std::size_t longest_pin = 12;

struct PinLength {
    std::size_t fewest;
    std::size_t most = longest_pin;
};
PinLength pin_length(std::string_view role); ///< in digits; an administrator needs more

/// Only digits, and as many as the role asks for.
Result<void> check_pin_rules(std::string_view role, std::string_view pin);

/// A new Argon2id hash with its own salt.
Result<std::string> hash_pin(std::string_view pin);

enum class PinMatch {
    No,
    Yes,
    YesButOld, ///< right, but kept in the old form: hash it anew
};
PinMatch match_pin(std::string_view stored_hash, std::string_view pin);

std::string sha256_hex(std::string_view data);

} // namespace tendora
