/*
 * Seeds both sample shops into a database in memory and compares the result with figures worked
 * out by hand. The plain shop is checked to the letter, from staff and stock to customers, cash
 * and settings. For the lived-in one the totals are checked, which shift as soon as a sale, a
 * layaway or a sample price changes. The two tests share no data.
 */
#include "db/apartados/apartados.h"
#include "db/base/abrir.h"
#include "db/base/conteos.h"
#include "db/caja/caja.h"
#include "db/clientes/clientes.h"
#include "db/inventario/inventario.h"
#include "db/usuarios/usuarios.h"
#include "muestra/demo.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <algorithm>

namespace tendora {
namespace {

/// The shop of every picture, to the letter.
TEST(DemoData, IsAPlainShop)
{
    // Staff and customers are joined into one text each, so that a difference in number, order or
    // content shows up in a single comparison.
    Db db = open_memory_database().value();
    const auto seeded = seed_demo_data(db);
    ASSERT_TRUE(seeded) << display_app_error(seeded.error());

    std::string staff;
    const std::vector<User> users = list_users(db).value();
    for (const User& user : users)
        staff += fmt::format("{} ({}) ", user.name, user.role);
    EXPECT_EQ(staff, "Nerea (admin) Ivet (empleada) Sarai (empleada) ");

    struct Row {
        std::string name;
        std::int64_t pesos, stock, min_stock;
        std::string letter;
        bool operator==(const Row&) const = default;
    };
    std::vector<Row> clothes;
    const std::vector<Category> categories = list_categories(db, true).value();
    for (const Category& category : categories)
        clothes.push_back(
            {category.name, category.price / 100, category.stock, category.min_stock, category.letter});
    // Written as pieces received less pieces gone. Sales, credit and layaways all take from the
    // stock: of the 12 dresses one was sold by card and one laid away. Suéter, with 4 pieces
    // against a level of 5, is the one that is running low.
    EXPECT_EQ(clothes, (std::vector<Row>{{"Blusa", 80, 40 - 1, 10, "b"},
                                         {"Playera", 60, 55, 10, "y"},
                                         {"Pantalón", 150, 30 - 1, 8, "p"},
                                         {"Falda", 120, 18 - 1, 5, "f"},
                                         {"Vestido", 200, 12 - 2, 5, "v"},
                                         {"Short", 90, 25 - 1, 5, "s"},
                                         {"Suéter", 180, 4, 5, ""},
                                         {"Chamarra", 250, 9 - 1, 3, "c"},
                                         {"Ropa de niño", 50, 60, 10, "n"},
                                         {"Accesorio", 30, 35, 10, "a"}}));

    std::string customers;
    const std::vector<CustomerRow> rows = list_customers(db, "", no_limit, false).value();
    for (const CustomerRow& row : rows)
        customers +=
            fmt::format("{}: límite {}, debe {}, apartados {}{}{}\n", row.name, format_money(row.credit_limit),
                        format_money(row.balance), row.active_layaways, row.address, row.notes);
    // Delia bought for 370 pesos and paid 100 of it. Olga's layaway counts as a layaway and not as
    // debt. The empty end of each line shows that neither has an address or notes.
    EXPECT_EQ(customers, "Delia Ferrán: límite $2,000.00, debe $270.00, apartados 0\n"
                         "Olga Marín: límite $1,500.00, debe $0.00, apartados 1\n");

    const CashSummary summary = get_shift_summary(db, get_open_shift(db).value()->id).value();
    // 500 at opening + 230 from the cash sale + 100 from the credit sale + 100 from the layaway -
    // 200 withdrawn.
    EXPECT_EQ(expected_cash(summary), 730'00);
    EXPECT_EQ(card_total(summary), 200'00);
    EXPECT_EQ(db.value<std::string>("SELECT group_concat(note) FROM movements WHERE kind='retiro'"),
              "Pago a proveedor");
    // The name of the shop must be the one setting stored; texts for the receipts belong to the
    // lived-in shop.
    EXPECT_EQ(db.value<std::string>("SELECT group_concat(key||'='||value) FROM settings"), "business_name=Ferlo");
}

TEST(LivedInData, LeavesAnOpenShiftAndItsStock)
{
    auto db = open_memory_database();
    ASSERT_TRUE(db);
    const auto seeded = seed_lived_in_data(*db);
    ASSERT_TRUE(seeded) << display_app_error(seeded.error());

    const auto shift = get_open_shift(*db);
    ASSERT_TRUE(shift && *shift);
    const auto summary = get_shift_summary(*db, (*shift)->id);
    ASSERT_TRUE(summary);
    // The 730 pesos of the plain shop and 30 from each of the 24 + 11 = 35 added layaways: 730 +
    // 1,050 = 1,780.
    EXPECT_EQ(expected_cash(*summary), 178'000);
    EXPECT_EQ(card_total(*summary), 20'000);
    // Delia's purchase counts in full here, 370 pesos, although she paid part of it. The remaining
    // 1,713,250 are the wholesale order.
    EXPECT_EQ(summary->credit_sales_total, 171'362'000);

    const auto categories = list_categories(*db, false);
    ASSERT_TRUE(categories);
    ASSERT_EQ(categories->size(), 10u);
    EXPECT_EQ((*categories)[4].name, "Vestido");
    // Ten were left in the plain shop. The regular's 24 layaways go round the ten categories and
    // take two, at pieces 4 and 14, and the neighbours' take one more.
    EXPECT_EQ((*categories)[4].stock, 7);
    const auto is_low = [](const Category& category) { return category.stock <= category.min_stock; };
    EXPECT_EQ(std::ranges::count_if(*categories, is_low), 1);

    // Delia's 270 pesos and the 1,713,250 of the wholesaler.
    EXPECT_EQ(describe_credit_counts(*db, list_open_accounts(*db).value()),
              "2 clientes con saldo · deben $1,713,520.00 en total · 2 ventas a crédito");
    // Olga's was the first layaway made and so has number 1. Garments for 200 and 90 pesos less
    // 100 paid leave 190.
    const Layaway layaway = require_layaway(*db, 1).value();
    EXPECT_EQ(layaway.customer_name, "Olga Marín");
    EXPECT_EQ(layaway.remaining(), 19'000);
}

} // namespace
} // namespace tendora
