/*
 * Drives the inventory functions through a database that the fixture sets up, mostly as rosa, who
 * may change the inventory, with ana standing in for a user who may not. Each test stores
 * categories through `save` or `add_auto_category`, adds sales straight into the tables with
 * `sell`, and then compares returned values, stored rows, audit texts and exact error messages.
 * Since `sell` bypasses the till, it leaves the stock of a category as it was.
 */
#include "comun/fechas.h"
#include "db/inventario/inventario.h"
#include "pruebas/almacen/almacen.h"

#include <array>

namespace tendora {
namespace {

constexpr std::string_view no_permission = "No tienes permiso para cambiar el inventario, las categorías o los "
                                           "precios. Pide autorización a administración.";

class Inventory : public CashTest {
protected:
    // The save is expected to succeed; tests of refused input call `save_category` themselves and
    // look at its message.
    Id save(Category category) { return save_category(db, rosa, category).value(); }

    // The columns must stay in the order in which `read_category` takes them.
    Category find(Id id)
    {
        return db
            .row("SELECT id,name,price,stock,min_stock,active,letter,barcode FROM categories WHERE id=?1",
                 read_category, id)
            .value();
    }

    /// As the till makes them for pieces at a free price.
    Id add_auto_category(std::string_view name, Cents price)
    {
        // Inactive, automatic and with a high sort number, so the row stays out of the regular
        // lists until it is promoted.
        EXPECT_TRUE(
            db.run("INSERT INTO categories(name,price,active,sort,auto) VALUES(?1,?2,0,9999,1)", name, price));
        return db.last_insert_id();
    }

    // Writes one sale with one line. The total is always 1, because the figures tested here come
    // from the lines and not from the sale.
    void sell(Id category, std::int64_t qty, Cents price, Cents discount = 0, std::string_view status = "ok",
              std::string_view at = now_timestamp())
    {
        EXPECT_TRUE(
            db.run("INSERT INTO sales(shift_id,user_id,created_at,kind,total,status) VALUES(1,1,?1,'contado',1,?2)",
                   at, status));
        // The sale's id is read before this insert runs, so the line hangs from the sale just
        // written.
        EXPECT_TRUE(db.run("INSERT INTO sale_items(sale_id,description,qty,price,category_id,discount)"
                           " VALUES(?1,'',?2,?3,?4,?5)",
                           db.last_insert_id(), qty, price, category, discount));
    }

