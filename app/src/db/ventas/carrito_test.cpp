/*
 * Checks the validation messages, the discount limit and the way a cart travels through its draft
 * text, including damaged text and extreme numbers. Apart from one test of saving, no database is
 * needed.
 */
#include "db/ventas/carrito.h"
#include "pruebas/almacen/almacen.h"

#include <limits>

namespace tendora {
namespace {

constexpr Cents most = std::numeric_limits<Cents>::max();

TEST(Carts, AreRefusedForTheirFirstFault)
{
    const std::string quantity = "La cantidad debe ser de 1 a 999 piezas.";
    const std::string price = "Cada pieza necesita un precio mayor a $0.";
    const std::string line_discount = "El descuento de una pieza no puede ser mayor a su precio.";
    const std::string ticket_discount = "El descuento del ticket no puede ser mayor al total.";
    const SaleItem blouses{1, "Blusa", 2, 15000, 1000};
    // Several carts have more than one fault, and the expected text shows which check comes first.
    // The two blouses come to 2 × 15000 − 1000 = 29000, so a ticket discount of 29000 passes and
    // 29001 does not.
    const std::pair<Cart, std::string> cases[] = {
        {{{}, -1}, "Agrega al menos una pieza."},
        {{{{1, "", 0, 0, 0}}}, quantity},
        {{{blouses, {1, "Blusa", 1000, 100, 0}}}, quantity},
        {{{{1, "", 1, 0, 0}}}, price},
        {{{{1, "Blusa", 1, highest_amount + 1, 0}}}, price},
        {{{{1, "Blusa", 2, 100, 201}}}, line_discount},
        {{{{1, "Blusa", 2, 100, -1}}}, line_discount},
        {{{{1, " \u00a0", 2, 100, 200}}}, "Cada pieza necesita una descripción."},
        {{{blouses}, 29001}, ticket_discount},
        {{{blouses}, -1}, ticket_discount},
        {{{blouses}, 29000}, ""},
        {{{{1, "Abrigo", 999, highest_amount, 0}}}, ""},
    };
    for (const auto& [cart, expected] : cases)
        EXPECT_EQ(message(validate_cart(cart)), expected) << format_draft(cart);
}

TEST(Carts, TheDiscountLimitIsExact)
{
    EXPECT_FALSE(exceeds_discount_limit(1000, 10000, 10));
    // Ten percent of 10009 is 1000.9, so 1001 is above it; of 10010 it is exactly 1001, which is
    // still allowed.
    EXPECT_TRUE(exceeds_discount_limit(1001, 10009, 10));
    EXPECT_FALSE(exceeds_discount_limit(1001, 10010, 10));
    EXPECT_FALSE(exceeds_discount_limit(10000, 10000, 0));
    // An enormous limit must not overflow into a small one.
    EXPECT_FALSE(exceeds_discount_limit(10000, 10000, most));
}

TEST(Drafts, GiveTheTicketBack)
{
    Cart cart{{{7, "Blusa\tde\nseda", 2, 15000, 500}, {std::nullopt, "Pa\rñuelo", 1, 9950, 0}}, 1000};
    const std::string text = format_draft(cart);
    // The missing category is an empty field. The carriage return stays because it is inside the
    // description, not at the end of the line.
    EXPECT_EQ(text, "D\t1000\nL\t7\t2\t15000\t500\tBlusa de seda\nL\t\t1\t9950\t0\tPa\rñuelo\n");
    cart.items[0].description = "Blusa de seda";
    EXPECT_EQ(parse_draft(text), cart);
    EXPECT_EQ(cart_total(cart),
              (CartTotal{.gross = 39950, .line_discounts = 500, .discounts = 1500, .net = 38450}));
}

TEST(Drafts, AreReadAsLastSaved)
{
    Db db = *open_memory_database();
    EXPECT_EQ(load_draft(db), "");
    ASSERT_TRUE(save_draft(db, "1 blusa") && save_draft(db, "2 blusas"));
    EXPECT_EQ(load_draft(db), "2 blusas");
}

TEST(Drafts, KeepWhatCanBeReadOfADamagedText)
{
    // The second text has a blank before the category, an unreadable quantity and an unreadable
    // discount, so these fall back to none, 1 and 0. In the third each line fails for its own
    // reason: quantity 0, a blank after the price, a small `l`, too few fields, too many. In the
    // fourth, 191 is one more than 2 × 100 − 10, which costs the line its discount as well.
    const std::pair<std::string_view, Cart> cases[] = {
        {"", {}},
        {"D\t9\r\nD\t+5\r\nL\t 3\tx\t100\t?\tBlusa\r", {{{std::nullopt, "Blusa", 1, 100, 0}}, 5}},
        {"L\t1\t0\t100\t0\tA\nL\t1\t1\t1 \t0\tB\nl\t1\t1\t1\t0\tC\nL\t1\t1\t1\t0\nL\t1\t1\t1\t0\tD\t\nD\t1\t\n",
         {}},
        {"D\t191\nL\t1\t2\t100\t10\tBlusa\n", {{{1, "Blusa", 2, 100, 0}}, 0}},
        {"D\t1\nL\t1\t1500\t100\t10\tBlusa\n", {{{1, "Blusa", 1500, 100, 0}}, 0}},
    };
    for (const auto& [text, cart] : cases)
        EXPECT_EQ(parse_draft(text), cart) << text;

    // Parsing keeps both lines without discounts, and the sums then stop at the largest number
    // instead of wrapping around.
    const SaleItem absurd{1, "Blusa", most, most, -most};
    const Cart cart = parse_draft(format_draft({{absurd, absurd}, most}));
    EXPECT_EQ(cart_total(cart).net, most);
    EXPECT_EQ(count_pieces(cart.items), most);
}

} // namespace
} // namespace tendora
