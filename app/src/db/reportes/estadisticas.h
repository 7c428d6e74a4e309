/// How the sales of a period spread over the week and the day, and how they compare with the days just before.
#pragma once

#include "db/base/db.h"
#include "db/base/tipos.h"

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace tendora {

struct WeekdaySales {
    std::int64_t count = 0;
    Cents total = 0;
    std::int64_t days = 0; ///< how many of them the period holds

    Cents average() const { return days > 0 ? total / days : total; }
    bool operator==(const WeekdaySales&) const = default;
};

struct HourSales {
    int hour = 0;
    std::int64_t count = 0;
    Cents total = 0;

    bool operator==(const HourSales&) const = default;
};

struct CategoryAmount {
    std::string name;
    Cents amount = 0;
    std::optional<Id> id{};

    bool operator==(const CategoryAmount&) const = default;
};

/// Of the tickets that were not cancelled.
struct SalesStats {
    std::int64_t tickets = 0;
    std::int64_t pieces = 0;
    Cents total = 0;
    std::string previous_from; ///< as many days as the period, ending the day before it
    std::string previous_to;
    std::int64_t previous_tickets = 0;
    std::int64_t previous_pieces = 0;
    Cents previous_total = 0;
    std::array<WeekdaySales, 7> by_weekday{}; ///< from Sunday
    std::vector<HourSales> by_hour;           ///< ascending, without the hours that sold nothing
    std::vector<CategoryAmount> previous_by_category;

    bool operator==(const SalesStats&) const = default;
};

/// The layaways made in a period, by what has become of them until now.
struct LayawayStats {
    std::int64_t layaways_created = 0;
    Cents layaways_created_total = 0;
    std::int64_t layaways_delivered = 0;
    std::int64_t layaways_cancelled = 0;
    std::int64_t layaways_active = 0;
    std::optional<double> avg_days_to_settle; ///< of those delivered in the period, whenever they were made

    bool operator==(const LayawayStats&) const = default;
};

// `from` and `to` are stored days, both included. For those who may see reports.

Result<SalesStats> build_sales_statistics(Db& db, const User& user, std::string_view from, std::string_view to);
Result<LayawayStats> count_layaways_by_status(Db& db, const User& user, std::string_view from, std::string_view to);

} // namespace tendora
