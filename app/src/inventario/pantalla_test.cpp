#include "inventario/pantalla.h"
#include "pruebas/mostrador/mostrador.h"
#include "servicios/categoria.h"

#include <cmath>

namespace tendora {
namespace {

class InventoryScreenTest : public TillTest {
protected:
    InventoryScreenTest() { app.screen = Screen::Inventario; }

    Category stored(std::string_view name)
    {
        const std::vector<Category> all = list_categories(app.db, true).value();
        const auto found = std::ranges::find(all, name, &Category::name);
        return found == all.end() ? Category{} : *found;
    }

    void click(std::string_view text)
    {
        screen.picture(); // the store may have changed
        EXPECT_TRUE(screen.click(text)) << text;
    }

    /// As the till does it when that many pieces are sold.
    void sell(Id category, std::int64_t pieces)
    {
        const SaleItem item{.category_id = category, .qty = pieces};
        EXPECT_TRUE(adjust_category_stock(app.db, {&item, 1}, -1));
    }

    void sell_without_category(std::string_view name, Cents price)
    {
        const auto run = [&](auto... sql) { EXPECT_TRUE(app.db.run(sql...)); };
        run("INSERT INTO categories(name,price,stock,min_stock,active,sort,auto) VALUES(?1,?2,0,0,0,9999,1)", name,
            price);
    }

    std::string text_of(std::string_view field) const
    {
        const Drawn* drawn = screen.field(field);
        return drawn ? drawn->text : "(no se ve)";
    }