    const Category blouse{.name = "Blusa", .price = 15000, .stock = 12, .min_stock = 3};
};

TEST_F(Inventory, OnlySoundCategoriesAreSaved)
{
    // An empty category would also fail for its name; getting this message shows that permission
    // is checked first.
    EXPECT_EQ(message(save_category(db, ana, {})), no_permission);
    // The highest price that passes; one cent more is refused below. The blanks around name and
    // barcode must be gone when the row is read back.
    const Id first = save({.name = " Falda ", .price = 999'999'999, .barcode = " 750 "});
    EXPECT_EQ(find(first), (Category{.id = first, .name = "Falda", .price = 999'999'999, .barcode = "750"}));

    struct Case {
        Category category;
        std::string_view expected;
    };
    // Each case breaks one rule, and the barcode case relies on Falda having been saved with 750
    // above. Price 0 and a price that is too high share one message.
    for (const auto& [category, expected] : {
             Case{{.name = "  ", .price = 100}, "Escribe el nombre de la categoría."},
             Case{{.name = "Blusa", .price = 0}, "El precio debe ser mayor a $0."},
             Case{{.name = "Blusa", .price = 1'000'000'000}, "El precio debe ser mayor a $0."},
             Case{{.name = "Blusa", .price = 1, .stock = 5, .min_stock = -1},
                  "Las existencias no pueden ser negativas."},
             Case{{.name = "Blusa", .price = 1, .barcode = "750"},
                  "Ese código de barras ya lo tiene la categoría Falda."},
             Case{{.id = 99, .name = "Blusa", .price = 1}, "No se encontró la categoría."},
         })
        EXPECT_EQ(message(save_category(db, rosa, category)), expected);
    EXPECT_TRUE(save_category(db, rosa, find(first))) << "its own barcode is free for it";
    // Falda alone: none of the refused categories left a row behind.
    EXPECT_EQ(list_categories(db, true).value().size(), 1u);
}

TEST_F(Inventory, AnOpenEditorDoesNotUndoSales)
{
    Category edited = blouse;
    edited.id = save(blouse);
    // Stock goes from 12 to -3, as sales may exceed what was counted. The line without a category
    // must not make the adjustment fail.
    const std::array sold{SaleItem{.category_id = edited.id, .qty = 15}, SaleItem{.qty = 1}};
    ASSERT_TRUE(adjust_category_stock(db, sold, -1));
    ASSERT_TRUE(set_category_letters(db, rosa, std::array{std::pair(edited.id, std::string("b"))}));

    // This copy dates from before the sale and the letter, so it still says 12 pieces and has no
    // letter, like a form left open meanwhile.
    edited.active = false;
    ASSERT_TRUE(save_category(db, rosa, edited, true));
    // With the last argument true the stored -3 wins over the 12 of the copy; the plain save
    // further down writes the 12 again.
    EXPECT_EQ(find(edited.id).stock, -3);
    EXPECT_EQ(find(edited.id).letter, "b");
    ASSERT_TRUE(save_category(db, rosa, edited));
    EXPECT_EQ(audited("categoria"), (Texts{
                                        "Blusa $150.00 · existencia 12 · mínimo 3",
                                        "Blusa $150.00 · existencia -3 · mínimo 3 · desactivada",
                                        "Blusa $150.00 · existencia 12 · mínimo 3 · desactivada",
                                    }));
}

TEST_F(Inventory, ListsInTheOrderOfCreation)
{
    // The names are out of alphabetical order on purpose, so that sorting by name would fail the
    // test.
    const Id zipper = save({.name = "Zarape", .price = 1});
    const Id hidden = save({.name = "Abrigo", .price = 1, .active = false});
    const Id automatic = add_auto_category("Prenda $150", 15000);
    const Id last = save({.name = "Blusa", .price = 1});
    const auto ids = [&](bool include_inactive) {
        std::vector<Id> list;
        const auto categories = list_categories(db, include_inactive).value();
        for (const Category& category : categories)
            list.push_back(category.id);
        return list;
    };
    EXPECT_EQ(ids(false), (std::vector{zipper, last}));
    // Asking for inactive categories still leaves out the automatic one.
    EXPECT_EQ(ids(true), (std::vector{zipper, hidden, last}));

    ASSERT_TRUE(db.run("UPDATE categories SET stock=-2 WHERE id=?1", automatic));
    EXPECT_EQ(message(promote_auto_category(db, ana, automatic)), no_permission);
    ASSERT_TRUE(promote_auto_category(db, rosa, automatic));
    // Promotion puts it at the end, although its id is lower than that of `last`.
    EXPECT_EQ(ids(false), (std::vector{zipper, last, automatic}));
    // The -2 set above is raised to 0 when the category enters the inventory.
    EXPECT_EQ(find(automatic).stock, 0);
    EXPECT_EQ(find_auto_category(db, "Prenda $150", 15000).value(), std::nullopt);
    EXPECT_EQ(find_category_by_name_price(db, "PRENDA $150", 15000).value(), automatic);
}

TEST_F(Inventory, LettersAreSavedAllOrNone)
{
    const Id a = save({.name = "Falda", .price = 1});
    const Id b = save({.name = "Blusa", .price = 1});
    using Letters = std::vector<std::pair<Id, std::string>>;
    ASSERT_TRUE(set_category_letters(db, rosa, Letters{{a, " F "}, {b, "b"}}));
    constexpr std::string_view not_one =
        "Cada letra debe ser una sola letra de la a a la z (la x se usa para cantidades).";
    // In turn: the reserved letter, two letters, a letter that takes two bytes in UTF-8, and a
    // digit. The other category always gets a valid "c", which would show below if half of a call
    // were stored.
    for (const std::string wrong : {"X", "ab", "ñ", "1"})
        EXPECT_EQ(message(set_category_letters(db, rosa, Letters{{a, "c"}, {b, wrong}})), not_one) << wrong;
    // Letters are compared after lowercasing, so "c" and "C" clash.
    EXPECT_EQ(message(set_category_letters(db, rosa, Letters{{a, "c"}, {b, "C"}})),
              "La letra \"c\" está repetida.");
    EXPECT_EQ(find(a).letter + find(b).letter, "fb");
    // Two empty letters are not a repetition; this is how letters are removed.
    ASSERT_TRUE(set_category_letters(db, rosa, Letters{{a, ""}, {b, ""}}));
    EXPECT_EQ(find(a).letter + find(b).letter, "");
}

TEST_F(Inventory, AUsedCategoryIsOnlyDeactivated)
{
    const Id used = save(blouse);
    const Id unused = save({.name = "Falda", .price = 1});
    sell(used, 1, 15000);
    // False means kept but deactivated, true means removed and put in the trash.
    EXPECT_FALSE(delete_category(db, rosa, used).value());
    EXPECT_FALSE(find(used).active);
    EXPECT_TRUE(delete_category(db, rosa, unused).value());
    EXPECT_EQ(db.value<std::string>("SELECT label FROM trash").value(), "Categoría Falda");
    EXPECT_EQ(message(delete_category(db, rosa, unused)), "No se encontró la categoría.");
    EXPECT_EQ(audited("borrar_categoria"), (Texts{"Categoría 1 (desactivada)", "Categoría 2"}));
}

TEST_F(Inventory, GoodsReceivedRaiseTheStock)
{
    const Id id = save(blouse);
    EXPECT_EQ(message(register_stock_entry(db, ana, id, 1, 0, "", "")), no_permission);
    // Just outside both ends of the range: 100,000 pieces are accepted further down.
    for (const std::int64_t pieces : {0, 100'001})
        EXPECT_EQ(message(register_stock_entry(db, rosa, id, pieces, 0, "", "")),
                  "Las piezas deben ser un número entero mayor a 0.");
    for (const Cents cost : {-1, 1'000'000'000})
        EXPECT_EQ(message(register_stock_entry(db, rosa, id, 1, cost, "", "")), "El costo no es válido.");
    EXPECT_EQ(message(register_stock_entry(db, rosa, 9, 1, 0, "", "")), "No se encontró la categoría.");

    ASSERT_TRUE(register_stock_entry(db, rosa, id, 100'000, 0, "", ""));
    EXPECT_EQ(register_stock_entry(db, rosa, id, 12, 8500, " L4 ", " ").value(), 2);
    // 12 at first, plus 100,000, plus 12; the refused entries added nothing.
    EXPECT_EQ(find(id).stock, 100'024);
    const auto entries = list_stock_entries(db, 1).value();
    ASSERT_EQ(entries.size(), 1u);
    // The time is taken from the entry itself, since the clock is not fixed here. The texts come
    // back trimmed, the blank one as empty.
    EXPECT_EQ(entries[0], (StockEntry{entries[0].created_at, "Rosa", "Blusa", 12, 8500, "L4", ""}));
    EXPECT_EQ(audited("entrada").back(), "Categoría 1: 12 piezas a $85.00");
}

TEST_F(Inventory, FreePricePiecesAreCountedWithoutCancelledSales)
{
    const Id few = add_auto_category("Vestido", 10000);
    const Id regular = save(blouse);
    const Id many = add_auto_category("Prenda $150", 15000);
    const Id none = add_auto_category("Gorra", 500);
    sell(few, 3, 10000, 500);
    sell(few, 9, 10000, 0, "cancelada");
    sell(many, 4, 15000);
    sell(many, 1, 15000);
    // Same price as `many`, but a regular category: it must not show up in the statistics, only in
    // the count of all pieces.
    sell(regular, 50, 15000);

    const auto stats = list_auto_categories_sold(db).value();
    // Most pieces first. Vestido gives 3 × 10000 - 500 = 29500 without its 9 cancelled pieces, and
    // Gorra is listed although nothing was sold.
    EXPECT_EQ(stats, (std::vector<AutoCategoryStat>{
                         {find(many), 5, 75000},
                         {find(few), 3, 29500},
                         {find(none), 0, 0},
                     }));
    // 3 + 5 + 50, regular pieces included and the 9 cancelled ones not.
    EXPECT_EQ(count_pieces_sold(db).value(), 58);
}

TEST_F(Inventory, SuggestsPricesOftenTypedByHand)
{
    // Fixed so that seven days back falls on a known second; the two sales with their own
    // timestamps lie just before it and exactly on it.
    set_clock_for_tests(DateTime{{2026, 3, 8}, 10, 0, 0});
    const Id piece = add_auto_category("Prenda", 100);
    save({.name = "Blusa", .price = 900});
    save({.name = "Vieja", .price = 800, .active = false});
    // Price 100 has exactly 5 pieces and needs more than 5. 900 belongs to an active category and
    // is left out, while 800 belongs to an inactive one and stays.
    for (const auto& [price, pieces] : {std::pair{100, 5}, {200, 6}, {300, 7}, {400, 6}, {800, 9}, {900, 20}})
        sell(piece, pieces, price);
    sell(piece, 90, 500, 0, "ok", "2026-03-01 09:59:59");
    sell(piece, 6, 600, 0, "ok", "2026-03-01 10:00:00");
    sell(piece, 90, 700, 0, "cancelada");

    // 200, 400 and 600 tie at 6 pieces, so the lower price goes first and the limit of 4 cuts off
    // 600.
    EXPECT_EQ(suggest_free_prices(db, 7, 5, 4).value(),
              (std::vector<PriceSuggestion>{{800, 9}, {300, 7}, {200, 6}, {400, 6}}));
    // The fixed clock would otherwise stay in force for tests that run later in the same process.
    set_clock_for_tests(std::nullopt);
}

} // namespace
} // namespace tendora
