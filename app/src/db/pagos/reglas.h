/// What every payment of the shop has in common: who may make it, and how its money leaves the drawer.
#pragma once

#include "db/base/db.h"
#include "db/base/tipos.h"

#include <optional>
#include <string_view>

namespace tendora {

Result<void> require_payments_admin(const User& user); ///< and an active one

Result<User> get_payee(Db& db, Id user_id); ///< active or not

/// In the caller's transaction, so that no money leaves for a payment that fails. From the drawer, `amount` is
/// withdrawn from the open shift and the movement's id comes back; any other source touches nothing.
Result<std::optional<Id>> require_open_shift_for_cash(Db& db, const User& user, std::string_view source,
                                                      Cents amount, std::string_view note);

/// Refuses what a payment from the drawer would be refused for; for whoever promises one.
Result<void> check_drawer_can_pay(Db& db, Cents amount);

} // namespace tendora
