/*
 * Offers the money sources by label and keeps `source` as a code: the index chosen in the list
 * picks the code at the same place in `money_sources`.
 */
#include "widgets/origen_dinero.h"

#include "comun/origen_dinero.h"
#include "widgets/kit.h"

#include <algorithm>

namespace tendora {

void money_source_selector(Ui& ui, std::string& source, std::source_location at)
{
    // Filled in before the search below, so the default shows as selected.
    if (source.empty())
        source = default_money_source;
    std::array<std::string, money_sources.size()> labels;
    std::ranges::transform(money_sources, labels.begin(), &MoneySource::label);
    const auto selected = std::ranges::find(money_sources, source, &MoneySource::code) - money_sources.begin();
    if (const auto choice = combo_box(ui, static_cast<int>(selected), labels, 380, get_money_source_label({}), at))
        source = money_sources[static_cast<std::size_t>(*choice)].code;
}

} // namespace tendora
