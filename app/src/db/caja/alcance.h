/// How far a correction goes: what it leaves as it was, in a sentence for whoever makes it. Each is asked before
/// the correction, and empty where nothing stays behind.
#pragma once

#include "db/base/db.h"
#include "db/base/tipos.h"

#include <string>
#include <string_view>

namespace tendora {

enum class Correction { Change, Deletion };

/// For the question. `made_at` tells the movement from another that has been given its number since.
Result<std::string> describe_unchanged(Db& db, Id movement_id, std::string_view made_at, Correction correction);

// For afterwards, in the place of "borrado".
Result<std::string> describe_kept_payment(Db& db, Id withdrawal_id); ///< of a wage or a bale
Result<std::string> describe_kept_withdrawal(Db& db, Id pack_id);

} // namespace tendora
