/*
 * Builds the till that screen tests run on and gives them steps to drive it. Some helpers act as a
 * person would, through clicks and keys on the drawn window; `begin_shift` and `add_category`
 * write to the database instead, and need a `till.picture()` before the window shows the change.
 */
#include "pruebas/mostrador/mostrador.h"

#include "app/marco.h"
#include "db/inventario/inventario.h"
#include "estado/impresion.h"
#include "servicios/pantallas.h"
#include "servicios/sesion.h"

namespace tendora {

namespace {

Db open_staffed_shop()
{
    Db db = open_memory_database().value();
    add_staff(db);
    EXPECT_TRUE(set_setting(db, "printer", "Tickets")); // stored, so that it outlives `reload_settings`
    return db;
}

} // namespace

TillTest::TillTest() : app(open_staffed_shop()), till([this](Ui& ui) { update_app(app, ui); })
{
    app.settings.printer = "Tickets";
    app.user = rosa;
    till.picture();
}

TillTest::~TillTest() = default;

void TillTest::show(Screen screen)
{
    go_to_screen(app, screen);
    till.picture();
}

void TillTest::log_in(const User& user, std::string_view pin)
{
    // The login screen has to be drawn before a name on it can be clicked.
    begin_logout(app);
    till.picture();
    till.click(user.name);
    till.type(pin);
    till.press(Key::enter);
    EXPECT_EQ(app.user, user) << till.everything();
}

void TillTest::enter_with_authorization(Screen screen)
{
    till.picture();
    till.click(screen_name(screen));
    till.type(everybodys_pin);
    till.press(Key::enter);
    EXPECT_TRUE(app.temp_auth && app.screen == screen) << till.everything();
}

void TillTest::finish_printing()
{
    // Draws at least once, even with no job waiting, and goes on for as long as one stays in the
    // list.
    do
        till.picture();
    while (!app.print_jobs.empty());
}

void TillTest::begin_shift(Cents cash)
{
    EXPECT_TRUE(open_shift(app.db, rosa, cash));
    app.shift = get_open_shift(app.db).value();
}

Id TillTest::add_category(std::string name, Cents price, std::int64_t pieces)
{
    const Id id = save_category(app.db, rosa, {.name = std::move(name), .price = price}).value();
    // With no pieces there is no stock entry at all, rather than one of zero.
    if (pieces > 0) {
        EXPECT_TRUE(register_stock_entry(app.db, rosa, id, pieces, 0, "", ""));
    }
    return id;
}

} // namespace tendora
