/*
 * Looks a code up in money_sources by exact match: one function refuses an unknown code, the other
 * shows a dash for it.
 */
#include "comun/origen_dinero.h"

#include <algorithm>

namespace tendora {

Result<void> check_money_source(std::string_view code)
{
    if (std::ranges::find(money_sources, code, &MoneySource::code) == money_sources.end())
        return invalid("Elige de dónde sale el dinero.");
    return {};
}

std::string_view get_money_source_label(std::string_view code)
{
    const auto source = std::ranges::find(money_sources, code, &MoneySource::code);
    return source == money_sources.end() ? "—" : source->label;
}

} // namespace tendora
