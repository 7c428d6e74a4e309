/*
 * Tests card sales sent from a phone against a real till database. They compare the written rows
 * with those of a sale made by the till itself, check that refusals write nothing, and follow a
 * sale's key through repeats, threads and restarts. `charge` sends a standard order with chosen
 * fields replaced. The fixture already holds ticket 1, so the first sale in a test gets ticket 2.
 */
#include "pruebas/web/cambios.h"

#include <fmt/format.h>

#include <thread>

namespace tendora::web {
namespace {

class ChargeTest : public ChangesTest {
protected:
    /// Two blouses and a piece at $49.50, but for `changes`.
    Reply charge(std::string_view changes = "{}") const
    {
        // The blouse is sent at 1 cent although it costs 15000. The total of 34950 is 2 × 15000 +
        // 4950, so it holds only at the till's price.
        Json body =
            Json::parse(R"({"lineas": [{"categoria": 1, "piezas": 2, "precio": 1}, {"piezas": 1, "precio": 4950}],
                                    "total": 34950})");
        // Replaces whole top-level fields: a new `lineas` takes the place of both standard lines
        // and isn't merged with them.
        body.update(Json::parse(changes));
        // A temporary phone for each call, so threads calling `charge` at once don't share one.
        return Phone(admin).post("/api/cobrar", body);
    }
};

TEST_F(ChargeTest, ACardSaleLeavesTheTillsRowsAtTheTillsPrices)
{
    EXPECT_EQ(admin.get("/api/cobrar").json().at("turno_abierto"), true);
    EXPECT_EQ(admin.get("/api/cobrar/cliente?tel=614-123-4567").body, R"({"nombre":"Marta"})");
    // The last digits of Marta's number aren't enough; the lookup wants the full number.
    EXPECT_EQ(admin.get("/api/cobrar/cliente?tel=4567").body, R"({"nombre":null})");
    // Copied before the sale, so that both files start equal and the till's own sale function can
    // produce the expected rows in the twin.
    ASSERT_TRUE(db.run("VACUUM INTO ?1", (folder / "gemela.db").string()));
    Db twin = open_database(folder / "gemela.db").value();

    EXPECT_EQ(charge(R"({"telefono": "614 123 4567"})").body, R"({"ticket":2,"total":34950,"cliente":"Marta"})");
    Cart cart = blouses(2);
    cart.items.push_back(new_cart_line(std::nullopt, "Prenda", 4950));
    ASSERT_TRUE(register_cash_sale(twin, rosa, shift, cart, {.card = 34950, .customer_id = marta}));
    EXPECT_EQ(audited("venta_pagina"), Texts{"Ticket 2: $349.50 con tarjeta desde la página"});
    // This audit row exists only for sales from the page. It has to go before the comparison, or
    // the two files would differ.
    ASSERT_TRUE(db.run("DELETE FROM audit WHERE action='venta_pagina'"));
    EXPECT_EQ(list_all_rows(db), list_all_rows(twin));
    EXPECT_EQ(change_log(), Texts{"Venta con tarjeta | Turno 1 |  | 3 pieza(s) · cliente 6141234567 | Hecho"});

    // A total of 0 is accepted although the order costs 34950. The unknown phone number with a
    // name creates a customer, and the name is trimmed.
    EXPECT_EQ(charge(R"({"telefono": "6145550199", "nombre": " Luz ", "total": 0})").json().at("cliente"), "Luz");
}

TEST_F(ChargeTest, AWrongOrderChargesNothingAndLeavesItsKeyFree)
{
    const Json before = list_all_rows(db);
    // Lines in short form are category, pieces and price. In the third case the free price is
    // refused first, although the next line has zero pieces, because lines are checked in order.
    const std::tuple<std::string_view, int, std::string_view> cases[]{
        {R"({"lineas": []})", 422, "Agrega al menos una prenda."},
        {R"({"lineas": [[1, 1000]]})", 422, "Las piezas van de 1 a 999."},
        {R"({"lineas": [[null, 1, 5000001], [1, 0]]})", 422, "El precio libre va de"},
        {R"({"lineas": [[7, 1]]})", 422, "Una de las prendas ya no está en la caja."},
        {R"({"telefono": "526141234567"})", 422, "El teléfono debe tener 10 números."},
        {R"({"telefono": "6145550199", "nombre": " "})", 422, "Ese teléfono no es de ningún cliente"},
        {R"({"total": 34951, "clave": "a"})", 409, "Un precio cambió en la caja."},
    };
    for (const auto& [changes, status, text] : cases) {
        const Reply reply = charge(changes);
        EXPECT_EQ(reply.status, status) << changes;
        EXPECT_TRUE(reply.error().starts_with(text)) << changes << reply.body;
    }
    EXPECT_EQ(list_all_rows(db), before);
    // The 409 above used key "a" too. A refused order doesn't claim its key, so the corrected
    // order can go through under it.
    EXPECT_EQ(charge(R"({"clave": "a"})").status, 200);
}

TEST_F(ChargeTest, WhatTheCardHasPaidIsBookedAsItWasShown)
{
    const Id skirt = save_category(db, rosa, {.name = "Falda", .price = 20000, .stock = 4}).value();
    const Id scarf = save_category(db, rosa, {.name = "Bufanda", .price = 9000, .stock = 4}).value();
    // The text stops after `"pagada": `, and each call below adds the value and the closing brace.
    // The shown prices 15000, 20000 and 9000 add up to 44000.
    const std::string order = fmt::format(R"({{"total": 44000, "clave": "a", "lineas": [[{}, 1, 15000],
                                               [{}, 1, 20000], [{}, 1, 9000]], "pagada": )",
                                          blouse, skirt, scarf);
    // After the phone showed the order, the blouse gets dearer, the skirt is deactivated and the
    // scarf is deleted, so that each line meets a different change.
    ASSERT_TRUE(save_category(db, rosa, {blouse, "Blusa", 18000, 5}));
    ASSERT_TRUE(
        save_category(db, rosa, {.id = skirt, .name = "Falda", .price = 20000, .stock = 4, .active = false}));
    ASSERT_TRUE(delete_category(db, rosa, scarf));

    EXPECT_EQ(charge(order + "false}").error(), "Una de las prendas ya no está en la caja. Vuelve a cargar.");
    // The second `total` in the same object replaces the first. Even a paid order must add up to
    // its own shown prices.
    EXPECT_EQ(charge(order + R"(true, "total": 43999})").status, 409) << "not what was shown";
    EXPECT_EQ(charge(order + "true}").body, R"({"ticket":2,"total":44000,"cliente":null})");
    // The old blouse price is kept, and the deleted scarf is booked under the general name
    // "Prenda".
    EXPECT_EQ(db.values<std::string>("SELECT description||' '||price FROM sale_items WHERE sale_id=2 ORDER BY id"),
              (Texts{"Blusa 15000", "Falda 20000", "Prenda 9000"}));
    // A deactivated category still loses its piece from stock, from 4 to 3.
    EXPECT_EQ(number("SELECT stock FROM categories WHERE name='Falda'"), 3);
    EXPECT_EQ(number("SELECT card FROM sales WHERE id=2"), 44000);
}

