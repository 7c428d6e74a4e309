/*
 * Registers sales for cash and on credit. Both paths check the cart and the right to discount
 * first, then open a transaction in which the ticket, its lines, the stock, the money movements,
 * the wallet and the audit entries are written together. The ticket is stored before the rest
 * because its number ties the other records to it. A step that fails returns before the commit.
 */
#include "db/ventas/ventas.h"

#include "comun/fechas.h"
#include "comun/texto.h"
#include "db/base/ajustes.h"
#include "db/base/bitacora.h"
#include "db/caja/asientos.h"
#include "db/caja/caja.h"
#include "db/clientes/clientes.h"
#include "db/clientes/creditos.h"
#include "db/inventario/inventario.h"
#include "db/monedero/monedero.h"
#include "db/usuarios/usuarios.h"

#include <fmt/format.h>

namespace tendora {
namespace {

// A blank description, or just "prenda", is replaced by a name with the price in it, so nameless
// pieces of one price share a category. A new category starts inactive and with no stock.
Result<Id> find_or_make_auto_category(Db& db, const SaleItem& item)
{
    std::string name(trim(item.description));
    if (name.empty() || to_lower(name) == "prenda")
        name = fmt::format("Prenda {}", format_money_short(item.price));
    if (const auto found = TRY(find_auto_category(db, name, item.price)))
        return *found;
    const Id id = TRY(next_category_id(db));
    TRY(db.run(
        "INSERT INTO categories(id,name,price,stock,min_stock,active,sort,auto) VALUES(?1,?2,?3,0,0,0,9999,1)", id,
        name, item.price));
    return id;
}

/// Stores the ticket with its lines and takes the pieces out of stock. Returns its number.
Result<Id> insert_sale(Db& db, const User& user, Id shift_id, const Sale& sale, std::span<const SaleItem> items)
{
    TRY(db.run(
        "INSERT INTO sales(shift_id,user_id,customer_id,created_at,kind,total,cash,card,change_given,discount,"
        "credit_used,transfer,wallet_used) VALUES(?1,?2,?3,?4,?5,?6,?7,?8,?9,?10,?11,?12,?13)",
        shift_id, user.id, sale.customer_id, sale.created_at, sale.kind, sale.total, sale.cash, sale.card,
        sale.change_given, sale.discount, sale.credit_used, sale.transfer, sale.wallet_used));
    // Has to be read before the lines are stored, since their own inserts would replace the last
    // id.
    const Id id = db.last_insert_id();
    TRY(insert_sale_items(db, id, items));
    TRY(adjust_category_stock(db, items, -1));
    return id;
}

Result<void> check_may_discount(Db& db, const User& user, const CartTotal& total)
{
    return total.discounts > 0 ? require_permission(db, user, Permission::Discounts) : Result<void>{};
}

/// The change, when the payment settles a ticket of `net` of which an exchange has paid `credit`.
Result<Cents> compute_change(Cents net, Cents credit, const CashPayment& payment)
{
    if (net < credit)
        return invalid(fmt::format("En un cambio no se devuelve dinero: agrega prendas por al menos {}.",
                                   format_money(credit)));
    if (net - credit < payment.wallet)
        return invalid("Lo pagado con monedero no puede ser mayor al total.");
    const Cents due_in_cash =
        subtract_money(net - credit - payment.wallet, add_money(payment.card, payment.transfer));
    if (due_in_cash < 0)
        return invalid("Lo cobrado con tarjeta o transferencia no puede ser mayor al total.");
    if (payment.cash < due_in_cash)
        return invalid(fmt::format("Falta dinero: {}.", format_money(due_in_cash - payment.cash)));
    return payment.cash - due_in_cash;
}

/// Only money earns: neither what the wallet paid nor the credit of an exchange.
Result<void> settle_wallet(Db& db, const User& user, const Sale& sale)
{
    if (!sale.customer_id)
        return {};
    TRY(require_active_customer(db, *sale.customer_id));
    TRY(use_wallet_in_sale(db, user, *sale.customer_id, sale.wallet_used, sale.id));
    return earn_wallet_credit(db, user, *sale.customer_id, sale.total - sale.credit_used - sale.wallet_used,
                              sale.id, "");
}

// A discount leaves one audit entry, and a second one when it passes the allowed percentage. A
// stored limit that is not a number falls back to the default.
Result<void> audit_discounts(Db& db, const User& user, Id sale_id, const CartTotal& total)
{
    if (total.discounts < 1)
        return {};
    const std::string given = fmt::format("Ticket {}: {}", sale_id, format_money(total.discounts));
    TRY(write_audit(db, user.id, "descuento", given));
    const std::string stored_limit = TRY(get_setting(db, "max_discount_pct"));
    const std::int64_t limit = parse_signed_int(stored_limit).value_or(default_number("max_discount_pct"));
    if (!exceeds_discount_limit(total.discounts, total.gross, limit))
        return {};
    return write_audit(db, user.id, "descuento_grande",
                       fmt::format("{} de {} (tope {} %)", given, format_money(total.gross), limit));
}

// A limit below 1 means that there is none. Reaching the limit exactly is allowed: with a limit of
// 50000 and a balance of 30000, a debt of 20000 passes and 20001 does not. Beyond it,
// allow_over_limit only moves the decision to the user's permission.
Result<void> check_credit_limit(Db& db, const User& user, const Customer& customer, Cents new_debt,
                                bool allow_over_limit)
{
    if (customer.credit_limit < 1)
        return {};
    const Cents balance = TRY(get_customer_credit_balance(db, customer.id));
    if (add_money(balance, new_debt) <= customer.credit_limit)
        return {};
    if (allow_over_limit)
        return check_credit_limit_permission(user);
    return invalid(fmt::format("La compra pasa el límite de crédito ({}).", format_money(customer.credit_limit)));
}

} // namespace

Result<CashSaleResult> register_cash_sale(Db& db, const User& user, Id shift_id, const Cart& cart,
                                          const CashPayment& payment, CartSource source)
{
    TRY(validate_cart(cart));
    // The wallet belongs to a customer, so an amount needs one; zero does not.
    if (payment.wallet < 0 || (payment.wallet > 0 && !payment.customer_id))
        return invalid("El monedero solo se usa con un cliente registrado.");
    const CartTotal total = cart_total(cart);
    // Asked of the seller's own user. An approver in the exchange plays no part here.
    TRY(check_may_discount(db, user, total));
    if (payment.cash < 0 || payment.card < 0 || payment.transfer < 0)
        return invalid("Las cantidades no pueden ser negativas.");

    // From here on a refusal leaves the transaction uncommitted. That matters for compute_change,
    // which can refuse after the earlier ticket has already been shrunk.
    auto tx = TRY(Transaction::begin(db));
    TRY(check_shift_open(db, shift_id));
    Cents credit = 0;
    if (payment.exchange)
        credit = TRY(take_back_exchange_items(db, user, *payment.exchange));
    // Needs the credit that the take-back has just worked out, so it cannot be moved up to the
    // other payment checks.
    const Cents change = TRY(compute_change(total.net, credit, payment));

    Sale sale{
        .created_at = now_timestamp(),
        .kind = SaleKind::cash,
        .total = total.net,
        .cash = payment.cash,
        .card = payment.card,
        .change_given = change,
        .discount = cart.discount,
        .credit_used = credit,
        .customer_id = payment.customer_id,
        .transfer = payment.transfer,
        .wallet_used = payment.wallet,
    };
    sale.id = TRY(insert_sale(db, user, shift_id, sale, cart.items));
    TRY(settle_wallet(db, user, sale));
    // The ticket keeps the cash as handed over, but the movement counts what stays in the till:
    // 10000 less 3000 of change is 7000.
    TRY(insert_movements_by_method(db,
                                   {.shift_id = shift_id,
                                    .user_id = user.id,
                                    .at = sale.created_at,
                                    .kind = MovementKind::sale,
                                    .ref_id = sale.id},
                                   sale.cash - change, sale.card, sale.transfer));
    TRY(audit_discounts(db, user, sale.id, total));
    if (payment.exchange)
        TRY(write_audit(db, user.id, "cambio",
                        fmt::format("Ticket {} → ticket {}: saldo a favor {}", payment.exchange->sale_id, sale.id,
                                    format_money(credit))));
    // Kept in the same transaction as the sale, so a key is on record only if its ticket is. An
    // empty key means that none was sent.
    if (!payment.repeat.key.empty())
        TRY(keep_repeat_key(db, payment.repeat.key, {sale.id, sale.total, sale.customer_id, payment.repeat.order}));
    // Also before the commit: if the sale fails, the draft keeps its pieces.
    TRY(empty_sold_draft(db, source));
    TRY(tx.commit());
    return CashSaleResult{sale.id, change, credit};
}

// Leaves out the customer, so the wallet is neither used nor credited.
Result<CashSaleResult> register_simple_sale(Db& db, const User& user, Id shift_id, const Cart& cart, Cents cash,
                                            Cents card)
{
    return register_cash_sale(db, user, shift_id, cart, {.cash = cash, .card = card});
}

Result<Id> register_credit_sale(Db& db, const User& user, Id shift_id, const Cart& cart, const CreditTerms& terms,
                                CartSource source)
{
    TRY(validate_cart(cart));
    const CartTotal total = cart_total(cart);
    TRY(check_may_discount(db, user, total));
    TRY(check_payment_method(terms.method));
    const Cents paid = terms.initial_payment;
    // Nothing down and the full price are both accepted.
    if (paid < 0 || paid > total.net)
        return invalid("El pago inicial no puede ser mayor al total.");

    auto tx = TRY(Transaction::begin(db));
    TRY(check_shift_open(db, shift_id));
    const Customer customer = TRY(require_active_customer(db, terms.customer_id));
    // Only the unpaid part counts as new debt. The balance is read before the ticket is stored and
    // so cannot contain it yet.
    TRY(check_credit_limit(db, user, customer, total.net - paid, terms.allow_over_limit));

    // The initial payment lands in one of cash, card and transfer, and the other two stay 0. No
    // change is noted, as the amount is what was paid and not what was handed over.
    const Sale sale{
        .created_at = now_timestamp(),
        .kind = SaleKind::credit,
        .total = total.net,
        .cash = terms.method == PaymentMethod::cash ? paid : 0,
        .card = terms.method == PaymentMethod::card ? paid : 0,
        .discount = cart.discount,
        .customer_id = customer.id,
        .transfer = terms.method == PaymentMethod::transfer ? paid : 0,
    };
    const Id id = TRY(insert_sale(db, user, shift_id, sale, cart.items));
    // Booked as a credit payment and not as a sale: the movement holds just the money received,
    // while the ticket holds the whole total.
    const MovementCause first_payment{.shift_id = shift_id,
                                      .user_id = user.id,
                                      .at = sale.created_at,
                                      .kind = MovementKind::credit_payment,
                                      .customer_id = customer.id,
                                      .ref_id = id,
                                      .note = "Pago inicial"};
    TRY(insert_movements_by_method(db, first_payment, sale.cash, sale.card, sale.transfer));
    // The wallet earns on the initial payment alone, not on the part still owed.
    TRY(earn_wallet_credit(db, user, customer.id, paid, id, "Pago inicial de crédito"));
    TRY(write_audit(db, user.id, "venta_credito",
                    fmt::format("Ticket {}: {} a {}", id, format_money(total.net), customer.name)));
    TRY(empty_sold_draft(db, source));
    TRY(tx.commit());
    return id;
}

Result<void> insert_sale_items(Db& db, Id sale_id, std::span<const SaleItem> items)
{
    // Lines are stored one by one in the cart's order, which is the order in which their ids rise.
    // Of two equal lines at a free price, the first may create the category and the second then
    // finds it.
    for (const SaleItem& item : items) {
        std::optional<Id> category = item.category_id;
        if (!category)
            category = TRY(find_or_make_auto_category(db, item));
        TRY(db.run("INSERT INTO sale_items(sale_id,category_id,description,qty,price,discount)"
                   " VALUES(?1,?2,?3,?4,?5,?6)",
                   sale_id, category, trim(item.description), item.qty, item.price, item.discount));
    }
    return {};
}

} // namespace tendora
