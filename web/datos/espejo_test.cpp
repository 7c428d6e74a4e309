/*
 * Checks which text columns reach the exported image. Every main table gets one row whose texts
 * name their own table and column, the till is exported, and the image's bytes are searched for
 * those marks. What is found must equal the list above the test, so a new table or text column
 * fails until someone decides about it.
 */
#include "db/base/abrir.h"
#include "db/base/tablas.h"
#include "pruebas/mundo/carpeta.h"
#include "web/datos/espejo.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <map>

namespace tendora::web {
namespace {

/// A column that is new belongs into this list if a second computer may see it. Else espejo.cpp has to clean it.
const std::map<std::string, std::string> texts_that_leave_the_till{
    {"attendance", "day created_at"},
    {"audit", "at action detail"},
    {"categories", "name letter barcode"},
    {"customers", "name phone address notes created_at imported_since"},
    {"draft", ""},
    {"layaway_items", "description"},
    {"layaways", "created_at due_date status closed_at import_ref"},
    {"movements", "created_at kind method note"},
    {"overtime", "day note created_at"},
    {"pack_payments", "day source created_at"},
    {"packs", "day created_at note supplier source"},
    {"pay_profiles", "frequency start_day"},
    {"payroll", "kind period_from period_to source note paid_at"},
    {"products", "code description category size color"},
    {"sale_items", "description"},
    {"sales", "created_at kind status cancelled_at cancel_reason"},
    {"settings", "key value"},
    {"shifts", "opened_at closed_at notes recounts"},
    {"stock_entries", "created_at lot note"},
    {"trash", "created_at kind label restored_at restored_note"},
    {"trash_rows", "tbl col val"},
    {"users", "name role"},
    {"wallet", "created_at kind note"},
};

TEST(MirrorImage, HoldsNoTextThatNobodyMeantToSend)
{
    const TestFolder folder;
    Db till = open_database(folder / "tendora.db").value();
    const std::vector<std::string> tables = list_main_tables(till).value();
    for (const std::string& table : tables) {
        // Writes the row's values as SQL, in column order: 1 for an INTEGER column, else a quoted
        // mark. The name column of users becomes '<users.name>'.
        const auto row =
            till.value<std::string>("SELECT group_concat(CASE type WHEN 'INTEGER' THEN '1'"
                                    " ELSE '''<'||?1||'.'||name||'>''' END) FROM pragma_table_info(?1)",
                                    table);
        ASSERT_TRUE(till.run(fmt::format("INSERT INTO {} VALUES({})", table, row.value())));
    }

    // The marks match neither the settings keys nor the 'pin_hash' that the export cleans by, so
    // settings and trash_rows leave whole. The PIN hash in users and the entire draft are cleaned
    // whatever they hold.
    const std::string image = export_mirror(folder / "tendora.db").value().image;
    for (const std::string& table : tables) {
        // Names are joined in the table's column order, so each list above has to follow that
        // order too.
        const std::vector<StoredColumn> columns = list_table_columns(till, table).value();
        std::string leaving;
        for (const StoredColumn& column : columns)
            if (image.contains(fmt::format("<{}.{}>", table, column.name)))
                leaving += (leaving.empty() ? "" : " ") + column.name;
        // Stops at a table that is not listed, before at() would throw for it.
        ASSERT_TRUE(texts_that_leave_the_till.contains(table)) << table;
        EXPECT_EQ(leaving, texts_that_leave_the_till.at(table)) << table;
    }
}

} // namespace
} // namespace tendora::web
