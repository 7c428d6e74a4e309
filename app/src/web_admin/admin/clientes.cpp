/*
 * Turns the phone's customer requests into calls to the store and words the results as JSON. The
 * reading operations gather rows first and only then build the page, so a failed query ends the
 * request through TRY before any part of an answer exists. The customer list gets its wallet
 * balances from one map, read once per request and used both to filter and to fill the rows. The
 * changing operations pass the body's values on and reach their closing sentence only if the store
 * accepted the change.
 */
#include "db/clientes/clientes.h"

#include "comun/texto.h"
#include "db/caja/caja.h"
#include "db/clientes/creditos.h"
#include "db/monedero/monedero.h"
#include "web_admin/admin/operaciones.h"

#include <fmt/format.h>

namespace tendora::web_admin {
namespace {

// Used when the request names no number of rows of its own.
constexpr std::int64_t most_customers = 1000;
// Shared by the credit statement and the wallet history of a customer's page.
constexpr std::size_t most_lines = 100;
constexpr std::size_t longest_search = 1000; // SQLite fails on a pattern of 50,000 bytes

// A customer with no entry in the wallet map is shown with 0. The contains check has to come
// first, since at would throw for a missing id.
Json customer_list_rows(std::span<const CustomerRow> customers, const WalletBalances& wallets)
{
    Json rows = Json::array();
    for (const CustomerRow& customer : customers)
        rows.push_back({
            {"id", customer.id},
            {"nombre", customer.name},
            {"telefono", customer.phone},
            {"limite", customer.credit_limit},
            {"saldo", customer.balance},
            {"debe_desde", text_or_null(customer.debt_since)},
            {"apartados", customer.active_layaways},
            {"monedero", wallets.contains(customer.id) ? wallets.at(customer.id) : 0},
        });
    return rows;
}

/// The newest first.
Json collect_statement_rows(std::span<const StatementLine> statement)
{
    Json rows = Json::array();
    // Walks backwards because the statement ends with its newest line. Of 250 lines it takes the
    // 250th down to the 151st, so the limit drops the oldest.
    for (auto line = statement.rbegin(); line != statement.rend() && rows.size() < most_lines; ++line)
        rows.push_back({
            {"fecha", line->date},
            {"que", line->description},
            {"cargo", line->charge},
            {"abono", line->payment},
            {"forma", line->method},
            {"quien", line->user_name},
        });
    return rows;
}

Json wallet_history_rows(std::span<const WalletEntry> history)
{
    Json rows = Json::array();
    // Taken from the front, unlike the credit statement. The min is needed because asking a span
    // for more entries than it has is undefined: 30 entries give 30 rows, 250 give 100.
    for (const WalletEntry& entry : history.first(std::min(history.size(), most_lines)))
        rows.push_back({
            {"fecha", entry.created_at},
            {"tipo", wallet_kind_label(entry.kind)},
            {"monto", entry.amount},
            {"nota", entry.note},
            {"quien", entry.user_name},
        });
    return rows;
}

Json same_phone_rows(std::span<const CustomerName> customers)
{
    Json rows = Json::array();
    for (const CustomerName& customer : customers)
        rows.push_back({{"id", customer.id}, {"nombre", customer.name}});
    return rows;
}

// One page of customers, with the number that matched before the page was cut.
struct FoundCustomers {
    std::vector<CustomerRow> first;
    std::int64_t count = 0; ///< in all
};

// Works in one of two ways. Without filters the database cuts the list and counts the matches by
// itself; with a filter all matches are read, and the counting and cutting are done here.
Result<FoundCustomers> find_customers(Db& db, const Busqueda& search, const WalletBalances& wallets)
{
    const std::string sought = first_characters(trim(search.buscar), longest_search);
    // A negative number becomes 0. Were it kept, min(most, count) below would be negative, and
    // resize would take it for an enormous size.
    const std::int64_t most = std::max<std::int64_t>(0, search.cuantos.value_or(most_customers));
    if (!search.solo_deuda && !search.solo_monedero) { // then only the accounts that are shown need to be read
        auto first = TRY(list_customers(db, sought, most, false));
        const std::int64_t count = TRY(count_customers(db, sought));
        return FoundCustomers{std::move(first), count};
    }

    // Read without a limit because the wallet filter runs only afterwards: a limit here could drop
    // customers with money in their wallet before they are looked at, and the count would be
    // short.
    auto all = TRY(list_customers(db, sought, no_limit, search.solo_deuda));
    if (search.solo_monedero)
        std::erase_if(all, [&](const CustomerRow& customer) {
            // Wallets that are missing, empty or below zero all count as having nothing.
            const auto wallet = wallets.find(customer.id);
            return wallet == wallets.end() || wallet->second <= 0;
        });
    // Counted after the filter and before the cut: with 40 matches and 25 wanted, 25 rows go out
    // and the count stays 40.
    const std::int64_t count = std::ssize(all);
    // The min keeps resize from growing the list, which would pad it with blank customers.
    all.resize(std::min(most, count));
    return FoundCustomers{std::move(all), count};
}

} // namespace

// The body is optional, so a request that sends null gets the unfiltered list.
Answer show_customers(Db& db, const User&, const std::optional<Busqueda>& body)
{
    const Busqueda search = body.value_or(Busqueda{});
    const WalletBalances wallets = TRY(list_wallet_balances(db));
    const FoundCustomers customers = TRY(find_customers(db, search, wallets));
    const WalletConfig wallet = TRY(load_wallet_config(db));
    Json page{{"clientes", customer_list_rows(customers.first, wallets)}, {"monedero_activo", wallet.on}};
    if (search.cuantos)
        page["total"] = customers.count;
    return page;
}

// A customer who is no longer active gets the same answer as one who doesn't exist. Both are
// checked before the longer queries.
Answer show_customer(Db& db, const User&, const SoloId& body)
{
    const auto customer = TRY(get_customer(db, body.id));
    const bool active = TRY(is_customer_active(db, body.id));
    if (!customer || !active)
        return web::missing("ese cliente");
    const auto statement = TRY(build_customer_statement(db, body.id));
    const auto history = TRY(list_wallet_history(db, body.id));
    const auto same_phone = TRY(list_same_phone_customers(db, body.id));
    const Cents balance = TRY(get_customer_credit_balance(db, body.id));
    const auto debt_since = TRY(get_customer_debt_since(db, body.id));
    const Cents purchases = TRY(sum_wallet_purchases(db, body.id));
    const Cents wallet = TRY(get_wallet_balance(db, body.id));
    // The page tells whether a shift is open because take_credit_payment refuses without one.
    const auto shift = TRY(get_open_shift(db));
    return Json{
        {"id", customer->id},
        {"nombre", customer->name},
        {"telefono", customer->phone},
        {"direccion", customer->address},
        {"notas", customer->notes},
        {"limite", customer->credit_limit},
        {"saldo", balance},
        {"debe_desde", text_or_null(debt_since)},
        {"compras", purchases},
        {"monedero", wallet},
        {"credito", collect_statement_rows(statement)},
        {"movimientos_monedero", wallet_history_rows(history)},
        {"mismo_telefono", same_phone_rows(same_phone)},
        {"turno_abierto", shift.has_value()},
    };
}

Answer edit_customer(Db& db, const User& user, const ClienteDatos& body)
{
    // Read only for its credit limit, which stays when the body leaves it out. A new customer has
    // nothing stored and starts at 0.
    const auto stored = TRY(get_customer(db, body.id));
    const CustomerInput input{
        .id = body.id,
        .name = body.nombre,
        .phone = body.telefono,
        .address = body.direccion,
        .notes = body.notas,
        .credit_limit = body.limite.value_or(stored ? stored->credit_limit : 0),
    };
    const Id id = TRY(save_customer(db, user, input));
    return done("Cliente guardado.", {{"id", id}});
}

Answer change_credit_limit(Db& db, const User& user, const Limite& body)
{
    TRY(set_credit_limit(db, user, body.id, body.limite));
    return done("Límite de crédito actualizado.");
}

Answer join_customers(Db& db, const User& user, const Unir& body)
{
    TRY(merge_customers(db, user, body.conservar, body.otro));
    return done("Clientes unidos en uno solo.");
}

Answer remove_customer(Db& db, const User& user, const SoloId& body)
{
    TRY(delete_customer(db, user, body.id));
    return done("Cliente desactivado.");
}

Answer take_credit_payment(Db& db, const User& user, const Abono& body)
{
    // Has to come first: the payment is booked on this shift, and without one the request ends
    // here with nothing registered.
    const Id shift = TRY(require_open_shift(db));
    TRY(register_credit_payment(db, user, shift, body.cliente, body.monto, body.forma));
    return done(fmt::format("Abono de {} registrado.", format_money(body.monto)));
}

Answer correct_wallet(Db& db, const User& user, const Monedero& body)
{
    // The amount keeps its sign, so a correction of -300 takes 3.00 off the wallet.
    TRY(adjust_wallet(db, user, body.cliente, body.monto, body.nota));
    return done("Monedero corregido.");
}

} // namespace tendora::web_admin
