/// How the phones' pages write times. Money and days are written as at the till: `format_money`,
/// `day_text_to_display`.
#pragma once

#include "comun/dinero.h"
#include "comun/fechas.h"

namespace tendora::web {

std::string time_text_12h(std::string_view timestamp); ///< "9:41 a. m."; empty when there is no time in it
std::string long_date_text(Date date);                 ///< "Viernes 9 de enero"

/// Whole minutes from then to now, negative for the future.
std::optional<std::int64_t> minutes_since_timestamp(std::string_view timestamp);

std::string role_text(std::string_view role, bool male); ///< "Administradora", "Empleado"

std::string remove_control_characters(std::string_view text);
std::string loggable_name(std::string_view typed); ///< without control characters, at most 60 characters

} // namespace tendora::web
