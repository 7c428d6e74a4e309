/// The catalogue: price categories, their stock, goods received, and the hidden categories of free-price pieces.
#pragma once

#include "db/base/db.h"
#include "db/base/tipos.h"

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace tendora {

inline constexpr std::int64_t highest_stock = 999'999'999;

struct Category {
    Id id = 0; ///< 0: not stored yet
    std::string name;
    Cents price = 0;
    std::int64_t stock = 0;
    std::int64_t min_stock = 0; ///< warn from this stock down; 0: never
    bool active = true;
    std::string letter; ///< typed before a price at the till; changed only through `set_category_letters`
    std::string barcode;

    bool operator==(const Category&) const = default;
};

Result<std::vector<Category>> list_categories(Db& db, bool include_inactive);

/// From the columns id, name, price, stock, min_stock, active, letter, barcode.
Category read_category(const Row& row);

// Administrators only, each in its own transaction.

/// Creates the category when its id is 0. Returns the id. With `keep_stock`, a stored category's stock stays what
/// it is now: sales go on while an editor is open.
Result<Id> save_category(Db& db, const User& user, const Category& category, bool keep_stock = false);

/// True: deleted into the recycle bin; false: something refers to it, so it was only deactivated.
Result<bool> delete_category(Db& db, const User& user, Id id);

/// One lower-case letter a–z but x for each, or none. All or nothing.
Result<void> set_category_letters(Db& db, const User& user, std::span<const std::pair<Id, std::string>> letters);

// In the caller's transaction.

/// All of `save_category`, for whoever has read the category in the same transaction.
Result<Id> write_category(Db& db, const User& user, const Category& category, bool keep_stock = false);

/// The inside of `save_category`: its checks and the row, without the permission and the audit row.
Result<Category> store_category(Db& db, const Category& category, bool keep_stock = false);

/// For every new category, the hidden ones too: tickets in the recycle bin still name deleted ones by their id.
Result<Id> next_category_id(Db& db);

/// Moves the stock of each line's category by `sign` × quantity; it may fall below 0.
Result<void> adjust_category_stock(Db& db, std::span<const SaleItem> items, std::int64_t sign);
Result<std::optional<Id>> find_category_by_name_price(Db& db, std::string_view name,
                                                      Cents price); ///< no hidden one
Result<std::optional<Id>> find_auto_category(Db& db, std::string_view name, Cents price);

// -- goods received

struct StockEntry {
    std::string created_at;
    std::string user_name;
    std::string category_name;
    std::int64_t pieces = 0;
    Cents unit_cost = 0;
    std::string lot;
    std::string note;

    bool operator==(const StockEntry&) const = default;
};

/// Administrators only, in its own transaction. Returns the new entry's id.
Result<Id> register_stock_entry(Db& db, const User& user, Id category_id, std::int64_t pieces, Cents unit_cost,
                                std::string_view lot, std::string_view note);
Result<std::vector<StockEntry>> list_stock_entries(Db& db, std::int64_t limit); ///< newest first
Result<std::vector<StockEntry>> list_category_entries(Db& db, Id category_id, std::int64_t limit);

// -- pieces sold at free prices

struct AutoCategoryStat {
    Category category;
    std::int64_t pieces_sold = 0;
    Cents amount_sold = 0;

    bool operator==(const AutoCategoryStat&) const = default;
};

struct PriceSuggestion {
    Cents price = 0;
    std::int64_t pieces_sold = 0;

    bool operator==(const PriceSuggestion&) const = default;
};

Result<std::vector<Category>> list_auto_categories(Db& db); ///< by id

/// Most pieces first. Slow: it goes through the lines of all tickets.
Result<std::vector<AutoCategoryStat>> list_auto_categories_sold(Db& db);

/// Administrators only, in its own transaction: the hidden category joins the catalogue.
Result<void> promote_auto_category(Db& db, const User& user, Id id);

Result<std::int64_t> count_pieces_sold(Db& db);

/// Prices typed by hand more than `min_pieces` times within the last days that no active category has.
Result<std::vector<PriceSuggestion>> suggest_free_prices(Db& db, std::int64_t days, std::int64_t min_pieces,
                                                         std::int64_t limit);

} // namespace tendora
