/*
 * Stored timestamps are read by character position or parsed to whole seconds, and typed text is
 * filtered and then cut before it goes into a log.
 */
#include "web/base/textos.h"

#include "comun/texto.h"

#include <fmt/core.h>

namespace tendora::web {
namespace {

std::int64_t seconds_of(const DateTime& moment)
{
    return ((days_from_epoch(moment.date) * 24 + moment.hour) * 60 + moment.minute) * 60 + moment.second;
}

} // namespace

std::string time_text_12h(std::string_view timestamp)
{
    // The length check keeps both `substr` calls inside the text.
    if (timestamp.size() < 16 || keep_digits(timestamp.substr(11, 2)).size() != 2)
        return "";
    const int hour = (timestamp[11] - '0') * 10 + (timestamp[12] - '0');
    // Hour 0 gives 12 a. m., 12 gives 12 p. m. and 13 gives 1 p. m.
    return fmt::format("{}:{} {}", hour % 12 == 0 ? 12 : hour % 12, timestamp.substr(14, 2),
                       hour < 12 ? "a. m." : "p. m.");
}

std::string long_date_text(Date date)
{
    return capitalize_first(describe_day(date));
}

std::optional<std::int64_t> minutes_since_timestamp(std::string_view timestamp)
{
    const auto then = parse_stored_timestamp(timestamp.substr(0, 19));
    if (!then)
        return std::nullopt;
    // Division drops the fraction toward zero: 59 seconds ago and 59 seconds ahead both give 0.
    return (seconds_of(local_now()) - seconds_of(*then)) / 60;
}

std::string role_text(std::string_view role, bool male)
{
    if (role == "admin")
        return male ? "Administrador" : "Administradora";
    return male ? "Empleado" : "Empleada";
}

std::string remove_control_characters(std::string_view text)
{
    std::string kept;
    for (std::size_t position = 0; position < text.size();) {
        const char32_t character = next_character(text, position);
        // Tabs and line breaks go too, as do DEL and 0x80 to 0x9F.
        if (character >= 0x20 && (character < 0x7F || character > 0x9F))
            append_character(kept, character);
    }
    return kept;
}

std::string loggable_name(std::string_view typed)
{
    return first_characters(remove_control_characters(typed), 60);
}

} // namespace tendora::web
