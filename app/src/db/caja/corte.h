/// The cash cut of somebody away from the till, which goes on selling meanwhile.
#pragma once

#include "db/caja/caja.h"

namespace tendora {

/// `close_shift`, for a count that was held against `seen`. False, and nothing written, when the drawer should hold
/// another amount by now: that difference is nobody's shortage.
Result<bool> close_shift_as_seen(Db& db, const User& user, std::string_view pin, const CashCut& cut, Cents seen);

} // namespace tendora
