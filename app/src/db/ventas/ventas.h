/// The sales ledger: registering tickets and reading them back.
#pragma once

#include "comun/codigos.h"
#include "db/base/db.h"
#include "db/base/tipos.h"
#include "db/ventas/carrito.h"
#include "db/ventas/claves.h"
#include "db/ventas/devolucion.h"

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace tendora {

struct Sale {
    Id id = 0; ///< the ticket's number
    std::string created_at;
    std::string cashier_name;
    std::string customer_name;
    std::string kind; ///< a `SaleKind`
    Cents total = 0;  ///< after all discounts; an exchange lowers it
    Cents cash = 0;   ///< as handed over, before change
    Cents card = 0;
    Cents change_given = 0;
    Cents discount = 0; ///< of the ticket, without those of its lines
    std::string status; ///< a `SaleStatus`
    std::string cancel_reason;
    std::string canceller_name;
    Cents credit_used = 0; ///< from an exchange
    std::optional<Id> customer_id;
    Cents transfer = 0;
    Cents wallet_used = 0;

    bool is_cash_sale() const { return kind == SaleKind::cash; }
    bool is_cancelled() const { return status == SaleStatus::cancelled; }
    bool operator==(const Sale&) const = default;
};

struct SaleDetail {
    Sale sale;
    std::vector<SaleItem> items;

    bool operator==(const SaleDetail&) const = default;
};

struct StoredLine {
    Id id = 0;
    SaleItem item;
};

// -- reading

Result<std::optional<SaleDetail>> get_sale_detail(Db& db, Id id);
Result<SaleDetail> require_sale(Db& db, Id id); ///< none is `make_sale_not_found_error`
AppError make_sale_not_found_error(Id id);
Result<std::vector<StoredLine>> load_sale_lines_with_ids(Db& db, Id sale_id);

inline constexpr std::size_t most_listed_sales = 5000;

/// Of every kind and status, newest first. Both days count; at most that many.
Result<std::vector<Sale>> list_sales(Db& db, std::string_view first_day, std::string_view last_day);
Result<std::vector<Sale>> list_latest_sales(Db& db, std::int64_t count);

/// `clauses` is a text of the code over sales `s`: "WHERE s.customer_id=?1 ORDER BY s.id DESC".
Result<std::vector<Sale>> collect_sales(Db& db, std::string_view clauses, std::span<const SqlValue> parameters);

/// The layaway that this ticket delivered, if it is of that kind.
Result<std::optional<Id>> find_ticket_layaway(Db& db, Id sale_id);

std::string_view sale_kind_label(std::string_view kind); ///< "Venta", "Crédito", "Apartado entregado"

// -- registering; each opens its own transaction

/// How a ticket is paid at the till.
struct CashPayment {
    Cents cash = 0; ///< as handed over; change is only ever given in cash
    Cents card = 0;
    Cents transfer = 0;
    std::optional<Id> customer_id;
    Cents wallet = 0;
    std::optional<ExchangeReturn> exchange;
    RepeatKey repeat; ///< of a phone
};

struct CashSaleResult {
    Id sale_id = 0;
    Cents change = 0;
    Cents exchange_credit = 0;

    bool operator==(const CashSaleResult&) const = default;
};

Result<CashSaleResult> register_cash_sale(Db& db, const User& user, Id shift_id, const Cart& cart,
                                          const CashPayment& payment, CartSource source = CartSource::Elsewhere);

/// To nobody in particular, in cash and by card.
Result<CashSaleResult> register_simple_sale(Db& db, const User& user, Id shift_id, const Cart& cart, Cents cash,
                                            Cents card);

struct CreditTerms {
    Id customer_id = 0;
    Cents initial_payment = 0;
    std::string method = PaymentMethod::cash;
    bool allow_over_limit = false; ///< counts only for an administrator
};

/// Returns the ticket's number.
Result<Id> register_credit_sale(Db& db, const User& user, Id shift_id, const Cart& cart, const CreditTerms& terms,
                                CartSource source = CartSource::Elsewhere);

/// In the caller's transaction. A piece at a free price is tied to the automatic category of its name and price,
/// which is made when there is none. Stock is not touched.
Result<void> insert_sale_items(Db& db, Id sale_id, std::span<const SaleItem> items);

} // namespace tendora
