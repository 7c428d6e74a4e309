/*
 * Carries out the changes a phone asks for, using the till's own write functions. Operations that
 * change data first load the user as an active administrator. Those that open a transaction here
 * then compare what the phone saw, where it sent that, write, and end in finish, which commits
 * unless this is a rehearsal. A card sale is found again by its repeat key, so a second sending
 * can be answered with the ticket already stored.
 */
#include "comun/json.h"
#include "comun/nip.h"
#include "comun/texto.h"
#include "db/apartados/apartados.h"
#include "db/base/bitacora.h"
#include "db/caja/corte.h"
#include "db/cambios/aplicar.h"
#include "db/clientes/clientes.h"
#include "db/inventario/inventario.h"
#include "db/monedero/monedero.h"
#include "db/ventas/cancelacion.h"
#include "web_admin/backend.h"

#include <fmt/core.h>

#include <algorithm>

namespace tendora {
namespace {

/// A category's name is the till's, whatever the phone sent. So is its price, until the card has been passed for
/// what was shown: then one that was switched off or deleted meanwhile is sold all the same.
BackendResult<Cart> build_page_cart(Db& db, const web::VentaTarjeta& sale)
{
    const auto categories = TRY(list_categories(db, sale.pagada));
    Cart cart;
    for (const web::LineaVenta& line : sale.lineas) {
        // Starts as a loose garment at the phone's price. It stays so when the line names no
        // category, or when a paid line's category is not found.
        SaleItem item = new_cart_line(std::nullopt, "Prenda", line.precio);
        if (line.categoria) {
            const auto category = std::ranges::find(categories, *line.categoria, &Category::id);
            // For a category priced at 120 and a line sent with 100, an unpaid sale takes 120 and
            // a paid one keeps 100.
            if (category != categories.end())
                item = new_cart_line(category->id, category->name, sale.pagada ? line.precio : category->price);
            else if (!sale.pagada)
                return web::refused("Una de las prendas ya no está en la caja. Vuelve a cargar.");
        }
        item.qty = line.piezas;
        cart.items.push_back(std::move(item));
    }
    return cart;
}

// The phone number decides: if it is known, the name sent is ignored. The name is needed only to
// register a new customer.
BackendResult<Id> find_or_register_customer(Db& db, const User& admin, const web::VentaTarjeta& sale)
{
    const auto known = TRY(find_customer_by_phone(db, sale.telefono));
    if (known)
        return known->customer_id;
    if (trim(sale.nombre).empty())
        return web::refused("Ese teléfono no es de ningún cliente: escribe su nombre para registrarlo.");
    return register_customer_by_phone(db, admin, trim(sale.nombre), sale.telefono);
}

// The digest covers lines, total and phone, so the same key with other contents can be told apart.
// The customer's name is left out: correcting it alone does not make another sale.
RepeatKey repeat_key_of(const web::VentaTarjeta& sale)
{
    return {sale.clave, sha256_hex(fmt::format("{} {} {}", write_json(sale.lineas), sale.total, sale.telefono))};
}

// Call it inside the transaction that will write, so check and change belong together. If the
// phone saw 200 paid and another payment has made it 300, the change is refused.
BackendResult<void> check_layaway_as_seen(Db& db, Id id, Cents paid)
{
    const Layaway layaway = TRY(require_layaway(db, id));
    if (!layaway.is_active() || layaway.paid != paid)
        return web::changed_meanwhile();
    return {};
}

} // namespace

// Takes over the transaction. In a rehearsal it ends here without a commit, after the same checks
// and writes as a real change.
BackendResult<void> TillBackend::finish(Transaction changes)
{
    if (m_rehearsing)
        return {};
    return changes.commit();
}

BackendResult<bool> TillBackend::check_pin(Id user, std::string_view pin)
{
    // A PIN that does not match is a plain false; an error means that the check itself failed.
    const auto verified = TRY(verify_pin(m_db, user, trim(pin)));
    return verified.has_value();
}

BackendResult<void> TillBackend::cancel_ticket(Id user, Id shift, Id ticket, std::string_view reason)
{
    const User admin = TRY(require_active_admin(m_db, user));
    auto tx = TRY(Transaction::begin(m_db));
    TRY(write_cancellation(m_db, admin, shift, ticket, reason));
    return finish(std::move(tx));
}

BackendResult<void> TillBackend::set_category_stock(Id user, Id id, std::int64_t seen, std::int64_t stock)
{
    const User admin = TRY(require_active_admin(m_db, user));
    auto tx = TRY(Transaction::begin(m_db));
    auto categories = TRY(list_categories(m_db, true));
    const auto category = std::ranges::find(categories, id, &Category::id);
    // The new stock was decided from the number on the phone's screen. If it showed 10 and a sale
    // has left 9, writing would wipe out that sale's change.
    if (category == categories.end() || category->stock != seen)
        return web::changed_meanwhile();
    // Only the stock is altered in the row just read, because write_category receives the whole
    // category.
    category->stock = stock;
    TRY(write_category(m_db, admin, *category));
    return finish(std::move(tx));
}

BackendResult<void> TillBackend::close_shift_from_web(Id user, std::string_view pin, Id shift, Cents seen,
                                                      Cents counted, std::string_view note)
{
    const User admin = TRY(require_active_admin(m_db, user));
    const CashCut cut{.shift_id = shift, .counted = counted, .notes = std::string(note)};
    if (!TRY(close_shift_as_seen(m_db, admin, trim(pin), cut, seen)))
        return web::changed_meanwhile();
    // Set only after the close went through, since the till answers this flag by making the day's
    // backup again.
    shift_closed = true;
    return {};
}

BackendResult<void> TillBackend::pay_layaway(Id user, Id shift, Id layaway, Cents seen, Cents amount,
                                             std::string_view method)
{
    const User admin = TRY(require_active_admin(m_db, user));
    auto tx = TRY(Transaction::begin(m_db));
    TRY(check_layaway_as_seen(m_db, layaway, seen));
    TRY(write_layaway_payment(m_db, admin, shift, layaway, amount, method));
    return finish(std::move(tx));
}

BackendResult<void> TillBackend::cancel_layaway_from_web(Id user, Id shift, Id layaway, Cents seen, bool refund)
{
    const User admin = TRY(require_active_admin(m_db, user));
    auto tx = TRY(Transaction::begin(m_db));
    // Checked before the cancellation because a payment made meanwhile would change the amount
    // that the phone's user decided on.
    TRY(check_layaway_as_seen(m_db, layaway, seen));
    TRY(write_layaway_cancellation(m_db, admin, shift, layaway, refund));
    return finish(std::move(tx));
}

// Has three outcomes: empty when the key is new, the stored ticket when the same sale is sent
// again, and AlreadyStored when the key belongs to a sale with other contents.
BackendResult<std::optional<web::ChargeResult>> TillBackend::find_page_sale(const web::VentaTarjeta& sale)
{
    const auto earlier = TRY(find_sale_by_repeat_key(m_db, sale.clave));
    if (!earlier)
        return std::nullopt;
    if (earlier->pedido != repeat_key_of(sale).order)
        return std::unexpected(BackendError(
            BackendError::Kind::AlreadyStored,
            fmt::format(
                "El ticket {} por {} ya quedó registrado con el envío anterior. Esta venta es otra y todavía "
                "no se registra: revísala antes de volver a enviarla.",
                earlier->ticket, format_money(earlier->total))));
    // A sale without a customer is looked up as 0; when no customer comes back, the result simply
    // carries no name.
    const auto customer = TRY(get_customer(m_db, earlier->cliente.value_or(0)));
    return web::ChargeResult{earlier->ticket, earlier->total,
                             customer ? std::optional(customer->name) : std::nullopt};
}

BackendResult<web::ChargeResult> TillBackend::register_page_sale(Id user, Id shift, const web::VentaTarjeta& sale)
{
    const User admin = TRY(require_active_admin(m_db, user));
    const Cart cart = TRY(build_page_cart(m_db, sale));
    web::ChargeResult result{.total = cart_total(cart).net};
    // Compared before any customer or sale is written. If the phone showed 100 and the cart now
    // adds up to 120, the page must reload. A total of zero skips the comparison.
    if (sale.total > 0 && sale.total != result.total)
        return web::changed_meanwhile();

    // The whole net total goes to the card. The repeat key travels with the payment so that
    // find_page_sale can recognise this sale later.
    CashPayment payment{.card = result.total, .repeat = repeat_key_of(sale)};
    if (!sale.telefono.empty()) {
        payment.customer_id = TRY(find_or_register_customer(m_db, admin, sale));
        // The name is read back from the stored customer, which may differ from the one typed on
        // the phone.
        const Customer customer = TRY(require_customer(m_db, *payment.customer_id));
        result.cliente = customer.name;
    }
    const CashSaleResult sold = TRY(register_cash_sale(m_db, admin, shift, cart, payment));
    result.ticket = sold.sale_id;
    // The sale stands without this row: reporting a failure now would have it charged again.
    (void)write_audit(
        m_db, admin.id, "venta_pagina",
        fmt::format("Ticket {}: {} con tarjeta desde la página", result.ticket, format_money(result.total)));
    return result;
}

BackendResult<std::vector<std::string>> TillBackend::apply_remote_changes(Id user, std::string_view changes)
{
    const User admin = TRY(require_active_admin(m_db, user));
    return TRY(apply_change_set(m_db, admin, changes));
}

} // namespace tendora
