/*
 * Turns a handful of COUNT and SUM queries into the Spanish summary lines. Each describe function
 * runs its queries through `query_count`, has `counted` choose between singular and plural, and
 * joins the parts with fmt. The credit line also adds up accounts that its caller has already
 * loaded. Nothing is kept between calls, so each line shows the store as it is then.
 */
#include "db/base/conteos.h"

#include "comun/dinero.h"
#include "comun/fechas.h"
#include "db/clientes/clientes.h"

#include <fmt/format.h>

namespace tendora {
namespace {

// The extra arguments are bound in order to ?1, ?2 and so on.
template <class... Args>
std::int64_t query_count(Db& db, std::string_view sql, const Args&... args)
{
    return db.value<std::int64_t>(sql, args...).value_or(0);
}

// Only exactly 1 takes the singular, so 0 reads "0 tickets".
std::string counted(std::int64_t count, std::string_view one, std::string_view many)
{
    return fmt::format("{} {}", format_thousands(count), count == 1 ? one : many);
}

} // namespace

std::string describe_user_counts(Db& db)
{
    const auto active = query_count(db, "SELECT COUNT(*) FROM users WHERE active=1");
    const auto admins = query_count(db, "SELECT COUNT(*) FROM users WHERE active=1 AND role='admin'");
    return fmt::format("{} · {} de administración", counted(active, "activo", "activos"), format_thousands(admins));
}

std::string describe_credit_counts(Db& db, const std::vector<CustomerRow>& accounts)
{
    Cents owed = 0;
    std::int64_t debtors = 0;
    // Only positive balances count. A customer with a balance of 0 or below is no debtor and does
    // not lower what the others owe.
    for (const CustomerRow& account : accounts)
        if (account.balance > 0) {
            owed = add_money(owed, account.balance);
            ++debtors;
        }
    const auto sales = query_count(db, "SELECT COUNT(*) FROM sales WHERE kind='credito' AND status='ok'");
    return fmt::format("{} con saldo · deben {} en total · {}", counted(debtors, "cliente", "clientes"),
                       format_money(owed), counted(sales, "venta a crédito", "ventas a crédito"));
}

std::string describe_ticket_counts(Db& db)
{
    const auto all = query_count(db, "SELECT COUNT(*) FROM sales");
    // Timestamps are text that begins with the date, so plain comparison works: "2026-03-05
    // 00:00:00" sorts after "2026-03-05" and before "2026-03-06". Cancelled tickets of the day are
    // included.
    const auto today = query_count(db, "SELECT COUNT(*) FROM sales WHERE created_at>=?1 AND created_at<?2",
                                   today_text(), date_in_days(1));
    const auto cancelled = query_count(db, "SELECT COUNT(*) FROM sales WHERE status='cancelada'");
    return fmt::format("{} · {} hoy · {}", counted(all, "ticket", "tickets"), format_thousands(today),
                       counted(cancelled, "cancelado", "cancelados"));
}

std::string describe_layaway_counts(Db& db)
{
    const auto active = query_count(db, "SELECT COUNT(*) FROM layaways WHERE status='activo'");
    // Overdue layaways are also among the active ones, so the parts do not add up to the total.
    // One that is due today is not yet overdue.
    const auto overdue =
        query_count(db, "SELECT COUNT(*) FROM layaways WHERE status='activo' AND due_date<?1", today_text());
    const auto delivered = query_count(db, "SELECT COUNT(*) FROM layaways WHERE status='liquidado'");
    const auto all = query_count(db, "SELECT COUNT(*) FROM layaways");
    return fmt::format("{} · {} · {} · {} en total", counted(active, "activo", "activos"),
                       counted(overdue, "vencido", "vencidos"), counted(delivered, "entregado", "entregados"),
                       format_thousands(all));
}

// For the wallet count, the unary plus in GROUP BY keeps SQLite from grouping by way of the
// customer index, which would visit the many rows of amount 0 too.
std::string describe_customer_counts(Db& db)
{
    const auto active = query_count(db, "SELECT COUNT(*) FROM customers WHERE active=1");
    // EXISTS counts a customer once, however many purchases there are. Unlike the other two
    // counts, this one includes inactive customers.
    const auto buyers = query_count(db, "SELECT COUNT(*) FROM customers c WHERE EXISTS"
                                        " (SELECT 1 FROM wallet WHERE customer_id=c.id AND kind='compra')");
    // Most of a wallet's rows only count a purchase, with an amount of 0.
    const auto with_wallet =
        query_count(db, "SELECT COUNT(*) FROM customers WHERE active=1 AND id IN (SELECT customer_id FROM wallet"
                        " WHERE amount<>0 GROUP BY +customer_id HAVING SUM(amount)>0)");
    return fmt::format("{} · {} con compras registradas · {} con monedero", counted(active, "cliente", "clientes"),
                       format_thousands(buyers), format_thousands(with_wallet));
}

std::string describe_stock_counts(Db& db)
{
    const auto categories = query_count(db, "SELECT COUNT(*) FROM categories WHERE active=1");
    // SUM over no rows gives NULL, which COALESCE turns into 0.
    const auto pieces = query_count(db, "SELECT COALESCE(SUM(stock),0) FROM categories WHERE active=1");
    return fmt::format("{} · {} en existencia", counted(categories, "categoría", "categorías"),
                       counted(pieces, "pieza", "piezas"));
}

} // namespace tendora
