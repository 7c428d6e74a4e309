/// Bales bought from suppliers, often on credit, and the instalments that pay them off. They are listed by
/// db/reportes/pacas.h.
#pragma once

#include "db/base/db.h"
#include "db/base/tipos.h"

#include <string>
#include <string_view>

namespace tendora {

struct PackPurchase {
    std::string day;
    Cents price = 0;
    Cents paid = 0; ///< now; the rest is owed
    std::string note;
    std::string supplier;
    std::int64_t pieces = 0;
    std::string source; ///< see comun/origen_dinero.h
};

// Administrators only. Each opens its own transaction, which also holds the withdrawal of money from the drawer.

Result<Id> buy_pack_from_supplier(Db& db, const User& actor, const PackPurchase& purchase);
Result<void> pay_pack_instalment(Db& db, const User& actor, Id pack_id, Cents amount, std::string_view source);

} // namespace tendora
