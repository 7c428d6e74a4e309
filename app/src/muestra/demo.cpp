#include "muestra/demo.h"

#include "comun/fechas.h"
#include "db/base/ajustes.h"
#include "db/caja/caja.h"
#include "db/inventario/inventario.h"
#include "db/usuarios/usuarios.h"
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
    return {.category_id = category.id, .description = category.name, .price = category.price};
}

// What follows writes the rows of operations that the store does not have yet. As each of them arrives, it takes
// the place of its stand-in here.

Result<void> record_pack_purchase(Db& db, const User& user, Cents amount, std::string_view note)
{
    return db.run("INSERT INTO packs(day,created_at,user_id,amount,note) VALUES(?1,?2,?3,?4,?5)", today_text(),
                  now_timestamp(), user.id, amount, note);
}

Result<Id> save_customer(Db& db, std::int64_t number, std::string_view name, Cents credit_limit)
{
    TRY(db.run("INSERT INTO customers(name,phone,credit_limit,created_at) VALUES(?1,?2,?3,?4)", name,
               sample_phone(number), credit_limit, now_timestamp()));
    return db.last_insert_id();
}

struct Till {
    Db& db;
    const User& user;
    Id shift;
};

Result<void> move_money(const Till& till, std::string_view kind, std::string_view method, Cents amount,
                        std::optional<Id> customer, Id ref, std::string_view note)
{
    return till.db.run(
        "INSERT INTO movements(shift_id,user_id,created_at,kind,method,amount,customer_id,ref_id,note) "
        "VALUES(?1,?2,?3,?4,?5,?6,?7,?8,?9)",
        till.shift, till.user.id, now_timestamp(), kind, method, amount, customer, ref, note);
}

Cents total_of(std::span<const SaleItem> items)
{
    Cents total = 0;
    for (const SaleItem& item : items)
        total += item.qty * item.price;
    return total;
}

Result<Id> write_ticket(const Till& till, std::string_view kind, std::optional<Id> customer,
                        std::span<const SaleItem> items, Cents cash, Cents card, Cents change)
{
    TRY(till.db.run("INSERT INTO sales(shift_id,user_id,customer_id,created_at,kind,total,cash,card,change_given) "
                    "VALUES(?1,?2,?3,?4,?5,?6,?7,?8,?9)",
                    till.shift, till.user.id, customer, now_timestamp(), kind, total_of(items), cash, card,
                    change));
    const Id sale = till.db.last_insert_id();
    for (const SaleItem& item : items)
        TRY(till.db.run("INSERT INTO sale_items(sale_id,category_id,description,qty,price) VALUES(?1,?2,?3,?4,?5)",
                        sale, item.category_id, item.description, item.qty, item.price));
    TRY(adjust_category_stock(till.db, items, -1));
    return sale;
}

Result<void> register_simple_sale(const Till& till, std::span<const SaleItem> items, Cents cash, Cents card)
{
    auto tx = TRY(Transaction::begin(till.db));
    const Cents change = cash + card - total_of(items);
    const Id sale = TRY(write_ticket(till, "contado", {}, items, cash, card, change));
    if (cash > 0)
        TRY(move_money(till, "venta", "efectivo", cash - change, {}, sale, ""));
    if (card > 0)
        TRY(move_money(till, "venta", "tarjeta", card, {}, sale, ""));
    return tx.commit();
}

Result<void> register_credit_sale(const Till& till, Id customer, std::span<const SaleItem> items,
                                  Cents first_payment)
{
    auto tx = TRY(Transaction::begin(till.db));
    const Id sale = TRY(write_ticket(till, "credito", customer, items, first_payment, 0, 0));
    TRY(move_money(till, "abono_credito", "efectivo", first_payment, customer, sale, "Pago inicial"));
    return tx.commit();
}

Result<void> create_layaway(const Till& till, Id customer, std::span<const SaleItem> items, Cents deposit)
{
    auto tx = TRY(Transaction::begin(till.db));
    TRY(till.db.run("INSERT INTO layaways(customer_id,user_id,created_at,due_date,total) VALUES(?1,?2,?3,?4,?5)",
                    customer, till.user.id, now_timestamp(), date_in_days(30), total_of(items)));
    const Id layaway = till.db.last_insert_id();
    for (const SaleItem& item : items)
        TRY(till.db.run("INSERT INTO layaway_items(layaway_id,category_id,description,qty,price) "
                        "VALUES(?1,?2,?3,?4,?5)",
                        layaway, item.category_id, item.description, item.qty, item.qty * item.price));
    TRY(adjust_category_stock(till.db, items, -1));
    TRY(move_money(till, "apartado", "efectivo", deposit, customer, layaway, "Anticipo"));
    return tx.commit();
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
    TRY(record_pack_purchase(db, admin, 500 * peso, "Paca de ropa de invierno"));
    const Id delia = TRY(save_customer(db, 1, "Delia Ferrán", 2'000 * peso));
    const Id olga = TRY(save_customer(db, 2, "Olga Marín", 1'500 * peso));

    const Id shift = TRY(open_shift(db, admin, 500 * peso));
    const Till by_admin{db, admin, shift};
    const Till by_employee{db, employee, shift};
    TRY(register_simple_sale(by_admin, std::vector{line(0), line(2)}, 300 * peso, 0));
    TRY(register_simple_sale(by_employee, std::vector{line(4)}, 0, 200 * peso));
    TRY(register_credit_sale(by_employee, delia, std::vector{line(7), line(3)}, 100 * peso));
    TRY(create_layaway(by_admin, olga, std::vector{line(4), line(5)}, 100 * peso));
    TRY(withdraw_cash(db, admin, shift, 200 * peso, "Pago a proveedor", {}));
    return {};
}

} // namespace tendora
