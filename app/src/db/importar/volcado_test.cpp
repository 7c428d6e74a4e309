/*
 * Checks the dump reader through parse_sql_dump and dump_cell: how values are read, which
 * statements and tables count, how listed values reach their columns, and that rows needing far
 * too much memory are dropped.
 */
#include "db/importar/volcado.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

using namespace std::string_literals;
using Rows = std::vector<DumpRow>;
constexpr auto null = std::nullopt;

TEST(SqlDump, ReadsValues)
{
    // Cells stay text, so 12.50 keeps its zero and b'0' its letter. The expected text with \0
    // needs the suffix s, or it would end at that sign. The last two cases break off inside a
    // tuple and still give a row.
    const std::pair<const char*, Rows> cases[] = {
        {"(1,'a'),\n( 12.50 , ' b ' )", {{"1", "a"}, {"12.50", " b "}}},
        {R"(('O''Brien','\'; -- /*\\','\0\Z\n\r\t\ñ'))", {{"O'Brien", "'; -- /*\\", "\0\x1A\n\r\tñ"s}}},
        {"(NULL,null,'NULL',,b'0',\"x;\")", {{null, null, "NULL", "", "b'0'", "\"x;\""}}},
        {"(_binary 'a',\u00A0_utf8mb4'b'),()", {{"a", "b"}, {}}},
        {"(1) /* ; */ -- ;\n,(2", {{"1"}, {"2"}}},
        {"('sin fin\\", {{"sin fin\\"}}},
    };
    for (const auto& [values, rows] : cases)
        EXPECT_EQ(parse_sql_dump("INSERT INTO `cliente` VALUES "s + values)["cliente"].rows, rows) << values;
}

TEST(SqlDump, KnowsItsStatementsAndTables)
{
    // The comment in the last start is 41 characters long, more than the 40 that are searched for
    // keywords, so it must be gone before they are counted.
    for (const char* start : {"replace into VENTA", "INSERT IGNORE INTO db.venta", "LOCK `a;`; INSERT INTO`venta`",
                              "-- it's a long way to the first statement\n/*!40101 x */ INSERT INTO venta"})
        EXPECT_EQ(parse_sql_dump(start + " values (1);"s), (DumpTables{{"venta", {{}, {{"1"}}}}})) << start;
    // The whole map must be empty, without even an entry for `venta`. In "(a" the unclosed list
    // swallows the keyword VALUES, and `db`.`venta` is read as the table db.
    for (const char* start : {"INSERT INTO ventas", "INSERT INTO \"venta\"", "INSERT INTO `db`.`venta`",
                              "SELECT INTO venta", "INSERT INTO venta (a", "/* INSERT INTO venta"})
        EXPECT_EQ(parse_sql_dump(start + " values (1);"s), DumpTables()) << start;
}

TEST(SqlDump, PutsListedValuesUnderTheirColumns)
{
    // Of the three definitions only the second counts: the first has no line that begins with a
    // backquote, and the third finds the columns already known.
    const DumpTable table = parse_sql_dump("CREATE TABLE abono (`en` int, `una` int, `linea` int);"
                                           "create table if not exists `abono` (\n `Id` int,\r\n `nota` text,\n"
                                           " `total` int,\n PRIMARY KEY (`Id`)\n);"
                                           "CREATE TABLE abono (\n`otra` int);"
                                           "INSERT INTO abono (`TOTAL`, ajena, id) VALUES (5,6,7),(8);"
                                           "INSERT INTO abono VALUES (9)")["abono"];
    EXPECT_EQ(table, (DumpTable{{"Id", "nota", "total"}, {{"7", null, "5"}, {null, null, "8"}, {"9"}}}));
    EXPECT_EQ(dump_cell(table, table.rows[0], "ID"), "7");
    EXPECT_EQ(dump_cell(table, table.rows[2], "total"), "");
}

TEST(SqlDump, PassesOverRowsThatWouldFillTheMemory)
{
    // The first statement only sets some 50,000 columns. With 25,000 empty tuples that would be
    // over a billion cells from about 50,000 bytes.
    std::string dump = "INSERT INTO venta (" + std::string(50'000, ',') + ") VALUES; INSERT INTO venta (a) VALUES ";
    for (int i = 0; i < 25'000; ++i)
        dump += "()";
    EXPECT_EQ(parse_sql_dump(dump)["venta"].rows.size(), 0);
}

} // namespace
} // namespace tendora
