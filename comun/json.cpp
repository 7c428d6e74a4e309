/*
 * Wraps the JSON library so that bad text and missing or unfitting members give an empty optional
 * instead of an exception.
 */
#include "comun/json.h"

#include <utility>

namespace tendora {

std::optional<Json> parse_json(std::string_view text)
{
    Json value = Json::parse(text, nullptr, false);
    if (value.is_discarded())
        return std::nullopt;
    return std::make_optional(std::move(value));
}

std::string format_json(const Json& value)
{
    return value.dump(-1, ' ', false, Json::error_handler_t::replace);
}

std::optional<std::string> text_member(const Json& object, std::string_view name)
{
    // For anything but an object `find` gives `end()`, so no separate check is needed.
    const auto member = object.find(name);
    if (member == object.end() || !member->is_string())
        return std::nullopt;
    return member->get<std::string>();
}

std::optional<std::int64_t> integer_member(const Json& object, std::string_view name)
{
    const auto member = object.find(name);
    if (member == object.end() || !member->is_number_integer())
        return std::nullopt;
    // Non-negative numbers are kept unsigned: 9223372036854775808 counts as an integer but would
    // turn negative in the conversion.
    if (member->is_number_unsigned() && !std::in_range<std::int64_t>(member->get<std::uint64_t>()))
        return std::nullopt;
    return member->get<std::int64_t>();
}

} // namespace tendora
