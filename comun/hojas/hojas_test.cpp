/*
 * Checks read_spreadsheet_rows from end to end, on sample files and on small files that each test
 * builds. The xlsx and ods builders put fragments of XML into the least package the reader
 * accepts, and the fixture writes the result into its folder and returns the path to read. Tests
 * compare whole tables, so padding, dropped rows and the text of each cell count as much as the
 * values. Failures are compared by the message shown to the user, which also tells at which stage
 * the reading stopped.
 */
#include "comun/archivos.h"
#include "comun/hojas/hojas.h"
#include "pruebas/mundo/carpeta.h"
#include "pruebas/mundo/comprimido.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace tendora {
namespace {

using Rows = std::vector<std::vector<std::string>>;

// A relative path: the tests find the samples only when run from the directory that holds `comun`.
const std::filesystem::path samples = "comun/hojas/muestras";

// The parts of an xlsx, as short as they can be.
const std::string package_relationships = R"(<Relationships>
    <Relationship Id="a" Type="x/officeDocument" Target="/xl/workbook.xml"/></Relationships>)";
// The chart sheet comes first in the workbook and its target is not in the package, so a reader
// that took it for sheet 0 would fail every xlsx test here. The target of the real sheet climbs
// out of "xl" and back, and has to be resolved to "xl/sheet.xml".
const std::string workbook_relationships = R"(<Relationships>
    <Relationship Id="chart" Type="x/chartsheet" Target="charts/chart.xml"/>
    <Relationship Id="sheet" Type="x/worksheet" Target="../xl/sheet.xml"/>
    <Relationship Id="styles" Type="x/styles" Target="styles.xml"/>
    <Relationship Id="strings" Type="x/sharedStrings" Target="strings.xml"/></Relationships>)";
// Closes the element that xlsx_parts opens, after the optional properties.
const std::string sheets = R"(<x:sheets>
    <x:sheet sheetId="1" r:id="chart"/><x:sheet sheetId="2" r:id="sheet"/></x:sheets></x:workbook>)";
// A cell with s="1" takes the second entry, the built-in date format 14. A cell without s takes
// the first and stays a number.
const std::string styles = R"(<styleSheet><cellXfs><xf numFmtId="0"/><xf numFmtId="14"/></cellXfs></styleSheet>)";
// One shared string in three runs, which must join as "Ana Ruiz" with the preserved space. The
// phonetic text in rPh must not appear. As it is the only entry, index 1 is already out of range.
const std::string strings = R"(<sst><si><r><t>Ana</t></r><r><t xml:space="preserve"> </t></r><r><t>Ruiz</t></r>
    <rPh sb="0" eb="1"><t>no</t></rPh></si></sst>)";

std::vector<ZipEntry> xlsx_parts(const std::string& sheet_data, const std::string& workbook_properties = "")
{
    return {{"_rels/.rels", package_relationships},
            {"xl/_rels/workbook.xml.rels", workbook_relationships},
            {"xl/workbook.xml", "<x:workbook>" + workbook_properties + sheets},
            {"xl/styles.xml", styles},
            {"xl/strings.xml", strings},
            {"xl/sheet.xml", "<x:worksheet><x:sheetData>" + sheet_data + "</x:sheetData></x:worksheet>"}};
}

std::string make_ods(const std::string& tables)
{
    return make_zip({{"content.xml", "<office:document-content><office:body><office:spreadsheet>" + tables +
                                         "</office:spreadsheet></office:body></office:document-content>"}});
}

class HojasTest : public testing::Test {
protected:
    std::filesystem::path write(const std::string& name, std::string_view content)
    {
        EXPECT_TRUE(write_file(m_folder / name, content));
        return m_folder / name;
    }

    // The name is the same on each call, so one test cannot hold two of these workbooks at once.
    std::filesystem::path write_xlsx(const std::string& sheet_data, const std::string& workbook_properties = "")
    {
        return write("libro.xlsx", make_zip(xlsx_parts(sheet_data, workbook_properties)));
    }

