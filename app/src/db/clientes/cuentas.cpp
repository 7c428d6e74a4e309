/*
 * Rebuilds credit accounts from their lines. One query gathers sales, payments and imported
 * balances as signed changes of the debt, grouped by customer in memory; each group is then
 * summed, and its date is sought among the lines after the last moment at which nothing was owed.
 * If those lines give no date, or nothing is owed, the whole account is searched.
 */
#include "db/clientes/cuentas.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <utility>
#include <vector>

namespace tendora {
namespace {

/// "2026-03-05 10:00:00" without memory of its own: an old shop's accounts have hundreds of thousands of lines.
class Stamp {
public:
    // Copies at most 19 characters, so the last byte stays zero and `text` can read up to it. A
    // shorter text is padded with zeros and sorts before a longer one with the same beginning:
    // "2026-01-01" precedes "2026-01-01 10:00:00".
    explicit Stamp(std::string_view text) { text.copy(m_text.data(), m_text.size() - 1); }

    std::string text() const { return m_text.data(); }
    auto operator<=>(const Stamp&) const = default;

private:
    std::array<char, 20> m_text{};
};

struct Line {
    // The query in read_credit_accounts writes these values as the numbers 0 to 3, so their order
    // must not change.
    enum Source { Purchase, Payment, Imported, ImportedUndated }; // the last has its customer's date

    Stamp at;
    Cents change = 0; ///< of the debt
    Source source = Purchase;
};

/// An imported debt has the older date, whatever was bought meanwhile.
std::optional<std::string> find_first_debt(std::span<const Line> lines)
{
    const Line* first = nullptr;
    for (const Line& line : lines) {
        if (line.source == Line::Imported)
            return line.at.text();
        // Payments and undated imports are passed over: neither tells when a debt began. With
        // nothing else there, the result is nullopt.
        if (line.source == Line::Purchase && (!first || line.at < first->at))
            first = &line;
    }
    return first ? std::optional(first->at.text()) : std::nullopt;
}

/// What came after the account was last settled. At one moment, a purchase comes before its first payment.
std::span<const Line> find_open_lines(std::vector<Line>& lines)
{
    // The negated change puts the largest increase first within one moment. Otherwise a payment
    // made with its purchase would come first and could make the account look settled too early.
    std::ranges::sort(lines, {}, [](const Line& line) { return std::pair(line.at, -line.change); });
    Cents owed = 0;
    std::size_t settled = 0;
    // Each time the debt is down to zero, the mark moves past that line. Changes of 1,000, -400,
    // -600 and 700 run to 1,000, 600, 0 and 700, so only the last line stays open.
    for (std::size_t i = 0; i < lines.size(); ++i)
        if (owed = add_money(owed, lines[i].change); owed <= 0)
            settled = i + 1;
    return std::span(lines).subspan(settled);
}

CreditAccount sum_up(std::vector<Line>& lines)
{
    CreditAccount account;
    for (const Line& line : lines)
        account.balance = add_money(account.balance, line.change);
    if (account.balance > 0)
        account.since = find_first_debt(find_open_lines(lines));
    // Reached with a date missing when nothing is owed, or when the open lines hold no dated debt.
    if (!account.since)
        account.since = find_first_debt(lines);
    return account;
}

} // namespace

Result<CreditAccounts> read_credit_accounts(Db& db, std::string_view chosen, std::span<const SqlValue> values)
{
    std::unordered_map<Id, std::vector<Line>> lines;
    const auto take = [&](const Row& row) {
        lines[row.integer(0)].push_back(
            {Stamp(row.text(1)), row.integer(2), static_cast<Line::Source>(row.integer(3))});
    };
    // `chosen` is put into all three parts as SQL text, while `values` are bound to its
    // placeholders. Customers have `id` and no `customer_id` of their own here, so the inner
    // SELECT supplies that name for the same condition to work.
    TRY(db.each_row(fmt::format(R"(
        SELECT customer_id, created_at, total, 0 FROM sales WHERE {0} AND kind='credito' AND status='ok'
        UNION ALL
        SELECT customer_id, created_at, -amount, 1 FROM movements WHERE {0} AND kind='abono_credito'
        UNION ALL
        SELECT customer_id, COALESCE(imported_since,created_at), imported_balance,
               iif(imported_balance>0 AND imported_since IS NOT NULL,2,3)
            FROM (SELECT *, id AS customer_id FROM customers) WHERE {0} AND imported_balance<>0)",
                                chosen),
                    take, values));
    CreditAccounts accounts;
    for (auto& [customer, its_lines] : lines)
        accounts.emplace(customer, sum_up(its_lines));
    return accounts;
}

} // namespace tendora
