#include "db/importar/importar_test.h"

#include "comun/hojas/hojas.h"
#include "db/base/ajustes.h"
#include "db/importar/importar.h"

namespace tendora {
namespace {

using enum ImportKind;

class SheetImport : public ImportTest {
protected:
    Result<ImportResult> bring(const ImportSheet& sheet, ImportKind kind = Detect)
    {
        return import_sheet_rows(db, rosa, sheet, kind);
    }

    Result<ImportResult> bring_file(const char* name)
    {
        const auto is_header = [](std::span<const std::string> row) { return is_import_header(row, Detect); };
        return bring(read_spreadsheet_rows(samples / name, is_header).value());
    }
};

TEST_F(SheetImport, BringsCustomersInOnceWhateverTheFormat)
{
    EXPECT_EQ(bring_file("clientes.xlsx"), (ImportResult{Customers, 3, 0, 0, 1}));
    const Texts expected = {
        "Ángel Núñez|6141234567|Calle 5; interior 2|Talla \"M\"|200000|123450|2024-03-05 00:00:00",
        "Luz Peña|6141112233|||0|8000|2026-03-05 10:00:00", "Eva Ríos||||0|0|"};
    EXPECT_EQ(customers(), expected);
    EXPECT_EQ(bring_file("clientes.xlsx"), (ImportResult{Customers, 0, 0, 3, 1}));
    EXPECT_EQ(audited("importar_clientes"),
              (Texts{"3 nuevos, 0 actualizados, 1 omitidos", "0 nuevos, 0 actualizados, 1 omitidos"}));

    ASSERT_TRUE(db.run("DELETE FROM customers"));
    ASSERT_TRUE(bring_file("clientes.csv"));
    EXPECT_EQ(customers(), expected);
}

TEST_F(SheetImport, CompletesKnownCustomersAndOverwritesNothing)
{
    ASSERT_TRUE(db.run("INSERT INTO customers(name,phone,address,notes,credit_limit,active,created_at) VALUES"
                       "('Luz','','','',0,0,''),(' Luz ','','','',100,1,''),('luz','','','',0,1,''),"
                       "('Eva','52 614 111 2233','Sur 1','Puntual',0,1,'')"));
    const ImportSheet sheet = {{"Nombre", "Celular", "Domicilio", "Notas", "Límite"},
                               {"LUZ", "555", "Norte 2", "", "900"},
                               {"eva", "6141112233", "Sur 1", "Puntual"},
                               {"Eva", "614-999-0000", "Este 3", "Paga en sábado"},
                               {}};
    EXPECT_EQ(bring(sheet), (ImportResult{Customers, 0, 2, 1, 1}));
    EXPECT_EQ(bring(sheet), (ImportResult{Customers, 0, 0, 3, 1}));
    EXPECT_EQ(customers(), (Texts{"Luz||||0|0|", " Luz |555|Norte 2||100|0|", "luz||||0|0|",
                                  "Eva|52 614 111 2233|Sur 1|Puntual\nOtro teléfono: 6149990000\n"
                                  "Otra dirección: Este 3\nPaga en sábado|0|0|"}));
}

TEST_F(SheetImport, FindsWhoseNameWasCorrected)
{
    const ImportSheet sheet = {{"Nombre", "Teléfono", "Saldo"}, {"ROSA PEÑA", "6141234567", "300"}};
    EXPECT_EQ(bring(sheet), (ImportResult{Customers, 1, 0, 0, 0}));
    ASSERT_TRUE(db.run("UPDATE customers SET name='Rosa Peña'"));
    EXPECT_EQ(bring(sheet), (ImportResult{Customers, 0, 0, 1, 0}));
    // The very same letters go first.
    ASSERT_TRUE(db.run("INSERT INTO customers(name,phone,address,created_at) VALUES('ROSA PEÑA','','','')"));
    EXPECT_EQ(bring({{"Nombre", "Domicilio"}, {"Rosa PEÑA", "Sur 1"}}), (ImportResult{Customers, 0, 1, 0, 0}));
    EXPECT_EQ(lines("SELECT name||address FROM customers ORDER BY id"), (Texts{"Rosa Peña", "ROSA PEÑASur 1"}));
}

TEST_F(SheetImport, PutsNamesTogetherAndLeavesTotalsOut)
{
    const ImportSheet sheet = {{"Apellido paterno", "Apellido materno", "Nombre", "Debe desde", "Debe"},
                               {"Ruiz", "Peña", "Ana", "05/03/2024", "100"},
                               {"Díaz", "", "Ana", "", "50"},
                               {"Ruiz", "", "Luz Ruiz", "", ""},
                               {"", "", "Total Play", "", "9"},
                               {"", "", "TOTAL", "", "150"},
                               {"", "", "Total de clientes: 3", "", ""},
                               {"", "", "Gran total", "", "150"},
                               {"", "", "Total adeudado", "", "150"}};
    EXPECT_EQ(bring(sheet), (ImportResult{Customers, 4, 0, 0, 4}));
    EXPECT_EQ(lines("SELECT name||' '||imported_balance||' '||COALESCE(imported_since,'') FROM customers"),
              (Texts{"Ana Ruiz Peña 10000 2024-03-05 00:00:00", "Ana Díaz 5000 2026-03-05 10:00:00", "Luz Ruiz 0 ",
                     "Total Play 900 2026-03-05 10:00:00"}));
    EXPECT_EQ(bring({{"Cliente", "Total"}, {"Ana Díaz", "10"}, {"Totales", "10"}}, Layaways),
              (ImportResult{Layaways, 1, 0, 0, 1}));
}

TEST_F(SheetImport, KnowsItsHeadings)
{
    struct Case {
        Texts row;
        ImportKind kind;
        bool is_header, with_debts;
    };
    for (const auto& [row, kind, is_header, with_debts] : {
             Case{{"Nombre", "Teléfono"}, Detect, true, false},
             {{"Nombre", "Debe desde"}, Detect, false, false},
             {{"Nombre", "Debe"}, Detect, true, true},
             {{"Nombre", "Saldo a favor"}, Detect, true, false},
             {{"Cliente", "Cargos", "Abonos"}, Customers, true, true},
             {{"Cliente", "Cargos"}, Customers, false, false},
             {{"Cliente", "Límite de crédito", "Abonos"}, Customers, true, false},
             {{"Cliente", "Vencimiento", "Total"}, Detect, true, false},
             {{"Departamento", "Precio"}, Detect, true, false},
             {{"Departamento", "Precio"}, Customers, false, false},
             {{"Reporte de clientes", "Diciembre"}, Detect, false, false},
             {{"Saldos de clientes desde 2025", "Página 1"}, Detect, false, false},
             {{"Cliente general", "Calle 5", "614 123 4567"}, Customers, false, false},
         }) {
        EXPECT_EQ(is_import_header(row, kind), is_header) << row[0] << ", " << row[1];
        EXPECT_EQ(tells_debts(row), with_debts) << row[0] << ", " << row[1];
    }
}

TEST_F(SheetImport, TellsOfNewCustomersWithAnothersPhone)
{
    ASSERT_TRUE(db.run_batch("INSERT INTO customers(name,phone,created_at,active) VALUES"
                             "('Eva','52 614 111 2233','',1),('Sol','6145550000','',0)"));
    const ImportSheet sheet = {{"Cliente", "Tel", "Total"},
                               {"Evita", "614-111-2233", "9"},
                               {"Sol M", "6145550000.0", "9"},
                               {"Ana", "5.26141E+11", "9"},
                               {"Bea", "5,26141E+11", "9"}};
    EXPECT_EQ(bring(sheet, Layaways), (ImportResult{Layaways, 4, 0, 0, 0, 1}));
    EXPECT_EQ(bring(sheet, Customers), (ImportResult{Customers, 0, 0, 4, 0}));
    EXPECT_EQ(lines("SELECT name||phone FROM customers WHERE id>2"),
              (Texts{"Evita6141112233", "Sol M6145550000", "Ana", "Bea"}));
}

TEST_F(SheetImport, GivesADebtOnlyToWhoHasNoCreditHistory)
{
    ASSERT_TRUE(bring({{"Cliente", "Cargos"}, {"Compró", "9"}, {"Abonó", "9"}, {"Nueva", "9"}, {"Saldada", "9"}}));
    ASSERT_TRUE(db.run_batch("INSERT INTO sales(shift_id,user_id,customer_id,created_at,kind,total,status)"
                             " VALUES(1,1,1,'','credito',5,'cancelada'),(1,1,3,'','contado',5,'ok');"
                             "INSERT INTO movements(shift_id,user_id,created_at,kind,method,amount,customer_id)"
                             " VALUES(1,1,'','abono_credito','efectivo',5,2)"));
    EXPECT_EQ(bring({{"Cliente", "Cargos", "Abonos"},
                     {"Compró", "1500", "500"},
                     {"Abonó", "1500", "500"},
                     {"Nueva", "1500", "500"},
                     {"Nueva", "70", "0"},
                     {"Saldada", "1500", "1500"},
                     {"Sin abonos", "80", ""}}),
              (ImportResult{Customers, 1, 1, 4, 0, 0, 3}));
    EXPECT_EQ(lines("SELECT name||' '||imported_balance FROM customers WHERE imported_balance<>0"),
              (Texts{"Nueva 100000", "Sin Abonos 8000"}));
}

TEST_F(SheetImport, TakesNoOtherColumnForADebtItsDateTheNameOrThePhone)
{
    const ImportSheet sheet = {{"Nombre del vendedor", "Nombre", "Razón social", "Teléfono", "Celular del aval",
                                "Celular", "Saldo a favor", "Fecha de nacimiento", "Adeudo"},
                               {"Ivet", "Eva", "", "", "6149990000", "6141112233", "150", "03/02/1990", "80"},
                               {"Total Ivet", "", "", "", "", "", "150", "", "80"}};
    EXPECT_EQ(bring(sheet), (ImportResult{Customers, 1, 0, 0, 1}));
    EXPECT_EQ(lines("SELECT name||' '||phone||' '||imported_balance||' '||imported_since FROM customers"),
              Texts{"Eva 6141112233 8000 2026-03-05 10:00:00"});
}

TEST_F(SheetImport, FillsInOnlyTheCustomersOwnNameAndPhone)
{
    const Texts own = {"Eva 6141112233", "Sol 6142223344"};
    const Texts others = {"Sol "};
    for (const auto& [name, phone, expected] : {
             std::tuple{"Nombre", "Teléfono móvil ", own},
             {"Nombre del cliente", "Celular del cliente", own},
             {"Nombre completo", "Celular", own},
             {"Nombre del agente", "Celular referencia", others},
             {"Vendedor nombre", "Aval celular", others},
         }) {
        ASSERT_TRUE(db.run("DELETE FROM customers"));
        ASSERT_TRUE(bring({{"Razón social", "Teléfono", name, phone},
                           {"", "", "Eva", "6141112233"},
                           {"Sol", "", "Eva", "6142223344"}}));
        EXPECT_EQ(lines("SELECT name||' '||phone FROM customers"), expected) << name << ", " << phone;
    }
}

TEST_F(SheetImport, BringsLayawaysInOnceWhateverTheFormat)
{
    for (const char* name : {"apartados.xls", "apartados.xlsm"}) {
        ASSERT_TRUE(db.run_batch("DELETE FROM layaways; DELETE FROM layaway_items"));
        EXPECT_EQ(bring_file(name), (ImportResult{Layaways, 2, 0, 0, 1}));
        EXPECT_EQ(bring_file(name), (ImportResult{Layaways, 0, 0, 2, 1}));
        EXPECT_EQ(layaways(), (Texts{"Luz Peña|2025-03-12 14:30:05|2026-12-31|100000|25050|250312143005",
                                     "Sol Díaz|2026-03-05 10:00:00|2026-04-05|30000|0|A-7"}));
    }
    EXPECT_EQ(lines("SELECT qty||' '||description||' '||price FROM layaway_items WHERE layaway_id=2"),
              Texts{"1 Apartado del sistema anterior (ticket A-7) 30000"});
    EXPECT_EQ(audited("importar_apartados").back(), "0 nuevos, 2 ya existían, 1 omitidos");
}

TEST_F(SheetImport, WorksOutALayawaysAmountsAndDueDate)
{
    ASSERT_TRUE(set_setting(db, "layaway_days", "10"));
    const ImportSheet sheet = {{"Cliente", "Total", "Pagado", "Resta", "Días", "UUID"},
                               {"Ana", "10", "", "3", "-1"},
                               {"Ana", "", "4", "2", "99999999"},
                               {"Ana", "10", "10", "", "", "ab"},
                               {"Bea", "20", "", "", "", "AB"},
                               {"Ana", "10", "12"},
                               {"Ana", "10", "", "12"},
                               {"Ana", "", "4"},
                               {"", "10"}};
    EXPECT_EQ(bring(sheet, Layaways), (ImportResult{Layaways, 3, 0, 1, 4}));
    EXPECT_EQ(bring(sheet, Layaways), (ImportResult{Layaways, 0, 0, 4, 4}));
    ASSERT_TRUE(set_setting(db, "layaway_days", "99999999"));
    ASSERT_TRUE(bring({{"Cliente", "Total"}, {"Ana", "1"}}, Layaways));
    EXPECT_EQ(
        layaways(),
        (Texts{"Ana|2026-03-05 10:00:00|2026-03-04|1000|700|", "Ana|2026-03-05 10:00:00|2026-03-15|600|400|",
               "Ana|2026-03-05 10:00:00|2026-03-15|1000|1000|ab", "Ana|2026-03-05 10:00:00|2026-04-04|100|0|"}));
}

TEST_F(SheetImport, BringsAPriceListInOnce)
{
    EXPECT_EQ(bring_file("catalogo.ods"), (ImportResult{Catalogue, 2, 0, 0, 1}));
    EXPECT_EQ(bring_file("catalogo.ods"), (ImportResult{Catalogue, 0, 0, 2, 1}));
    EXPECT_EQ(
        bring({{"Producto", "Precio", "Piezas"}, {"BLUSA", "199", "9"}, {"Blusa", "99", "2"}, {"Falda", "0"}}),
        (ImportResult{Catalogue, 1, 0, 1, 1}));
    EXPECT_EQ(lines("SELECT printf('%d %s %d %d',sort,name,price,stock) FROM categories ORDER BY id"),
              (Texts{"1 Blusa 19900 4", "2 Pantalón niña 24990 0", "3 Blusa 9900 2"}));
    EXPECT_EQ(lines("SELECT printf('%d %d %d %s',category_id,pieces,unit_cost,lot) FROM stock_entries"),
              Texts{"1 4 8000 Importado"});
    EXPECT_EQ(lines("SELECT detail FROM audit ORDER BY id"),
              (Texts{"2 nuevas, 0 ya existían, 1 omitidas", "0 nuevas, 2 ya existían, 1 omitidas",
                     "1 nuevas, 1 ya existían, 1 omitidas"}));
}

TEST_F(SheetImport, AddsUpTheProductsOfACategory)
{
    // Sold at a free price before, so the till keeps a hidden category for it.
    ASSERT_TRUE(db.run("INSERT INTO categories(name,price,auto,active) VALUES('Blusa',19900,1,0)"));
    const ImportSheet sheet = {{"Producto", "Departamento", "Precio", "Existencia", "Costo"},
                               {"Blusa azul", "Blusa", "199", "15", "80"},
                               {"Blusa roja", "BLUSA", "199", "20", "90"},
                               {"Blusa fina", "Blusa", "299", "4", ""},
                               {"Blusa verde", "Blusa", "199", "0", "80"},
                               {"", "Total look", "900", "1", ""},
                               {"", "TOTAL", "1697", "40", ""}};
    EXPECT_EQ(bring(sheet), (ImportResult{Catalogue, 3, 1, 1, 1}));
    EXPECT_EQ(bring(sheet), (ImportResult{Catalogue, 0, 0, 5, 1}));
    EXPECT_EQ(lines("SELECT name||' '||price||' '||stock FROM categories WHERE auto=0"),
              (Texts{"Blusa 19900 35", "Blusa 29900 4", "Total look 90000 1"}));
    EXPECT_EQ(lines("SELECT pieces||' '||unit_cost FROM stock_entries"), (Texts{"15 8000", "20 9000"}));
}

TEST_F(SheetImport, FindsThePriceListBehindACoverSheet)
{
    for (const char* name : {"precios.xls", "precios.xlsx"}) {
        ASSERT_TRUE(db.run("DELETE FROM categories"));
        EXPECT_EQ(bring_file(name), (ImportResult{Catalogue, 1, 3, 0, 1}));
        EXPECT_EQ(bring_file(name), (ImportResult{Catalogue, 0, 0, 4, 1}));
        EXPECT_EQ(lines("SELECT name||stock FROM categories"), Texts{"Mezclilla39"});
    }
}

TEST_F(SheetImport, SaysWhyItRefuses)
{
    EXPECT_EQ(message(import_sheet_rows(db, ana, {}, Detect)), "El archivo está vacío.");
    EXPECT_EQ(import_sheet_rows(db, ana, {{"x"}}, Detect), forbidden("cambiar la configuración"));
    EXPECT_EQ(message(bring({{"x"}})), "No encontré la columna del nombre del cliente.");
    EXPECT_EQ(message(bring({{"Total"}}, Layaways)), "No encontré la columna del cliente.");
    EXPECT_EQ(message(bring({{"Cliente", "Pagado"}}, Layaways)),
              "No encontré el total del apartado (columna de deuda, total o importe).");
    EXPECT_EQ(message(bring({{"Precio"}})), "No encontré la columna de categoría o descripción.");
    EXPECT_EQ(message(bring({{"Producto", "Existencia"}})), "No encontré la columna del precio.");
    EXPECT_EQ(lines("SELECT action FROM audit"), Texts{});
}

TEST_F(SheetImport, LeavesNothingOfASheetWhenTheStoreFails)
{
    ASSERT_TRUE(db.run_batch("CREATE TEMP TRIGGER falla BEFORE INSERT ON customers WHEN new.name='Bea'"
                             " BEGIN SELECT RAISE(ABORT,'falla'); END"));
    EXPECT_FALSE(bring({{"Cliente", "Total"}, {"Ana", "10"}, {"Bea", "10"}}, Layaways));
    EXPECT_EQ(lines("SELECT name FROM customers UNION SELECT status FROM layaways UNION SELECT action FROM audit"),
              Texts{});
}

} // namespace
} // namespace tendora
