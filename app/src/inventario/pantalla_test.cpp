/*
 * Drives the inventory screen by clicking texts and filling named fields, then compares what is
 * drawn and what the store holds. The fixture opens the screen in a window of fixed size; its
 * helpers read categories back by name and change the store behind the screen, as a sale at the
 * till or a colleague on a phone would. Much of it turns on one question: what becomes of values
 * typed into the editor when the store changes before they are saved. Stock is therefore followed
 * with small numbers through several sales, counts and saves in a row.
 */
#include "db/ventas/ventas.h"
#include "estado/inventario.h"
#include "pruebas/mostrador/mostrador.h"
#include "servicios/categoria.h"

namespace tendora {
namespace {

class InventoryScreenTest : public TillTest {
protected:
    InventoryScreenTest()
    {
        till.context().set_screen({1600, 1100});
        show(Screen::Inventario);
    }

    // Gives a default category, whose id is 0, when the name is not found, so that a test can
    // check for absence without a separate call. Deactivated categories are found as well.
    Category stored(std::string_view name)
    {
        const std::vector<Category> all = list_categories(app.db, true).value();
        const auto found = std::ranges::find(all, name, &Category::name);
        return found == all.end() ? Category{} : *found;
    }

    void click(std::string_view text)
    {
        till.picture(); // the store may have changed
        till.click(text);
    }

    /// As the till does it when that many pieces are sold.
    void sell(Id category, std::int64_t pieces)
    {
        // The -1 turns the quantity into a decrease: two pieces sold of a stock of 5 leave 3.
        const SaleItem item{.category_id = category, .qty = pieces};
        EXPECT_TRUE(adjust_category_stock(app.db, {&item, 1}, -1));
    }

    // Writes the rows that a sale at a free price leaves behind: an inactive category marked as
    // automatic, and a sale line that points to it. The line takes the category's id from
    // last_insert_id(), so nothing may be inserted between the two statements.
    void sell_without_category(std::string_view name, Cents price, std::int64_t pieces)
    {
        const auto run = [&](auto... sql) { EXPECT_TRUE(app.db.run(sql...)); };
        run("INSERT INTO categories(name,price,stock,min_stock,active,sort,auto) VALUES(?1,?2,0,0,0,9999,1)", name,
            price);
        run("INSERT INTO sale_items(sale_id,category_id,description,qty,price,discount) VALUES(1,?1,?2,?3,?4,0)",
            app.db.last_insert_id(), name, pieces, price);
    }

