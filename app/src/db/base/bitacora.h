/// The audit log: one row for every change, and the alerts that some of them raise.
#pragma once

#include "db/base/db.h"
#include "db/base/tipos.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace tendora {

struct AuditRow {
    std::string at;
    std::string user;
    std::string action;
    std::string detail;

    bool operator==(const AuditRow&) const = default;
};

/// Called inside the transaction of the change that it tells of; without one, the row is a change of its own.
Result<void> write_audit(Db& db, std::optional<Id> user_id, std::string_view action, std::string_view detail);

Result<std::vector<AuditRow>> list_audit(Db& db, std::int64_t limit); ///< newest first

/// The newest of those that are sought, however far back they lie.
Result<std::vector<AuditRow>> search_audit(Db& db, std::int64_t limit,
                                           const std::function<bool(const AuditRow&)>& is_sought);

Result<void> audit_auto_lock(Db& db, const User& user, std::int64_t minutes);
Result<void> audit_phone_approval(Db& db, const User& user, const User& approver, std::string_view request);
Result<void> audit_permission_revoked(Db& db, const User& user, std::string_view revoker,
                                      std::string_view permission, std::string_view granter);

} // namespace tendora
