/*
 * Gathers layaways by customer and works out each group's sums, earliest date and sort keys from
 * its rows when asked.
 */
#include "apartados/grupos.h"

#include "comun/texto.h"

#include <unordered_map>

namespace tendora {

Cents LayawayGroup::total() const
{
    Cents sum = 0;
    for (const Layaway& layaway : layaways)
        sum = add_money(sum, layaway.total);
    return sum;
}

Cents LayawayGroup::remaining() const
{
    Cents sum = 0;
    // Skips what is not active: 200.00 left on an active layaway and 300.00 on a cancelled one
    // give 200.00, though `total` counts both.
    for (const Layaway& layaway : layaways)
        if (layaway.is_active())
            sum = add_money(sum, layaway.remaining());
    return sum;
}

const std::string& LayawayGroup::earliest_due() const
{
    // Needs at least one layaway, since the result is dereferenced unchecked.
    return std::ranges::min_element(layaways, {}, &Layaway::due_date)->due_date;
}

std::vector<LayawayGroup> group_layaways_by_customer(std::vector<Layaway> layaways)
{
    std::vector<LayawayGroup> groups;
    std::unordered_map<Id, std::size_t> places;
    for (Layaway& layaway : layaways) {
        // Customers 5, 9, 5 get the places 0, 1, 0. An index stays valid when `groups` grows,
        // where a pointer might not.
        const auto [place, is_new] = places.try_emplace(layaway.customer_id, groups.size());
        if (is_new)
            groups.push_back({.customer_id = layaway.customer_id, .customer_name = layaway.customer_name});
        groups[place->second].layaways.push_back(std::move(layaway));
    }
    return groups;
}

SortKey layaway_group_sort_key(const LayawayGroup& group, int column)
{
    switch (column) {
    case 0:
        return sort_text_key(group.customer_name);
    case 1:
        return std::ssize(group.layaways);
    case 2:
        return sort_text_key(classify_customer_zone(group.customer_name));
    case 3:
        return group.total();
    case 4:
        return group.remaining();
    case 5:
        return sort_text_key(group.earliest_due());
    default:
        return sort_text_key(summarize_layaways_status(group.layaways));
    }
}

} // namespace tendora
