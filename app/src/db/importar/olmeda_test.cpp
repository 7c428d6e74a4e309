/*
 * Checks the import of an Olmeda backup from two sides. Whole sample files go through
 * import_olmeda_backup into the test database, and customers and layaways are read back as text.
 * The steps read_olmeda_container and map_olmeda_tables are also called alone, on input built in
 * memory.
 */
#include "db/importar/importar_test.h"
#include "db/importar/olmeda.h"
#include "pruebas/mundo/comprimido.h"

namespace tendora {
namespace {

using OlmedaImport = ImportTest;

TEST_F(OlmedaImport, BringsARealDumpInOnceBareOrPacked)
{
    for (const char* name : {"respaldo.sql", "respaldo.olm"}) {
        // Both files must start from empty tables, or the second would find the first one's
        // customers and report 0 new.
        ASSERT_TRUE(db.run_batch("DELETE FROM layaways; DELETE FROM customers"));
        EXPECT_EQ(import_olmeda_backup(db, rosa, samples / name),
                  "Respaldo de Olmeda. Clientes: 2 nuevos, 0 con información agregada, 0 ya estaban sin cambios. "
                  "Apartados pendientes: 1 nuevos, 0 ya estaban. Nada se duplicó ni se borró.");
        // The same file again: the 2 customers and the layaway just counted as new must now count
        // as present.
        EXPECT_EQ(import_olmeda_backup(db, rosa, samples / name),
                  "Respaldo de Olmeda. Clientes: 0 nuevos, 0 con información agregada, 2 ya estaban sin cambios. "
                  "Apartados pendientes: 0 nuevos, 1 ya estaban. Nada se duplicó ni se borró.");
        EXPECT_EQ(customers(), (Texts{"María O'higgins|6145550101|Niños Héroes, 12, Delicias|"
                                      "Dijo: \"luego\"; -- (sí),\n\\ 👗 · Correo: maria@example.com|"
                                      "150000|29950|2025-01-15 00:00:00",
                                      "Inés Baja|||Correo: ines@example.com|0|6000|2025-03-01 00:00:00"}));
        EXPECT_EQ(layaways(), Texts{"María O'higgins|2025-03-12 14:30:05|2025-04-12|80000|80000|v8"});
    }
}

TEST_F(OlmedaImport, KeepsTheCustomersWhenTheLayawaysFail)
{
    // Without this table the layaways cannot be stored, while the customers can. Those 2 must
    // stay, and no layaway may be left without its lines.
    ASSERT_TRUE(db.run("DROP TABLE layaway_items"));
    EXPECT_FALSE(import_olmeda_backup(db, rosa, samples / "respaldo.olm"));
    EXPECT_EQ(customers().size(), 2);
    EXPECT_EQ(layaways(), Texts{});
}

TEST_F(OlmedaImport, SaysWhyItRefuses)
{
    // The file does not exist, yet Ana is told of the missing permission: that check comes before
    // the file is opened.
    EXPECT_EQ(import_olmeda_backup(db, ana, samples / "no-hay.olm"), forbidden("cambiar la configuración"));
    EXPECT_EQ(message(import_olmeda_backup(db, rosa, samples / "no-hay.olm")),
              "No se pudo abrir el archivo: no existe.");
    EXPECT_TRUE(message(import_olmeda_backup(db, rosa, samples / "clientes.txt"))
                    .starts_with("Este archivo .olm no trae clientes"));
    // A ZIP archive begins with PK, so this text is reported as a damaged archive and not read as
    // a bare dump.
    EXPECT_EQ(message(read_olmeda_container("PK y nada más")), "El archivo .olm está dañado (no se pudo abrir).");
}

TEST(OlmedaContainer, TakesTheFirstEntryThatIsAReadableDump)
{
    // 19 bytes long, so the entry declared below with 11 unpacks to more than it says.
    const std::string dump = "Insert Into cliente";
    // The first three entries are passed over and `otros` comes too late. The lone byte E9 is é in
    // Latin-1 and must come out as UTF-8.
    EXPECT_EQ(read_olmeda_container(make_zip({{"carpeta\\", dump + "1"},
                                              {"clave", dump + "2", true},
                                              {"foto", "\xFF\xD8"},
                                              {"datos", dump + "\xE9"},
                                              {"otros", dump + "3"}})),
              dump + "é");
    // An entry above a gigabyte, and one that unpacks to more than it says.
    for (const std::uint32_t size : {(1U << 30) + 1, 11U})
        EXPECT_EQ(message(read_olmeda_container(with_declared_size(make_zip({{"datos", dump}}), size))),
                  "El archivo .olm no trae datos que se puedan leer.");
}

TEST(OlmedaTables, KnowTheUsualFormsOfPaymentWithoutTheirTable)
{
    // The ids `b` and `B` count as one customer, and the later row gives the name.
    const auto sheets =
        map_olmeda_tables(parse_sql_dump("INSERT INTO cliente (uuid_cliente,razon_social,is_active) VALUES "
                                         "('a','Ana',NULL),('b','Bea',b'0'),('B','Berta',0);"
                                         "INSERT INTO venta (uuid_cliente,idc_forma_pago,total) VALUES "
                                         "('a',22,123.05),('a',22,1e300),('b',25,40);"));
    ASSERT_TRUE(sheets);
    ASSERT_EQ(sheets->customers.size(), 2);
    // The sale of 1e300 leaves the amount at 123.05.
    EXPECT_EQ(sheets->customers.back(), (Texts{"Ana", "", "", "", "", "123.05", ""}));
    EXPECT_EQ(sheets->layaways.back(), (Texts{"", "", "Berta", "", "40", "0", "", "0"}));
}

} // namespace
} // namespace tendora
