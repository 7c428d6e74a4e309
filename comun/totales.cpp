/*
 * Sorts movement sums into the fields of a cash summary and derives from them the totals for
 * drawer, card and transfer, as well as what a cancelled ticket gives back. `add_movements` fills
 * the summary first; the totals then read it and change nothing. Sums go through `add_money` and
 * `subtract_money`.
 */
#include "comun/totales.h"

#include "comun/codigos.h"

#include <algorithm>

namespace tendora {
namespace {

// Points into `summary`, so the caller writes straight to the field; null stands for a kind that
// has none.
Cents* find_total(CashSummary& summary, std::string_view kind, std::string_view method)
{
    const auto by_method = [&](Cents& cash, Cents& card, Cents& transfer) {
        if (method == PaymentMethod::cash)
            return &cash;
        // A method that is neither cash nor transfer counts as card.
        return method == PaymentMethod::transfer ? &transfer : &card;
    };
    if (kind == MovementKind::sale)
        return by_method(summary.sales_cash, summary.sales_card, summary.sales_transfer);
    if (kind == MovementKind::credit_payment)
        return by_method(summary.credit_payments_cash, summary.credit_payments_card,
                         summary.credit_payments_transfer);
    if (kind == MovementKind::layaway_payment)
        return by_method(summary.layaway_payments_cash, summary.layaway_payments_card,
                         summary.layaway_payments_transfer);
    if (kind == MovementKind::cancellation)
        return by_method(summary.cancellations_cash, summary.cancellations_card, summary.cancellations_transfer);
    // From here on the method plays no part: these kinds have a single field, and the cash sums
    // below read it.
    if (kind == MovementKind::withdrawal)
        return &summary.withdrawals;
    if (kind == MovementKind::deposit)
        return &summary.deposits;
    if (kind == MovementKind::layaway_refund)
        return &summary.layaway_refunds;
    return nullptr;
}

} // namespace

void add_movements(CashSummary& summary, std::string_view kind, std::string_view method, Cents sum)
{
    if (Cents* total = find_total(summary, kind, method))
        *total = add_money(*total, sum);
}

Cents expected_cash(const CashSummary& summary)
{
    const Cents put_in = add_money(summary.opening_cash, summary.deposits);
    // Withdrawals are stored as positive amounts and taken off: opening 50000, deposits 10000,
    // obtained 120000 and withdrawals 30000 leave 150000.
    return subtract_money(add_money(put_in, obtained_cash(summary)), summary.withdrawals);
}

Cents obtained_cash(const CashSummary& summary)
{
    const Cents paid =
        add_money(add_money(summary.sales_cash, summary.credit_payments_cash), summary.layaway_payments_cash);
    return subtract_money(subtract_money(paid, summary.layaway_refunds), summary.cancellations_cash);
}

Cents card_total(const CashSummary& summary)
{
    const Cents paid =
        add_money(add_money(summary.sales_card, summary.credit_payments_card), summary.layaway_payments_card);
    return subtract_money(paid, summary.cancellations_card);
}

Cents transfer_total(const CashSummary& summary)
{
    const Cents paid = add_money(add_money(summary.sales_transfer, summary.credit_payments_transfer),
                                 summary.layaway_payments_transfer);
    return subtract_money(paid, summary.cancellations_transfer);
}

Refund compute_refund(const SaleAmounts& sale)
{
    // Change went back at the sale, so it comes off the cash. Negative amounts are raised to zero,
    // which keeps `worth` from growing in the loop.
    Refund refund{
        .cash = std::max<Cents>(0, subtract_money(sale.cash, sale.change_given)),
        .card = std::max<Cents>(0, sale.card),
        .transfer = std::max<Cents>(0, sale.transfer),
        .wallet = std::max<Cents>(0, sale.wallet_used),
    };
    // The last to give way is the first to be served.
    Cents worth = std::max<Cents>(0, sale.total);
    // With 10000 still worth, wallet 2000, card 5000 and cash 5000, the wallet leaves 8000, the
    // card 3000, and the cash is cut to 3000.
    for (Cents* part : {&refund.wallet, &refund.card, &refund.transfer, &refund.cash}) {
        *part = std::min(*part, worth);
        worth -= *part;
    }
    return refund;
}

} // namespace tendora
