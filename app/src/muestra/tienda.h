/// Made-up shops in a file of their own: one of five years to measure on, a small one to try the program by hand.
#pragma once

#include "comun/error.h"
#include "db/base/ajustes.h"

#include <cstddef>
#include <cstdint>
#include <filesystem>

namespace tendora {

/// A week of a small shop, unless asked otherwise.
struct ShopOptions {
    std::int64_t days = 7; ///< up to today, two shifts on nearly all of them
    std::size_t categories = 10;
    std::int64_t customers = 60;
    std::int64_t sales = 420;
    std::int64_t layaways = 30;
    int forgotten_layaways = 0;  ///< of a hundred: with a deposit, never paid off nor cancelled
    std::int64_t paid_staff = 0; ///< employees with a wage; a shop that has some also buys bales
    bool shift_open = true;      ///< the last one has no cash cut yet
    SettingPairs settings;       ///< as the store keeps them; nothing is tested
};

/// 3,600 shifts with 150,000 sales, and eight employees.
ShopOptions five_years(SettingPairs settings = {});

/// Twice as much of everything but the staff. One layaway in ten is never fetched, and nobody cancels it.
ShopOptions ten_years(SettingPairs settings = {});

/// Writes a whole shop that adds up; its staff and their PINs are `sample_staff`. On one day, the same options give
/// the same shop, only that today lasts until now. A file that exists is never touched.
Result<void> generate_shop(const std::filesystem::path& path, const ShopOptions& options);

} // namespace tendora
