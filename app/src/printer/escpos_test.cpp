/*
 * Checks the printer's bytes one for one against strings joined from the constants below: the
 * start of a document, the style commands put before each line, and the end.
 */
#include "printer/escpos.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

using namespace std::string_literals;

std::string as_text(const PrinterBytes& bytes)
{
    return {bytes.begin(), bytes.end()};
}

// The suffix `s` keeps the zero bytes; a plain literal would end at the first one.
const std::string start = "\33@\33t\0"s;
const std::string end = "\35!\0\33E\0\33a\0\n\n\n\n\35VB\0"s;
const std::string left = "\33a\0\33E\0\35!\0"s;
const std::string left_bold = "\33a\0\33E\1\35!\0"s;
const std::string centered = "\33a\1\33E\0\35!\0"s;
const std::string title = "\33a\1\33E\1\35!\x11"s;

TEST(Escpos, EveryKindOfLine)
{
    TicketDoc doc;
    doc.push_title("Moños");
    doc.push_centered_text("¡Hola!");
    doc.push_label_value("TOTAL", "$5.00", Bold::Yes);
    doc.push_text_line("");
    const std::string lines =
        title + "Mo\xa4os\n" + centered + "\xadHola!\n" + left_bold + "TOTAL      $5.00\n" + left + "\n";

    EXPECT_EQ(as_text(render_ticket_escpos(doc, 16)), start + lines + end);
    EXPECT_EQ(as_text(render_ticket_escpos(doc, 16, true, 5)), start + "\33p\1\x19\xfa" + lines + end);
    EXPECT_EQ(as_text(render_ticket_escpos({}, 16, true, 2)), start + "\33p\0\x19\xfa"s + end);
}

TEST(Escpos, TextCannotDriveThePrinter)
{
    TicketDoc doc;
    doc.push_label_value("Ana\33p\x01\x7f", "a\nb");
    EXPECT_EQ(as_text(render_ticket_escpos(doc, 16)), start + left + "Ana?p??      a?b\n" + end);
}

TEST(Escpos, OneByteForEveryCharacter)
{
    // Á has no byte of its own and prints as A, while É has one. The accent after the last n is a
    // character by itself, so the pair gives "n?" and not ñ.
    EXPECT_EQ(as_text(encode_cp437("áéíóúüñ ÁÉÍÓÚÜÑ ¡¿°· €ā😀 n\u0303")),
              "\xa0\x82\xa1\xa2\xa3\x81\xa4 A\x90IOU\x9a\xa5 \xad\xa8\xf8\xfa ?a? n?");
    // The literal is split after \x80 because the "a" that follows would be read as part of the
    // number.
    EXPECT_EQ(as_text(encode_cp437("D’Angelo, “Ça va”… 2º 1ª «ok» – 5×3")), "D'Angelo, \"\x80"
                                                                            "a va\". 2\xa7 1\xa6 \xaeok\xaf - 5x3");
}

} // namespace
} // namespace tendora
