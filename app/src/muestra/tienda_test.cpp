/*
 * Generates small shops in a test folder, opens them the way a caller would and checks them
 * through both the store's functions and plain SQL. The first test looks for contradictions
 * between tables, the second for the known PINs and a requested setting, and the third for a
 * refusal to replace a file.
 */
#include "comun/archivos.h"
#include "db/base/abrir.h"
#include "db/caja/caja.h"
#include "db/usuarios/usuarios.h"
#include "muestra/surtido.h"
#include "muestra/tienda.h"
#include "pruebas/mundo/carpeta.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

// `path` is built from `folder`, so `folder` has to be declared first.
class GeneratedShop : public testing::Test {
protected:
    const TestFolder folder;
    const std::filesystem::path path = folder / "tienda.db";
};

TEST_F(GeneratedShop, AddsUp)
{
    ASSERT_TRUE(generate_shop(path, {.days = 40, .sales = 2'000, .layaways = 150}));
    auto db = open_database(path);
    ASSERT_TRUE(db);
    EXPECT_EQ(db->value<std::string>("PRAGMA integrity_check"), "ok");

    const auto shifts = list_closed_shifts(*db, 1'000);
    ASSERT_TRUE(shifts);
    ASSERT_EQ(shifts->size(), 78u); // one day had a single shift, and the last one is open
    for (const Shift& shift : *shifts) {
        const auto summary = get_shift_summary(*db, shift.id);
        ASSERT_TRUE(summary);
        // The cash stored with the shift must equal what its summary yields when it is worked out
        // again.
        EXPECT_EQ(expected_cash(*summary), shift.expected_cash) << "shift " << shift.id;
    }
    const auto open = get_open_shift(*db);
    ASSERT_TRUE(open && *open);
    // Together with the 78 closed shifts this makes 79, numbered without a gap.
    EXPECT_EQ((*open)->id, 79);

    struct Rule {
        const char* there_are; ///< a number above 0, so that the rule has something to test
        const char* broken;
    };
    // Each second query counts the rows that break a rule. A sale paid with 500 in cash and 150 in
    // change must total 350. Stock is what came in less what was sold or set aside: 40 received,
    // 12 sold and 3 in layaways leave 25. Sales of kind 'apartado' are left out there because
    // their pieces already count as layaway items. The `>` between two comparisons is true only
    // for a settled layaway whose payments miss its total. `IS NOT` also catches a sale item whose
    // category is gone, where `<>` would give null.
    const Rule rules[] = {
        {"SELECT COUNT(*) FROM sales WHERE kind='apartado'",
         "SELECT COUNT(*) FROM sales s WHERE total+discount <> "
         "(SELECT SUM(qty*price-discount) FROM sale_items WHERE sale_id=s.id)"},
        {"SELECT COUNT(*) FROM sales WHERE change_given>0", "SELECT COUNT(*) FROM sales WHERE kind='contado' AND "
                                                            "total <> cash+card+transfer+wallet_used-change_given"},
        {"SELECT COUNT(*) FROM sales WHERE status='cancelada'",
         "SELECT COUNT(*) FROM categories c WHERE auto=0 AND stock <> "
         "(SELECT SUM(pieces) FROM stock_entries WHERE category_id=c.id) - "
         "(SELECT SUM(qty) FROM sale_items i JOIN sales s ON s.id=i.sale_id"
         " WHERE i.category_id=c.id AND s.status='ok' AND s.kind<>'apartado') - "
         "(SELECT COALESCE(SUM(qty),0) FROM layaway_items i JOIN layaways l ON l.id=i.layaway_id"
         " WHERE i.category_id=c.id AND l.status<>'cancelado')"},
        {"SELECT COUNT(*) FROM layaways WHERE status='activo'",
         "SELECT COUNT(*) FROM layaways l WHERE (status='liquidado') > (total = "
         "(SELECT SUM(amount) FROM movements WHERE kind='apartado' AND ref_id=l.id))"},
        {"SELECT COUNT(*) FROM movements WHERE kind='abono_credito'",
         "SELECT COUNT(*) FROM customers c WHERE "
         "(SELECT COALESCE(SUM(amount),0) FROM movements WHERE customer_id=c.id AND kind='abono_credito') > "
         "(SELECT COALESCE(SUM(total),0) FROM sales WHERE customer_id=c.id AND kind='credito')"},
        {"SELECT COUNT(*) FROM categories WHERE auto=1",
         "SELECT COUNT(*) FROM sale_items i LEFT JOIN categories c ON c.id=i.category_id"
         " WHERE c.price IS NOT i.price"},
        {"SELECT COUNT(*) FROM movements",
         "SELECT COUNT(*) FROM movements m JOIN shifts s ON s.id=m.shift_id"
         " WHERE m.created_at < s.opened_at OR m.created_at > COALESCE(s.closed_at, datetime('now','localtime'))"},
    };
    for (const Rule& rule : rules) {
        // A query that fails counts as 0 here and so fails the test. The next line has no such
        // fallback, because there a 0 would pass for a rule that is kept.
        EXPECT_GT(db->value<std::int64_t>(rule.there_are).value_or(0), 0) << rule.there_are;
        EXPECT_EQ(db->value<std::int64_t>(rule.broken), 0) << rule.broken;
    }
}

TEST_F(GeneratedShop, OpensWithTheKnownPinsAndTheSettingsAskedFor)
{
    ASSERT_TRUE(generate_shop(path, {.days = 1, .sales = 20, .settings = {{"withdraw_policy", "autorizacion"}}}));
    auto db = open_database(path);
    ASSERT_TRUE(db);
    EXPECT_EQ(get_withdraw_policy(*db)->kind, WithdrawPolicy::Kind::Autorizacion);
    // Ids are counted along with the list, so this also holds the staff to the order in which they
    // were written.
    for (Id id = 1; const StaffMember& member : sample_staff) {
        const auto user = verify_pin(*db, id++, member.pin);
        ASSERT_TRUE(user && *user) << member.name;
        EXPECT_EQ((*user)->role, member.role);
    }
}

TEST_F(GeneratedShop, NeverTouchesAFileThatExists)
{
    ASSERT_TRUE(write_file(path, "las ventas de verdad"));
    EXPECT_FALSE(generate_shop(path, {.days = 1}));
    // A refusal alone would not do: the old content has to be there still, byte for byte.
    EXPECT_EQ(read_file(path), "las ventas de verdad");
}

} // namespace
} // namespace tendora
