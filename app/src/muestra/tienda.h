/// Made-up shops in a file of their own: one of five years to measure on, a small one to try the program by hand.
#pragma once

#include "comun/error.h"
#include "db/base/ajustes.h"

#include <cstddef>
#include <cstdint>
#include <filesystem>

namespace tendora {

/// Two months of a small shop, unless asked otherwise. Whatever its size, one customer has two dozen layaways, one
/// in ten layaways is never fetched, and two weeks ago a wholesale order was sold on credit.
struct ShopOptions {
    std::int64_t days = 60; ///< up to today, two shifts on nearly all of them
    std::size_t categories = 10;
    std::int64_t customers = 450; ///< more than any list draws
    std::int64_t sales = 2'400;
    std::int64_t layaways = 200;
    std::int64_t paid_staff = 0; ///< employees with a wage; a shop that has some also buys bales
    bool shift_open = true;      ///< the last one has no cash cut yet
    SettingPairs settings;       ///< as the store keeps them; nothing is tested
};

/// 3,600 shifts with 150,000 sales, and eight employees.
ShopOptions five_years(SettingPairs settings = {});

/// Twice as much of everything but the staff.
ShopOptions ten_years(SettingPairs settings = {});

/// Writes a whole shop that adds up; its staff and their PINs are `sample_staff`. On one day, the same options give
/// the same shop, only that today lasts until now. A file that exists is never touched.
Result<void> generate_shop(const std::filesystem::path& path, const ShopOptions& options);

} // namespace tendora