    TestDriver screen{[this](Ui& ui) { draw_inventory_screen(app, ui); }, {1366, 1000}};
};

TEST_F(InventoryScreenTest, ANewCategoryIsMadeOnceAndThenChanged)
{
    click("+ Nueva categoría");
    screen.type("Blusa"); // the name has the keyboard
    click("Guardar");
    EXPECT_TRUE(screen.shows("Escribe el precio."));
    screen.fill("Precio", "150.50");
    screen.fill("Existencia", "");
    click("Guardar");
    EXPECT_TRUE(screen.shows("Escribe la existencia (puede ser 0)."));
    EXPECT_EQ(stored("Blusa").id, 0);

    screen.fill("Existencia", "12");
    screen.fill("Avisar con", "");
    screen.fill("Código de barras", " 7501234567890 ");
    click("Guardar");
    EXPECT_EQ(status(), "Categoría guardada.");
    EXPECT_TRUE(screen.shows("Editar categoría"));
    const Category first = stored("Blusa");
    EXPECT_EQ(
        first,
        (Category{.id = first.id, .name = "Blusa", .price = 150'50, .stock = 12, .barcode = "7501234567890"}));

    screen.fill("Nombre", "Blusa de lino");
    click("Guardar");
    EXPECT_EQ(list_categories(app.db, true)->size(), 1);
    EXPECT_EQ(stored("Blusa de lino").id, first.id);
}

TEST_F(InventoryScreenTest, SavingDoesNotUndoTheSalesOfTheMeantime)
{
    const Id falda = add_category("Falda", 90'00, 5);
    click("Falda");
    sell(falda, 2);
    screen.fill("Precio", "95");
    click("Guardar");
    EXPECT_EQ(stored("Falda").stock, 3);
    EXPECT_EQ(stored("Falda").price, 95'00);

    // Somebody has counted, and finds as many as there were at first.
    EXPECT_EQ(text_of("Existencia"), "3");
    screen.fill("Existencia", "5");
    click("Guardar");
    EXPECT_EQ(stored("Falda").stock, 5);

    sell(falda, 7); // below zero, the name can still be changed
    screen.fill("Nombre", "Faldas");
    click("Guardar");
    EXPECT_EQ(stored("Faldas").stock, -2);
}

TEST_F(InventoryScreenTest, GoodsReceivedRaiseTheStockInTheEditorToo)
{
    add_category("Falda", 90'00, 5);
    click("Falda"); // chooses it for goods received as well
    EXPECT_TRUE(screen.shows("Falda $90"));
    screen.fill("Existencia", "8"); // not saved yet
    screen.fill("Piezas", "12");
    screen.fill("Lote o paca", "Paca 3");
    screen.fill("Nota", "Rotas");
    click("Registrar entrada");
    EXPECT_EQ(status(), "Entrada registrada: 12 piezas.");
    EXPECT_TRUE(screen.shows("Paca 3 · Rotas"));
    EXPECT_EQ(stored("Falda").stock, 17);
    EXPECT_EQ(text_of("Existencia"), "20");
    EXPECT_EQ(text_of("Piezas") + text_of("Nota") + text_of("Lote o paca"), "Paca 3");

    click("Guardar");
    EXPECT_EQ(stored("Falda").stock, 20);
}

TEST_F(InventoryScreenTest, GoodsReceivedSayWhatIsMissing)
{
    const Id falda = add_category("Falda", 90'00);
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
        screen.picture();
        click("Registrar entrada");
        EXPECT_EQ(app.inventory.entry_error, error);
        EXPECT_EQ(app.inventory.entry_pieces, pieces);
    }
    EXPECT_TRUE(list_stock_entries(app.db, 10)->empty());
}

TEST_F(InventoryScreenTest, WhatWasUsedIsOnlyDeactivated)
{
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
        click("No");
        click("Borrar categoría");
        click("Sí, borrar");
        EXPECT_EQ(status(), said);
        EXPECT_FALSE(screen.shows("Editar categoría"));
        EXPECT_FALSE(stored(name).active && stored(name).id != 0);
    }
    click("Ver desactivadas");
    EXPECT_TRUE(screen.shows("Falda") && screen.shows("Desactivada"));
    EXPECT_TRUE(screen.shows("0 piezas en existencia · valor a precio de venta $0.00"));
}

TEST_F(InventoryScreenTest, PiecesSoldAtAFreePriceJoinTheCatalogue)
{
    sell_without_category("Prenda $150", 150'00);
    screen.picture();
    EXPECT_TRUE(screen.shows("Prenda $150 $150"));
    click("Pasar a inventario");
    EXPECT_EQ(status(), "\"Prenda $150\" ya está en el inventario. Revisa su nombre y existencia.");
    EXPECT_FALSE(screen.shows("Vendido sin estar en inventario"));
    EXPECT_TRUE(stored("Prenda $150").active);
}

TEST_F(InventoryScreenTest, OnlyAdministratorsChangeAnything)
{
    const Id falda = add_category("Falda", 90'00);
    app.user = ivet;
    click("Falda");
    EXPECT_TRUE(std::holds_alternative<AuthorizationDialog>(app.modal));
    click("Guardar");
    ASSERT_TRUE(app.inventory.editor);
    EXPECT_TRUE(app.inventory.editor->error.starts_with("No tienes permiso para"));

    app.temp_auth = TempAuthorization{.admin = nerea, .screen = Screen::Inventario};
    screen.fill("Nombre", "Falda larga");
    click("Guardar");
    EXPECT_EQ(stored("Falda larga").id, falda);
}

TEST_F(InventoryScreenTest, AFullShopComesToRestInEveryWindow)
{
    for (int i = 0; i < 25; ++i)
        add_category("Vestido largo con holanes " + std::to_string(i), 1'250'00 + i, i % 7);
    EXPECT_TRUE(app.db.run("UPDATE categories SET min_stock=3"));
    sell_without_category("Cobija", 150'00);
    for (const float height : {533.f, 680.f, 768.f, 800.f, 1080.f})
        for (const float width : {911.f, 1100.f, 1180.f, 1366.f, 1920.f}) {
            screen.context().set_screen({width, height});
            screen.picture();
            screen.picture();
            EXPECT_EQ(screen.picture(), 1) << width << " x " << height;
            EXPECT_TRUE(std::isinf(screen.context().seconds_to_next_picture()));
        }
}

} // namespace
} // namespace tendora
