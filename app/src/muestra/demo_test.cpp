#include "db/apartados/apartados.h"
#include "db/base/abrir.h"
#include "db/base/conteos.h"
#include "db/caja/caja.h"
#include "db/clientes/clientes.h"
#include "db/inventario/inventario.h"
#include "muestra/demo.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace tendora {
namespace {

TEST(DemoData, LeavesAnOpenShiftAndItsStock)
{
    auto db = open_memory_database();
    ASSERT_TRUE(db);
    const auto seeded = seed_demo_data(*db);
    ASSERT_TRUE(seeded) << display_app_error(seeded.error());

    const auto shift = get_open_shift(*db);
    ASSERT_TRUE(shift && *shift);
    const auto summary = get_shift_summary(*db, (*shift)->id);
    ASSERT_TRUE(summary);
    EXPECT_EQ(expected_cash(*summary), 178'000);
    EXPECT_EQ(card_total(*summary), 20'000);
    EXPECT_EQ(summary->credit_sales_total, 171'362'000);

    const auto categories = list_categories(*db, false);
    ASSERT_TRUE(categories);
    ASSERT_EQ(categories->size(), 10u);
    EXPECT_EQ((*categories)[4].name, "Vestido");
    EXPECT_EQ((*categories)[4].stock, 7);
    const auto is_low = [](const Category& category) { return category.stock <= category.min_stock; };
    EXPECT_EQ(std::ranges::count_if(*categories, is_low), 1);

    EXPECT_EQ(describe_credit_counts(*db, list_open_accounts(*db).value()),
              "2 clientes con saldo · deben $1,713,520.00 en total · 2 ventas a crédito");
    const Layaway layaway = require_layaway(*db, 1).value();
    EXPECT_EQ(layaway.customer_name, "Olga Marín");
    EXPECT_EQ(layaway.remaining(), 19'000);
}

} // namespace
} // namespace tendora