    // Empty when the reading succeeds, so a test that expects a message fails instead of passing
    // unnoticed.
    std::string read_error(const std::filesystem::path& path)
    {
        const auto rows = read_spreadsheet_rows(path);
        return rows ? "" : display_app_error(rows.error());
    }

private:
    const TestFolder m_folder;
};

// The table in the samples starts in the second column, below a title, and has blank rows inside.
// The rows expected here show all of that gone, the outer spaces trimmed and short rows filled up
// to five cells. Dates lose their time, while a time of day or a duration stays a number, in days.
// The values must agree with make_cells in muestras/main.cpp.
TEST_F(HojasTest, reads_the_same_from_every_format_and_writer)
{
    std::string long_text;
    for (int i = 0; i < 300; ++i)
        long_text += "0123456789";
    Rows expected = {
        {"Producto", "Precio", "Existencia", "Entrada", "Activo"},
        {"Blusa de niña 👗", "129.50", "12", "05/03/2024", "true"},
        {"Falda\nlarga", "234.50", "-3", "31/12/2024", "false"},
        {"Vestido", "0.347222222222222", "1.25", "", ""},
        {long_text + "ñ€" + long_text, "7", "7", "7", ""},
        {"Con adorno", "7", "", "", ""},
        {"", "7", "", "", ""},
        {"Ñ", "123456789012", "#DIV/0!", "", ""},
    };
    for (const char* name : {"tienda.xlsx", "tienda-libreoffice.xlsx", "tienda.xlsb", "tienda.ods", "tienda.xls"})
        EXPECT_EQ(read_spreadsheet_rows(samples / name), expected) << name;

    expected[1][0] = "Blusa de niña ?"; // not in the alphabet of 1995
    EXPECT_EQ(read_spreadsheet_rows(samples / "tienda-95.xls"), expected);
}

TEST_F(HojasTest, reads_what_other_writers_of_xlsx_leave_out_or_add)
{
    // The first row and its cells carry no position, so they count from A1. After C9 the unplaced
    // cells go on to D9 and E9. With date1904, day 0 is 01/01/1904. A date with a time is
    // rewritten by day, month and year, but one without stays as it is.
    const auto path = write_xlsx(R"(
        <x:row><x:c t="s"><x:v>0</x:v></x:c><x:c t="inlineStr"><x:is><x:t>a_x000D_b</x:t></x:is></x:c></x:row>
        <x:row r="9"><x:c r="C9" s="1"><x:v>0</x:v></x:c><x:c t="d"><x:v>2024-03-05T10:30:00.5Z</x:v></x:c>
                     <x:c t="d"><x:v>2024-03-05</x:v></x:c></x:row>)",
                                 R"(<x:workbookPr date1904="1"/>)");
    EXPECT_EQ(read_spreadsheet_rows(path),
              (Rows{{"Ana Ruiz", "a\rb", "", "", ""}, {"", "", "01/01/1904", "05/03/2024", "2024-03-05"}}));
}

TEST_F(HojasTest, reads_an_xlsx_with_backslashes_small_letters_and_escaped_pairs)
{
    // The two escapes D83D and DC57 are halves of one character and must be joined. In
    // "_x_x0041__x12" only the middle is a whole escape, giving "A", and the text around it stays.
    auto parts = xlsx_parts(R"(<row><c r="a1" t="str"><v>_xD83D__xDC57_ _x_x0041__x12</v></c>
                                    <c r="c1"><v>3</v></c></row>)");
    for (ZipEntry& part : parts)
        std::ranges::replace(part.name, '/', '\\');
    EXPECT_EQ(read_spreadsheet_rows(write("libro.xlsx", make_zip(parts))), (Rows{{"👗 _xA_x12", "", "3"}}));
}

