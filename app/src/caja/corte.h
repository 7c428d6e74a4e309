/// The cash cut, step by step: what its buttons and keys do. The money is counted blind, confirmed with the PIN of
/// whoever counts, and compared only then.
///
///     started ──► counting ──► confirming ──► closed
///                    ▲             ▼
///                    └─ again ─ mismatch ──► closed all the same
#pragma once

#include "estado/app.h"
#include "estado/caja.h"
#include "printer/ticket.h"

#include <optional>
#include <span>

namespace tendora {

struct CutAmounts {
    Cents counted = 0;
    Cents fondo = 0; ///< stays in the drawer for the next shift
};

/// As typed, but for a count that was judged: that one stays, whatever is typed later. Nothing while one of the two
/// cannot be read. Without a float, none stays.
std::optional<CutAmounts> read_cut_amounts(const CashCutForm& form);

/// Whether the shift can be closed with them.
bool makes_a_cut(const CashCutForm& form);

/// Forgets what is left of another shift: its cut, or one half made when somebody else closed it.
void keep_to_shift(CashCutForm& form, Id shift_id);

void start_cash_cut(App& app);
void cancel_cash_cut(CashCutForm& form);

/// To be told in every picture what the drawer should hold. A count belongs to the cash that was there when it was
/// typed: a sale or a withdrawal since then is nobody's difference, and the money is counted again.
void follow_expected_cash(App& app, Cents expected);

void ask_for_cut_pin(App& app, Cents expected);

/// Checks the PIN and closes the shift, or shows by how much the count is off.
void confirm_cash_cut(App& app, Id shift_id);
void close_with_mismatch(App& app, Id shift_id);

/// Whoever made the cut stays for the next shift.
void open_next_shift(App& app);

// -- what needs an administrator

/// An administrator's own request is carried out at once.
void request_cash_cut_action(App& app, CashCutAction action, Id shift_id);

/// With the PIN that was typed for the chosen administrator.
void authorize_cash_cut_action(App& app, Id shift_id);

void run_cash_cut_action(App& app, CashCutAction action, Id shift_id, const User& approver);

// -- the receipt

TicketDoc build_cut_receipt(const App& app, const Shift& shift, const CashSummary& summary,
                            std::span<const Movement> withdrawals);

} // namespace tendora
