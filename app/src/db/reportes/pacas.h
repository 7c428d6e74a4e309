/// The bales of clothing that the shop has bought. Suppliers and debts are kept by db/pagos/pacas.h.
#pragma once

#include "db/base/db.h"
#include "db/base/tipos.h"

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace tendora {

struct Pack {
    Id id = 0;
    std::string day; ///< of the purchase
    Cents amount = 0;
    std::string note;
    std::string user_name;
    std::string supplier;
    std::int64_t pieces = 0; ///< 0: not counted
    std::string source;
    Cents owed = 0;

    bool operator==(const Pack&) const = default;
};

/// Bought between two stored days, both included; newest first. For those who may see reports.
Result<std::vector<Pack>> list_packs(Db& db, const User& user, std::string_view from, std::string_view to);
Result<std::vector<Pack>> list_owed_packs(Db& db); ///< oldest first

/// How many were bought between two days, and their whole price, paid or not.
Result<std::pair<std::int64_t, Cents>> sum_packs(Db& db, std::string_view from, std::string_view to);

/// Never that of a deleted bale: its instalments stay under that number, and it may be restored.
Result<Id> next_pack_id(Db& db);

// -- for administrators; each opens its own transaction

/// A bale that was paid in full, out of the owner's pocket.
Result<Id> record_pack_purchase(Db& db, const User& user, std::string_view day, Cents amount,
                                std::string_view note);

/// Into the recycle bin. Its instalments, and the withdrawals that paid for it, stay.
Result<void> delete_pack(Db& db, const User& user, Id id);

} // namespace tendora
