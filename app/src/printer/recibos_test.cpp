/*
 * Compares whole sale receipts, from document to text, with the expected paper. The fixture
 * supplies a fixed clock and shop settings with untidy line endings; the tests then cover both
 * paper widths and the cases in which discount lines are left out.
 */
#include "comun/fechas.h"
#include "printer/recibos.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

class Recibos : public testing::Test {
protected:
    // The heading reads the clock while the document is built, so it must be set before a test
    // body runs. The destructor releases it even when an assertion fails.
    Recibos() { set_clock_for_tests(DateTime{{2026, 3, 5}, 9, 41, 0}); }
    ~Recibos() override { set_clock_for_tests(std::nullopt); }

    // Header and footer mix leading blanks, "\r\n" and lines without text, all of which must be
    // gone from the receipt.
    GeneralSettings settings{.business_name = "Modas Ñandú",
                             .ticket_header = " Calle 5 de Mayo 12\r\n   \nTel. 55 1234 5678",
                             .ticket_footer = "¡Gracias por su compra!\r\n\r\n Cambios en 8 días \r\n"};
};

TEST_F(Recibos, ASaleOnBothPapers)
{
    // The 5000 is taken off the three pieces together: 36000 becomes 31000, not 21000.
    const std::vector<SaleItem> items{
        {.description = "Blusa", .qty = 1, .price = 25000},
        {.description = "Pantalón de niña", .qty = 3, .price = 12000, .discount = 5000},
    };
    TicketDoc doc = new_sale_ticket_doc(settings, "Begoña", "VENTA", 128, items, 1050);
    push_ticket_footer(doc, settings);

    EXPECT_EQ(render_ticket_text(doc, 32), R"(          Modas Ñandú
       Calle 5 de Mayo 12
       Tel. 55 1234 5678
--------------------------------
             VENTA
Fecha: 05/03/2026 09:41
Atendió: Begoña
Ticket: 128
--------------------------------
Blusa                    $250.00
Pantalón de niña
3 x $120.00              $360.00
Descuento                -$50.00
--------------------------------
Subtotal                 $610.00
Descuento al ticket      -$10.50
Total de descuentos      -$60.50
TOTAL                    $549.50
--------------------------------
    ¡Gracias por su compra!
       Cambios en 8 días
)");
    // The same document is laid out a second time, which works because it holds no widths and
    // rendering leaves it unchanged.
    EXPECT_EQ(render_ticket_text(doc, 48), R"(                  Modas Ñandú
               Calle 5 de Mayo 12
               Tel. 55 1234 5678
------------------------------------------------
                     VENTA
Fecha: 05/03/2026 09:41
Atendió: Begoña
Ticket: 128
------------------------------------------------
Blusa                                    $250.00
Pantalón de niña
3 x $120.00                              $360.00
Descuento                                -$50.00
------------------------------------------------
Subtotal                                 $610.00
Descuento al ticket                      -$10.50
Total de descuentos                      -$60.50
TOTAL                                    $549.50
------------------------------------------------
            ¡Gracias por su compra!
               Cambios en 8 días
)");
}

TEST_F(Recibos, TotalsShowOnlyTheDiscountsThereAre)
{
    // Returns what follows the last separator. With no footer pushed, that separator is the one
    // closing the items, so the rest is the totals; the 2 skips the "-\n" that was found.
    const auto lines_after_items = [&](Cents line_discount, Cents ticket_discount) {
        const std::vector<SaleItem> items{{.description = "Blusa", .price = 25000, .discount = line_discount}};
        std::string text =
            render_ticket_text(new_sale_ticket_doc(settings, "", "VENTA", 1, items, ticket_discount), 24);
        return text.substr(text.rfind("-\n") + 2);
    };
    EXPECT_EQ(lines_after_items(0, 0), "TOTAL            $250.00\n");
    // At 24 characters, "-$20.00" leaves 24 - 7 - 1 = 16 for the label, so the 19 of "Total de
    // descuentos" wrap. No line for a ticket discount appears, as that one is zero.
    EXPECT_EQ(lines_after_items(2000, 0), "Subtotal         $250.00\n"
                                          "Total de\n"
                                          "descuentos       -$20.00\n"
                                          "TOTAL            $230.00\n");
}

} // namespace
} // namespace tendora
