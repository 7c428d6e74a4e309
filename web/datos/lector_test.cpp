/*
 * Opens the till's file through the reader and checks what it refuses to write, how it reads files
 * without some columns, and what a failed opening tells the phone and the log.
 */
#include "comun/archivos.h"
#include "pruebas/web/web.h"
#include "web/datos/usuarios.h"

namespace tendora::web {
namespace {

using ReaderTest = WebTest;

TEST_F(ReaderTest, ItCannotWriteAndReadsFilesOfOlderLayouts)
{
    ASSERT_TRUE(db.run_batch("ALTER TABLE users DROP COLUMN male; ALTER TABLE sales DROP COLUMN credit_used"));
    TillReader till = open_till_reader(config.ruta_base).value();

    EXPECT_FALSE(till.run("DELETE FROM users"));
    // Without `male`, `load_active_user` selects 0 in its place, which gives the feminine word.
    EXPECT_EQ(load_active_user(till, rosa.id).value()->role_text, "Administradora");
    EXPECT_TRUE(till.run(build_sale_row_query(till)));
    // This column was not dropped, so its flag must stay up.
    EXPECT_TRUE(till.has_category_barcode);
}

TEST_F(ReaderTest, WhatIsNoDatabaseIsOneSentenceForThePhoneAndOneEntryInTheLog)
{
    ASSERT_TRUE(write_file(folder / "otro.db", std::string(500, 'x')));
    EXPECT_EQ(open_till_reader(folder / "otro.db").error().text,
              "No se pudo leer la información de la caja. Intenta de nuevo en un momento.");
    EXPECT_EQ(logged(), Texts{"Error al leer la base: file is not a database"});
}

} // namespace
} // namespace tendora::web
