/*
 * Reads customers and their wallets from the till: a searchable list with the best balances first,
 * one customer's detail, and a name found by phone. Balances are not read from a stored figure but
 * summed from the wallet's movements. The list and the detail each hold a read transaction, so
 * that sums and rows agree. The reward rule comes from the till's settings, and its texts are
 * filled in only when it is on.
 */
#include "web/datos/clientes.h"

#include "comun/ajustes.h"
#include "comun/codigos.h"
#include "comun/fechas.h"
#include "comun/texto.h"

#include <fmt/core.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

namespace tendora::web {
namespace {

// Each `every` cents of purchases earn `reward` cents; both are at least 1 in a loaded rule.
struct WalletRule {
    Cents every;
    Cents reward;
};

struct WalletSums {
    Cents balance;
    Cents bought;
    Cents rewarded; ///< the part of `bought` that has had its reward
};

struct Account {
    Cents balance = 0;
    Cents bought = 0;
    std::int64_t purchases = 0;
};

// A key without a stored value gets the default from `default_setting`.
std::string read_till_setting(TillReader& till, std::string_view key)
{
    return till.value<std::string>("SELECT value FROM settings WHERE key=?1", key)
        .value_or(std::string(default_setting(key)));
}

/// 0 for what is no number above 0.
Cents read_money_setting(TillReader& till, std::string_view key)
{
    std::string text = read_till_setting(till, key);
    // Drops what people type around a figure: "$1,500.50" becomes "1500.50" and ends as 150050
    // cents.
    std::erase_if(text, [](char sign) { return sign == ' ' || sign == '$' || sign == ','; });
    const char* end = text.data() + text.size();
    double pesos = 0;
    // `from_chars` takes no leading plus, so it is stepped over. The whole text has to be a
    // number: "12abc" stops early and gives 0, and so does an empty text. `!(pesos > 0)` also
    // turns away NaN, which `pesos <= 0` would let through.
    if (std::from_chars(text.data() + text.starts_with('+'), end, pesos).ptr != end || !(pesos > 0))
        return 0;
    constexpr Cents limit = std::numeric_limits<Cents>::max();
    // Rounding a value that does not fit has no defined result, so it is capped first.
    return pesos * 100 >= static_cast<double>(limit) ? limit : std::llround(pesos * 100);
}

std::optional<WalletRule> load_wallet_rule(TillReader& till)
{
    const WalletRule rule{read_money_setting(till, "wallet_every"), read_money_setting(till, "wallet_reward")};
    // An amount that rounds to no cent at all also switches the rule off, so no text promises a
    // reward of nothing.
    if (read_till_setting(till, "wallet_on") != "1" || rule.every < 1 || rule.reward < 1)
        return std::nullopt;
    return rule;
}

// Cancelled purchases stay in the list and are only marked. The wallet's text is empty when none
// of it was used.
CustomerSaleRow read_purchase(const Row& row)
{
    const std::string kind = row.text(2);
    const Cents wallet_used = row.integer(4);
    return {.id = row.integer(0),
            .fecha = day_text_to_display(row.text(1)),
            .tipo = kind == SaleKind::layaway ? "Apartado entregado"
                                              : (kind == SaleKind::credit ? "A crédito" : "Venta"),
            .total_texto = format_money(row.integer(3)),
            .monedero_texto = wallet_used > 0 ? format_money(wallet_used) : "",
            .cancelada = row.text(5) == SaleStatus::cancelled};
}

std::string_view wallet_kind_text(std::string_view kind)
{
    constexpr std::pair<std::string_view, std::string_view> texts[] = {
        {WalletKind::reward, "Ganó"},
        {WalletKind::use, "Usó para pagar"},
        {WalletKind::correction, "Corrección"},
        {WalletKind::lost_reward, "Se le quitó (cancelación)"},
        {WalletKind::refund, "Le regresó (cancelación)"},
    };
    for (const auto& [code, text] : texts)
        if (code == kind)
            return text;
    // A kind that the table lacks still gets a readable word.
    return "Movimiento";
}

WalletMovementRow read_wallet_movement(const Row& row)
{
    const std::string kind = row.text(1);
    const Cents amount = row.integer(2);
    const std::string note = row.text(4);
    std::string what(wallet_kind_text(kind));
    // A correction shows its note instead of a ticket; other kinds, and a correction without a
    // note, name the ticket if there is one, as in "Usó para pagar · ticket 15".
    if (kind == WalletKind::correction && !note.empty())
        what += ": " + note;
    else if (const auto sale = row.maybe_integer(3))
        what += fmt::format(" · ticket {}", *sale);
    return {day_text_to_display(row.text(0)), what, format_money(amount), amount >= 0};
}

Result<WalletSums> sum_wallet(TillReader& till, std::int64_t customer)
{
    // The sums always give one row, and COALESCE makes them 0 for a customer without movements.
    // Rewards given and rewards taken back go into the same sum.
    return till.row(
        "SELECT COALESCE(SUM(amount),0), COALESCE(SUM(base) FILTER (WHERE kind='compra'),0),"
        " COALESCE(SUM(base) FILTER (WHERE kind IN ('premio','quita')),0) FROM wallet WHERE customer_id=?1",
        [](const Row& row) { return WalletSums{row.integer(0), row.integer(1), row.integer(2)}; }, customer);
}

/// The listed customers are the best ones, whose rows lie all over both tables: going through each table once is
/// several times faster than following its index.
Result<std::unordered_map<std::int64_t, Account>> sum_all_accounts(TillReader& till)
{
    std::unordered_map<std::int64_t, Account> accounts;
    // `base` counts as bought only in purchase rows, the same rule as in `sum_wallet`; the two
    // must change together, or list and detail would disagree.
    TRY(till.each_row("SELECT customer_id, amount, iif(kind='compra', base, 0) FROM wallet", [&](const Row& row) {
        Account& account = accounts[row.integer(0)];
        account.balance = add_money(account.balance, row.integer(1));
        account.bought = add_money(account.bought, row.integer(2));
    }));
    // Cancelled sales are not counted. A customer with sales but no wallet movements gets an
    // account here.
    TRY(till.each_row("SELECT customer_id FROM sales NOT INDEXED WHERE customer_id IS NOT NULL AND status='ok'",
                      [&](const Row& row) { ++accounts[row.integer(0)].purchases; }));
    return accounts;
}

std::string describe_next_reward(const WalletRule& rule, const WalletSums& sums)
{
    // With a reward per $500.00, $1,200.00 bought and $1,000.00 already rewarded, $200.00 count
    // towards the next one and $300.00 are missing. The floor of 0 below covers purchases that
    // already exceed a full step.
    const Cents missing = subtract_money(rule.every, subtract_money(sums.bought, sums.rewarded));
    return fmt::format("Le faltan {} en compras para ganar {}.", format_money(std::max<Cents>(0, missing)),
                       format_money(rule.reward));
}

} // namespace

ReadResult<CustomerWalletPage> list_customers_with_wallet(TillReader& till, std::string_view search,
                                                          std::int64_t most)
{
    const auto reading = TRY(ReadTransaction::begin(till));
    auto accounts = TRY(sum_all_accounts(till));
    CustomerWalletPage page;
    const auto add = [&](const Row& row) {
        // Indexing makes a zero account for a customer who has neither movements nor sales.
        const Account& account = accounts[row.integer(0)];
        ++page.total;
        page.con_monedero += account.balance > 0;
        // The search only decides who is listed; the two counts above cover all active customers.
        if (row.flag(3))
            page.lista.push_back({row.integer(0), row.text(1), row.text(2), account.balance,
                                  format_money(account.balance), format_money(account.bought), account.purchases});
    };
    TRY(till.each_row("SELECT id, name, phone, name LIKE ?1 ESCAPE '\\' OR digits(phone) LIKE ?1 ESCAPE '\\'"
                      " FROM customers WHERE active=1 ORDER BY name",
                      add, like_pattern(search)));
    // Customers with equal balances keep the query's order by name. The cut has to follow the
    // sort, or it would keep the first names instead of the highest balances.
    std::ranges::stable_sort(page.lista, std::greater(), &CustomerWalletRow::monedero);
    page.lista.resize(std::min(page.lista.size(), static_cast<std::size_t>(most)));
    if (const auto rule = load_wallet_rule(till))
        page.regla = fmt::format("{} de monedero por cada {} en compras", format_money(rule->reward),
                                 format_money(rule->every));
    return page;
}

ReadResult<std::optional<CustomerDetail>> load_customer_detail(TillReader& till, std::int64_t id, std::int64_t most)
{
    const auto reading = TRY(ReadTransaction::begin(till));
    // Inactive customers are found too, unlike in the list. An unknown id gives an empty optional,
    // not an error.
    auto customer = TRY(till.maybe_row(
        "SELECT name, phone FROM customers WHERE id=?1",
        [&](const Row& row) { return CustomerDetail{.id = id, .nombre = row.text(0), .telefono = row.text(1)}; },
        id));
    if (!customer)
        return std::nullopt;
    // Summed over all movements, whereas the two lists below stop at `most` rows.
    const WalletSums sums = TRY(sum_wallet(till, id));
    customer->monedero_texto = format_money(sums.balance);
    customer->comprado_texto = format_money(sums.bought);
    if (const auto rule = load_wallet_rule(till))
        customer->falta = describe_next_reward(*rule, sums);
    customer->compras = TRY(till.rows("SELECT id, created_at, kind, total, wallet_used, status FROM sales"
                                      " WHERE customer_id=?1 ORDER BY id DESC LIMIT ?2",
                                      read_purchase, id, most));
    // Purchase rows are left out here, since the sales are already listed in `compras`.
    customer->movimientos = TRY(till.rows("SELECT created_at, kind, amount, sale_id, note FROM wallet"
                                          " WHERE customer_id=?1 AND kind<>'compra' ORDER BY id DESC LIMIT ?2",
                                          read_wallet_movement, id, most));
    return customer;
}

ReadResult<std::optional<std::string>> find_customer_name_by_phone(TillReader& till, std::string_view phone)
{
    // A stored "+525512345678" is found by "5512345678", but "55 1234 5678" is not, as blanks are
    // not removed. Customers without a phone are skipped, so an empty `phone` cannot match them.
    // Where several share a number, the lowest id wins.
    return TRY(till.maybe_value<std::string>("SELECT name FROM customers WHERE active=1 AND phone<>''"
                                             " AND (phone=?1 OR substr(phone,-10)=?1) ORDER BY id LIMIT 1",
                                             phone));
}

} // namespace tendora::web
