/// The staff: who they are, their PINs, and what each of them may do.
#pragma once

#include "db/base/db.h"
#include "db/base/tipos.h"

#include <optional>
#include <string_view>
#include <vector>

namespace tendora {

Result<std::vector<User>> list_users(Db& db);        ///< administrators first, then by name
Result<std::vector<User>> list_active_staff(Db& db); ///< for pickers, same order
Result<std::vector<User>> list_active_admins(Db& db);
Result<std::int64_t> count_users(Db& db);
Result<std::optional<User>> find_user(Db& db, Id id); ///< active or not

/// Opens its own transaction. Without an actor it makes the very first administrator.
Result<Id> create_user(Db& db, const std::optional<User>& actor, std::string_view name, std::string_view pin,
                       std::string_view role);

struct UserChanges {
    std::string name;
    std::optional<std::string> new_pin;
    std::string role;
    bool active = true;
};

/// Opens its own transaction. An employee who changes themselves changes only the PIN.
Result<void> update_user(Db& db, const User& actor, Id id, const UserChanges& changes);

/// Opens its own transaction. Name and role stay as they are stored.
Result<void> change_own_pin(Db& db, Id id, std::string_view pin);

Result<void> set_user_male(Db& db, const User& actor, Id id, bool male);

/// Opens its own transaction. True: deleted into the recycle bin; false: named in the books, so only deactivated.
Result<bool> delete_user(Db& db, const User& actor, Id id);

/// The user when the PIN is right; none when it is wrong or nobody active has that id.
Result<std::optional<User>> verify_pin(Db& db, Id id, std::string_view pin);

/// The administrator who authorises something with their PIN.
Result<User> authorize_admin_pin(Db& db, Id id, std::string_view pin);

enum class Permission {
    Inventory,
    Users,
    Settings,
    Discounts,
    Cancellations,
    Reports,
    CancelLayaways,
    CreditLimits,
};

YesOrNo has_permission(Db& db, const User& user, Permission permission);
Result<void> require_permission(Db& db, const User& user, Permission permission);

/// For an approval given a while ago: whoever gave it must still be an active administrator.
Result<void> check_still_admin(Db& db, const User& approver);

} // namespace tendora
