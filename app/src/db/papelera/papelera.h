/// The recycle bin: every deletion first copies here what it removes, inside its own transaction.
#pragma once

#include "db/base/db.h"
#include "db/base/tipos.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace tendora {

struct TrashEntry {
    Id id = 0;
    std::string created_at;
    std::string deleted_by;
    std::string kind;
    std::string label;
    std::optional<std::string> restored_at;
    std::string restored_by;
    std::string restored_note;

    bool operator==(const TrashEntry&) const = default;
};

// These run in the caller's transaction.
Result<Id> create_trash_entry(Db& db, const User& user, std::string_view kind, std::string_view label);

/// Copies every row of `table` that matches `condition`, in which ?1 is `key`. Both are texts of the code, never of
/// a user. The entry is one that this transaction made; a row that it holds is not copied twice.
Result<void> snapshot_rows_to_trash(Db& db, Id trash_id, std::string_view table, std::string_view condition,
                                    Id key);
Result<void> snapshot_sale_to_trash(Db& db, Id trash_id, Id sale_id);
Result<void> snapshot_layaway_to_trash(Db& db, Id trash_id, Id layaway_id);

/// An id that no row of `table` has, or had before it went into an entry of that kind.
Result<Id> next_unused_id(Db& db, std::string_view table, std::string_view kind);

Result<std::vector<TrashEntry>> list_trash(Db& db, std::int64_t limit); ///< newest first, restored ones too
Result<std::int64_t> count_unrestored_trash(Db& db);
std::string_view get_trash_kind_label(std::string_view kind);

} // namespace tendora
