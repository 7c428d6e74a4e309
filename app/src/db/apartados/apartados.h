/// Layaways: garments set aside for a customer, who pays them off and takes them home. A layaway keeps no money of
/// its own: its deposit and payments are cash movements that refer to it.
#pragma once

#include "comun/codigos.h"
#include "db/base/db.h"
#include "db/base/tipos.h"
#include "db/ventas/carrito.h"

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace tendora {

struct Movement; // db/caja/caja.h

struct Layaway {
    Id id = 0;
    Id customer_id = 0;
    std::string customer_name;
    std::string customer_phone;
    std::string user_name;
    std::string created_at;
    std::string due_date; ///< the last day to pay it off
    Cents total = 0;
    Cents paid = 0;          ///< a refund is never taken off
    std::string status;      ///< a `LayawayStatus`
    Cents imported_paid = 0; ///< the part of `paid` that the previous system took

    bool is_active() const { return status == LayawayStatus::active; }
    Cents remaining() const { return subtract_money(total, paid); }
    bool operator==(const Layaway&) const = default;
};

/// In the order of the screen's tabs.
enum class LayawayFilter { Active, Overdue, Delivered, Cancelled, All };

Result<std::optional<Layaway>> get_layaway(Db& db, Id id);
Result<Layaway> require_layaway(Db& db, Id id); ///< none is `make_layaway_not_found_error`
AppError make_layaway_not_found_error();

/// By the customer's name or phone, or by number ("A-12"). Open ones oldest first, else newest first.
Result<std::vector<Layaway>> list_layaways(Db& db, std::string_view search, LayawayFilter filter,
                                           std::optional<Id> customer_id);
Result<std::vector<Layaway>> list_layaways_of_day(Db& db, std::string_view day); ///< made on it; newest first

/// `clauses` is a text of the code over layaways `l`: "WHERE l.total>?1 ORDER BY l.id".
Result<std::vector<Layaway>> collect_layaways(Db& db, std::string_view clauses,
                                              std::span<const SqlValue> parameters);

/// A customer's layaways among those that `list_layaways` would find.
struct LayawayGroup {
    Id customer_id = 0;
    std::string customer_name;
    std::int64_t count = 0;
    Cents total = 0;
    Cents remaining = 0;      ///< of the active ones
    std::string earliest_due; ///< whatever their status
    bool has_overdue = false;
    Id first_id = 0; ///< as `list_layaways` orders them
    std::string first_status;

    bool operator==(const LayawayGroup&) const = default;
};

/// In the order of their first layaways.
Result<std::vector<LayawayGroup>> group_layaways_by_customer(Db& db, std::string_view search, LayawayFilter filter);

Result<std::vector<Movement>> list_layaway_movements(Db& db, Id id); ///< payments and refund, oldest first

/// A line whose amount its pieces don't divide becomes one piece, "Blusa (3 pzas)".
Result<std::vector<SaleItem>> load_layaway_items_as_sale_items(Db& db, Id id);
Result<std::vector<SaleItem>> list_layaway_items_for_restock(Db& db, Id id); ///< true quantities, no amounts
Result<std::string> get_layaway_import_ref(Db& db, Id id);                   ///< empty when made at the till

/// The deposit below which the cashier is warned, as a percentage of the total. The books take any.
Result<std::int64_t> get_layaway_min_pct(Db& db);

bool is_layaway_overdue(const Layaway& layaway);                   ///< active, and due before today
std::string_view get_layaway_status_label(const Layaway& layaway); ///< "Activo", "Vencido", "Entregado", …

/// "Vencido" when any of a customer's layaways is, else the word of the first. The colour follows the word.
std::string_view summarize_layaways_status(const LayawayGroup& group);

// -- writing; each opens its own transaction

/// Takes the pieces out of stock. Returns the new layaway's id.
Result<Id> create_layaway(Db& db, const User& user, Id shift_id, Id customer_id, const Cart& cart,
                          std::string_view due_date, Cents deposit, std::string_view method,
                          CartSource source = CartSource::Elsewhere);
Result<void> register_layaway_payment(Db& db, const User& user, Id shift_id, Id id, Cents amount,
                                      std::string_view method);

/// Administrators only. With `refund`, all that was paid goes back in cash, however it came in.
Result<void> cancel_layaway(Db& db, const User& user, Id shift_id, Id id, bool refund);

/// Turns a paid layaway into a ticket, whose id it returns; the wallet earns on its total.
Result<Id> deliver_layaway(Db& db, const User& user, Id shift_id, Id id);

/// Administrators only: into the recycle bin, with its payments and its ticket.
Result<void> delete_layaway(Db& db, const User& user, Id id);

// -- in the caller's transaction

// All of `register_layaway_payment` and `cancel_layaway`, for whoever has looked at the layaway in it.
Result<void> write_layaway_payment(Db& db, const User& user, Id shift_id, Id id, Cents amount,
                                   std::string_view method);
Result<void> write_layaway_cancellation(Db& db, const User& user, Id shift_id, Id id, bool refund);

struct PurgedLayaway {
    std::string detail;        ///< for the audit log: "Apartado 7 de Marta ($450.00)"
    std::vector<Id> shift_ids; ///< those that held its money, for `recompute_closed_shift`
};

/// Removes a layaway and all that it left behind; the pieces of an active one go back in stock. The copy in the
/// recycle bin and the audit row are the caller's.
Result<PurgedLayaway> purge_layaway_records(Db& db, Id id);

} // namespace tendora
