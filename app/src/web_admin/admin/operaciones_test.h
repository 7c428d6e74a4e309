/// For tests of the administrative operations: a shop with one of everything, on Thursday 5 March 2026.
#pragma once

#include "db/apartados/apartados.h"
#include "db/inventario/inventario.h"
#include "db/pagos/horas_extra.h"
#include "db/pagos/pacas.h"
#include "db/pagos/sueldos.h"
#include "pruebas/almacen/clientela.h"
#include "pruebas/mundo/carpeta.h"
#include "web_admin/admin/operaciones.h"

namespace tendora::web_admin {

// Prices are in cents, so this cart comes to $100.00.
inline const Cart one_blouse{.items = {{.category_id = 1, .description = "Blusa", .price = 10000}}};

/// Each thing has the id 1, and the second of its kind 2. The drawer holds $1,080.00.
inline void stock_the_shop(Db& db)
{
    add_staff(db);
    const Id shift = open_shift(db, ana, 100000).value();
    ASSERT_TRUE(withdraw_cash(db, rosa, shift, 5000, "Agua", {}));
    // Stock starts at 50; the simple sale and the layaway below take one blouse apiece and leave
    // 48, exactly min_stock, which is enough for the category to be reported as low.
    ASSERT_TRUE(save_category(db, rosa, {.name = "Blusa", .price = 10000, .stock = 50, .min_stock = 48}));
    ASSERT_TRUE(save_category(db, rosa, {.name = "Falda", .price = 25000}));
    ASSERT_TRUE(save_customer(db, rosa, {.name = "Marta", .phone = "6141234567", .credit_limit = 90000}));
    ASSERT_TRUE(save_customer(db, rosa, {.name = "Luz"}));
    ASSERT_TRUE(register_simple_sale(db, ana, shift, one_blouse, 10000, 0));
    ASSERT_TRUE(register_credit_sale(db, ana, shift, garment_of(50000), {.customer_id = 1}));
    // The 3,000 deposit completes the drawer: 100,000 at opening - 5,000 withdrawn + 10,000 sold +
    // 3,000 = 108,000. The credit sale brings in no cash.
    ASSERT_TRUE(create_layaway(db, ana, shift, 1, one_blouse, "2026-04-01", 3000, "efectivo"));
    // Spread over seven days, 224,000 a week gives the daily base of 32,000 that the payment tests
    // expect.
    ASSERT_TRUE(save_pay_profile(db, rosa, {.user_id = 2, .weekly = 224000, .hours = 40, .frequency = "diaria"}));
    ASSERT_TRUE(add_overtime(db, rosa, 2, "2026-03-03", 60, 7000, "Inventario"));
    ASSERT_TRUE(buy_pack_from_supplier(db, rosa, {"2026-03-02", 300000, 100000, "Mixta", "Lupe", 120, "bolsa"}));
}

inline Db open_without_syncing(const std::filesystem::path& file)
{
    Db db = open_light_database(file).value();
    // SQLite then doesn't wait for the disk on each commit, which saves time on a throwaway file.
    // The setting belongs to the connection, so both connections to the file are opened through
    // here.
    EXPECT_TRUE(db.run("PRAGMA synchronous=OFF"));
    return db;
}

inline Json operator""_j(const char* text, std::size_t size)
{
    return Json::parse(text, text + size);
}

class AdminOperations : public testing::Test {
protected:
    AdminOperations()
    {
        // The clock is fixed before the shop is stocked, because the tests compare the timestamps
        // of the stored rows.
        set_clock_for_tests(DateTime{{2026, 3, 5}, 10, 0, 0});
        stock_the_shop(db);
    }

    // The clock outlives the fixture, so it is released here for whatever test runs next in the
    // process.
    ~AdminOperations() override { set_clock_for_tests(std::nullopt); }

    /// As Rosa. A refusal is its text.
    Json run(std::string_view name, const Json& body = nullptr)
    {
        const Answer answer = phone.run_admin_operation(rosa.id, name, body);
        return answer ? *answer : Json(answer.error().text);
    }

    // Declared first, so that the folder exists before the two connections open the file in it and
    // is removed after they have closed.
    TestFolder folder;
    Db db = open_without_syncing(folder / "tendora.db"); ///< the till's
    TillBackend phone{open_without_syncing(folder / "tendora.db")};
};

} // namespace tendora::web_admin
