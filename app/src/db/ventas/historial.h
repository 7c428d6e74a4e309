/// Tickets and layaways as one history, sorted over all that the shop has.
#pragma once

#include "db/apartados/apartados.h"
#include "db/ventas/ventas.h"

#include <cstddef>
#include <cstdint>
#include <vector>

namespace tendora {

enum class HistoryColumn { Number, Date, Cashier, Kind, Customer, Total, Status };

struct HistoryOrder {
    HistoryColumn column = HistoryColumn::Date;
    bool descending = true;
};

struct HistoryBeginning {
    std::vector<Sale> sales; ///< newest first
    std::vector<Layaway> layaways;
    std::int64_t count = 0; ///< of all that there are
};

/// The first `most` of all tickets and layaways in that order; where it finds two equal, the newer comes first.
/// Numbers come before texts, as in every table. By customer, tickets without one are the last to be taken: they
/// are most, and nobody looks for a name among them.
Result<HistoryBeginning> read_history(Db& db, HistoryOrder order, std::size_t most);

} // namespace tendora
