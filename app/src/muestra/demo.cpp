/*
 * Fills a store with a small shop, mostly through the same calls that the program itself uses, so
 * that stock, cash and debts result from real entries. The administrator comes first because the
 * later steps act in her name, then the clothes, the customers and an open shift for the sales.
 * The lived-in shop builds on the plain one: it overwrites names and texts with SQL, adds
 * neighbours with layaways and ends with one large debt. Rows are addressed by the ids 1, 2, 3 and
 * so on, which is why the store must be empty at the start. Any failing step ends the whole run
 * with its error.
 */
#include "muestra/demo.h"

#include "comun/codigos.h"
#include "comun/fechas.h"
#include "db/apartados/apartados.h"
#include "db/base/ajustes.h"
#include "db/caja/caja.h"
#include "db/clientes/clientes.h"
#include "db/inventario/inventario.h"
#include "db/reportes/pacas.h"
#include "db/usuarios/usuarios.h"
#include "db/ventas/ventas.h"
#include "muestra/surtido.h"

#include <span>
#include <vector>

namespace tendora {

namespace {

// Amounts are kept in hundredths of a peso.
constexpr Cents peso = 100;
// Used for the withdrawal and again to find it: fill_in() replaces exactly this text in the
// movements and in the audit log.
constexpr std::string_view withdrawal_reason = "Pago a proveedor";

/// The staff go by their first names, and garments without what their names explain in brackets.
std::string shorten(std::string_view name, std::string_view end)
{
    // When the end is not found, find() gives npos and the whole name is kept.
    return std::string(name.substr(0, name.find(end)));
}

// The first user is created without an actor, the others by the administrator. The user is read
// back because creating one returns just the id.
Result<User> hire(Db& db, const std::optional<User>& actor, const StaffMember& member)
{
    const std::string name = shorten(member.name, " ");
    const Id id = TRY(create_user(db, actor, name, member.pin, member.role));
    const std::optional<User> user = TRY(find_user(db, id));
    if (!user)
        return not_found(actor ? name : "la administradora");
    return *user;
}

Result<std::vector<Category>> stock_up(Db& db, const User& admin)
{
    std::vector<Category> categories;
    std::vector<std::pair<Id, std::string>> letters;
    for (const Garment& garment : std::span(sample_garments).first<small_catalogue>()) {
        Category category{
            .name = shorten(garment.name, " ("), .price = garment.pesos * peso, .min_stock = garment.min_stock};
        category.id = TRY(save_category(db, admin, category));
        // Two fifths of the price, rounded down to whole pesos because the division comes before
        // the conversion: 80 pesos give 32.
        const Cents cost = garment.pesos * 2 / 5 * peso;
        TRY(register_stock_entry(db, admin, category.id, garment.pieces, cost, "Paca 1", ""));
        // Letters refer to categories by id, so they are collected here and assigned together once
        // the categories exist.
        letters.emplace_back(category.id, garment.letter);
        // This copy carries id, name and price, which is what a sale line needs. The stock
        // registered above is not in it.
        categories.push_back(std::move(category));
    }
    TRY(set_category_letters(db, admin, letters));
    return categories;
}

// The place counts from 0 in the order of the samples and must lie within the list.
SaleItem demo_sale_line(std::span<const Category> categories, std::size_t place)
{
    const Category& category = categories[place];
    return new_cart_line(category.id, category.name, category.price);
}

/// Names in full, texts on every receipt, and what is known of the two customers.
Result<void> fill_in(Db& db)
{
    TRY(set_setting(db, "ticket_header", sample_ticket_header));
    TRY(set_setting(db, "ticket_footer", sample_ticket_footer));
    // Relies on the staff having been created in the order of the samples, so that the first has
    // id 1. The same goes for the categories below.
    for (Id id = 1; const StaffMember& member : sample_staff)
        TRY(db.run("UPDATE users SET name=?2 WHERE id=?1", id++, member.name));
    for (Id id = 1; const Garment& garment : std::span(sample_garments).first<small_catalogue>())
        TRY(db.run("UPDATE categories SET name=?2 WHERE id=?1", id++, garment.name));
    for (const Id id : {1, 2})
        TRY(db.run("UPDATE customers SET address=?2, notes=?3 WHERE id=?1", id, sample_address(id),
                   sample_notes(id)));
    // The movement and its audit entry get the same new reason, so that the two still agree.
    TRY(db.run("UPDATE movements SET note=replace(note,?1,?2)", withdrawal_reason, sample_reason(3)));
    return db.run("UPDATE audit SET detail=replace(detail,?1,?2)", withdrawal_reason, sample_reason(3));
}

/// More than any list draws. The first of them lays away more than she fetches; others never came back.
Result<void> know_the_neighbours(Db& db, const User& admin, Id shift)
{
    constexpr std::int64_t neighbours = 320;
    constexpr std::int64_t first = 3; ///< the numbers before it have their own names
    std::vector<Id> ids;
    for (std::int64_t number = first; number < first + neighbours; ++number) {
        const Id id = TRY(save_customer(db, admin,
                                        {.name = sample_customer_name(number),
                                         .phone = sample_phone(number),
                                         .address = sample_address(number),
                                         .notes = std::string(sample_notes(number)),
                                         .credit_limit = number % 5 == 0 ? 2'000 * peso : 0}));
        ids.push_back(id);
    }
    // Read from the store after the renaming, so the layaways carry the long names.
    const std::vector<Category> categories = TRY(list_categories(db, false));
    const auto lay_away = [&](Id customer, std::size_t piece) {
        // The remainder lets the piece number run past the end of the catalogue: with 10
        // categories, piece 23 is the one at place 3. Each layaway holds one piece and brings 30
        // pesos in cash into the open shift.
        return create_layaway(db, admin, shift, customer, {{demo_sale_line(categories, piece % categories.size())}},
                              date_in_days(30), 30 * peso, PaymentMethod::cash);
    };
    for (std::size_t i = 0; i < 24; ++i)
        TRY(lay_away(ids[0], i));
    for (std::size_t i = 1; i < 12; ++i) {
        const auto months_ago = static_cast<std::int64_t>(i);
        const Id layaway = TRY(lay_away(ids[i], i));
        // A layaway is made today and then moved into the past, due 30 days after it was made. For
        // i = 1 that is made 60 days ago and due 30 days ago; for i = 11 it is 360 and 330.
        TRY(db.run("UPDATE layaways SET created_at=?2||' 12:00:00', due_date=?3 WHERE id=?1", layaway,
                   date_in_days(-30 * months_ago - 30), date_in_days(-30 * months_ago)));
    }
    return {};
}

} // namespace

Result<void> seed_demo_data(Db& db)
{
    const User admin = TRY(hire(db, {}, sample_staff[0]));
    const User employee = TRY(hire(db, admin, sample_staff[1]));
    TRY(hire(db, admin, sample_staff[2]));
    TRY(set_setting(db, "business_name", "Ferlo"));

    const std::vector<Category> categories = TRY(stock_up(db, admin));
    const auto line = [&](std::size_t place) { return demo_sale_line(categories, place); };
    TRY(record_pack_purchase(db, admin, today_text(), 500 * peso, "Paca de ropa de invierno"));
    const Id delia = TRY(
        save_customer(db, admin, {.name = "Delia Ferrán", .phone = sample_phone(1), .credit_limit = 2'000 * peso}));
    const Id olga = TRY(
        save_customer(db, admin, {.name = "Olga Marín", .phone = sample_phone(2), .credit_limit = 1'500 * peso}));

    const Id shift = TRY(open_shift(db, admin, 500 * peso));
    // Garments for 80 and 150 pesos, paid with 300 in cash: 230 stay in the drawer and 70 are
    // change.
    TRY(register_simple_sale(db, admin, shift, {{line(0), line(2)}}, 300 * peso, 0));
    TRY(register_simple_sale(db, employee, shift, {{line(4)}}, 0, 200 * peso));
    // 250 and 120 pesos on credit with 100 paid at once leave a debt of 270.
    TRY(register_credit_sale(db, employee, shift, {{line(7), line(3)}},
                             {.customer_id = delia, .initial_payment = 100 * peso}));
    TRY(create_layaway(db, admin, shift, olga, {{line(4), line(5)}}, date_in_days(30), 100 * peso,
                       PaymentMethod::cash));
    // Must follow the cash sales in the same shift; the drawer ends at 500 + 230 + 100 + 100 - 200
    // = 730 pesos.
    TRY(withdraw_cash(db, admin, shift, 200 * peso, withdrawal_reason, {}));
    return {};
}

Result<void> seed_lived_in_data(Db& db)
{
    TRY(seed_demo_data(db));
    TRY(fill_in(db));
    // The plain shop has just created an administrator and left a shift open, so front() and
    // value() have something to return.
    const User admin = TRY(list_active_admins(db)).front();
    const Id shift = TRY(get_open_shift(db)).value().id;
    TRY(know_the_neighbours(db, admin, shift));
    // The customer needs this credit limit before the order can be registered, as nothing is paid
    // at once and the whole sum becomes debt.
    const Id wholesaler =
        TRY(save_customer(db, admin, {.name = std::string(wholesale_customer), .credit_limit = wholesale_limit}));
    TRY(register_credit_sale(db, admin, shift, {wholesale_order()}, {.customer_id = wholesaler}));
    return {};
}

} // namespace tendora
