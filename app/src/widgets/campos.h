/// Fields that accept only what belongs in them, and say so for three seconds when something else is typed.
#pragma once

#include "comun/fechas.h"
#include "gui/ui.h"

#include <functional>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>

namespace tendora {

/// Keeps barcodes that are scanned into an amount or a number from being taken for one.
struct ScanWatch {
    std::function<bool(std::string_view)> is_code{}; ///< asked about short ones, which could be amounts; none: off
    bool caught = false;                             ///< the last entry was one; the field has forgotten it
};
ScanWatch& scan_watch(Context& context);

/// What all of them have in common; see `FieldOptions`.
struct FieldLook {
    float width = 200;
    bool focus = false;
    bool select_all = false;
    bool submits = false;
    std::string_view hint{};
    std::string_view name{};
};

/// Up to 7 digits and 2 decimals. A text in which nothing was refused stays as typed, "$" and "," included;
/// `parse_money` reads it.
Response money_field(Ui& ui, std::string& text, const FieldLook& look = {},
                     std::source_location at = std::source_location::current());

/// For forms that show what an amount comes to while it is typed: why one of these cannot be confirmed, or nothing.
std::string refuse_decimal_comma(std::initializer_list<std::string_view> amounts);

Response integer_field(Ui& ui, std::string& text, std::size_t max_digits, const FieldLook& look = {},
                       std::source_location at = std::source_location::current());
/// Whoever types the sign after the number loses nothing by it.
Response percent_field(Ui& ui, std::string& text, const FieldLook& look = {},
                       std::source_location at = std::source_location::current());
Response pin_field(Ui& ui, std::string& text, const FieldLook& look = {},
                   std::source_location at = std::source_location::current());
Response phone_field(Ui& ui, std::string& text, const FieldLook& look = {},
                     std::source_location at = std::source_location::current());

/// A button that shows the date and opens a calendar. Returns whether the date was changed.
bool date_picker_button(Ui& ui, std::string_view name, std::optional<Date>& date, float width,
                        bool allow_clear = false);

/// The same for a text that holds a date as "26/12/2026", or nothing.
bool date_field(Ui& ui, std::string_view name, std::string& text, float width);

} // namespace tendora
