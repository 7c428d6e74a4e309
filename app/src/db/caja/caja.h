/// Cash shifts and the money that moves in them.
#pragma once

#include "comun/totales.h"
#include "db/base/db.h"
#include "db/base/tipos.h"

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace tendora {

struct Shift {
    Id id = 0;
    std::string opener;
    std::string opened_at;
    Cents opening_cash = 0;
    std::optional<std::string> closed_at; ///< absent: open
    std::optional<std::string> closer;
    std::optional<Cents> counted_cash;
    std::optional<Cents> expected_cash;
    std::string notes;
    Cents fondo_left = 0;        ///< left in the drawer for the next shift
    std::vector<Cents> recounts; ///< earlier counts of the same cut

    bool operator==(const Shift&) const = default;
};

struct Movement {
    Id id = 0;
    std::string created_at;
    std::string user_name;
    std::string kind;   ///< a `MovementKind`
    std::string method; ///< a `PaymentMethod`
    Cents amount = 0;
    std::string note;
    std::string customer_name;
    std::optional<Id> ref_id; ///< the ticket or layaway it belongs to
    std::string authorizer;

    bool operator==(const Movement&) const = default;
};

// -- reading; inside a transaction, these see its state

Result<std::optional<Shift>> get_open_shift(Db& db);
Result<std::optional<Shift>> get_shift(Db& db, Id id);
Result<std::vector<Shift>> list_closed_shifts(Db& db, std::int64_t limit); ///< newest first
Result<std::int64_t> count_closed_shifts(Db& db);
Result<std::optional<Cents>> last_fondo(Db& db); ///< what the last cut left in the drawer, if anything

/// Fails with a sentence for the cashier when the shift is closed. Writers of movements ask in their transaction.
Result<void> check_shift_open(Db& db, Id id);

inline constexpr std::size_t most_listed_movements = 3000;

/// `condition` is a text of the code over movements `m`; newest first, at most that many.
Result<std::vector<Movement>> list_movements(Db& db, std::string_view condition,
                                             std::span<const SqlValue> parameters);
Result<std::vector<Movement>> list_shift_movements(Db& db, Id shift_id);
Result<std::vector<Movement>> list_shift_withdrawals(Db& db, Id shift_id);
Result<std::vector<Movement>> list_movements_between(Db& db, std::string_view first_day, std::string_view last_day);
Result<std::vector<Id>> list_sale_shift_ids(Db& db, std::string_view condition, Id sale_id);

std::string_view movement_kind_label(std::string_view kind);
Result<void> check_payment_method(std::string_view method);
bool is_money_out(std::string_view kind);

Result<CashSummary> get_shift_summary(Db& db, Id shift_id);
Result<CashSummary> day_cash_totals(Db& db, std::string_view day); ///< all shifts opened on that day

// -- writing; each opens its own transaction unless it says otherwise

Result<Id> open_shift(Db& db, const User& user, Cents opening_cash);

struct PinApproval {
    Id admin_id = 0;
    std::optional<std::string> pin;
};

/// These four return the new movement's id.
Result<Id> withdraw_cash(Db& db, const User& user, Id shift_id, Cents amount, std::string_view reason,
                         const PinApproval& approval);
Result<Id> deposit_cash(Db& db, const User& user, Id shift_id, Cents amount, std::string_view reason,
                        const PinApproval& approval);
Result<Id> withdraw_cash_approved_by(Db& db, const User& user, Id shift_id, Cents amount, std::string_view reason,
                                     const User& approver);
Result<Id> deposit_cash_approved_by(Db& db, const User& user, Id shift_id, Cents amount, std::string_view reason,
                                    const User& approver);

/// The inside of a withdrawal, in the caller's transaction: all its checks, the movement and its audit row.
/// `authorizer` is an administrator whose yes the caller has made sure of; without one, the shop's policy decides.
Result<Id> insert_withdrawal(Db& db, const User& user, Id shift_id, Cents amount, std::string_view reason,
                             std::optional<Id> authorizer = std::nullopt);
Result<void> check_withdrawable(Db& db, Id shift_id, Cents amount); ///< refuses more than the drawer should hold

struct CashCut {
    Id shift_id = 0;
    Cents counted = 0;
    Cents fondo = 0;
    std::string notes;
    std::vector<Cents> recounts;
};

/// The cash cut, confirmed with the acting user's own PIN.
Result<void> close_shift(Db& db, const User& user, std::string_view pin, const CashCut& cut);

/// In the caller's transaction: brings the stored totals of those shifts that are closed up to date.
Result<void> recompute_closed_shift(Db& db, std::span<const Id> shift_ids);

// -- corrections by administrators, through the recycle bin

Result<void> delete_movement(Db& db, const User& user, Id id);
Result<void> modify_movement(Db& db, const User& user, Id id, Cents amount, std::string_view method,
                             std::string_view note);

/// A withdrawal or a deposit of the shift that is still open.
Result<void> delete_cash_movement(Db& db, const User& user, Id id);

} // namespace tendora