TEST_F(HojasTest, counts_the_days_of_1900_as_excel_does)
{
    // Excel counts a 29 February 1900 that never existed as day 60. Day 59.5 is therefore 28
    // February and day 61 is 1 March, so one fixed starting date cannot serve both sides.
    const auto path =
        write_xlsx(R"(<row><c s="1"><v>1</v></c><c s="1"><v>59.5</v></c><c s="1"><v>61</v></c></row>)");
    EXPECT_EQ(read_spreadsheet_rows(path), (Rows{{"01/01/1900", "28/02/1900", "01/03/1900"}}));
}

TEST_F(HojasTest, reads_both_ways_to_say_yes_in_an_ods)
{
    std::string cells;
    for (const std::string value : {"1", "true", "0", "false"})
        cells += R"(<table:table-cell office:value-type="boolean" office:boolean-value=")" + value + R"("/>)";
    const auto path =
        write("si.ods", make_ods("<table:table><table:table-row>" + cells + "</table:table-row></table:table>"));
    EXPECT_EQ(read_spreadsheet_rows(path), (Rows{{"true", "true", "false", "false"}}));
}

/// As long as the XML of 50,000 rows of 24 cells, but with few cells: so many are slow under the sanitizers.
TEST_F(HojasTest, reads_a_long_ods)
{
    // The style name of 1 MiB gives the length: 130 rows make over 130 MiB of XML, with only 3,120
    // cells.
    const std::string row = R"(<table:table-row table:style-name=")" + std::string(1 << 20, 'x') +
                            R"("><table:table-cell table:number-columns-repeated="24"><text:p>a</text:p>
                               </table:table-cell></table:table-row>)";
    std::string table = "<table:table>";
    for (int i = 0; i < 130; ++i)
        table += row;
    EXPECT_EQ(read_spreadsheet_rows(write("larga.ods", make_ods(table + "</table:table>"))),
              Rows(130, std::vector<std::string>(24, "a")));
}

TEST_F(HojasTest, chooses_the_format_by_the_extension)
{
    const std::string text = "a,b";
    // ".csv" and "datos." count as names without extension and are read as text, like "datos".
    for (const char* name : {"datos.csv", "datos.TXT", "datos", "datos.", ".csv"})
        EXPECT_EQ(read_spreadsheet_rows(write(name, text)), (Rows{{"a", "b"}})) << name;
    EXPECT_EQ(read_error(write("datos.xlsx.bak", text)),
              "Ese tipo de archivo no se puede importar. Usa un archivo de Excel o CSV.");
    // The extension decides, not the content: text under a workbook's name is an error and is
    // never tried as delimited text.
    for (const char* name : {"datos.XLSX", "datos.xlsm", "datos.xlsb", "datos.xls", "datos.ods"})
        EXPECT_TRUE(read_error(write(name, text)).starts_with("No se pudo abrir el archivo de Excel: ")) << name;
}

TEST_F(HojasTest, says_what_is_missing)
{
    EXPECT_TRUE(read_error(samples / "no-hay.csv").starts_with("No se pudo usar el archivo: "));
    EXPECT_TRUE(read_error(samples / "no-hay.xlsx").starts_with("No se pudo abrir el archivo de Excel: "));

    EXPECT_EQ(read_error(write("vacio.ods", make_ods(""))), "El archivo de Excel no tiene hojas.");
    // Index 1 points past the single shared string. An empty sheet, in contrast, is no error and
    // gives no rows.
    EXPECT_TRUE(read_error(write_xlsx(R"(<row><c t="s"><v>1</v></c></row>)"))
                    .starts_with("No se pudo leer la hoja de Excel: el archivo está dañado"));
    EXPECT_EQ(read_spreadsheet_rows(write_xlsx("")), Rows{});
}

