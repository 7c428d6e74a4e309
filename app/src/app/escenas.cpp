/*
 * Builds an invented shop in memory and puts it into the states that pictures are taken of.
 * open_demo_shop has to come first: it seeds the store, makes the App and logs an administrator
 * in. stage_screenshot_scene then changes that App as the environment variables ask, in a fixed
 * order: the screen, the windows, the scenes of the pages and last the covers. The stages share
 * fields such as app.modal, so a later one replaces what an earlier one has set.
 */
#include "app/escenas.h"

#include "actualizacion/actualizacion.h"
#include "apartados/pantalla.h"
#include "app/arranque.h"
#include "app/celular.h"
#include "app/conexion.h"
#include "avisos/pantalla.h"
#include "caja/pantalla.h"
#include "clientes/pantalla.h"
#include "comun/texto.h"
#include "config/pantalla.h"
#include "creditos/pantalla.h"
#include "db/base/abrir.h"
#include "db/caja/caja.h"
#include "db/usuarios/usuarios.h"
#include "estado/calculadora.h"
#include "muestra/demo.h"
#include "pagos/pantalla.h"
#include "papelera/pantalla.h"
#include "reportes/pantalla.h"
#include "servicios/autorizacion.h"
#include "servicios/efectivo.h"
#include "servicios/escenas.h"
#include "servicios/pantallas.h"
#include "tickets/pantalla.h"
#include "usuarios/pantalla.h"
#include "venta/pantalla.h"

namespace tendora {

namespace {

// A failed query or an empty list is no error here: app.user then stays as it was.
void log_in_admin(App& app)
{
    const auto admins = list_active_admins(app.db);
    if (admins && !admins->empty())
        app.user = admins->front();
}

/// The first, in the order of the navigation, whose name contains the text.
void choose_screen(App& app, std::string_view text)
{
    // Only the name is lowered, so a text with a capital letter matches nothing. Finding no match
    // is no error, because stage_covers reads the same variable for values such as "retiro".
    for (const ScreenRow& row : list_screens())
        if (to_lower(row.name).contains(text)) {
            app.screen = row.screen;
            return;
        }
}

void stage_windows(App& app)
{
    if (scene_wanted("TENDORA_CAJON")) {
        app.drawer_reason = "";
        app.drawer_confirm = "Para contar el dinero del corte.";
    }
    if (scene_wanted("TENDORA_PERMISO"))
        app.modal = AuthorizationDialog{.target = Screen::Reportes};
    if (scene_wanted("TENDORA_ACTUALIZAR")) {
        app.update.ready->set(Descargada{.version = {{1, 1}}, .notes = "Los tickets se imprimen más rápido."});
        app.update.offer_restart = true;
        app.shift.reset();
    }
    app.calculator = {.open = scene_wanted("TENDORA_CALCULADORA"), .position = {1174, 60}};
}

/// What hides the screen, and what takes away the user who has staged the rest.
void stage_covers(App& app)
{
    if (scene_wanted("TENDORA_ELEGIR"))
        app.mode = Mode::FirstRun;
    stage_connection_scenes(app);
    // Compared whole, unlike the search by part in choose_screen: "ret" would open no dialog here.
    const std::optional<std::string> wanted = wanted_screen();
    if (wanted == "retiro" || wanted == "ingreso")
        app.modal = CashMovementDialog{.is_deposit = wanted == "ingreso"};
    else if (wanted == "entrar")
        app.user.reset();
    else if (wanted == "bloqueo")
        app.locked = true;
}

} // namespace

Result<std::unique_ptr<App>> open_demo_shop()
{
    OpenedStore store{.db = TRY(open_memory_database()),
                      .mode = Mode::Screenshot,
                      .data_dir = std::filesystem::temp_directory_path()};
    // Either way of seeding can fail, and TRY then returns the error before there is an App.
    TRY(scene_wanted("TENDORA_VIVIDA") ? seed_lived_in_data(store.db) : seed_demo_data(store.db));
    std::unique_ptr<App> app = init_app(std::move(store));
    log_in_admin(*app);
    return app;
}

void stage_screenshot_scene(App& app)
{
    if (const std::optional<std::string> wanted = wanted_screen())
        choose_screen(app, *wanted);
    stage_windows(app);
    stage_page_scenes(app);
    for (const auto stage :
         {stage_sale_scenes, stage_alerts_scenes, stage_cash_scenes, stage_payments_scenes, stage_settings_scenes,
          stage_reports_scenes, stage_tickets_scenes, stage_layaways_scenes, stage_credits_scenes,
          stage_customers_scenes, stage_users_scenes, stage_trash_scenes})
        stage(app);
    stage_covers(app);
}

} // namespace tendora
