/*
 * Works out what a customer owes from credit sales, payments and an imported balance, and writes
 * the two things that staff change: limits and payments. No running balance is stored, so a
 * payment lowers the debt merely by being inserted as a movement, and a sale counts only while its
 * status is 'ok'. Both writers keep the change and its audit entry in one transaction, which is
 * committed last.
 */
#include "db/clientes/creditos.h"

#include "comun/codigos.h"
#include "comun/copia.h"
#include "comun/fechas.h"
#include "comun/texto.h"
#include "db/base/ajustes.h"
#include "db/base/bitacora.h"
#include "db/caja/asientos.h"
#include "db/caja/caja.h"
#include "db/clientes/clientes.h"
#include "db/clientes/cuentas.h"
#include "db/monedero/monedero.h"

#include <fmt/format.h>

namespace tendora {
namespace {

// Reads by position, so these six must stay in step with the column order of the SELECTs in
// build_customer_statement. The seventh and eighth columns there serve the sorting only.
StatementLine read_statement_line(const Row& row)
{
    return {
        .date = row.text(0),
        .description = row.text(1),
        .charge = row.integer(2),
        .payment = row.integer(3),
        .method = row.text(4),
        .user_name = row.text(5),
    };
}

} // namespace

Result<Cents> get_customer_credit_balance(Db& db, Id customer_id)
{
    // Each part has its own COALESCE because SUM over no rows is NULL, and a single NULL would
    // make the whole result NULL. Sales of 600,000 less payments of 500,000, with nothing
    // imported, give 100,000.
    return db.value<Cents>(R"(
        SELECT COALESCE((SELECT SUM(total) FROM sales WHERE customer_id=?1 AND kind='credito' AND status='ok'),0)
             - COALESCE((SELECT SUM(amount) FROM movements WHERE customer_id=?1 AND kind='abono_credito'),0)
             + COALESCE((SELECT imported_balance FROM customers WHERE id=?1),0))",
                           customer_id);
}

Result<std::optional<std::string>> get_customer_debt_since(Db& db, Id customer_id)
{
    const SqlValue choice[]{customer_id};
    auto accounts = TRY(read_credit_accounts(db, "customer_id=?1", choice));
    // A customer without account lines is missing from the map; the subscript then adds an empty
    // account, whose `since` is nullopt.
    return std::move(accounts[customer_id].since);
}

// A payment has a charge of 0, so `charge DESC` puts a purchase ahead of it within the same
// second. `source` and `number` settle the remaining ties, which keeps the order the same from
// call to call.
Result<std::vector<StatementLine>> build_customer_statement(Db& db, Id customer_id)
{
    // Within one second charges come first: a purchase before its first payment.
    return db.rows(R"(
        SELECT s.created_at AS at, 'Compra a crédito, ticket ' || s.id, s.total AS charge, 0, '', u.name,
               0 AS source, s.id AS number
            FROM sales s JOIN users u ON u.id=s.user_id WHERE s.customer_id=?1 AND s.kind='credito' AND s.status='ok'
        UNION ALL
        SELECT m.created_at, 'Abono', 0, m.amount, m.method, u.name, 1, m.id
            FROM movements m JOIN users u ON u.id=m.user_id WHERE m.customer_id=?1 AND m.kind='abono_credito'
        UNION ALL
        SELECT COALESCE(imported_since,created_at), 'Saldo del sistema anterior', imported_balance, 0, '',
               'importado', 2, 0
            FROM customers WHERE id=?1 AND imported_balance>0
        ORDER BY at, charge DESC, source, number)",
                   read_statement_line, customer_id);
}

Result<CreditDays> load_credit_day_settings(Db& db)
{
    const std::int64_t days = TRY(get_setting_within(db, "credit_days", 1, 365));
    // The term is read first because it is the ceiling of the warning: with a term of 2 and an
    // unreadable warning, the default of 3 comes out as 2.
    const std::int64_t warn_days = TRY(get_setting_within(db, "credit_warn_days", 0, days));
    return CreditDays{days, warn_days};
}

std::string describe_credit_limit(Cents limit)
{
    // A limit of 0 stands for no limit at all, not for a credit of nothing.
    return limit < 1 ? "Sin límite" : format_money(limit);
}

Result<void> check_credit_limit_permission(const User& user)
{
    if (!user.is_admin())
        return forbidden("pasar o cambiar el límite de crédito");
    return {};
}

Result<void> set_credit_limit(Db& db, const User& user, Id customer_id, Cents limit)
{
    if (!user.is_admin())
        return invalid("Solo administración puede cambiar el límite de crédito.");
    if (limit < 0 || limit > highest_amount)
        return invalid("El límite no es válido.");
    auto tx = TRY(Transaction::begin(db));
    const Customer customer = TRY(require_active_customer(db, customer_id));
    // Saving the same limit again succeeds, but changes no row and leaves no audit entry.
    if (limit == customer.credit_limit)
        return {};
    TRY(db.run("UPDATE customers SET credit_limit=?2 WHERE id=?1", customer_id, limit));
    TRY(write_audit(
        db, user.id, "limite_credito",
        fmt::format("{}: {} → {}", customer.name, format_money(customer.credit_limit), format_money(limit))));
    return tx.commit();
}

Result<Id> register_credit_payment(Db& db, const User& user, Id shift_id, Id customer_id, Cents amount,
                                   std::string_view method)
{
    // A copy would take the movement, and the till would refuse it when the customer has left.
    if (db.is_remote())
        return invalid(std::string(only_at_the_till));
    TRY(check_instalment(amount, method));
    auto tx = TRY(Transaction::begin(db));
    TRY(check_shift_open(db, shift_id));
    // Read in the transaction that also inserts the movement, so the balance checked is the one
    // that the payment reduces.
    const Cents balance = TRY(get_customer_credit_balance(db, customer_id));
    if (amount > balance)
        return invalid(fmt::format("El abono es mayor que el saldo ({}).", format_money(balance)));
    const Id id = TRY(insert_movement(
        db, {shift_id, user.id, now_timestamp(), MovementKind::credit_payment, customer_id}, method, amount));
    // Movement, wallet credit and audit entry stand or fall together: if one of them fails, TRY
    // returns before the commit is reached.
    TRY(earn_wallet_credit(db, user, customer_id, amount, std::nullopt, "Abono de crédito"));
    TRY(write_audit(db, user.id, "abono_credito",
                    fmt::format("Cliente {}: {} ({})", customer_id, format_money(amount), method)));
    TRY(tx.commit());
    return id;
}

} // namespace tendora
