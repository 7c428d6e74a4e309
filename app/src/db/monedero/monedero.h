/// The wallet: store credit that customers earn by buying. Its ledger only grows, a signed row for each event;
/// balances are summed when they are asked for.
#pragma once

#include "comun/totales.h"
#include "db/base/db.h"
#include "db/base/tipos.h"

#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace tendora {

/// A setting that is no amount reads as 0.
struct WalletConfig {
    Cents every = 0; ///< each time this much has been paid, `reward` is credited
    Cents reward = 0;
    Cents notice = 0; ///< from this balance on, the customer should be told; 0: never
    bool on = false;  ///< off, nothing is earned; what was earned can still be spent

    bool operator==(const WalletConfig&) const = default;
};

struct WalletSummary {
    std::string name;
    std::string phone;
    Id customer_id = 0;
    Cents balance = 0;
    Cents progress = 0; ///< paid toward the next reward

    bool operator==(const WalletSummary&) const = default;
};

struct WalletReminder {
    std::string name;
    std::string phone;
    Id customer_id = 0;
    Cents balance = 0;

    bool operator==(const WalletReminder&) const = default;
};

struct WalletEntry {
    std::string created_at;
    std::string kind; ///< a `WalletKind`
    Cents amount = 0; ///< what it did to the balance
    Cents base = 0;   ///< the money counted toward rewards, or what a reward took of it
    std::optional<Id> sale_id;
    std::string note;
    std::string user_name;

    bool operator==(const WalletEntry&) const = default;
};

using WalletBalances = std::unordered_map<Id, Cents>; ///< by customer; who is missing has 0

Result<WalletConfig> load_wallet_config(Db& db);
Result<Cents> get_wallet_balance(Db& db, Id customer_id); ///< negative when a spent reward was taken back
Result<Cents> get_wallet_progress(Db& db, Id customer_id);
Result<Cents> sum_wallet_purchases(Db& db, Id customer_id);
Result<std::optional<WalletSummary>> get_wallet_summary(Db& db, Id customer_id);
Result<std::vector<WalletEntry>> list_wallet_history(Db& db, Id customer_id); ///< newest first
Result<WalletBalances> list_wallet_balances(Db& db);
std::string_view wallet_kind_label(std::string_view kind); ///< "Ganó" for a reward

/// The oldest active customer with the phone that was typed; none for fewer than seven digits.
Result<std::optional<WalletSummary>> find_customer_by_phone(Db& db, std::string_view phone);

/// Customers with a phone whose balance is worth a message and higher than when they were last told; by name.
Result<std::vector<WalletReminder>> list_wallet_reminders(Db& db);

// -- in the transaction of a sale, a payment, a delivery or a cancellation

/// Refuses more than the balance. Nothing happens for 0.
Result<void> use_wallet_in_sale(Db& db, const User& user, Id customer_id, Cents amount, Id sale_id);

/// Counts money that was paid toward rewards, and credits those that it completes.
Result<void> earn_wallet_credit(Db& db, const User& user, Id customer_id, Cents paid, std::optional<Id> sale_id,
                                std::string_view note);

/// An exchange may have returned part of the sale in goods: no more than `refund` goes back to the wallet, and no
/// more than its money stops counting toward rewards. Those that are then no longer justified are taken back.
Result<void> reverse_wallet_for_cancelled_sale(Db& db, const User& user, Id sale_id, Refund refund);

// -- each in its own transaction

/// Administrators only; `amount` is signed.
Result<void> adjust_wallet(Db& db, const User& user, Id customer_id, Cents amount, std::string_view reason);

/// The customer has been told of the present balance.
Result<void> mark_wallet_notified(Db& db, const User& user, Id customer_id);

} // namespace tendora
