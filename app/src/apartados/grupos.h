/// The rows of the list: one for each customer, with all their layaways that search and tab let through.
#pragma once

#include "db/apartados/apartados.h"
#include "widgets/tabla.h"

#include <string>
#include <string_view>
#include <vector>

namespace tendora {

struct LayawayGroup {
    Id customer_id = 0;
    std::string customer_name;
    std::vector<Layaway> layaways; ///< never empty

    Cents total() const;
    Cents remaining() const;                 ///< of the active ones
    const std::string& earliest_due() const; ///< whatever their status
};

/// In the order in which each customer is first met.
std::vector<LayawayGroup> group_layaways_by_customer(std::vector<Layaway> layaways);

SortKey layaway_group_sort_key(const LayawayGroup& group, int column);

} // namespace tendora
