/// What a cash shift and a refund add up to. The till, its receipts and the phones' pages share these sums.
#pragma once

#include "comun/dinero.h"

#include <cstdint>
#include <string_view>

namespace tendora {

struct CashSummary {
    Cents opening_cash = 0;
    Cents sales_cash = 0;
    Cents sales_card = 0;
    Cents credit_payments_cash = 0;
    Cents credit_payments_card = 0;
    Cents layaway_payments_cash = 0;
    Cents layaway_payments_card = 0;
    Cents withdrawals = 0;
    Cents deposits = 0;
    Cents layaway_refunds = 0;
    Cents cancellations_cash = 0;
    Cents cancellations_card = 0;
    Cents sales_transfer = 0;
    Cents credit_payments_transfer = 0;
    Cents layaway_payments_transfer = 0;
    Cents cancellations_transfer = 0;
    std::int64_t cancelled_count = 0;
    Cents discounts = 0;
    Cents credit_sales_total = 0;
    std::int64_t cash_sales_count = 0;
    Cents cash_sales_total = 0;

    bool operator==(const CashSummary&) const = default;
};

/// Adds the sum of all movements of one kind and payment method where it belongs; an unknown kind belongs nowhere.
void add_movements(CashSummary& summary, std::string_view kind, std::string_view method, Cents sum);

Cents expected_cash(const CashSummary& summary); ///< what the drawer should hold
Cents obtained_cash(const CashSummary& summary); ///< what customers paid in cash, less what went back to them
Cents card_total(const CashSummary& summary);
Cents transfer_total(const CashSummary& summary);

/// A difference of up to $10.00 at the cut counts as exact.
inline constexpr Cents cut_tolerance = 1000;

/// A ticket's amounts as they are stored.
struct SaleAmounts {
    Cents total = 0;
    Cents cash = 0;
    Cents card = 0;
    Cents change_given = 0;
    Cents transfer = 0;
    Cents wallet_used = 0;
};

struct Refund {
    Cents cash = 0;
    Cents card = 0;
    Cents transfer = 0;
    Cents wallet = 0;

    Cents money() const { return add_money(add_money(cash, card), transfer); }
    bool operator==(const Refund&) const = default;
};

/// What goes back when a ticket is cancelled: what was paid, the way it came, but never more than the ticket is
/// still worth. What an exchange already gave back in goods comes off the cash, then the transfer, the card and
/// the wallet.
Refund compute_refund(const SaleAmounts& sale);

} // namespace tendora
