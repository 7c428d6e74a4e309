#include "comun/sqlite_like.h"

#include "comun/texto.h"

#include <sqlite3.h>

#include <algorithm>

namespace tendora {
namespace {

/// The pattern in its search form, kept while a statement runs, and room for the text that it is held against.
struct SoughtPattern {
    std::string pattern, text;
};

const char* text_of(sqlite3_value* value)
{
    const auto* text = reinterpret_cast<const char*>(sqlite3_value_text(value));
    return text ? text : "";
}

SoughtPattern* sought_pattern(sqlite3_context* context, sqlite3_value* pattern)
{
    if (void* kept = sqlite3_get_auxdata(context, 0))
        return static_cast<SoughtPattern*>(kept);
    sqlite3_set_auxdata(context, 0, new SoughtPattern{to_search_form(text_of(pattern)), ""},
                        [](void* kept) { delete static_cast<SoughtPattern*>(kept); });
    return static_cast<SoughtPattern*>(sqlite3_get_auxdata(context, 0));
}

/// Whether SQLite can compare it as it is: it minds no letter's case.
bool is_plain(std::string_view text)
{
    return std::ranges::all_of(text, [](char byte) { return byte > 0 && !is_plain_quote(byte); });
}

void like(sqlite3_context* context, int count, sqlite3_value** values)
{
    if (std::any_of(values, values + count, [](auto* value) { return sqlite3_value_type(value) == SQLITE_NULL; }))
        return; // the answer is NULL as well
    SoughtPattern* sought = sought_pattern(context, values[0]);
    if (!sought)
        return sqlite3_result_error_nomem(context);
    const char* text = text_of(values[1]);
    if (!is_plain(text)) {
        sought->text.clear();
        append_search_form(sought->text, text);
        text = sought->text.c_str();
    }
    const unsigned escape = count > 2 ? static_cast<unsigned char>(*text_of(values[2])) : 0;
    sqlite3_result_int(context, sqlite3_strlike(sought->pattern.c_str(), text, escape) == 0);
}

void digits(sqlite3_context* context, int, sqlite3_value** values)
{
    const std::string_view text = text_of(values[0]);
    if (std::ranges::all_of(text, is_digit))
        return sqlite3_result_value(context, values[0]);
    const std::string kept = keep_digits(text);
    sqlite3_result_text(context, kept.data(), static_cast<int>(kept.size()), SQLITE_TRANSIENT);
}

} // namespace

void compare_as_searched(sqlite3* database)
{
    constexpr int traits = SQLITE_UTF8 | SQLITE_DETERMINISTIC | SQLITE_INNOCUOUS;
    sqlite3_create_function(database, "digits", 1, traits, nullptr, digits, nullptr, nullptr);
    for (const int count : {2, 3}) // without and with ESCAPE
        sqlite3_create_function(database, "like", count, traits, nullptr, like, nullptr, nullptr);
}

} // namespace tendora
