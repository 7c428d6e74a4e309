/// JSON without exceptions. Slow to compile: for sources, not for headers.
#pragma once

#include <nlohmann/json.hpp>

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace tendora {

using Json = nlohmann::json;

std::optional<Json> parse_json(std::string_view text);
std::string format_json(const Json& value); ///< on one line; bytes that aren't UTF-8 become U+FFFD

// None when `object` is no object, lacks that member, or holds something else in it.
std::optional<std::string> text_member(const Json& object, std::string_view name);
std::optional<std::int64_t> integer_member(const Json& object, std::string_view name);

} // namespace tendora
