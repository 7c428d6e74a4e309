/// Money: amounts are whole cents, from what people type to what screens and receipts show.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace tendora {

using Cents = std::int64_t;

/// $9,999,999.99: the most that can be typed. No price, payment or count of cash goes beyond it.
inline constexpr Cents highest_amount = 999'999'999;

/// Of a piece that is sold at a typed price.
inline constexpr Cents highest_free_price = 50'000'00;

/// "12,50" may mean 12.50 or 1,250, and nobody is charged by a guess. While it is typed it may still become
/// "12,500", though, and what was stored long ago is read as it was then.
enum class DecimalComma { Refused, Ignored };
bool ends_in_decimal_comma(std::string_view text);

/// A typed amount: digits with at most two after the point, "$", "," and blanks ignored, no sign.
std::optional<Cents> parse_money(std::string_view text, DecimalComma comma = DecimalComma::Refused);

/// The same for a field that may be left blank, which is 0.
std::optional<Cents> parse_optional_money(std::string_view text, DecimalComma comma = DecimalComma::Refused);

/// A spreadsheet cell's amount: as typed, or else whatever number its digits and points make.
std::optional<Cents> parse_sheet_money(std::string_view text);

/// A whole number with an optional sign.
std::optional<std::int64_t> parse_signed_int(std::string_view text);

std::string format_money(Cents cents);                  ///< $1,234.50, -$0.05
std::string format_money_short(Cents cents);            ///< without a trailing ".00": $500, $500.50
std::string format_cents_plain(Cents cents);            ///< as settings keep it: 500, 500.50
std::string format_points(Cents cents);                 ///< wallet points on receipts: "100 puntos"
std::string join_money(std::span<const Cents> amounts); ///< $300.00, $480.00
std::string format_thousands(std::int64_t number);      ///< 1,234,567

/// Sums, products and percentages never overflow: a result beyond 64 bits stays at the border.
Cents multiply_money(Cents amount, std::int64_t times);
Cents truncated_percent(Cents amount, std::int64_t percent); ///< 15 % of 19.99 are 2.99
Cents rounded_percent(Cents amount, std::int64_t percent);   ///< and 3.00 here; half a cent goes away from zero
Cents add_money(Cents a, Cents b);
Cents subtract_money(Cents amount, Cents less);

/// The share `part` / `whole` of an amount, truncated toward zero; 0 when `whole` is below 1.
Cents prorate(Cents amount, std::int64_t part, std::int64_t whole);

} // namespace tendora
