/// What was sold in a period of whole days, and what money moved in it.
#pragma once

#include "comun/totales.h"
#include "db/base/db.h"
#include "db/base/tipos.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace tendora {

struct EmployeeSales {
    std::string name;
    std::int64_t tickets = 0;
    Cents total = 0;
    Cents discounts = 0;
    std::int64_t cancellations = 0; ///< made by this person in the period, of anybody's tickets of any day
    Cents cancelled_amount = 0;

    bool operator==(const EmployeeSales&) const = default;
};

struct SeriesPoint {
    std::string key; ///< a stored day, the Monday of a week, or a month as "2026-05"
    std::int64_t count = 0;
    Cents total = 0;

    bool operator==(const SeriesPoint&) const = default;
};

struct CategorySales {
    std::string name;
    std::int64_t pieces = 0;
    Cents amount = 0;       ///< before the discounts of whole tickets
    std::optional<Id> id{}; ///< names repeat

    bool operator==(const CategorySales&) const = default;
};

/// A ticket counts on the day it was sold; a cancelled one only among the cancelled.
struct SalesReport {
    /// The movements by kind and method; the cash sales, the credit sales' total, the number of cancelled tickets
    /// and the discounts. A period has no opening cash.
    CashSummary summary;
    std::int64_t credit_sales_count = 0;
    std::int64_t delivered_layaways_count = 0;
    Cents delivered_layaways_total = 0;
    Cents cancelled_total = 0;
    Cents packs_total = 0;
    std::int64_t packs_count = 0;
    std::vector<EmployeeSales> by_employee; ///< highest total first; also who sold only what was cancelled
    std::vector<SeriesPoint> by_day;        ///< these three in ascending order, without the ones that sold nothing
    std::vector<SeriesPoint> by_week;
    std::vector<SeriesPoint> by_month;
    std::vector<CategorySales> by_category; ///< highest amount first

    bool operator==(const SalesReport&) const = default;
};

/// `from` and `to` are stored days, both included. For those who may see reports.
Result<SalesReport> build_sales_report(Db& db, const User& user, std::string_view from, std::string_view to);

Cents total_sold(const SalesReport& report);   ///< for cash, on credit and as delivered layaways
Cents total_profit(const SalesReport& report); ///< what was sold, less the bales bought in the same days

struct MoneyIn {
    Cents cash = 0;
    Cents card = 0;
    Cents transfer = 0;
};

/// Cash sales and payments on credits and layaways; nothing that went back is taken off.
MoneyIn money_in(const CashSummary& summary);

} // namespace tendora
