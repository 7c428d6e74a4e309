/// The money that sales, payments and refunds leave in a shift. All of it runs in the caller's transaction, which
/// has checked that the shift is open.
#pragma once

#include "db/base/db.h"
#include "db/base/tipos.h"

#include <optional>
#include <string_view>

namespace tendora {

/// All that a movement says besides how much was paid and in which way.
struct MovementCause {
    Id shift_id = 0;
    Id user_id = 0;
    std::string_view at;
    std::string_view kind;
    std::optional<Id> customer_id;
    std::optional<Id> ref_id; ///< the ticket or layaway
    std::string_view note = "";
};

// The conditions that find the movements of the ticket or layaway ?1. One column refers to both; the kinds differ.
inline constexpr std::string_view movements_of_sale =
    "ref_id=?1 AND kind IN ('venta','cancelacion','abono_credito')";
inline constexpr std::string_view movements_of_layaway = "ref_id=?1 AND kind IN ('apartado','devolucion_apartado')";

/// What is typed for a payment on a credit account or a layaway.
Result<void> check_instalment(Cents amount, std::string_view method);

/// Before `cash` is given back.
Result<void> check_drawer_holds(Db& db, Id shift_id, Cents cash);

/// Returns the new movement's id.
Result<Id> insert_movement(Db& db, const MovementCause& cause, std::string_view method, Cents amount);

/// The ticket whose payment this movement is, if it is one.
Result<std::optional<Id>> find_paid_ticket(Db& db, Id movement_id);

/// After a correction: the ticket says again how it was paid, which is what a cancellation gives back.
Result<void> recompute_ticket_payments(Db& db, Id sale_id);

/// One movement for each of the three amounts that is above 0.
Result<void> insert_movements_by_method(Db& db, const MovementCause& cause, Cents cash, Cents card, Cents transfer);

} // namespace tendora
