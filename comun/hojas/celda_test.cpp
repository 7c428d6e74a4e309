/*
 * Checks the text that each kind of cell becomes and how format codes are told apart, with cases
 * at the limits where the result changes.
 */
#include "comun/hojas/celda.h"
#include "comun/hojas/formatos.h"

#include <gtest/gtest.h>

namespace tendora::hojas {
namespace {

TEST(CeldaTest, writes_every_kind_of_cell)
{
    // 1e15 is the first whole number that gets decimals. The ISO text without a time comes back as
    // it was, leading space included, since it is too short to be parsed.
    const std::pair<Cell, const char*> cases[] = {
        {Cell(), ""},
        {" a\u00A0", "a"},
        {42.0, "42"},
        {-0.0, "0"},
        {12.5, "12.50"},
        {-999999999999999.0, "-999999999999999"},
        {1e15, "1000000000000000.00"},
        {true, "true"},
        {Moment{45356.99}, "05/03/2024"},
        {Moment{45355.9999999999}, "05/03/2024"}, // a sum that fell short of midnight
        {Moment{1e9}, "1000000000"},
        {Moment{1.5, true}, "1.5"},
        {IsoMoment{"2024-03-05T23:59:59"}, "05/03/2024"},
        {IsoMoment{" 2024-03-05"}, " 2024-03-05"},
    };
    for (const auto& [cell, text] : cases)
        EXPECT_EQ(spreadsheet_cell_text(cell), text);
}

TEST(CeldaTest, tells_dates_by_their_number_format)
{
    using enum NumberKind;
    // Letters that are quoted, escaped, or follow "_" or "*" must not count as date parts. "mmmm"
    // alone means months, but beside hours "mm" means minutes. An unclosed quote hides everything
    // after it.
    const std::pair<const char*, NumberKind> cases[] = {
        {"General", Number},          {"#,##0.00 \"pesos de hoy\"", Number},
        {"[Red]0.00\\d_y*m", Number}, {"[$USD-409]#,##0", Number},
        {"0.00E+00", Number},         {"[$-80A]d \"de\" mmmm \"de\" yyyy;@", Date},
        {"DD/MM/YY", Date},           {"mmmm", Date},
        {"dd/mm/yyyy hh:mm", Date},   {"h:mm AM/PM", Duration},
        {"[hh]:mm", Duration},        {"\"sin cerrar d", Number},
    };
    for (const auto& [code, kind] : cases)
        EXPECT_EQ(classify_format_code(code), kind) << code;
}

} // namespace
} // namespace tendora::hojas
