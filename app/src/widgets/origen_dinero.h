/// The drop-down list that asks where the money of a payment comes from.
#pragma once

#include "gui/ui.h"

#include <string>

namespace tendora {

/// `source` is a code of comun/origen_dinero.h; an empty one becomes the owner's own pocket.
void money_source_selector(Ui& ui, std::string& source, std::source_location at = std::source_location::current());

} // namespace tendora
