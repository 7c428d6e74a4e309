/// What the cells of other programs' tables mean. They follow no fixed form; what cannot be read gives nothing.
#pragma once

#include "comun/dinero.h"
#include "comun/fechas.h"
#include "db/importar/importar.h"

#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace tendora {

ImportKind classify_sheet(std::span<const std::string> header); ///< never `Detect`

/// "2024-03-05", "5/3/24", "5 de marzo de 2024", a spreadsheet's 45356, and their like.
std::optional<Date> parse_import_date(std::string_view text);

/// The moment of a sale whose ticket number starts with it as twelve digits, unless that day is still to come.
std::optional<std::string> parse_ticket_timestamp(std::string_view text);

bool parse_yes_no(std::string_view text);

/// As `parse_sheet_money`, but an exponent counts as one: "1E+3" is $1,000 and "1e300" no amount, not $1,300. And a
/// comma before the last one or two digits is the decimal mark: "1.250,50" is $1,250.50.
std::optional<Cents> parse_import_money(std::string_view text);

/// To the nearest piece; 0 for what is no number, is negative, or is more than a category can hold.
std::int64_t parse_import_stock(std::string_view text);

} // namespace tendora
