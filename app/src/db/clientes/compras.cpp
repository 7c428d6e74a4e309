/*
 * Reads a customer's sales whatever their status: the newest ids are picked first, then the detail
 * of each sale is loaded by its id, one further read per sale.
 */
#include "db/clientes/compras.h"

namespace tendora {

Result<std::vector<SaleDetail>> list_customer_recent_sales(Db& db, Id customer_id, std::int64_t count)
{
    const auto ids = TRY(
        db.values<Id>("SELECT id FROM sales WHERE customer_id=?1 ORDER BY id DESC LIMIT ?2", customer_id, count));
    std::vector<SaleDetail> sales;
    for (const Id id : ids) {
        auto sale = TRY(get_sale_detail(db, id));
        // An id without a detail is passed over, so the list can be shorter than `count`.
        if (sale)
            sales.push_back(std::move(*sale));
    }
    return sales;
}

Result<std::int64_t> count_customer_sales(Db& db, Id customer_id)
{
    return db.value<std::int64_t>("SELECT COUNT(*) FROM sales WHERE customer_id=?1", customer_id);
}

} // namespace tendora