    // A field that is not drawn gives a text that no test expects, so the comparison fails with a
    // readable message instead of following a null pointer.
    std::string text_of(std::string_view field) const
    {
        const Drawn* drawn = till.field(field);
        return drawn ? drawn->text : "(no se ve)";
    }
};

TEST_F(InventoryScreenTest, ANewCategoryIsMadeOnceAndThenChanged)
{
    click("+ Nueva categoría");
    till.type("Blusa"); // the name has the keyboard
    click("Guardar");
    EXPECT_TRUE(till.shows("Escribe el precio."));
    till.fill("Precio", "150.50");
    // Only the stock is missing now. The price is complained about first, the stock after it, and
    // neither attempt may leave a row behind.
    till.fill("Existencia", "");
    click("Guardar");
    EXPECT_TRUE(till.shows("Escribe la existencia (puede ser 0)."));
    EXPECT_EQ(stored("Blusa").id, 0);

    till.fill("Existencia", "12");
    // An empty warning level is accepted, unlike an empty stock. The spaces around the barcode
    // below must be gone once it is stored.
    till.fill("Avisar con", "");
    till.fill("Código de barras", " 7501234567890 ");
    click("Guardar");
    EXPECT_EQ(status(), "Categoría guardada.");
    EXPECT_TRUE(till.shows("Editar categoría"));
    const Category first = stored("Blusa");
    EXPECT_EQ(
        first,
        (Category{.id = first.id, .name = "Blusa", .price = 150'50, .stock = 12, .barcode = "7501234567890"}));

    // After the first save the editor holds the new category, so a second save renames it. A list
    // of two would mean that it was added again.
    till.fill("Nombre", "Blusa de lino");
    click("Guardar");
    EXPECT_EQ(list_categories(app.db, true)->size(), 1);
    EXPECT_EQ(stored("Blusa de lino").id, first.id);
}

TEST_F(InventoryScreenTest, SavingDoesNotUndoTheSalesOfTheMeantime)
{
    const Id falda = add_category("Falda", 90'00, 5);
    click("Falda");
    // The editor was opened with 5 pieces and the store now has 3. Saving just the price must
    // leave the 3 alone and not write the 5 back.
    sell(falda, 2);
    till.fill("Precio", "95");
    click("Guardar");
    EXPECT_EQ(stored("Falda").stock, 3);
    EXPECT_EQ(stored("Falda").price, 95'00);

    // Somebody has counted, and finds as many as there were at first.
    EXPECT_EQ(text_of("Existencia"), "3");
    // The 5 equals the stock the editor first opened with, but the field has moved on to 3 since
    // then. It has to be compared with the 3, or this count would be taken for no change.
    till.fill("Existencia", "5");
    click("Guardar");
    EXPECT_EQ(stored("Falda").stock, 5);

    // 5 - 7 leaves -2. A negative stock that nobody touched must not keep the other fields from
    // being saved.
    sell(falda, 7); // below zero, the name can still be changed
    till.fill("Nombre", "Faldas");
    click("Guardar");
    EXPECT_EQ(stored("Faldas").stock, -2);
}

TEST_F(InventoryScreenTest, ATypedCountFollowsWhatIsSoldButNotAnotherPersonsCount)
{
    begin_shift();
    // Goes through a whole sale in the open shift, paid with 150 pesos, and not through the bare
    // stock adjustment of the fixture.
    const auto sell_one = [&](Id category) {
        const Cart cart{.items = {{.category_id = category, .description = "Blusa", .qty = 1, .price = 150'00}}};
        ASSERT_TRUE(register_simple_sale(app.db, ana, app.shift->id, cart, 150'00, 0));
    };
    click("+ Nueva categoría");
    till.type("Blusa");
    till.fill("Precio", "150");
    till.click_field("Existencia");
    till.type("12"); // in place of the "0"
    click("Guardar");
    const Id blusa = stored("Blusa").id;
    EXPECT_EQ(stored("Blusa").stock, 12);
    // The count of 12 has been saved, so this sale is simply taken from it: 11, even though the
    // editor stayed open.
    sell_one(blusa);
    till.fill("Precio", "160");
    click("Guardar");
    EXPECT_EQ(stored("Blusa").stock, 11);

    till.fill("Existencia", "20"); // counted, and then one is sold before it is saved
    // Draws the typed 20 while the stock is still 11, so that the sale below comes after the
    // count. That sale lowers the store to 10 and the typed count to 19, which is what gets saved.
    till.picture();
    sell_one(blusa);
    click("Guardar");
    EXPECT_EQ(stored("Blusa").stock, 19);

    till.fill("Existencia", "30");
    till.picture();
    // Starts from the stored 19 and sets 25, which is a count and not a sale. One sale follows, so
    // the store has 24. The typed 30 gives way to the sale alone and becomes 29, and the notice
    // names the 24.
    Category counted = stored("Blusa");
    counted.stock = 25;
    ASSERT_TRUE(save_category(app.db, rosa, counted)); // from a phone
    sell_one(blusa);
    till.picture();
    EXPECT_TRUE(till.shows("Otra persona cambió la existencia mientras tanto: ahora es 24.")) << till.everything();
    EXPECT_EQ(text_of("Existencia"), "29");
    // The notice has to keep up with further sales: 24 becomes 23.
    sell_one(blusa);
    till.picture();
    EXPECT_TRUE(till.shows("Otra persona cambió la existencia mientras tanto: ahora es 23.")) << till.everything();
}

TEST_F(InventoryScreenTest, OnlyWhatWasChangedIsWritten)
{
    // These values differ from what the editor is about to load: it opens with a price of 90 and
    // no barcode, while the phone stores 120, a warning level of 2 and a barcode. The editor then
    // changes the name alone, so the phone's values must survive.
    Category falda{.id = add_category("Falda", 90'00, 5), .name = "Falda", .price = 120'00, .min_stock = 2};
    click("Falda");
    falda.barcode = "7501";
    ASSERT_TRUE(save_category(app.db, rosa, falda, true)); // from a phone
    till.fill("Nombre", "Falda larga");
    click("Guardar");
    falda.name = "Falda larga";
    // The record sent from the phone set no stock, and the 5 pieces must still be there.
    falda.stock = 5;
    EXPECT_EQ(stored("Falda larga"), falda);

    // The same again with a tick box: the editor saves that the category is inactive and must not
    // bring back the price of 120.
    falda.price = 130'00;
    ASSERT_TRUE(save_category(app.db, rosa, falda, true));
    click("Aparece en Cobrar");
    click("Guardar");
    falda.active = false;
    EXPECT_EQ(stored("Falda larga"), falda);
}

TEST_F(InventoryScreenTest, GoodsReceivedRaiseTheStockInTheEditorToo)
{
    add_category("Falda", 90'00, 5);
    click("Falda"); // chooses it for goods received as well
    EXPECT_TRUE(till.shows("Falda $90"));
    // Two numbers now run side by side. The store goes from 5 to 5 + 12 = 17, and the unsaved
    // count from 8 to 8 + 12 = 20. Saving afterwards writes the 20.
    till.fill("Existencia", "8"); // not saved yet
    till.fill("Piezas", "12");
    till.fill("Lote o paca", "Paca 3");
    till.fill("Nota", "Rotas");
    click("Registrar entrada");
    EXPECT_EQ(status(), "Entrada registrada: 12 piezas.");
    EXPECT_TRUE(till.shows("Paca 3 · Rotas"));
    EXPECT_EQ(stored("Falda").stock, 17);
    EXPECT_EQ(text_of("Existencia"), "20");
    // Pieces and note are emptied after an entry while the lot stays for the next one, so the
    // three texts joined give the lot alone.
    EXPECT_EQ(text_of("Piezas") + text_of("Nota") + text_of("Lote o paca"), "Paca 3");

    click("Guardar");
    EXPECT_EQ(stored("Falda").stock, 20);
}

TEST_F(InventoryScreenTest, ALookAtAnotherCategoryTakesNoGoodsAlong)
{
    add_category("Blusa", 80'00);
    add_category("Falda", 90'00);
    // Typed before a category is chosen, the 50 pieces go to Blusa with the first click. The
    // second click drops them with a message, so Falda ends with 30 and not with 50 or 80.
    till.fill("Piezas", "50");
    click("Blusa"); // until then they were nobody's
    click("Falda");
    EXPECT_EQ(status(), "No se registraron las piezas que escribiste.");
    till.fill("Piezas", "30");
    click("Registrar entrada");
    EXPECT_EQ(stored("Falda").stock, 30);
    EXPECT_EQ(stored("Blusa").stock, 0);

    // A price and some pieces are both pending here, and one message has to report both losses.
    till.fill("Precio", "95");
    till.fill("Piezas", "20");
    click("Blusa");
    EXPECT_EQ(status(), "No se guardó lo que escribiste de Falda. Tampoco se registraron las piezas.");
}

TEST_F(InventoryScreenTest, GoodsReceivedSayWhatIsMissing)
{
    const Id falda = add_category("Falda", 90'00);
    // The first two rows have several things wrong at once and so fix the order of the checks:
    // category, then missing pieces, then cost. In the last row, falda + 1 is an id that no
    // category has.
    const struct {
        std::optional<Id> category;
        std::string pieces;
        std::string cost;
        std::string_view error;
    } cases[] = {
        {{}, "", "1.2.3", "Elige la categoría."},
        {falda, "", "1.2.3", "Escribe cuántas piezas llegaron."},
        {falda, "5", "1.2.3", "El costo no es válido."},
        {falda, "0", "", "Las piezas deben ser un número entero mayor a 0."},
        {falda + 1, "5", "", "No se encontró la categoría."},
    };
    for (const auto& [category, pieces, cost, error] : cases) {
        app.inventory.entry_category = category;
        app.inventory.entry_pieces = pieces;
        app.inventory.entry_cost = cost;
        till.picture();
        click("Registrar entrada");
        EXPECT_EQ(app.inventory.entry_error, error);
        // What was typed stays in the field after an error, to be corrected there.
        EXPECT_EQ(app.inventory.entry_pieces, pieces);
    }
    EXPECT_TRUE(list_stock_entries(app.db, 10)->empty());
}

TEST_F(InventoryScreenTest, WhatWasUsedIsOnlyDeactivated)
{
    // Falda is given 5 pieces and Gorra none. The first is kept but deactivated, the second
    // disappears.
    add_category("Falda", 90'00, 5);
    add_category("Gorra", 40'00);
    const struct {
        std::string_view name;
        std::string_view status;
    } cases[] = {{"Falda", "La categoría tenía ventas: se desactivó y ya no aparece en Cobrar."},
                 {"Gorra", "Categoría borrada."}};
    for (const auto& [name, said] : cases) {
        click(name);
        click("Borrar categoría");
        // Declining must change nothing and let the question be asked again.
        click("No");
        click("Borrar categoría");
        click("Sí, borrar");
        EXPECT_EQ(status(), said);
        EXPECT_FALSE(till.shows("Editar categoría"));
        // Holds in both outcomes: a deleted category comes back with id 0, a kept one is inactive.
        EXPECT_FALSE(stored(name).active && stored(name).id != 0);
    }
    click("Ver desactivadas");
    EXPECT_TRUE(till.shows("Falda") && till.shows("Desactivada"));
    // Falda is listed again, but a deactivated category adds nothing to the totals.
    EXPECT_TRUE(till.shows("0 piezas en existencia · valor a precio de venta $0.00"));
}

TEST_F(InventoryScreenTest, PiecesSoldAtAFreePriceJoinTheCatalogue)
{
    sell_without_category("Prenda $150", 150'00, 2);
    till.picture();
    EXPECT_TRUE(till.shows("Prenda $150 $150"));
    EXPECT_TRUE(till.shows("$300.00"));
    sell_without_category("Prenda $200", 200'00, 3);
    till.picture();
    // The first click removes the row of Prenda $200, which led with 3 pieces against 2, and the
    // other row moves up under the pointer. The second click must not promote that one too.
    till.double_click(till.find("Pasar a inventario")->rect.center());
    EXPECT_EQ(list_categories(app.db, true)->size(), 1) << "a double click promotes one";
    EXPECT_EQ(status(), "\"Prenda $200\" ya está en el inventario. Revisa su nombre y existencia.")
        << "most pieces first";
    click("Pasar a inventario");
    EXPECT_FALSE(till.shows("Vendido sin estar en inventario"));
    EXPECT_TRUE(stored("Prenda $150").active);
}

TEST_F(InventoryScreenTest, OnlyAdministratorsChangeAnything)
{
    const Id falda = add_category("Falda", 90'00);
    // From here an employee is at the till. The editor waits behind the authorization and opens
    // once the PIN has been entered.
    app.user = ana;
    open_category_editor(app, stored("Falda"));
    till.picture();
    EXPECT_TRUE(till.shows("Autorización de administración"));
    EXPECT_FALSE(till.shows("Editar categoría"));

    till.type(everybodys_pin);
    till.press(Key::enter);
    till.fill("Nombre", "Falda larga");
    click("Guardar");
    EXPECT_EQ(stored("Falda larga").id, falda);
}

TEST_F(InventoryScreenTest, TheSmallestWindowShowsEveryColumnAndTheQuestion)
{
    const auto is_in_sight = [&](std::string_view text) {
        const Drawn* drawn = till.find(text);
        // The visible part equals the whole rectangle only if nothing of the text is cut off.
        return drawn && drawn->seen == drawn->rect;
    };
    constexpr std::string_view name = "Vestido largo de fiesta con holanes y lentejuelas";
    till.context().set_screen({1100, 680});
    add_category(std::string(name), 1'250'00, 5);
    click(name);
    EXPECT_TRUE(is_in_sight("Tecla") && is_in_sight("Estado") && is_in_sight("Activa"));
    click("Borrar categoría");
    EXPECT_TRUE(is_in_sight("Sí, borrar"));
}

TEST_F(InventoryScreenTest, AFullShopComesToRestInEveryWindow)
{
    // The stocks run from 0 to 6, so with a warning level of 3 there are rows on both sides of it.
    for (int i = 0; i < 25; ++i)
        add_category("Vestido largo con holanes " + std::to_string(i), 1'250'00 + i, i % 7);
    EXPECT_TRUE(app.db.run("UPDATE categories SET min_stock=3"));
    sell_without_category("Cobija", 150'00, 1);
    for (const float height : {533.f, 680.f, 768.f, 800.f, 1080.f})
        for (const float width : {911.f, 1100.f, 1180.f, 1366.f, 1920.f}) {
            till.context().set_screen({width, height});
            // Two pictures give the layout time to settle after the change of size. The third has
            // to report 1, or the screen would go on redrawing itself.
            till.picture();
            till.picture();
            EXPECT_EQ(till.picture(), 1) << width << " x " << height;
            EXPECT_GE(till.context().seconds_to_next_picture(), 1); // only the clock is due, in whole seconds
        }
}

} // namespace
} // namespace tendora
