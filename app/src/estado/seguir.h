/// Forms that are filled from a row of the store. While one is open, a phone may change the row: what nobody has
/// typed over follows it, so that saving writes only what the user changed.
///
///     follow_row(form.name, form.stored.name, now.name);
///     form.stored = now;
#pragma once

#include "comun/dinero.h"

#include <optional>
#include <string>
#include <type_traits>

namespace tendora {

template <class Value>
void follow_row(Value& typed, const std::type_identity_t<Value>& before, const std::type_identity_t<Value>& now)
{
    if (typed == before)
        typed = now;
}

/// For an amount that is typed as a text.
inline void follow_amount(std::string& typed, Cents before, Cents now)
{
    if (now != before && parse_optional_money(typed) == before)
        typed = format_cents_plain(now);
}

/// For a whole number that is typed as a text.
inline void follow_number(std::string& typed, std::int64_t before, std::int64_t now)
{
    if (now != before && parse_signed_int(typed) == before) // "012" as well
        typed = std::to_string(now);
}

} // namespace tendora
