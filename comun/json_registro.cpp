/*
 * Turns records into JSON text and back, working on slots instead of the records' own types. For
 * reading, `read_into` lets the parser send its events to a `Reader`, which asks `next_slot` or
 * `next_value` where each value belongs and fills that place through `put` or `open`. `m_levels`
 * holds the objects and arrays still open, and `close` checks a record for missing fields. After a
 * first misfit no more slots are given out, and parsing goes on only to see whether the text is
 * malformed. The writer appends to one string and decides on commas by its last character.
 */
#include "comun/json_registro.h"

#include "comun/json.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

namespace tendora::detail {

std::string_view take_key(std::string_view& keys)
{
    // From "a, b" this takes "a" and leaves "b". After the last name nothing is found, and `min`
    // turns that into the full length, so `keys` ends up empty.
    const std::string_view key = keys.substr(0, keys.find_first_of(", "));
    keys.remove_prefix(std::min(keys.find_first_not_of(", ", key.size()), keys.size()));
    return key;
}

// --------------------------------------------------------------------------------------------------------- writing

void JsonWriter::add(double number)
{
    add_value(Json(number));
}

void JsonWriter::add(std::string_view words)
{
    // Printable ASCII without quote or backslash needs no escaping and is copied as it is. The
    // rest goes through the library, which also replaces invalid UTF-8.
    const auto is_plain = [](char byte) { return byte >= ' ' && byte <= '~' && byte != '"' && byte != '\\'; };
    if (std::ranges::all_of(words, is_plain))
        text.append(1, '"').append(words).append(1, '"');
    else
        add_value(Json(words));
}

void JsonWriter::add_value(const Json& value)
{
    text += format_json(value);
}

void JsonWriter::add_key(std::string_view key)
{
    separate();
    // The key is not escaped: it is the name of a C++ member, taken from `JSON_FIELDS`.
    text.append(1, '"').append(key).append("\":");
}

void JsonWriter::separate()
{
    // Needs a bracket already written, as `back()` must find something. No finished value ends in
    // an opening bracket, because strings end in a quote.
    if (text.back() != '[' && text.back() != '{')
        text += ',';
}

Json read_written(std::string_view text)
{
    return parse_json(text).value_or(Json());
}

// --------------------------------------------------------------------------------------------------------- reading

namespace {

using Kind = JsonSlot::Kind;

constexpr std::size_t deepest = 127;

std::optional<std::size_t> find_key(std::string_view keys, std::string_view wanted)
{
    // The position counts from 0 and is also the index into `fields` and `given`.
    for (std::size_t position = 0; !keys.empty(); ++position)
        if (take_key(keys) == wanted)
            return position;
    return std::nullopt;
}

std::string_view describe(Kind kind)
{
    // In the order of `Kind`. Free values and optionals have no name because they never reach
    // `wrong_type`: the first takes everything, the second is unwrapped or accepts null.
    constexpr std::string_view names[]{"a boolean", "i64", "u32", "a string", "", "", "a sequence", "a record"};
    return names[std::to_underlying(kind)];
}

/// Puts the parser's events straight into the record, so what is skipped takes no memory. After a value that
/// does not fit it only watches whether the rest is well formed.
class Reader final : public nlohmann::json_sax<Json> {
public:
    Reader(JsonSlot root, bool only_check) : m_root(root), m_only_check(only_check) {}

    std::optional<JsonFault> fault;

    bool null() override
    {
        // Asks `next_slot`, as `next_value` would already put a value into the optional that null
        // shall leave empty.
        const auto slot = next_slot();
        if (slot && slot->kind == Kind::Any)
            return put(slot, Kind::Any, Json(), "");
        return !slot || slot->kind == Kind::Optional || wrong_type("null", *slot);
    }

    bool boolean(bool flag) override { return put(next_value(), Kind::Flag, flag, "boolean"); }
    bool string(std::string& text) override { return put(next_value(), Kind::Text, std::move(text), "string"); }
    bool binary(Json::binary_t&) override { return false; }

