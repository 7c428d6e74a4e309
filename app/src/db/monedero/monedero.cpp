/*
 * Keeps each customer's wallet as a list of rows that are added and not rewritten; balance and
 * progress are always sums over them. `amount` is wallet money, while `base` is the purchase value
 * that a row counts or uses up towards rewards. A sale writes a use and a purchase, and rewards
 * follow once the progress reaches the configured step. A cancellation writes opposite rows and
 * then takes rewards back while the progress is below zero.
 */
#include "db/monedero/monedero.h"

#include "comun/codigos.h"
#include "comun/fechas.h"
#include "comun/telefono.h"
#include "comun/texto.h"
#include "db/base/ajustes.h"
#include "db/base/bitacora.h"
#include "db/clientes/clientes.h"

#include <fmt/format.h>

#include <algorithm>
#include <set>

namespace tendora {
namespace {

// Nearly all rows only count a purchase; passing them over is ten times faster than walking the index.
constexpr std::string_view select_balances =
    "SELECT customer_id, SUM(amount) AS balance FROM wallet NOT INDEXED WHERE amount<>0 GROUP BY customer_id";

/// Writes the rows of one event, which share their moment, their user and their sale.
struct WalletEvent {
    // References only: an event must not outlive the database handle and the user it was made
    // with.
    Db& db;
    const User& user;
    std::optional<Id> sale_id;
    // Taken once when the event is made, so all its rows carry the same time even if the clock
    // moves on.
    std::string at = now_timestamp();

