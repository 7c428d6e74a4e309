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

constexpr Cents peso = 100;

Result<User> hire(Db& db, const std::optional<User>& actor, const StaffMember& member)
{
    const Id id = TRY(create_user(db, actor, member.name, member.pin, member.role));
    const std::optional<User> user = TRY(find_user(db, id));
    if (!user)
        return not_found(actor ? std::string(member.name) : "la administradora");
    return *user;
}

Result<std::vector<Category>> stock_up(Db& db, const User& admin)
{
    std::vector<Category> categories;
    std::vector<std::pair<Id, std::string>> letters;
    for (const Garment& garment : std::span(sample_garments).first<small_catalogue>()) {
        Category category{
            .name = std::string(garment.name), .price = garment.pesos * peso, .min_stock = garment.min_stock};
        category.id = TRY(save_category(db, admin, category));
        const Cents cost = garment.pesos * 2 / 5 * peso;
        TRY(register_stock_entry(db, admin, category.id, garment.pieces, cost, "Paca 1", ""));
        letters.emplace_back(category.id, garment.letter);
        categories.push_back(std::move(category));
    }
    TRY(set_category_letters(db, admin, letters));
    return categories;
}

SaleItem demo_sale_line(std::span<const Category> categories, std::size_t place)
{
    const Category& category = categories[place];
    return new_cart_line(category.id, category.name, category.price);
}

Result<Id> welcome(Db& db, const User& admin, std::int64_t number, std::string name, Cents credit_limit)
{
    return save_customer(db, admin,
                         {.name = std::move(name),
                          .phone = sample_phone(number),
                          .address = sample_address(number),
                          .notes = std::string(sample_notes(number)),
                          .credit_limit = credit_limit});
}

/// More than any list draws. The first of them lays away more than she fetches; others never came back.
Result<void> know_the_neighbours(Db& db, const User& admin, Id shift, std::span<const Category> categories)
{
    constexpr std::int64_t neighbours = 320;
    constexpr std::int64_t first = 3; ///< the numbers before it have their own names
    std::vector<Id> ids;
    for (std::int64_t number = first; number < first + neighbours; ++number) {
        const Id id =
            TRY(welcome(db, admin, number, sample_customer_name(number), number % 5 == 0 ? 2'000 * peso : 0));
        ids.push_back(id);
    }
    const auto lay_away = [&](Id customer, std::size_t piece) {
        return create_layaway(db, admin, shift, customer, {{demo_sale_line(categories, piece % categories.size())}},
                              date_in_days(30), 30 * peso, PaymentMethod::cash);
    };
    for (std::size_t i = 0; i < 24; ++i)
        TRY(lay_away(ids[0], i));
    for (std::size_t i = 1; i < 12; ++i) {
        const auto months_ago = static_cast<std::int64_t>(i);
        const Id layaway = TRY(lay_away(ids[i], i));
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
    TRY(set_setting(db, "ticket_header", sample_ticket_header));
    TRY(set_setting(db, "ticket_footer", sample_ticket_footer));

    const std::vector<Category> categories = TRY(stock_up(db, admin));
    const auto line = [&](std::size_t place) { return demo_sale_line(categories, place); };
    TRY(record_pack_purchase(db, admin, today_text(), 500 * peso, "Paca de ropa de invierno"));
    const Id delia = TRY(welcome(db, admin, 1, "Delia Ferrán", 2'000 * peso));
    const Id olga = TRY(welcome(db, admin, 2, "Olga Marín", 1'500 * peso));

    const Id shift = TRY(open_shift(db, admin, 500 * peso));
    TRY(register_simple_sale(db, admin, shift, {{line(0), line(2)}}, 300 * peso, 0));
    TRY(register_simple_sale(db, employee, shift, {{line(4)}}, 0, 200 * peso));
    TRY(register_credit_sale(db, employee, shift, {{line(7), line(3)}},
                             {.customer_id = delia, .initial_payment = 100 * peso}));
    TRY(create_layaway(db, admin, shift, olga, {{line(4), line(5)}}, date_in_days(30), 100 * peso,
                       PaymentMethod::cash));
    TRY(know_the_neighbours(db, admin, shift, categories));
    const Id wholesaler =
        TRY(save_customer(db, admin, {.name = std::string(wholesale_customer), .credit_limit = wholesale_limit}));
    TRY(register_credit_sale(db, admin, shift, {wholesale_order()}, {.customer_id = wholesaler}));
    TRY(withdraw_cash(db, admin, shift, 200 * peso, sample_reason(3), {}));
    return {};
}

} // namespace tendora