    bool number_integer(std::int64_t number) override
    {
        const auto slot = next_value();
        // What does not fit 32 bits falls through to the line below, so -1 or 4294967296 for a u32
        // becomes a type fault.
        if (slot && slot->kind == Kind::Unsigned && std::in_range<std::uint32_t>(number))
            return put(slot, Kind::Unsigned, static_cast<std::uint32_t>(number), "");
        return put(slot, Kind::Integer, number, "integer");
    }

    bool number_unsigned(std::uint64_t number) override
    {
        // The parser reports non-negative numbers here, so 5 must take the signed path to reach an
        // i64 or u32 field. Larger ones fit only a free value.
        if (std::in_range<std::int64_t>(number))
            return number_integer(static_cast<std::int64_t>(number));
        return put(next_value(), Kind::Any, Json(number), "integer beyond 64 bits");
    }

    bool number_float(double number, const std::string&) override
    {
        return put(next_value(), Kind::Any, Json(number), "floating point");
    }

    bool start_object(std::size_t) override { return open(true); }
    bool start_array(std::size_t) override { return open(false); }
    bool end_object() override { return close(); }
    bool end_array() override { return close(); }

    bool key(std::string& name) override
    {
        // Kept until the event of its value, which follows next.
        m_levels.back().key = std::move(name);
        return true;
    }

    bool parse_error(std::size_t position, const std::string&, const nlohmann::detail::exception&) override
    {
        return malformed(fmt::format("syntax error at byte {}", position));
    }

private:
    /// An object or array that has begun.
    struct Level {
        bool is_object;
        std::optional<JsonSlot> slot; ///< none while it is skipped
        JsonShape shape;
        std::vector<bool> given;
        std::string key;
        // Values begun so far; the current one of an array has the index `count - 1`.
        std::size_t count = 0;
    };

    bool malformed(std::string reason)
    {
        // Replaces an earlier misfit, so malformed text is reported as such. False stops the
        // parser.
        fault = JsonFault{.malformed = true, .reason = std::move(reason)};
        return false;
    }

    bool misfit(std::string reason)
    {
        // Walks the open levels from the outside in: key `lineas`, then an array with count 3,
        // then key `piezas` give "lineas[2].piezas". The result is true because the rest of the
        // text must still be parsed.
        std::string path;
        for (const Level& level : m_levels)
            path += level.is_object ? (path.empty() ? "" : ".") + level.key : fmt::format("[{}]", level.count - 1);
        fault = JsonFault{.path = std::move(path), .reason = std::move(reason)};
        return true;
    }

    bool wrong_type(std::string_view found, JsonSlot slot)
    {
        return misfit(fmt::format("invalid type: {}, expected {}", found, describe(slot.kind)));
    }

    std::optional<JsonSlot> next_field(Level& level)
    {
        // An object finds its field by key, an array by order. An unknown key has no position, and
        // its value is skipped.
        const auto position = level.is_object ? find_key(level.shape.keys, level.key) : level.count - 1;
        if (!position)
            return std::nullopt;
        if (*position >= level.given.size()) {
            misfit(fmt::format("invalid length, expected at most {} elements", level.given.size()));
            fault->malformed = m_levels.size() == 1;
            return std::nullopt;
        }
        if (level.given[*position]) {
            misfit(fmt::format("duplicate field `{}`", level.key));
            return std::nullopt;
        }
        level.given[*position] = true;
        return level.shape.fields[*position];
    }

    /// None for a value that is skipped.
    std::optional<JsonSlot> next_slot()
    {
        // Nothing is open yet, so this is the outermost value.
        if (m_levels.empty())
            return m_root;
        Level& level = m_levels.back();
        ++level.count;
        if (fault || !level.slot)
            return std::nullopt;
        if (level.slot->kind == Kind::Record)
            return next_field(level);
        if (level.slot->kind == Kind::List) {
            // While only checking, the list is emptied before each item and so never holds more
            // than one. Earlier items are finished by then, so no slot in use points at them.
            if (m_only_check)
                level.slot->clear(level.slot->target);
            return level.slot->add(level.slot->target);
        }
        Json& free = *static_cast<Json*>(level.slot->target);
        return slot_of(level.is_object ? free[level.key] : free.emplace_back());
    }