    // `amount` changes the balance and `base` the progress; either may be 0 or negative.
    Result<void> write(Id customer_id, std::string_view kind, Cents amount, Cents base, std::string_view note) const
    {
        return db.run("INSERT INTO wallet(customer_id,created_at,user_id,kind,amount,base,sale_id,note)"
                      " VALUES(?1,?2,?3,?4,?5,?6,?7,?8)",
                      customer_id, at, user.id, kind, amount, base, sale_id, note);
    }
};

struct WalletRow {
    Id customer_id = 0;
    std::string kind;
    Cents amount = 0;
    Cents base = 0;
};

// Expects customer, kind, amount and base in this order, as both queries that use it select them.
WalletRow read_wallet_row(const Row& row)
{
    return {row.integer(0), row.text(1), row.integer(2), row.integer(3)};
}

WalletEntry read_wallet_entry(const Row& row)
{
    return {
        .created_at = row.text(0),
        .kind = row.text(1),
        .amount = row.integer(2),
        .base = row.integer(3),
        .sale_id = row.maybe_integer(4),
        .note = row.text(5),
        .user_name = row.text(6),
    };
}

/// Unlike other amounts, one that cannot be read is 0 and not its default: no rewards by a rule nobody chose.
Result<Cents> get_amount_setting(Db& db, std::string_view key)
{
    // A zero step or reward makes `earn_wallet_credit` stop before its loop, and a zero notice
    // gives no reminders.
    const std::string text = TRY(get_setting(db, key));
    return parse_money(text, DecimalComma::Ignored).value_or(0);
}

/// While the customer has been rewarded for more than was bought. What goes is always a copy of the latest reward,
/// whichever sale earned it, and it goes even if it has been spent.
Result<void> take_back_rewards(const WalletEvent& event, Id customer_id, std::string_view note)
{
    Db& db = event.db;
    // Read after the cancelled purchases have been written, so it can be negative here.
    Cents progress = TRY(get_wallet_progress(db, customer_id));
    const auto latest = TRY(db.maybe_row("SELECT customer_id,kind,amount,base FROM wallet"
                                         " WHERE customer_id=?1 AND kind='premio' ORDER BY id DESC LIMIT 1",
                                         read_wallet_row, customer_id));
    // Besides having nothing to take back, this guards the sum below, which would be NULL for a
    // customer without rows.
    if (!latest)
        return {};
    // Rewards not yet taken back. It stops the loop from taking more rewards than were given.
    auto standing = TRY(db.value<std::int64_t>(
        "SELECT SUM(kind='premio') - SUM(kind='quita') FROM wallet WHERE customer_id=?1", customer_id));
    // Each pass raises the progress by one step. At -80 with a base of 100, one reward goes and
    // the progress ends at 20.
    for (; progress < 0 && standing > 0; progress += latest->base, --standing)
        TRY(event.write(customer_id, WalletKind::lost_reward, -latest->amount, -latest->base, note));
    return {};
}

} // namespace

Result<WalletConfig> load_wallet_config(Db& db)
{
    WalletConfig config;
    config.every = TRY(get_amount_setting(db, "wallet_every"));
    config.reward = TRY(get_amount_setting(db, "wallet_reward"));
    config.notice = TRY(get_amount_setting(db, "wallet_notify"));
    config.on = TRY(is_setting_on(db, "wallet_on"));
    return config;
}

// No rows give 0, not NULL.
Result<Cents> get_wallet_balance(Db& db, Id customer_id)
{
    return db.value<Cents>("SELECT COALESCE(SUM(amount),0) FROM wallet WHERE customer_id=?1", customer_id);
}

Result<Cents> get_wallet_progress(Db& db, Id customer_id)
{
    // Purchases add their base and rewards use it up. A lost reward is stored with a negative
    // base, so the same minus sign gives its share back. Uses, refunds and corrections leave the
    // progress alone.
    return db.value<Cents>("SELECT COALESCE(SUM(CASE WHEN kind='compra' THEN base"
                           " WHEN kind IN ('premio','quita') THEN -base END),0) FROM wallet WHERE customer_id=?1",
                           customer_id);
}

Result<Cents> sum_wallet_purchases(Db& db, Id customer_id)
{
    // Cancellations are purchase rows with a negative base, so this is the net figure.
    return db.value<Cents>("SELECT COALESCE(SUM(base),0) FROM wallet WHERE customer_id=?1 AND kind='compra'",
                           customer_id);
}

Result<std::optional<WalletSummary>> get_wallet_summary(Db& db, Id customer_id)
{
    const auto customer = TRY(get_customer(db, customer_id));
    // An unknown customer is an empty answer, not a failure.
    if (!customer)
        return std::nullopt;
    const Cents balance = TRY(get_wallet_balance(db, customer_id));
    const Cents progress = TRY(get_wallet_progress(db, customer_id));
    return WalletSummary{customer->name, customer->phone, customer_id, balance, progress};
}

Result<std::vector<WalletEntry>> list_wallet_history(Db& db, Id customer_id)
{
    // The LEFT JOIN keeps rows whose user is not found, with an empty name.
    return db.rows("SELECT w.created_at,w.kind,w.amount,w.base,w.sale_id,w.note,COALESCE(u.name,'')"
                   " FROM wallet w LEFT JOIN users u ON u.id=w.user_id WHERE w.customer_id=?1 ORDER BY w.id DESC",
                   read_wallet_entry, customer_id);
}

std::string_view wallet_kind_label(std::string_view kind)
{
    static constexpr std::pair<std::string_view, std::string_view> labels[]{
        {WalletKind::purchase, "Compra"},
        {WalletKind::reward, "Ganó"},
        {WalletKind::use, "Usó"},
        {WalletKind::correction, "Ajuste"},
        {WalletKind::refund, "Regresó (cancelación)"},
        {WalletKind::lost_reward, "Se quitó (cancelación)"},
    };
    // Kinds missing from the table fall through to the general label instead of failing.
    for (const auto& [stored, label] : labels)
        if (stored == kind)
            return label;
    return "Otro";
}

// Customers without any row that moved money are absent, so a missing entry means a balance of 0.
Result<WalletBalances> list_wallet_balances(Db& db)
{
    const auto balances =
        TRY(db.rows(select_balances, [](const Row& row) { return std::pair{row.integer(0), row.integer(1)}; }));
    return WalletBalances(balances.begin(), balances.end());
}

Result<std::optional<WalletSummary>> find_customer_by_phone(Db& db, std::string_view phone)
{
    const std::string digits = keep_phone_digits(phone);
    // With too few digits no search is made.
    if (digits.size() < fewest_phone_digits)
        return std::nullopt;
    const auto owners = TRY(list_phone_owners(db, digits));
    if (owners.empty())
        return std::nullopt;
    // When several customers share the number, the first of the list is taken.
    return get_wallet_summary(db, owners.front().id);
}

Result<std::vector<WalletReminder>> list_wallet_reminders(Db& db)
{
    const WalletConfig config = TRY(load_wallet_config(db));
    // Without this check a notice of 0 would list customers with any balance above their last
    // notice.
    if (!config.on || config.notice <= 0)
        return {};
    // A customer returns to the list only when the balance rises above the one stored by
    // `mark_wallet_notified`: after a notice at 80, 80 is silent and 81 is not.
    return db.rows(
        fmt::format("SELECT c.name, c.phone, c.id, w.balance FROM ({}) w JOIN customers c ON c.id=w.customer_id"
                    " WHERE c.active=1 AND c.phone<>'' AND w.balance>=?1 AND w.balance>c.wallet_notified"
                    " ORDER BY c.name, c.id",
                    select_balances),
        [](const Row& row) { return WalletReminder{row.text(0), row.text(1), row.integer(2), row.integer(3)}; },
        config.notice);
}

Result<void> use_wallet_in_sale(Db& db, const User& user, Id customer_id, Cents amount, Id sale_id)
{
    if (amount <= 0)
        return {};
    // No transaction is opened here, so the balance check and the write form one unit only within
    // a transaction of the caller.
    const Cents balance = TRY(get_wallet_balance(db, customer_id));
    if (amount > balance)
        return invalid(fmt::format("El monedero solo tiene {}.", format_money(balance)));
    // The base is 0: paying from the wallet is not itself a purchase that earns.
    return WalletEvent{db, user, sale_id}.write(customer_id, WalletKind::use, -amount, 0, "");
}

Result<void> earn_wallet_credit(Db& db, const User& user, Id customer_id, Cents paid, std::optional<Id> sale_id,
                                std::string_view note)
{
    const WalletConfig config = TRY(load_wallet_config(db));
    if (paid <= 0 || !config.on)
        return {};
    const WalletEvent event{db, user, sale_id};
    // Must come before the progress is read, so that this purchase counts. It is stored even when
    // no reward is set up.
    TRY(event.write(customer_id, WalletKind::purchase, 0, paid, note));
    // Also keeps the loop below from running forever, since a step of 0 would never lower the
    // progress.
    if (config.every < 1 || config.reward < 1)
        return {};
    Cents progress = TRY(get_wallet_progress(db, customer_id));
    // One purchase can earn several rewards: with a step of 100, a progress of 70 and 150 paid
    // make 220, so two rewards are written and 20 is left. Each reward stores its step, so a later
    // change of the setting does not alter what it used up.
    for (; progress >= config.every; progress -= config.every)
        TRY(event.write(customer_id, WalletKind::reward, config.reward, config.every,
                        fmt::format("Por cada {} en compras", format_money(config.every))));
    return {};
}

Result<void> reverse_wallet_for_cancelled_sale(Db& db, const User& user, Id sale_id, Refund refund)
{
    // Only the purchases and uses of this sale; rewards are settled per customer at the end.
    const auto rows = TRY(db.rows("SELECT customer_id,kind,amount,base FROM wallet"
                                  " WHERE sale_id=?1 AND kind IN ('compra','uso') ORDER BY id",
                                  read_wallet_row, sale_id));
    const WalletEvent event{db, user, sale_id};
    const std::string note = fmt::format("Ticket {} cancelado", sale_id);
    // What remains to be spread over the rows; `refund` is a copy, so lowering its wallet part
    // does not reach the caller.
    Cents money = refund.money();
    std::set<Id> customers;
    for (const WalletRow& row : rows) {
        customers.insert(row.customer_id);
        // Never takes more than the row counted: with 80 refunded on a purchase of 100, 80 is
        // uncounted and 20 still counts. Rows of use have base 0 and are skipped.
        if (const Cents uncounted = std::min(money, row.base); uncounted > 0) {
            TRY(event.write(row.customer_id, WalletKind::purchase, 0, -uncounted, note));
            money -= uncounted;
        }
        // Uses are stored as negative amounts, so the sign is turned to get what was spent.
        // Purchase rows have amount 0 and give nothing back.
        if (const Cents back = std::min(refund.wallet, -row.amount); back > 0) {
            TRY(event.write(row.customer_id, WalletKind::refund, back, 0, note));
            refund.wallet -= back;
        }
    }
    // Has to wait until all rows are reversed, because it works from the resulting progress. The
    // set makes it run once per customer.
    for (const Id customer_id : customers)
        TRY(take_back_rewards(event, customer_id, note));
    return {};
}

Result<void> adjust_wallet(Db& db, const User& user, Id customer_id, Cents amount, std::string_view reason)
{
    if (!user.is_admin())
        return invalid("Solo administración puede corregir el monedero.");
    // Both signs are allowed, up to the same limit; 0 would be a row without effect.
    if (amount == 0 || amount < -highest_amount || amount > highest_amount)
        return invalid("Escribe la cantidad a sumar o quitar.");
    const std::string_view note = trim(reason);
    // A reason made only of blanks counts as missing.
    if (note.empty())
        return invalid("Escribe el motivo.");
    auto tx = TRY(Transaction::begin(db));
    TRY(require_active_customer(db, customer_id));
    const WalletEvent event{db, user, std::nullopt};
    // With base 0 the correction moves the balance but brings no reward nearer. It is committed
    // together with its audit entry.
    TRY(event.write(customer_id, WalletKind::correction, amount, 0, note));
    TRY(write_audit(db, user.id, "monedero",
                    fmt::format("Cliente {}: {} ({})", customer_id, format_money(amount), note)));
    return tx.commit();
}

Result<void> mark_wallet_notified(Db& db, const User& user, Id customer_id)
{
    auto tx = TRY(Transaction::begin(db));
    // Read inside the transaction, so the stored mark and the audit text show the same balance.
    const Cents balance = TRY(get_wallet_balance(db, customer_id));
    TRY(db.run("UPDATE customers SET wallet_notified=?2 WHERE id=?1", customer_id, balance));
    TRY(write_audit(db, user.id, "monedero_aviso",
                    fmt::format("Cliente {}: aviso por WhatsApp ({})", customer_id, format_money(balance))));
    return tx.commit();
}

} // namespace tendora
