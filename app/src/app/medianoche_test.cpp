/// The till stays on. Whatever stands open over midnight shows the new day, or says of which day it is.
#include "app/arranque.h"
#include "app/marco.h"
#include "comun/tarea.h"
#include "db/base/abrir.h"
#include "db/pagos/sueldos.h"
#include "db/usuarios/usuarios.h"
#include "muestra/demo.h"
#include "pruebas/almacen/almacen.h"
#include "pruebas/mundo/carpeta.h"
#include "pruebas/ventana/driver.h"

namespace tendora {
namespace {

// On either side of midnight: "Ayer" is 30 March for the first and 31 March for the second, and
// "Este mes" moves from March to April.
constexpr DateTime evening{{2026, 3, 31}, 23, 59, 0}; // also the month ends
constexpr DateTime night{{2026, 4, 1}, 0, 1, 0};

/// A window on the shop's store, with the administrator at the till.
struct Till {
    // Each Till opens the same file through a handle of its own, so several can stand on one
    // store.
    explicit Till(const std::filesystem::path& folder)
        : app(init_app(
              {.db = open_database(folder / "tendora.db").value(), .mode = Mode::Screenshot, .data_dir = folder}))
    {
        // Skips the login. The store has to hold at least one active administrator, since front()
        // of an empty list is undefined.
        app->user = list_active_admins(app->db).value().front();
    }

    /// Clicks, but for what begins with "=", which is typed and entered, and the names of keys.
    void go(const Texts& way)
    {
        constexpr std::pair<std::string_view, Key> keys[]{
            {"F8", Key::f8}, {"F9", Key::f9}, {"F10", Key::f10}, {"F11", Key::f11}, {"F12", Key::f12}};
        for (const std::string& step : way) {
            // Key names are looked up first, then "=": "=250" types 250 and presses Enter.
            // Anything else is clicked by its text.
            const auto key = std::ranges::find(keys, step, &std::pair<std::string_view, Key>::first);
            if (key != std::end(keys)) {
                window.press(key->second);
            } else if (step.starts_with('=')) {
                window.push_text(step.substr(1));
                window.press(Key::enter);
            } else {
                wait_for_tasks(); // a list that arrives now would move what is clicked
                window.picture();
                if (!window.shows(step))
                    look();
                window.click(step);
            }
        }
    }

    /// Also at what is worked out in the background: work from before midnight is done again.
    std::string look()
    {
        window.wait(1);
        // The first picture may start new background work for the new day; the second round waits
        // for it and draws the result.
        for (int round = 0; round < 2; ++round) {
            wait_for_tasks();
            window.picture();
        }
        return window.everything();
    }

    // Declared before the window, so it is destroyed after it: the lambda below draws from it.
    // That lambda holds `this`, so a Till must not be moved.
    std::unique_ptr<App> app;
    TestDriver window{[this](Ui& ui) { update_app(*app, ui); }};
};

// Walks to each place before midnight, lets the clock pass it, and compares what the window shows
// with a second window opened after midnight on the same store. Dialogs that belong to the day
// they were opened on must go on naming it instead.
TEST(Midnight, WhatStandsOpenShowsTheNewDayOrSaysItsOwn)
{
    const struct {
        Texts way;
        std::string own_day = ""; ///< it belongs to that day, and shows it
    } places[]{
        {{"Cobrar"}},
        {{"Cobrar", "=250", "F9"}},
        {{"Cobrar", "=250", "F10"}},
        {{"Cobrar", "=250", "F11"}},
        {{"Cobrar", "=250", "F12"}},
        {{"Avisos"}},
        {{"Tickets"}},
        {{"Tickets", "Ayer"}},
        {{"Tickets", "Todos"}},
        {{"Tickets", "Todos", "1"}},
        {{"Apartados"}},
        {{"Apartados", "Olga Marín"}},
        {{"Créditos"}},
        {{"Créditos", "Delia Ferrán"}},
        {{"Clientes"}},
        {{"Clientes", "Debe", "Debe", "Delia Ferrán"}},
        {{"Caja y corte"}},
        {{"Caja y corte", "Hacer corte"}},
        {{"Inventario"}},
        {{"Reportes"}},
        {{"Reportes", "Ganancia"}},
        {{"Reportes", "Por cobrar"}},
        {{"Reportes", "Días y horas"}},
        {{"Reportes", "Por empleado"}},
        {{"Reportes", "Categorías"}},
        {{"Reportes", "Ventas"}},
        {{"Reportes", "Movimientos"}},
        {{"Reportes", "Excel"}},
        {{"Reportes", "Ayer"}},
        {{"Reportes", "Esta semana"}},
        {{"Reportes", "Este mes"}},
        {{"Pagos"}},
        {{"Pagos", "Empleadas"}},
        {{"Pagos", "Empleadas", "Pagar"}, "31/03/2026"},
        {{"Pagos", "Empleadas", "Aguinaldo"}},
        {{"Pagos", "Empleadas", "Vacaciones"}, "31/03/2026"},
        {{"Pagos", "Empleadas", "Anotar horas extra"}, "31/03/2026"},
        {{"Pagos", "Empleadas", "Quién trabajó hoy"}, "31/03/2026"},
        {{"Pagos", "Pacas"}},
        {{"Usuarios"}},
        {{"Configuración"}},
        {{"Configuración", "Sueldos"}},
        {{"Configuración", "Bitácora"}},
        {{"Papelera"}},
    };

    const TestFolder folder;
    // Set before the seeding, so what it dates by the clock belongs to 31 March.
    set_clock_for_tests(evening);
    {
        // In a block of its own, so this handle is closed before the windows open the file.
        Db db = open_database(folder / "tendora.db").value();
        ASSERT_TRUE(seed_lived_in_data(db));
        const User admin = list_active_admins(db).value().front();
        const std::vector<User> staff = list_active_staff(db).value();
        for (const User& user : staff)
            if (!user.is_admin()) {
                ASSERT_TRUE(save_pay_profile(
                    db, admin,
                    {.user_id = user.id, .weekly = 2'800'00, .frequency = "diaria", .start_day = "2026-03-01"}));
            }
    }
    for (const auto& place : places) {
        // Back before midnight, since the place before left the clock at night.
        set_clock_for_tests(evening);
        Till left_open(folder.path());
        left_open.go(place.way);
        set_clock_for_tests(night);
        const std::string shown = left_open.look();
        Till opened_anew(folder.path());
        opened_anew.go(place.way);
        if (place.own_day.empty()) {
            EXPECT_EQ(shown, opened_anew.look()) << testing::PrintToString(place.way);
        } else {
            // Only the date has to be there; a window opened anew is no measure for these.
            EXPECT_TRUE(left_open.window.shows_part(place.own_day)) << testing::PrintToString(place.way) << shown;
        }
    }
    // Gives up the fixed time, so tests that run later in the same process do not get it.
    set_clock_for_tests(std::nullopt);
}

} // namespace
} // namespace tendora
