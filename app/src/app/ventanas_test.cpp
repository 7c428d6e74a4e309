/*
 * Runs two copies of the app over one data folder in a single process and checks which of them may
 * keep its unfinished sale as the draft in the store. Each Window builds its own App and drives it
 * by key presses, while the fixture reads the same database file through connections of its own,
 * so a change seen on one side has gone through the store. The order in which windows open and
 * close decides whose draft is kept, so the steps inside a test cannot be swapped.
 */
#include "app/arranque.h"
#include "app/marco.h"
#include "db/base/abrir.h"
#include "db/caja/caja.h"
#include "db/respaldos/respaldos.h"
#include "db/ventas/carrito.h"
#include "estado/clientes.h"
#include "estado/venta.h"
#include "pruebas/almacen/almacen.h"
#include "pruebas/mundo/carpeta.h"
#include "pruebas/ventana/driver.h"

namespace tendora {
namespace {

/// What a double click on the icon opens twice.
struct Window {
    explicit Window(const std::filesystem::path& data_folder) : app(init_app(open_store(data_folder).value()))
    {
        // The user is set directly, without a login. The picture after it runs update_app once
        // before a test types anything.
        app->user = rosa;
        driver.picture();
    }

    void ring_up(std::string_view price)
    {
        driver.type(price);
        driver.press(Key::enter);
    }

    std::vector<Cents> prices() const
    {
        std::vector<Cents> prices;
        for (const SaleItem& item : app->sale.cart.items)
            prices.push_back(item.price);
        return prices;
    }

    std::unique_ptr<App> app;
    // The callback captures this, so a Window has to stay where it was built; optional's
    // constructor and emplace build it in place. It also uses app, which is declared first and
    // therefore destroyed last.
    TestDriver driver{[this](Ui& ui) { update_app(*app, ui); }};
};

class TwoWindows : public testing::Test {
protected:
    TwoWindows()
    {
        add_staff(store);
        EXPECT_TRUE(open_shift(store, rosa, 500'00));
        EXPECT_TRUE(save_settings(store, rosa, {{"open_drawer", "0"}, {"print_ticket", "0"}}));
    }

    std::vector<Cents> kept_prices() const
    {
        // Reads what the store holds, not what a window has in its cart, through a fresh
        // connection in each call.
        Db reader = open_light_database(folder / "tendora.db").value();
        std::vector<Cents> prices;
        for (const SaleItem& item : parse_draft(load_draft(reader).value()).items)
            prices.push_back(item.price);
        return prices;
    }

    TestFolder folder;
    // Declared after folder because members are initialised in that order, and the path comes from
    // it.
    Db store = open_light_database(folder / "tendora.db").value();
};

using Prices = std::vector<Cents>;

TEST_F(TwoWindows, OnlyTheFirstKeepsItsTicketInTheStore)
{
    std::optional<Window> first(folder.path());
    first->ring_up("150");
    std::optional<Window> second(folder.path());
    EXPECT_EQ(second->prices(), Prices{}) << "it would be charged twice";
    second->ring_up("80");
    // The 80 is only in the second window's cart; the draft is still the first one's 150.
    EXPECT_EQ(kept_prices(), Prices{150'00});
    second->driver.press(Key::f12);
    second->driver.type("80");
    second->driver.press(Key::enter);
    EXPECT_EQ(store.values<Cents>("SELECT total FROM sales"), Prices{80'00}) << second->driver.everything();
    EXPECT_EQ(kept_prices(), Prices{150'00});

    first.reset();
    // The first is gone, but its 150 is still unsold, so the second must go on leaving the draft
    // alone.
    second->driver.press(Key::enter);
    second->ring_up("90");
    EXPECT_EQ(kept_prices(), Prices{150'00}) << "what the first left unsold waits for the next start";
    second.reset();
    first.emplace(folder.path());
    EXPECT_EQ(first->prices(), Prices{150'00});

    second.emplace(folder.path());
    // This time the first leaves with an empty cart, and the picture lets it act on that before it
    // closes. Nothing is waiting then, so the second's 70 becomes the draft.
    first->app->sale.cart = {};
    first->driver.picture();
    first.reset();
    second->ring_up("70");
    EXPECT_EQ(kept_prices(), Prices{70'00}) << "nobody else is there to keep one";
}

TEST_F(TwoWindows, ARestoreInOneEndsTheOthersSessionAndForms)
{
    Window other(folder.path());
    other.ring_up("150");
    other.app->customers.customer_form = CustomerForm{.id = 7};
    // The copy is made before the name changes, so the restore has something to take back. The 150
    // was rung up earlier still.
    ASSERT_TRUE(write_backup_file(store, folder / "copia.db"));
    ASSERT_TRUE(save_settings(store, rosa, {{"business_name", "La de después"}}));
    other.driver.picture();
    EXPECT_EQ(other.app->settings.business_name, "La de después");

    ASSERT_TRUE(restore_backup(store, rosa, folder / "copia.db", folder / "respaldos"));
    other.driver.picture();
    EXPECT_FALSE(other.app->user || other.app->customers.customer_form);
    EXPECT_TRUE(other.driver.shows_part("Se restauró un respaldo.")) << other.driver.everything();
    EXPECT_EQ(other.app->settings.business_name, "Tendora");
    EXPECT_EQ(other.prices(), Prices{150'00});
    EXPECT_EQ(kept_prices(), Prices{150'00}) << "it may write again";
}

} // namespace
} // namespace tendora
