/*
 * Checks the rules for a PIN, hashes it with Argon2id and compares it with a stored hash. The text
 * made by `hash_pin` carries its own salt and cost, so `match_pin` needs nothing else; it tells by
 * the prefix whether to use Argon2 or the old SHA-256 form. Rules, hashing and matching all trim
 * the PIN in the same way, so that they agree on what was typed. `hash_pin` does not apply the
 * rules; that is left to `check_pin_rules`.
 */
#include "comun/nip.h"

#include "comun/texto.h"

#include <argon2.h>
#include <fmt/format.h>
#include <openssl/crypto.h>
#include <openssl/sha.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <charconv>
#include <cstdint>
#include <cstring>
#include <optional>
#include <semaphore>
#include <unistd.h>

namespace tendora {
namespace {

constexpr std::string_view old_form_salt = "tendora-nip:";

struct Cost {
    std::uint32_t memory_kib = 19456;
    std::uint32_t passes = 2;
    std::uint32_t lanes = 1;
};

/// A restored copy of the store can hold any hash, also one that would take all memory or minutes to check.
constexpr Cost highest_cost{.memory_kib = 256 * 1024, .passes = 16, .lanes = 8};
constexpr std::size_t longest_hash = 512;

/// Removes `name` and the number behind it from the front of `text`.
std::optional<std::uint32_t> take_number(std::string_view& text, std::string_view name)
{
    if (!text.starts_with(name))
        return std::nullopt;
    text.remove_prefix(name.size());
    std::uint32_t number = 0;
    // Reading stops at the first character that is no digit: "$m=19456,t=2" gives 19456 and leaves
    // ",t=2". A number beyond 32 bits is an error.
    const auto read = std::from_chars(text.data(), text.data() + text.size(), number);
    if (read.ec != std::errc{})
        return std::nullopt;
    text.remove_prefix(static_cast<std::size_t>(read.ptr - text.data()));
    return number;
}

bool is_affordable(std::string_view hash)
{
    // Without "$m=" the rest is empty, so no number is found and the hash is refused.
    std::string_view rest = hash.substr(std::min(hash.find("$m="), hash.size()));
    const auto memory = take_number(rest, "$m=");
    const auto passes = take_number(rest, ",t=");
    const auto lanes = take_number(rest, ",p=");
    return hash.size() <= longest_hash && memory && passes && lanes && *memory <= highest_cost.memory_kib &&
           *passes <= highest_cost.passes && *lanes <= highest_cost.lanes;
}

bool matches_argon2(std::string_view hash, std::string_view pin)
{
    if (!is_affordable(hash))
        return false;
    // Each takes 19 MiB while it lasts, and strangers may ask for as many as there are threads.
    static std::counting_semaphore at_once(2);
    // Waits while two checks are running. `Release` gives the place back on every way out, also
    // when an exception passes.
    at_once.acquire();
    const struct Release {
        ~Release() { at_once.release(); }
    } release;
    // The type must agree with the prefix, or the verification fails; an unknown prefix therefore
    // ends as no match.
    const argon2_type type = hash.starts_with("$argon2id$")  ? Argon2_id
                             : hash.starts_with("$argon2i$") ? Argon2_i
                                                             : Argon2_d;
    return argon2_verify(std::string(hash).c_str(), pin.data(), pin.size(), type) == ARGON2_OK;
}

bool matches_old_form(std::string_view hash, std::string_view pin)
{
    const std::string expected = sha256_hex(std::string(old_form_salt).append(pin));
    // The lengths are compared first because `CRYPTO_memcmp` reads the same number of bytes from
    // both. Its time does not depend on where they differ.
    return hash.size() == expected.size() && CRYPTO_memcmp(hash.data(), expected.data(), expected.size()) == 0;
}

std::unexpected<AppError> hashing_failed(std::string_view reason)
{
    return invalid(fmt::format("No se pudo proteger el NIP: {}", reason));
}

} // namespace

PinLength pin_length(std::string_view role)
{
    return {.fewest = role == "admin" ? 6uz : 4uz};
}

Result<void> check_pin_rules(std::string_view role, std::string_view pin)
{
    pin = trim(pin);
    if (keep_digits(pin) != pin)
        return invalid("El NIP solo lleva números.");
    const PinLength length = pin_length(role);
    // An empty PIN has no wrong characters and is refused only here.
    if (pin.size() < length.fewest || pin.size() > length.most)
        return invalid(fmt::format("El NIP debe tener de {} a {} números.", length.fewest, length.most));
    return {};
}

Result<std::string> hash_pin(std::string_view pin)
{
    // Each hash records these values, so they can change without making stored ones useless, as
    // long as they stay within `highest_cost`.
    constexpr Cost cost;
    constexpr std::size_t hash_size = 32;
    std::array<std::byte, 16> salt;
    if (getentropy(salt.data(), salt.size()) != 0)
        return hashing_failed(std::strerror(errno));

    pin = trim(pin);
    std::string hash(argon2_encodedlen(cost.passes, cost.memory_kib, cost.lanes, salt.size(), hash_size, Argon2_id),
                     '\0');
    const int outcome = argon2id_hash_encoded(cost.passes, cost.memory_kib, cost.lanes, pin.data(), pin.size(),
                                              salt.data(), salt.size(), hash_size, hash.data(), hash.size());
    if (outcome != ARGON2_OK)
        return hashing_failed(argon2_error_message(outcome));
    // The computed length includes the closing zero byte, which must not be stored.
    hash.resize(std::strlen(hash.c_str()));
    return hash;
}

PinMatch match_pin(std::string_view stored_hash, std::string_view pin)
{
    pin = trim(pin);
    if (stored_hash.starts_with("$argon2"))
        return matches_argon2(stored_hash, pin) ? PinMatch::Yes : PinMatch::No;
    return matches_old_form(stored_hash, pin) ? PinMatch::YesButOld : PinMatch::No;
}

std::string sha256_hex(std::string_view data)
{
    std::array<unsigned char, SHA256_DIGEST_LENGTH> digest;
    SHA256(reinterpret_cast<const unsigned char*>(data.data()), data.size(), digest.data());
    // The format applies to each byte, so 10 becomes "0a" and the result always has 64 characters.
    return fmt::format("{:02x}", fmt::join(digest, ""));
}

} // namespace tendora
