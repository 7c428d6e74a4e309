/*
 * Pins down how header words and cell texts are read, with tables of accepted and refused forms.
 * The cases sit close to the limits of each rule, so a loosened check shows up as a refused text
 * that suddenly passes. Only the ticket test touches shared state, the clock.
 */
#include "db/importar/celdas.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

// "Folio" and "Anticipo" alone stay with customers because the layaway rule also wants a customer
// column. "EXISTENCIA" shows that a keyword may match part of a heading, in either case.
TEST(ImportCells, TellASheetsKindByItsHeader)
{
    using enum ImportKind;
    const std::pair<std::vector<std::string>, ImportKind> cases[] = {
        {{}, Customers},
        {{"Nombre", "Teléfono", "Saldo"}, Customers},
        {{"Nombre", "Departamento"}, Customers},
        {{"Folio", "Anticipo"}, Customers},
        {{"Razón social", "Folio", "Anticipo"}, Layaways},
        {{"Precio", "fecha_vencimiento"}, Layaways},
        {{"Cliente", "Precio"}, Catalogue},
        {{"Artículo", "EXISTENCIA"}, Catalogue},
    };
    for (const auto& [header, kind] : cases)
        EXPECT_EQ(classify_sheet(header), kind) << testing::PrintToString(header);
}

// The two readings of the year 70 differ on purpose of the code paths: numbered dates give 1970,
// worded ones 2070. 19999 and 80000 lie just outside the range of serial days.
TEST(ImportCells, ReadDatesInTheirManyForms)
{
    for (const char* text :
         {"2024-03-05", "2024/3/5", " 5/3/2024 ", "05-03-24", "2024-03-05 10:30", "2024-03-05T08:15:00",
          "5 de marzo del 2024 a las 3", "05-mar-24", "5 MAR. 2024", "45356.9"})
        EXPECT_EQ(parse_import_date(text), (Date{2024, 3, 5})) << text;
    EXPECT_EQ(parse_import_date("24-03-05"), (Date{2005, 3, 24}));
    EXPECT_EQ(parse_import_date("01/01/70"), (Date{1970, 1, 1}));
    EXPECT_EQ(parse_import_date("1 de enero del 70"), (Date{2070, 1, 1}));
    for (const char* text :
         {" ", "2024-02-30", "5/3/202", "5/3/20245", "5/3-2024", "2024-03-05T24:00:00", "2024-03-05T08:15",
          "31 de febrero de 2024", "5 setiembre 2024", "5 mar 99999", "19999", "80000", "nan"})
        EXPECT_EQ(parse_import_date(text), std::nullopt) << text;
}

TEST(ImportCells, FindTheMomentInATicketNumber)
{
    // Fixes today, or the outcome would depend on the day of the run. The last line must undo it,
    // as no guard object does.
    set_clock_for_tests(DateTime{{2025, 3, 12}, 9});
    EXPECT_EQ(parse_ticket_timestamp("A-2503121430057"), "2025-03-12 14:30:05");
    // In turn: one digit short, month 13, and the first second of tomorrow.
    for (const char* text : {"25031214300", "251312143005", "250313000000"})
        EXPECT_EQ(parse_ticket_timestamp(text), std::nullopt) << text;
    set_clock_for_tests(std::nullopt);
}

TEST(ImportCells, ReadYesAndNo)
{
    for (const char* text : {" SÍ ", "x", "1", "VERDADERO"})
        EXPECT_TRUE(parse_yes_no(text)) << text;
    for (const char* text : {"", "si.", "0"})
        EXPECT_FALSE(parse_yes_no(text)) << text;
}

TEST(ImportCells, TakeAFinalCommaForTheDecimalMark)
{
    // One or two digits must follow the last comma. In "1,250" below there are three, so that
    // comma groups thousands.
    for (const char* text : {"1250,50", "1.250,50", "$ 1,250,5", "1 250,50 pesos"})
        EXPECT_EQ(parse_import_money(text), 125050) << text;
    EXPECT_EQ(parse_import_money("1.234.567,89"), 123456789);
    EXPECT_EQ(parse_import_money("1,250"), 125000);
    EXPECT_EQ(parse_import_money("1,250.50"), 125050);
}

TEST(ImportCells, TakeNoAmountAndNoStockFromAbsurdNumbers)
{
    // Each text goes through both readers, because stock can take the way through money.
    for (const char* text : {"1e300", "1.00E+300", "1e999", "inf", "nan", "10000000000000000000000.00"}) {
        EXPECT_EQ(parse_import_money(text), std::nullopt) << text;
        EXPECT_EQ(parse_import_stock(text), 0) << text;
    }
    EXPECT_EQ(parse_import_money("1.5E+3"), 150000);
    EXPECT_EQ(parse_import_money("5.7e-14"), 0);
    EXPECT_EQ(parse_import_money("50 pesos"), 5000);
    EXPECT_EQ(parse_import_stock(" 2.5 "), 3);
    EXPECT_EQ(parse_import_stock("-4"), 0);
    EXPECT_EQ(parse_import_stock("1,200"), 1200);
    // One digit after the comma makes it a decimal mark, so the point groups thousands: 1200, not
    // 1.2.
    EXPECT_EQ(parse_import_stock("1.200,0"), 1200);
}

} // namespace
} // namespace tendora
