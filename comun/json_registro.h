/// Records as JSON: one strict reader and one writer, both led by the list of fields that a record names.
///
///     struct Linea {
///         std::optional<std::int64_t> categoria;
///         std::int64_t piezas = 0;
///         Cents precio = 0;
///
///         JSON_FIELDS(categoria, piezas, precio)
///         JSON_MAY_LACK(precio)
///     };
///
/// A field is a flag, an integer, a text, a `Json` (comun/json.h), a record, or an optional or a vector of those.
#pragma once

#include <nlohmann/json_fwd.hpp>

#include <concepts>
#include <cstdint>
#include <expected>
#include <optional>
#include <string>
#include <string_view>
#include <tuple>
#include <vector>

/// The members that are the record's keys, in the order in which they are written and stand in its array form.
#define JSON_FIELDS(...)                                                                                           \
    static constexpr std::string_view json_keys = #__VA_ARGS__;                                                    \
    void json_fields(auto&& visit)                                                                                 \
    {                                                                                                              \
        visit(__VA_ARGS__);                                                                                        \
    }                                                                                                              \
    void json_fields(auto&& visit) const                                                                           \
    {                                                                                                              \
        visit(__VA_ARGS__);                                                                                        \
    }

/// The fields that keep their initial value when they are absent. An optional needs no mention to be absent from
/// an object, but it does to be left off the end of an array.
#define JSON_MAY_LACK(...)                                                                                         \
    static constexpr std::string_view json_may_lack = #__VA_ARGS__;                                                \
    void json_lacking_are_members(auto&& visit) const                                                              \
    {                                                                                                              \
        visit(__VA_ARGS__);                                                                                        \
    }

/// The record is not read from an array of its values.
#define JSON_OBJECT_ONLY static constexpr bool json_object_only = true;

namespace tendora {

using Json = nlohmann::json;

struct JsonFault {
    bool malformed = false; ///< no JSON, too deep, or too long an array at the top; otherwise it does not fit
    std::string path;       ///< "lineas[2].piezas"
    std::string reason;     ///< "missing field `nip`"
};

/// Keys are matched exactly and unknown ones skipped. Refused: a key of the record given twice, 5.0 for an
/// integer, null for anything but an optional or a `Json`, more than 127 levels.
template <class T>
std::expected<T, JsonFault> read_json(std::string_view text);

template <class T>
std::expected<T, JsonFault> read_json_value(const Json& value);

/// On one line. Records keep their order, the objects of a `Json` are sorted, a tuple is an array.
template <class T>
std::string write_json(const T& value);

/// As a free value, so that a record's keys come out sorted. The caller includes comun/json.h.
template <class T, class Value = Json>
Value to_json_value(const T& value);

// ---------------------------------------------------------------------------------------------------------------------

namespace detail {

template <class T>
concept JsonRecord = requires { T::json_keys; };

/// Takes the first name off "a, b, c".
std::string_view take_key(std::string_view& keys);

class JsonWriter {
public:
    void add(std::nullptr_t) { text += "null"; }
    void add(std::same_as<bool> auto flag) { text += flag ? "true" : "false"; }
    void add(double number);
    void add(std::string_view words);
    void add(const std::same_as<Json> auto& value) { add_value(value); }

    template <std::integral T>
        requires(!std::same_as<T, bool>)
    void add(T number)
    {
        text += std::to_string(number);
    }

    template <class T>
    void add(const std::optional<T>& value)
    {
        value ? add(*value) : add(nullptr);
    }

    template <class T>
    void add(const std::vector<T>& list)
    {
        text += '[';
        for (const T& item : list) {
            separate();
            add(item);
        }
        text += ']';
    }

    template <class... T>
    void add(const std::tuple<T...>& values)
    {
        text += '[';
        std::apply([&](const T&... items) { ((separate(), add(items)), ...); }, values);
        text += ']';
    }

    template <JsonRecord T>
    void add(const T& record)
    {
        text += '{';
        std::string_view keys = T::json_keys;
        record.json_fields([&](const auto&... fields) { ((add_key(take_key(keys)), add(fields)), ...); });
        text += '}';
    }

    std::string text;

private:
    void add_value(const Json& value);
    void add_key(std::string_view key);
    void separate();
};

struct JsonShape;

/// Where the reader puts the next value. With the types reduced to this, the reader is compiled only once.
struct JsonSlot {
    enum class Kind { Flag, Integer, Unsigned, Text, Any, Optional, List, Record };

    Kind kind;
    void* target;
    JsonSlot (*add)(void* target) = nullptr;    ///< makes the value of an optional, the next item of a list
    JsonShape (*shape)(void* target) = nullptr; ///< of a record
    void (*clear)(void* target) = nullptr;      ///< a list
};

struct JsonShape {
    std::vector<JsonSlot> fields;
    std::string_view keys;
    std::string_view may_lack;
    bool object_only = false;
};

template <class T>
JsonSlot slot_of(T& target);

template <class T>
JsonShape shape_of(void* record)
{
    JsonShape shape{.keys = T::json_keys};
    if constexpr (requires { T::json_may_lack; })
        shape.may_lack = T::json_may_lack;
    if constexpr (requires { T::json_object_only; })
        shape.object_only = true;
    static_cast<T*>(record)->json_fields([&](auto&... all) { shape.fields = {slot_of(all)...}; });
    return shape;
}

template <class T>
JsonSlot slot_of(T& target)
{
    using enum JsonSlot::Kind;
    if constexpr (std::same_as<T, bool>)
        return {Flag, &target};
    else if constexpr (std::same_as<T, std::int64_t>)
        return {Integer, &target};
    else if constexpr (std::same_as<T, std::uint32_t>)
        return {Unsigned, &target};
    else if constexpr (std::same_as<T, std::string>)
        return {Text, &target};
    else if constexpr (std::same_as<T, Json>)
        return {Any, &target};
    else if constexpr (JsonRecord<T>)
        return {Record, &target, nullptr, shape_of<T>};
    else if constexpr (requires { target.has_value(); })
        return {Optional, &target, [](void* optional) { return slot_of(static_cast<T*>(optional)->emplace()); }};
    else
        return {List, &target, [](void* list) { return slot_of(static_cast<T*>(list)->emplace_back()); }, nullptr,
                [](void* list) { static_cast<T*>(list)->clear(); }};
}

/// With `only_check` the faults are the same, but lists and free values are not kept: they can take thirty times
/// the memory of their text.
std::optional<JsonFault> read_into(JsonSlot slot, std::string_view text, bool only_check = false);
Json read_written(std::string_view text);

} // namespace detail

template <class T>
std::expected<T, JsonFault> read_json(std::string_view text)
{
    T value{};
    if (auto fault = detail::read_into(detail::slot_of(value), text))
        return std::unexpected(std::move(*fault));
    return value;
}

template <class T>
std::string write_json(const T& value)
{
    detail::JsonWriter writer;
    writer.add(value);
    return std::move(writer.text);
}

template <class T>
std::expected<T, JsonFault> read_json_value(const Json& value)
{
    return read_json<T>(write_json(value));
}

template <class T, class Value>
Value to_json_value(const T& value)
{
    return detail::read_written(write_json(value));
}

} // namespace tendora
