/*
 * Nets one category's pieces in a single query, with 0 for an empty sum: 10 received, 3 sold and 2
 * set aside give 5. Only sales are limited by `since`.
 */
#include "db/inventario/movidas.h"

namespace tendora {

Result<std::int64_t> count_pieces_moved(Db& db, Id category, std::string_view since)
{
    return db.value<std::int64_t>(
        "SELECT (SELECT IFNULL(SUM(pieces),0) FROM stock_entries WHERE category_id=?1)"
        " - (SELECT IFNULL(SUM(i.qty),0) FROM sales s CROSS JOIN sale_items i ON i.sale_id=s.id"
        "  WHERE s.created_at>=?2 AND s.status='ok' AND i.category_id=?1)"
        " - (SELECT IFNULL(SUM(i.qty),0) FROM layaways l JOIN layaway_items i ON i.layaway_id=l.id"
        "  WHERE l.status='activo' AND i.category_id=?1)",
        category, since);
}

} // namespace tendora
