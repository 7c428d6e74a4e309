/*
 * Reads and writes the customers table and adds to each listed customer the credit account that is
 * summed separately. Lists take two steps, the customers by SQL and then their accounts in memory,
 * under one read transaction so that both show the same state. Saving, merging and deleting check
 * and write inside one transaction, add an audit entry and commit last, so an error on the way
 * returns before the commit. Merging and deleting both end in active=0, which the lists filter on
 * while get_customer does not.
 */
#include "db/clientes/clientes.h"

#include "comun/fechas.h"
#include "comun/telefono.h"
#include "comun/texto.h"
#include "db/base/bitacora.h"
#include "db/clientes/creditos.h"
#include "db/clientes/cuentas.h"
#include "db/papelera/papelera.h"
#include "db/usuarios/usuarios.h"

#include <fmt/format.h>

#include <algorithm>

namespace tendora {
namespace {

// Reads by position: a query that uses it must select id, name, phone, address, notes and
// credit_limit first, in this order. read_customer_row takes the layaway count from the seventh
// column.
Customer read_customer(const Row& row)
{
    return {
        .id = row.integer(0),
        .name = row.text(1),
        .phone = row.text(2),
        .address = row.text(3),
        .notes = row.text(4),
        .credit_limit = row.integer(5),
    };
}

/// Still without their accounts. ?1 is the search, ?2 how many at most.
constexpr std::string_view select_customers = R"(
    SELECT id, name, phone, address, notes, credit_limit, COALESCE(put_aside.layaways,0)
    FROM customers
    LEFT JOIN (SELECT customer_id, COUNT(*) AS layaways FROM layaways WHERE status='activo'
               GROUP BY customer_id) put_aside ON put_aside.customer_id=customers.id
    WHERE active=1 AND (name LIKE ?1 ESCAPE '\' OR digits(phone) LIKE ?1 ESCAPE '\') ORDER BY name, id LIMIT ?2)";

// The balance of 0 and the missing date are only placeholders until add_accounts fills them in.
CustomerRow read_customer_row(const Row& row)
{
    return {read_customer(row), 0, row.integer(6), std::nullopt};
}

Result<CreditAccounts> read_accounts_of(Db& db, std::span<const CustomerRow> customers)
{
    constexpr std::size_t few = 1000; // one pass over everybody's lines is quicker than looking up those of more
    if (customers.size() > few)
        return read_credit_accounts(db, "customer_id IS NOT NULL");
    // The ids are bound as one JSON array, so the SQL stays the same for any number of customers.
    // Customers 3 and 7 give "[3,7]"; an empty list gives "[]", which matches nobody.
    std::string ids;
    for (const CustomerRow& customer : customers)
        ids += fmt::format("{}{}", ids.empty() ? "" : ",", customer.id);
    const SqlValue list[]{fmt::format("[{}]", ids)};
    return read_credit_accounts(db, "customer_id IN (SELECT value FROM json_each(?1))", list);
}

// Takes the accounts by value because the dates are moved out of them. A customer may therefore
// stand only once in the list, or the second row would get a date already moved away.
void add_accounts(std::vector<CustomerRow>& customers, CreditAccounts accounts)
{
    for (CustomerRow& customer : customers) {
        CreditAccount& account = accounts[customer.id];
        customer.balance = account.balance;
        customer.debt_since = std::move(account.since);
    }
}

// Expects the phone already trimmed. An empty one passes before the search for owners, so that any
// number of customers can do without a phone.
Result<void> check_phone(Db& db, Id customer_id, std::string_view phone)
{
    if (phone.size() > most_phone_digits || keep_digits(phone) != phone)
        return invalid(fmt::format("El teléfono solo lleva números (hasta {}).", most_phone_digits));
    if (phone.empty())
        return {};
    // Only the last phone_digits digits are compared, so a prefix does not hide a shared number:
    // with ten, 526141234567 is looked up as 6141234567. The min keeps the subtraction from
    // wrapping around on a shorter phone, which is looked up whole.
    const auto owners =
        TRY(list_phone_owners(db, phone.substr(phone.size() - std::min(phone.size(), phone_digits))));
    // The customer's own row does not count, or nobody could be saved again with the phone they
    // have.
    for (const CustomerName& owner : owners)
        if (owner.id != customer_id)
            return invalid(
                fmt::format("Ese teléfono ya es de {}. Cada cliente necesita su propio teléfono.", owner.name));
    return {};
}

Result<void> check_customer(Db& db, const User& user, const CustomerInput& input)
{
    if (trim(input.name).empty())
        return invalid("Escribe el nombre del cliente.");
    TRY(check_phone(db, input.id, trim(input.phone)));
    if (input.credit_limit < 0 || input.credit_limit > highest_amount)
        return invalid("El límite de crédito no es válido.");
    // For a new customer this stays at the default limit of 0, so giving any other limit at once
    // needs the same permission as changing one later. An id that is not stored fails here, before
    // anything is written.
    Customer before;
    if (input.id != 0)
        before = TRY(require_customer(db, input.id));
    if (input.credit_limit != before.credit_limit)
        return check_credit_limit_permission(user);
    return {};
}

/// As they are stored.
Customer tidy(const CustomerInput& input)
{
    // Filled by position, so the order must follow the fields of Customer; two swapped texts would
    // still compile. Only the name has its letters changed, the other texts just lose their outer
    // spaces.
    return {input.id,
            proper_case_name(input.name),
            std::string(trim(input.phone)),
            std::string(trim(input.address)),
            std::string(trim(input.notes)),
            input.credit_limit};
}

// The binding follows the field order of Customer as well. In the UPDATE ?1 is the id and the name
// ?2; the INSERT binds no id, so there the name is ?1. An update leaves active and created_at
// alone and relies on check_customer having found the row.
Result<Id> write_customer(Db& db, const Customer& customer)
{
    const auto& [id, name, phone, address, notes, credit_limit] = customer;
    if (id != 0) {
        TRY(db.run("UPDATE customers SET name=?2,phone=?3,address=?4,notes=?5,credit_limit=?6 WHERE id=?1", id,
                   name, phone, address, notes, credit_limit));
        return id;
    }
    TRY(db.run("INSERT INTO customers(name,phone,address,notes,credit_limit,created_at) VALUES(?1,?2,?3,?4,?5,?6)",
               name, phone, address, notes, credit_limit, now_timestamp()));
    return db.last_insert_id();
}

Result<void> retire_customer(Db& db, Id id)
{
    return db.run("UPDATE customers SET active=0 WHERE id=?1", id);
}

/// Returns how many there were.
Result<std::int64_t> move_records(Db& db, Id keep_id, Id other_id)
{
    std::int64_t moved = 0;
    for (const std::string_view table : {"sales", "movements", "layaways", "wallet"}) {
        TRY(db.run(fmt::format("UPDATE {} SET customer_id=?1 WHERE customer_id=?2", table), keep_id, other_id));
        // changes() tells only of the latest statement, so it has to be added up after each table.
        moved += db.changes();
    }
    return moved;
}

/// Or a deleted ticket would come back with its debt on somebody whom no list shows.
Result<void> move_deleted_records(Db& db, Id keep_id, Id other_id)
{
    return db.run("UPDATE trash_rows SET val=?1 WHERE col='customer_id' AND val=?2"
                  " AND trash_id IN (SELECT id FROM trash WHERE restored_at IS NULL)",
                  keep_id, other_id);
}

/// The joined debt runs from the earlier date; a date without a debt behind it counts for nothing.
Result<void> move_imported_debt(Db& db, Id keep_id, Id other_id)
{
    // 10000 since 2025-12-01 joined with 30000 since 2025-06-01 gives 40000 since 2025-06-01.
    // Without an imported debt on the other side nothing is touched; with none on either, SUM over
    // no rows would write NULL.
    TRY(db.run("UPDATE customers SET (imported_balance, imported_since) ="
               " (SELECT SUM(imported_balance), MIN(imported_since) FROM customers"
               "  WHERE id IN (?1,?2) AND imported_balance<>0)"
               " WHERE id=?1 AND (SELECT imported_balance FROM customers WHERE id=?2)<>0",
               keep_id, other_id));
    // Must follow the sum, which still reads this balance. Left in place, the debt would stand on
    // both customers.
    return db.run("UPDATE customers SET imported_balance=0 WHERE id=?1", other_id);
}

Result<void> combine_details(Db& db, const Customer& kept, const Customer& other)
{
    // The outer trim takes away the line break that remains when one of the two has no notes.
    const std::string notes = fmt::format("{}\n{}", trim(kept.notes), trim(other.notes));
    return db.run("UPDATE customers SET notes=?2, address=?3, phone=?4, credit_limit=?5 WHERE id=?1", kept.id,
                  trim(notes), trim(kept.address).empty() ? other.address : kept.address,
                  trim(kept.phone).empty() ? other.phone : kept.phone,
                  std::max(kept.credit_limit, other.credit_limit));
}

} // namespace

Result<std::optional<Customer>> get_customer(Db& db, Id id)
{
    return db.maybe_row("SELECT id,name,phone,address,notes,credit_limit FROM customers WHERE id=?1", read_customer,
                        id);
}

Result<Customer> require_customer(Db& db, Id id)
{
    auto customer = TRY(get_customer(db, id));
    if (!customer)
        return not_found("el cliente");
    return std::move(*customer);
}

YesOrNo is_customer_active(Db& db, Id id)
{
    const auto count = TRY(db.value<std::int64_t>("SELECT COUNT(*) FROM customers WHERE id=?1 AND active=1", id));
    return count > 0;
}

Result<Customer> require_active_customer(Db& db, Id id)
{
    if (!TRY(is_customer_active(db, id)))
        return not_found("el cliente");
    return require_customer(db, id);
}

// The debtors come from list_open_accounts, which opens its own read transaction, so that branch
// is finished before one is begun here. The limit is applied after the overpaid accounts are
// dropped, or these would take up places of debtors.
Result<std::vector<CustomerRow>> list_customers(Db& db, std::string_view search, std::int64_t limit,
                                                bool only_debtors)
{
    if (only_debtors) {
        auto debtors = TRY(list_open_accounts(db, search));
        std::erase_if(debtors, [](const CustomerRow& customer) { return customer.balance < 0; });
        // Without the min, a limit above the number of debtors would make resize append blank
        // customers.
        debtors.resize(std::min(debtors.size(), static_cast<std::size_t>(limit)));
        return debtors;
    }
    const auto reading = TRY(ReadTransaction::begin(db));
    auto customers = TRY(db.rows(select_customers, read_customer_row, like_pattern(search), limit));
    add_accounts(customers, TRY(read_accounts_of(db, customers)));
    return customers;
}

// The condition has to stay the same as in select_customers, or the count would not agree with the
// list.
Result<std::int64_t> count_customers(Db& db, std::string_view search)
{
    return db.value<std::int64_t>("SELECT COUNT(*) FROM customers WHERE active=1"
                                  " AND (name LIKE ?1 ESCAPE '\\' OR digits(phone) LIKE ?1 ESCAPE '\\')",
                                  like_pattern(search));
}

Result<std::vector<CustomerRow>> list_open_accounts(Db& db, std::string_view search)
{
    constexpr std::int64_t all = -1; // who owes shows only once everybody's account is summed
    const auto reading = TRY(ReadTransaction::begin(db));
    // SQLite takes a negative LIMIT as none.
    auto customers = TRY(db.rows(select_customers, read_customer_row, like_pattern(search), all));
    add_accounts(customers, TRY(read_credit_accounts(db, "customer_id IS NOT NULL")));
    std::erase_if(customers, [](const CustomerRow& customer) { return customer.balance == 0; });
    // The dates are text with the year first, so they sort by age, and an account without a date
    // comes before all of them. Stable, so customers with the same date stay in the order by name
    // that the query gave.
    std::ranges::stable_sort(customers, {}, &CustomerRow::debt_since);
    return customers;
}

std::vector<CustomerRow> filter_customers(std::span<const CustomerRow> rows, std::string_view search)
{
    // Name and search are put into the same form before they are compared, while the phone is
    // reduced to its digits, so its spaces and dashes do not matter. An empty search is contained
    // in every row and keeps them all, in their order.
    const std::string sought = to_search_form(spell_sought_phone(trim(search)));
    std::vector<CustomerRow> found;
    for (const CustomerRow& row : rows)
        if (to_search_form(row.name).contains(sought) || keep_digits(row.phone).contains(sought))
            found.push_back(row);
    return found;
}

Result<Id> save_customer(Db& db, const User& user, const CustomerInput& input)
{
    // Checked under the lock, or the till and a phone could both give away one number.
    auto tx = TRY(Transaction::begin(db));
    TRY(check_customer(db, user, input));
    const Customer customer = tidy(input);
    // Compares what would be stored, so an edit that adds only outer spaces counts as no change.
    // It then returns without a write or an audit entry. With id 0 there is nothing stored to be
    // equal to, and the customer is created.
    if (TRY(get_customer(db, input.id)) == customer)
        return input.id;
    const Id id = TRY(write_customer(db, customer));
    TRY(write_audit(db, user.id, "cliente",
                    fmt::format("{} (límite {})", trim(input.name), format_money(input.credit_limit))));
    TRY(tx.commit());
    return id;
}

Result<Id> register_customer_by_phone(Db& db, const User& user, std::string_view name, std::string_view phone)
{
    const std::string digits = keep_phone_digits(phone);
    if (digits.size() != phone_digits)
        return invalid(fmt::format("El teléfono debe tener {} números.", phone_digits));
    // The id stays 0, so this creates a customer, and the limit stays 0, so an employee needs no
    // permission for it.
    return save_customer(db, user, {.name = std::string(name), .phone = digits});
}

Result<void> merge_customers(Db& db, const User& user, Id keep_id, Id other_id)
{
    TRY(require_permission(db, user, Permission::Settings));
    if (keep_id == other_id)
        return invalid("Elige dos clientes distintos.");
    auto tx = TRY(Transaction::begin(db));
    // Only the one who is kept must be active; the other merely has to exist. Both are read before
    // anything moves, because combine_details and the audit entry need their details as they were.
    const Customer kept = TRY(require_active_customer(db, keep_id));
    const auto other = TRY(get_customer(db, other_id));
    if (!other)
        return not_found("el cliente a unir");
    const std::int64_t moved = TRY(move_records(db, keep_id, other_id));
    TRY(move_deleted_records(db, keep_id, other_id));
    TRY(move_imported_debt(db, keep_id, other_id));
    TRY(combine_details(db, kept, *other));
    TRY(retire_customer(db, other_id));
    TRY(write_audit(db, user.id, "clientes_unidos",
                    fmt::format("{} (cliente {}) unido a {} (cliente {}): {} registros", other->name, other_id,
                                kept.name, keep_id, moved)));
    return tx.commit();
}

Result<void> delete_customer(Db& db, const User& user, Id id)
{
    auto tx = TRY(Transaction::begin(db));
    const Customer customer = TRY(require_active_customer(db, id)); // or they would lie in the bin twice
    // Any balance other than 0 counts, so an employee cannot delete a customer who has overpaid
    // either.
    const Cents balance = TRY(get_customer_credit_balance(db, id));
    if (balance != 0 && !user.is_admin())
        return invalid("No se puede borrar: tiene saldo pendiente. Solo administración puede borrarlo.");
    const Id entry = TRY(create_trash_entry(db, user, "cliente", fmt::format("Cliente {}", customer.name)));
    // Has to come before retire_customer, so that the row is copied while it is still active.
    TRY(snapshot_rows_to_trash(db, entry, "customers", "id=?1", id));
    TRY(retire_customer(db, id));
    const std::string owing = balance != 0 ? fmt::format(" con saldo de {}", format_money(balance)) : "";
    TRY(write_audit(db, user.id, "cliente", fmt::format("Baja de cliente {}{}", id, owing)));
    return tx.commit();
}

Result<void> insert_demo_customer(Db& db, std::string_view name, std::string_view phone)
{
    return db.run("INSERT INTO customers(name,phone,created_at) VALUES(?1,?2,'2026-01-01')", name, phone);
}

} // namespace tendora