TEST_F(ChargeTest, OneKeySentEightTimesAtOnceIsOneSale)
{
    std::vector<std::jthread> phones;
    for (int i = 0; i < 8; ++i)
        phones.emplace_back(
            [&] { EXPECT_EQ(charge(R"({"clave": "a"})").body, R"({"ticket":2,"total":34950,"cliente":null})"); });
    // Destroying the threads joins them, so all eight answers are in before the sales are counted.
    phones.clear();
    // Ticket 1 from the fixture and the one sale made here.
    EXPECT_EQ(number("SELECT COUNT(*) FROM sales"), 2);

    EXPECT_EQ(charge().json().at("ticket"), 3);
    EXPECT_EQ(charge().json().at("ticket"), 4) << "without a key every request is a sale";
}

TEST_F(ChargeTest, TheLastFiftyKeysOutliveTheProgram)
{
    const auto ticket_of = [&](int key) {
        return charge(Json{{"clave", std::to_string(key)}}.dump()).json().at("ticket");
    };
    // Keys 0 to 50 are 51 keys and get tickets 2 to 52, one more than is remembered, so key 0
    // drops out.
    for (int key = 0; key <= 50; ++key)
        ASSERT_EQ(ticket_of(key), 2 + key);
    restart();
    // Key 1 is the oldest one still known and answers with its ticket 3 after the restart. Key 0
    // is forgotten and makes a new sale, ticket 53.
    EXPECT_EQ(charge(R"({"clave": "1"})").body, R"({"ticket":3,"total":34950,"cliente":null})");
    EXPECT_EQ(ticket_of(0), 53);
}

TEST_F(ChargeTest, AKeyStaysItsFirstSalesWhateverHasChangedSince)
{
    const std::string first = R"({"ticket":2,"total":34950,"cliente":"Marta"})";
    const std::string_view order = R"({"clave": "a", "telefono": "6141234567"})";
    EXPECT_EQ(charge(order).body, first);
    // This sale is ticket 3, so key "b" gets ticket 4.
    const Id deleted = register_simple_sale(db, ana, shift, blouses(1), 15000, 0).value().sale_id;
    const std::string_view second = R"({"clave": "b"})";
    EXPECT_EQ(charge(second).json().at("ticket"), deleted + 1);
    ASSERT_TRUE(delete_ticket(db, rosa, deleted + 1));
    // The till gives the deleted ticket's number to another sale. Key "b" must still answer with
    // its own result, so the answer can't depend on finding the original row.
    ASSERT_EQ(register_simple_sale(db, ana, shift, blouses(1), 15000, 0).value().sale_id, deleted + 1);
    const Cents expected = expected_cash(get_shift_summary(db, shift).value());
    // With the shift closed, a new sale would be refused; the repeats below succeed because the
    // key is looked up before the shift.
    ASSERT_TRUE(close_shift(db, ana, everybodys_pin, {shift, expected}));
    restart();

    // Taken before the repeats, to prove that neither they nor the refusals write to the till or
    // the change log.
    const Json written{list_all_rows(db), change_log()};
    EXPECT_EQ(charge(order).body, first);
    EXPECT_EQ(charge(second).json().at("ticket"), deleted + 1);
    // The same key with other lines, another total or no phone is a different order. The one
    // without lines also gets this answer, as the key is looked up before the order is checked.
    for (const std::string_view other :
         {R"({"clave": "a", "telefono": "6141234567", "lineas": [[null, 1, 34950]]})",
          R"({"clave": "a", "telefono": "6141234567", "total": 70000})", R"({"clave": "a"})",
          R"({"clave": "a", "lineas": []})"}) {
        const Reply refusal = charge(other);
        EXPECT_EQ(refusal.status, 422);
        EXPECT_EQ(refusal.json().value("ya_guardado", false), true) << refusal.body;
        EXPECT_TRUE(refusal.error().starts_with("El ticket 2 por $349.50 ya quedó registrado")) << refusal.body;
    }
    EXPECT_EQ((Json{list_all_rows(db), change_log()}), written);
    EXPECT_TRUE(charge().error().starts_with("La caja no tiene un turno abierto."));
}

} // namespace
} // namespace tendora::web