    /// For anything but null.
    std::optional<JsonSlot> next_value()
    {
        const auto slot = next_slot();
        return slot && slot->kind == Kind::Optional ? slot->add(slot->target) : slot;
    }

    template <class T>
    bool put(std::optional<JsonSlot> slot, Kind kind, T value, std::string_view found)
    {
        // `T` must be the type that belongs to `kind`, since the cast from the untyped pointer
        // relies on it. A free value takes every type.
        if (!slot)
            return true;
        if (slot->kind == kind)
            *static_cast<T*>(slot->target) = std::move(value);
        else if (slot->kind == Kind::Any)
            *static_cast<Json*>(slot->target) = std::move(value);
        else
            return wrong_type(found, *slot);
        return true;
    }

    bool open(bool is_object)
    {
        // Checked before the new level is added: 127 may be open, the next one ends the parsing.
        if (m_levels.size() == deepest)
            return malformed("recursion limit exceeded");
        Level level{.is_object = is_object, .slot = next_value()};
        if (level.slot) {
            const JsonSlot slot = *level.slot;
            bool fits = slot.kind == Kind::Any || (slot.kind == Kind::List && !is_object);
            if (slot.kind == Kind::Any)
                *static_cast<Json*>(slot.target) = is_object ? Json::object() : Json::array();
            if (slot.kind == Kind::Record) {
                level.shape = slot.shape(slot.target);
                // One mark for each field, set by `next_field`. Other kinds have none, so `close`
                // has nothing to check for them.
                level.given.resize(level.shape.fields.size());
                fits = is_object || !level.shape.object_only;
            }
            if (!fits)
                wrong_type(is_object ? "map" : "sequence", slot);
            // Nothing inside a free value can misfit, so its contents are skipped and it stays an
            // empty object or array.
            if (m_only_check && slot.kind == Kind::Any)
                level.slot.reset();
        }
        // Added only after the type check, so that the path of a fault ends at this value and not
        // inside it.
        m_levels.push_back(std::move(level));
        return true;
    }

    bool close()
    {
        const Level level = std::move(m_levels.back());
        // Removed before the check, so the path names the record, and the reason the missing
        // field.
        m_levels.pop_back();
        std::string_view keys = level.shape.keys;
        for (std::size_t i = 0; !fault && i < level.given.size(); ++i) {
            // Taken on every round, also for fields that were given, or names and indexes would
            // drift apart. With `categoria` optional, `[null]` for `categoria, piezas` gives
            // "invalid length 1, expected `piezas`".
            const std::string_view name = take_key(keys);
            const bool is_optional = level.is_object && level.shape.fields[i].kind == Kind::Optional;
            if (!level.given[i] && !is_optional && !find_key(level.shape.may_lack, name))
                misfit(level.is_object ? fmt::format("missing field `{}`", name)
                                       : fmt::format("invalid length {}, expected `{}`", level.count, name));
        }
        return true;
    }

    JsonSlot m_root;
    const bool m_only_check;
    std::vector<Level> m_levels;
};

} // namespace

std::optional<JsonFault> read_into(JsonSlot slot, std::string_view text, bool only_check)
{
    // The parser would skip a byte order mark, and take a zero byte for the end.
    if (text.starts_with("\xEF") || text.contains('\0'))
        return JsonFault{.malformed = true, .reason = "unexpected character"};
    // Values go straight into the target, so after a fault it may be half filled and should be
    // dropped, as `read_json` does.
    Reader reader(slot, only_check);
    Json::sax_parse(text, &reader);
    return std::move(reader.fault);
}

} // namespace tendora::detail
