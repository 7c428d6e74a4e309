/*
 * Exercises the recycle bin: snapshot calls copy rows, cell by cell, into trash_rows, and the
 * tests read those cells back. An entry has to be created first, because the cells are filed under
 * its number. The remaining tests look at the list of entries, at what an undone transaction
 * leaves behind, and at the numbering of categories after a deletion.
 */
#include "db/inventario/inventario.h"
#include "db/papelera/papelera.h"
#include "pruebas/almacen/almacen.h"

namespace tendora {
namespace {

using Trash = CashTest;

// One cell of a saved row. A default SqlValue is NULL, which is not the same as an empty text.
struct SavedValue {
    std::string table;
    std::int64_t row = 0;
    std::string column;
    SqlValue value;

    bool operator==(const SavedValue&) const = default;
};

std::vector<SavedValue> list_saved(Db& db, Id trash_id)
{
    // Rowid order is the order of saving, so the expected lists can be compared position by
    // position.
    return db
        .rows(
            "SELECT tbl,row_no,col,val FROM trash_rows WHERE trash_id=?1 ORDER BY rowid",
            [](const Row& row) { return SavedValue{row.text(0), row.integer(1), row.text(2), row.value(3)}; },
            trash_id)
        .value();
}

TEST_F(Trash, KeepsEveryValueAsItWas)
{
    // Row 7 has a real, a blob that starts with a zero byte, a NULL and an empty text, the values
    // most easily altered by a copy.
    ASSERT_TRUE(db.run_batch("CREATE TABLE odd(id INTEGER PRIMARY KEY, a, b, c, d);"
                             "INSERT INTO odd VALUES(7, 1.5, x'00ff', NULL, ''), (8, 'ñ', 2, 3, 4)"));
    const Id entry = create_trash_entry(db, rosa, "ticket", "Ticket 7").value();
    // The condition uses its one argument twice: with 7 it selects rows 7 and 8, saved as row 1
    // and row 2 of the entry.
    ASSERT_TRUE(snapshot_rows_to_trash(db, entry, "odd", "id=?1 OR id=?1+1", 7));
    EXPECT_EQ(list_saved(db, entry), (std::vector<SavedValue>{
                                         {"odd", 1, "id", 7},
                                         {"odd", 1, "a", 1.5},
                                         {"odd", 1, "b", Blob{std::byte{0}, std::byte{255}}},
                                         {"odd", 1, "c", {}},
                                         {"odd", 1, "d", std::string()},
                                         {"odd", 2, "id", 8},
                                         {"odd", 2, "a", std::string("ñ")},
                                         {"odd", 2, "b", 2},
                                         {"odd", 2, "c", 3},
                                         {"odd", 2, "d", 4},
                                     }));
    // Nothing is bound to ?2. SQLite would read it as NULL and match no row, so the snapshot has
    // to report failure instead of saving nothing unnoticed.
    EXPECT_FALSE(snapshot_rows_to_trash(db, entry, "odd", "id=?1 AND a=?2", 7));
}

TEST_F(Trash, ADeliveredLayawayAndItsTicketAreSavedOnce)
{
    // The layaway and its ticket are both number 7. The item of layaway 8 and the withdrawal must
    // stay out, although the withdrawal also has 7 as its ref_id.
    ASSERT_TRUE(db.run_batch(
        "INSERT INTO layaways(id,customer_id,user_id,created_at,due_date,total) VALUES(7,1,1,'','',100);"
        "INSERT INTO layaway_items(layaway_id,description,qty,price) VALUES(7,'Falda',1,100),(8,'Otra',1,100);"
        "INSERT INTO sales(id,shift_id,user_id,created_at,kind,total,ref_id) VALUES(7,1,1,'','apartado',100,7);"
        "INSERT INTO sale_items(sale_id,description,qty,price) VALUES(7,'Falda',1,100);"
        "INSERT INTO wallet(customer_id,created_at,kind,amount,sale_id) VALUES(1,'','compra',0,7);"
        "INSERT INTO movements(shift_id,user_id,created_at,kind,method,amount,ref_id) VALUES"
        "(1,1,'','apartado','efectivo',100,7),(1,1,'','venta','efectivo',50,7),(1,1,'','retiro','efectivo',10,7)"
        ";"));
    const Id entry = create_trash_entry(db, rosa, "corte", "Corte").value();
    // The three calls overlap, yet a row may enter the entry only once.
    ASSERT_TRUE(snapshot_layaway_to_trash(db, entry, 7));
    ASSERT_TRUE(snapshot_sale_to_trash(db, entry, 7));
    ASSERT_TRUE(snapshot_layaway_to_trash(db, entry, 7));

    std::vector<std::string> tables;
    for (const SavedValue& saved : list_saved(db, entry))
        if (saved.column == "id") {
            tables.push_back(saved.table);
            // Row numbers run through the whole entry, not through each table: here from 1 to 7,
            // without gaps.
            EXPECT_EQ(saved.row, std::ssize(tables));
        }
    EXPECT_EQ(tables,
              (Texts{"layaways", "layaway_items", "sales", "sale_items", "wallet", "movements", "movements"}));
}

TEST_F(Trash, ListsTheNewestFirst)
{
    for (const char* label : {"uno", "dos", "tres"})
        ASSERT_TRUE(create_trash_entry(db, rosa, "ingreso", label));
    // Entry 2, "dos", gets a user number that yields no name, and counts as restored.
    ASSERT_TRUE(db.run("UPDATE trash SET user_id=9, restored_at='2026-03-05 10:00:00', restored_by=2 WHERE id=2"));
    const auto list = list_trash(db, 2).value();
    ASSERT_EQ(list.size(), 2u);
    EXPECT_EQ(list[0].label, "tres");
    EXPECT_EQ(list[0].deleted_by, "Rosa");
    EXPECT_EQ(list[0].restored_at, std::nullopt);
    EXPECT_EQ(list[1].deleted_by, "");
    EXPECT_EQ(list[1].restored_by, "Ana");
    // The limit of the list does not matter here: three entries less one restored leave 2.
    EXPECT_EQ(count_unrestored_trash(db).value(), 2);
    EXPECT_EQ(get_trash_kind_label("categoria"), "Categoría");
    EXPECT_EQ(get_trash_kind_label("ingreso"), "Otro");
}

TEST_F(Trash, ADeletionThatFailedLeavesNoTraceInTheNext)
{
    for (int attempt = 0; attempt < 2; ++attempt) {
        // Without a commit, each pass is undone at the end of the block. A snapshot that
        // remembered the first pass's rows would skip them in the second, and the list would be
        // empty.
        const auto tx = Transaction::begin(db);
        const Id entry = create_trash_entry(db, rosa, "usuario", "Usuario Ana").value();
        ASSERT_TRUE(snapshot_rows_to_trash(db, entry, "users", "id=?1", ana.id));
        EXPECT_FALSE(list_saved(db, entry).empty());
    }
}

TEST_F(Trash, ADeletedCategorysNumberIsNeverGivenAgain)
{
    const Id blouses = save_category(db, rosa, {.name = "Blusas", .price = 50'00}).value();
    ASSERT_TRUE(delete_category(db, rosa, blouses).value());
    // By default SQLite gives the highest number out again once its row is gone. Restoring relies
    // on a category's number still meaning the same category.
    EXPECT_GT(save_category(db, rosa, {.name = "Faldas", .price = 80'00}).value(), blouses);
}

} // namespace
} // namespace tendora
