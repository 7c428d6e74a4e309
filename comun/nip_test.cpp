/*
 * Pins down how a PIN is accepted, hashed and recognised again. The rule cases compare whole
 * refusal texts, while the others pass one PIN through hash_pin and match_pin or hold match_pin to
 * stored hashes. The digest check at the end backs the old form, which is built with sha256_hex.
 */
#include "comun/nip.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

TEST(Pin, FollowsTheRulesOfItsRole)
{
    const std::string only_digits = "El NIP solo lleva números.";
    const std::string for_employees = "El NIP debe tener de 4 a 12 números.";
    const std::string for_admins = "El NIP debe tener de 6 a 12 números.";
    // An empty refusal stands for an accepted PIN. The order of the checks shows in "1234a" for an
    // admin: five characters are also too few, yet the text about digits wins. Roles are compared
    // exactly, so "Admin" gets by with the four digits of an employee.
    const struct {
        std::string_view role, pin;
        std::string refusal;
    } cases[] = {
        {"empleada", "1234", ""},
        {"empleada", "123", for_employees},
        {"empleada", "", for_employees},
        {"admin", " 123456 ", ""},
        {"admin", "123456789012", ""},
        {"admin", "12345", for_admins},
        {"admin", "1234567890123", for_admins},
        {"admin", "1234a", only_digits},
        {"admin", "１23456", only_digits},
        {"Admin", "1234", ""},
    };
    for (const auto& [role, pin, refusal] : cases) {
        const auto checked = check_pin_rules(role, pin);
        EXPECT_EQ(checked ? "" : checked.error().text, refusal) << role << ' ' << pin;
    }
}

TEST(Pin, IsKeptAsASaltedHash)
{
    const std::string hash = hash_pin(" 482913 ").value();
    EXPECT_TRUE(hash.starts_with("$argon2id$v=19$m=19456,t=2,p=1$")) << hash;
    // Equal PINs get different hashes, so a PIN can only be checked through match_pin, not by
    // hashing it again and comparing.
    EXPECT_NE(hash, hash_pin("482913").value());
    EXPECT_EQ(match_pin(hash, "482913\n"), PinMatch::Yes);
    EXPECT_EQ(match_pin(hash, "482914"), PinMatch::No);
}

TEST(Pin, IsRecognisedInEveryFormThatStoresHold)
{
    const std::string old_form = sha256_hex("tendora-nip:482913");
    // The dollar signs on both sides belong to it, so that parameters, salt and digest join into
    // one stored text.
    const std::string salt = "$c2FsdHNhbHRzYWx0c2FsdA$";
    // Variant, version, memory and lanes differ from what hash_pin writes, so match_pin has to
    // take them from the stored text.
    const std::pair<std::string, PinMatch> cases[] = {
        {"$argon2i$v=16$m=64,t=3,p=2" + salt + "xO9vCrTBSv5+E6C4w0y2GTYHTAqtKWQWyEuOsmx8nMY", PinMatch::Yes},
        {"$argon2d$v=19$m=128,t=1,p=1" + salt + "H5K4o+Yf50EUUuZuI1YDvrkEkaVpGf+cJ0BBW57fWEY", PinMatch::Yes},
        {"$argon2d$v=19$m=128,t=1,p=1" + salt + "H5K4o+Yf50EUUuZuI1YDvrkEkaVpGf+cJ0BBW57fWEZ", PinMatch::No},
        {old_form, PinMatch::YesButOld},
        {old_form.substr(1), PinMatch::No},
        {"", PinMatch::No},
        {"$argon2", PinMatch::No},
        {"$argon2id$v=19$m=,t=,p=$$", PinMatch::No},
        // Right, but half a gigabyte and a thousand passes are what only an attacker would ask for.
        {"$argon2id$v=19$m=524288,t=1,p=1" + salt + "TD3mwzxoawOHLGER62NtE/eY0eQDzGYI1A7/OVskABg", PinMatch::No},
        {"$argon2id$v=19$m=8,t=1000,p=1" + salt + "XJAIEOM1YqkxFX+t4NO5gW/rHxjqFM85cSzE86TBV+U", PinMatch::No},
    };
    for (const auto& [hash, match] : cases)
        EXPECT_EQ(match_pin(hash, "482913"), match) << hash;
}

TEST(Sha256, IsTheStandardOne)
{
    EXPECT_EQ(sha256_hex("abc"), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
}

} // namespace
} // namespace tendora
