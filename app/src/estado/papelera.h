/// What the screen "Papelera" remembers.
#pragma once

#include "db/base/tipos.h"

#include <optional>

namespace tendora {

/// In the order of the screen's tabs.
enum class TrashFilter { ToRestore, All };

struct TrashState {
    TrashFilter trash_filter = TrashFilter::ToRestore;
    std::optional<Id> trash_confirm; ///< the entry whose row asks "Sí, restaurar"

    void clear_at_logout() {} // it all waits for whoever comes next
};

} // namespace tendora