TEST_F(HojasTest, refuses_what_would_fill_the_memory)
{
    // Two cells in opposite corners of the largest sheet: a full table between them would have
    // 16,384 by 1,048,576 cells, over 17 thousand million.
    const std::string far_corner = R"(<row r="1"><c r="A1"><v>1</v></c></row>
                                      <row r="1048576"><c r="XFD1048576"><v>1</v></c></row>)";
    // Each count fits in 32 bits without sign, but their product, 16 followed by 18 zeros, is
    // beyond a signed 64-bit number. A limit has to hold before such a product is trusted.
    const std::string repeated = R"(<table:table>
        <table:table-row table:number-rows-repeated="4000000000">
        <table:table-cell table:number-columns-repeated="4000000000"><text:p>x</text:p></table:table-cell>
        </table:table-row></table:table>)";
    // Only the declared size is large, one byte over 512 MiB; the real content is tiny.
    const std::string swollen = with_declared_size(make_ods(""), (512 << 20) + 1);
    const std::string dense = make_ods(std::string(17'000'000, '<'));
    for (const auto& path : {write_xlsx(far_corner), write("repetida.ods", make_ods(repeated)),
                             write("hinchada.ods", swollen), write("densa.ods", dense)})
        EXPECT_TRUE(read_error(path).starts_with("No se pudo leer la hoja de Excel: es demasiado grande.")) << path;

    // The first file is refused by its size, one byte over 64 MiB. The second is far smaller and
    // is refused by its count of separators.
    const auto endless = write("enorme.csv", "");
    std::filesystem::resize_file(endless, (64 << 20) + 1);
    for (const auto& path : {endless, write("comas.csv", std::string(10'000'001, ','))})
        EXPECT_EQ(read_error(path), "No se pudo usar el archivo: es demasiado grande.") << path;
}

TEST_F(HojasTest, finds_the_table_behind_covers_and_titles)
{
    // front() needs a row that is not empty. begin_with_headings keeps to that, as it asks only
    // about rows with two filled cells.
    const auto knows = [](std::span<const std::string> row) { return row.front() == "Nombre"; };
    const Rows table = {{"Nombre", "Saldo"}, {"Ana", "1,50"}};
    const auto ods_table = [](const Rows& rows) {
        std::string xml = "<table:table>";
        for (const auto& row : rows) {
            xml += "<table:table-row>";
            for (const std::string& cell : row)
                xml += "<table:table-cell><text:p>" + cell + "</text:p></table:table-cell>";
            xml += "</table:table-row>";
        }
        return xml + "</table:table>";
    };
    const Rows cover = {{"Clientes", "Diciembre"}, {"Total", "1"}};
    Rows titled = table;
    titled.insert(titled.begin(), cover.begin(), cover.end());
    // The titles hold a separator other than the table's, which can mislead the detection. In the
    // ods files the cover rows have two filled cells, so only `knows` tells them from headings.
    // The third sheet of "portada.ods" would be accepted too, but the first match wins.
    for (const auto& path : {
             write("titulo.csv", "Clientes\nNombre;Saldo\nAna;1,50\n"),
             write("comas.csv", "Clientes, saldos, todos\r\n\r\nNombre;Saldo\r\nAna;1,50\r\n"),
             write("tabuladores.txt", "Clientes; saldos\nNombre\tSaldo\nAna\t1,50\n"),
             write("portada.ods", make_ods(ods_table(cover) + ods_table(table) + ods_table({{"Nombre", "Otra"}}))),
             write("encabezado.ods", make_ods(ods_table(titled))),
         })
        EXPECT_EQ(read_spreadsheet_rows(path, knows), table) << path;
    EXPECT_EQ(read_spreadsheet_rows(write("otra.ods", make_ods(ods_table(cover) + ods_table(cover))), knows),
              cover);
}

TEST_F(HojasTest, drops_blank_rows_and_titles)
{
    EXPECT_EQ(read_spreadsheet_rows(samples / "clientes.csv"), (Rows{{"Cliente", "Teléfono", "Saldo; total"},
                                                                     {"Ana la \"Güera\"", "55 1234", "10.50"},
                                                                     {"Luis", "", "3"}}));
    // Neither row has two filled cells, so the last one is kept as the table.
    EXPECT_EQ(read_spreadsheet_rows(write("titulos.csv", "uno\n\ndos,\n")), (Rows{{"dos", ""}}));
    EXPECT_EQ(read_spreadsheet_rows(write("nada.csv", " ,\n")), Rows{});
}

} // namespace
} // namespace tendora
