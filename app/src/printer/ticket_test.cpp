/*
 * Checks wrapping, the placing of values and the treatment of titles on small documents, with
 * widths chosen at the points where the result changes.
 */
#include "printer/ticket.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

using Lines = std::vector<std::string>;

TEST(Ticket, WrapsBetweenWords)
{
    const std::string long_word(40, 'x');
    // "Señora Núñez" has 12 characters but 15 bytes in UTF-8, so widths 12 and 11 show both that
    // characters are counted and that an exact fit stays on one line. The word of 40 shows that
    // its remainder shares a line with the next word.
    const struct {
        std::string text;
        int width;
        Lines lines;
    } cases[] = {
        {"", 32, {""}},
        {"Hola\n", 32, {"Hola", ""}},
        {"  3 x\t$120.00 \r\n\n fin", 32, {"3 x $120.00", "", "fin"}},
        {"Señora Núñez", 12, {"Señora Núñez"}},
        {"Señora Núñez", 11, {"Señora", "Núñez"}},
        {"a " + long_word + " fin", 32, {"a", long_word.substr(0, 32), "xxxxxxxx fin"}},
        {long_word.substr(0, 32) + " fin", 16, {long_word.substr(0, 16), long_word.substr(0, 16), "fin"}},
    };
    for (const auto& [text, width, lines] : cases)
        EXPECT_EQ(wrap_text(text, width), lines) << text;
}

TEST(Ticket, PutsValuesAtTheRightEdge)
{
    // The 30 nines leave 32 - 30 - 1 = 1 character for the label, so it is cut into pieces of four
    // and its last piece, "a", shares the line with the value.
    const struct {
        std::string label;
        std::string value;
        std::string text;
    } cases[] = {
        {"TOTAL", "$1,234.50", "TOTAL                  $1,234.50\n"},
        {"", "$5.00", "                           $5.00\n"},
        {"Vestido de niña con moño azul", "$1,250.00", "Vestido de niña con\nmoño azul              $1,250.00\n"},
        {"Clave larga", std::string(30, '9'), "Clav\ne\nlarg\na " + std::string(30, '9') + "\n"},
    };
    for (const auto& [label, value, text] : cases) {
        TicketDoc doc;
        doc.push_label_value(label, value);
        EXPECT_EQ(render_ticket_text(doc, 32), text);
    }
}

TEST(Ticket, TitlesAreTwiceAsWide)
{
    TicketDoc doc;
    // The 18 characters exceed the 16 that fit at double size on paper of 32, so the title takes
    // two lines.
    doc.push_title("Boutique Margarita");
    doc.push_centered_text("Centro", Bold::Yes);
    doc.push_separator();

    EXPECT_EQ(layout_ticket(doc, 32), (std::vector<PrintLine>{{"Boutique", true, true, true},
                                                              {"Margarita", true, true, true},
                                                              {"Centro", true, false, true},
                                                              {std::string(32, '-'), false, false, false}}));
    EXPECT_EQ(render_ticket_text(doc, 32),
              "            Boutique\n           Margarita\n             Centro\n" + std::string(32, '-') + "\n");
    // As wide as the paper allows, it starts at the edge.
    EXPECT_EQ(render_ticket_text({{doc.lines.front()}}, 36), "Boutique Margarita\n");
}

} // namespace
} // namespace tendora
