/*
 * Builds a cash sale, a credit sale and a new layaway receipt with a long name and a long item,
 * then lays each out at 32 and 48 characters. No line may be wider than the paper, and a name must
 * break between words.
 */
#include "comun/texto.h"
#include "printer/venta.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

TEST(SaleReceipts, FullNamesStayWholeWordsAndOnThePaper)
{
    const std::string name = "María Guadalupe Hernández Villanueva";
    const std::vector<SaleItem> items{
        {.description = "Pantalón de mezclilla corte recto azul marino talla 32 largo", .price = 1'250'00}};
    const TicketDoc receipts[]{
        build_cash_sale_receipt({}, name, {.cart = {.items = items}, .customer = WalletSummary{.name = name}}),
        build_credit_sale_receipt({}, name, {.cart = {.items = items}, .customer_name = name}),
        build_new_layaway_receipt({}, name, {.cart = {.items = items}, .customer = {.name = name}}),
    };
    for (const TicketDoc& receipt : receipts)
        for (const int width : {32, 48}) {
            for (const PrintLine& line : layout_ticket(receipt, width))
                EXPECT_LE(count_characters(line.text), static_cast<std::size_t>(width)) << line.text;
            // At 32 characters "Cliente: María Guadalupe" takes 24 and " Hernández" would make it
            // 34, so the line has to break there.
            EXPECT_TRUE(render_ticket_text(receipt, width).contains("\nCliente: María Guadalupe"));
        }
}

} // namespace
} // namespace tendora
