/*
 * Turns the app's state into one picture of the window and runs the work that hangs on it.
 * update_app first takes up what others have changed, then draw_window walks down a chain of early
 * returns: a store that would not open, a restore, the first run, login, lock, and at last the
 * screens with their dialogs. A screen is therefore drawn only with a user logged in and the till
 * unlocked. What would pull state from under the drawing, above all a logout asked for in a
 * dialog, waits until draw_window has returned.
 */
#include "app/marco.h"

#include "apartados/pantalla.h"
#include "app/barras.h"
#include "app/bloqueo.h"
#include "app/conexion.h"
#include "app/entrada.h"
#include "app/instalacion.h"
#include "app/navegacion.h"
#include "app/pagina.h"
#include "app/salida.h"
#include "avisos/notas.h"
#include "avisos/pantalla.h"
#include "caja/pantalla.h"
#include "clientes/pantalla.h"
#include "config/importar.h"
#include "config/pantalla.h"
#include "config/restaurar.h"
#include "creditos/pantalla.h"
#include "db/base/lecturas.h"
#include "estado/config.h"
#include "estado/remoto.h"
#include "inventario/pantalla.h"
#include "pagos/pantalla.h"
#include "papelera/pantalla.h"
#include "reportes/pantalla.h"
#include "servicios/actualizacion.h"
#include "servicios/cajon.h"
#include "servicios/calculadora.h"
#include "servicios/cambio_nip.h"
#include "servicios/exportar.h"
#include "servicios/impresion.h"
#include "servicios/permiso.h"
#include "servicios/prenda.h"
#include "servicios/remoto.h"
#include "servicios/respaldo.h"
#include "servicios/sesion.h"
#include "servicios/ticket_en_curso.h"
#include "servicios/turno.h"
#include "tickets/pantalla.h"
#include "usuarios/pantalla.h"
#include "venta/pantalla.h"
#include "widgets/kit.h"

namespace tendora {

namespace {

/// A phone or another window may have saved some.
void follow_settings(App& app)
{
    if (app.mode != Mode::Till)
        return;
    // A failed read leaves `stored` empty, and the settings in use stay as they are.
    const auto& stored = remembered(app.db, load_general_settings, (app.data_dir / "respaldos").string());
    if (stored && app.config.stored != *stored)
        reload_settings(app);
}

/// A picture is drawn in several passes, of which only the first has to ask what others have changed.
void begin_picture(App& app, Ui& ui)
{
    const double now = ui.context.now();
    // The time stands still during one picture, so an equal time means a further pass of the same
    // one.
    if (app.picture == now)
        return;
    app.picture = now;
    app.db.memory().start_picture(app.db);
    // complete_logout writes app.login anew, so the message has to be set after it.
    if (begin_anew_if_restored_elsewhere(app)) {
        complete_logout(app);
        app.login = {.error = "Se restauró un respaldo. Entra con el NIP que tenías cuando se hizo."};
    }
    follow_settings(app);
}

void draw_db_error_panel(const std::string& error, Ui& ui)
{
    constexpr float text_width = 760;
    draw_page(ui, 80, [&](Ui& page) {
        label(page, "Tendora no pudo abrir tus datos", {.pt = 30, .semi = true, .color = color::red});
        page.space(16);
        label_wrapped(page, error, {.pt = 18, .fit = text_width});
    });
}

void draw_shift_start(App& app, Ui& ui)
{
    draw_page(ui, 90, [&](Ui& page) {
        page_heading(page, 40, app.settings.business_name);
        draw_shift_start_window(app, page);
    });
    draw_calculator_window(app, ui, dialog_open(app));
}

void draw_screen(App& app, Ui& ui)
{
    switch (app.screen) {
    case Screen::Cobrar:
        return draw_sale_screen(app, ui);
    case Screen::Avisos:
        return draw_alerts_screen(app, ui);
    case Screen::Tickets:
        return draw_tickets_screen(app, ui);
    case Screen::Apartados:
        return draw_layaways_screen(app, ui);
    case Screen::Creditos:
        return draw_credits_screen(app, ui);
    case Screen::Clientes:
        return draw_customers_screen(app, ui);
    case Screen::Caja:
        return draw_cash_screen(app, ui);
    case Screen::Inventario:
        return draw_inventory_screen(app, ui);
    case Screen::Reportes:
        return draw_reports_screen(app, ui);
    case Screen::Pagos:
        return draw_payments_screen(app, ui);
    case Screen::Usuarios:
        return draw_users_screen(app, ui);
    case Screen::Configuracion:
        return draw_settings_screen(app, ui);
    case Screen::Papelera:
        return draw_trash_screen(app, ui);
    }
}

void draw_center(App& app, Ui& ui)
{
    draw_screen(app, ui);
    if (app.screen == Screen::Cobrar || app.screen == Screen::Caja)
        draw_calculator_window(app, ui, dialog_open(app));
}

void draw_screens(App& app, Ui& ui)
{
    constexpr float navigation_width = 212;
    // Keys come before any drawing, so a change of screen already shows in this pass.
    handle_function_keys(app, ui);
    take_dropped_file(app, ui);
    // Tab goes through everything in the order in which it is drawn: the screen comes before what lies around it.
    ui.panel(Ui::Side::bottom, ui.avail().y - top_bar_height, {.pad = {}}, [&](Ui& below) {
        draw_notice_banner(app, below);
        draw_status_bar(app, below);
        // The screen gets what the navigation leaves: of 1366 points, 1154.
        below.panel(Ui::Side::right, below.avail().x - navigation_width, {.pad = {}}, [&](Ui& beside) {
            if (app.remote) // the navigation has no height to spare for it
                draw_connection_problem(app, beside);
            beside.panel(Ui::Side::top, beside.avail().y, {}, [&](Ui& center) { draw_center(app, center); });
        });
        below.panel(Ui::Side::left, navigation_width, {.fill = color::navy, .pad = {10, 12}},
                    [&](Ui& navigation) { draw_nav_panel(app, navigation); });
    });
    draw_top_bar(app, ui);
}

/// The most urgent on top.
void draw_dialogs(App& app, Ui& ui)
{
    if (app.must_change_pin && !app.modal.is_open()) // also when another dialog had taken its place
        app.modal = ChangePinDialog{};
    // False means that the dialog has ended. The screen beneath was drawn before that, so another
    // pass has to show what the dialog changed.
    if (app.modal.is_open() && !app.modal.draw(app, ui))
        ui.context.draw_again();
    draw_notice_dialog(app, ui);
    draw_update_offer(app, ui);
    draw_drawer_windows(app, ui);
    draw_print_failure_dialog(app, ui);
    if (app.remote)
        draw_remote_pin_window(app, ui);
}

void draw_window(App& app, Ui& ui)
{
    // Comes first: neither polling nor a login is tried while this error stands.
    if (app.db_error)
        return draw_db_error_panel(*app.db_error, ui);
    poll_update(app, ui);
    // While a restore runs, printing, backups, export and sessions are left alone; the update is
    // still polled.
    if (is_restoring(app))
        return draw_page(ui, 90, [&](Ui& page) { draw_restore_window(app, page); });
    poll_print_jobs(app, ui);
    poll_daily_backups(app, ui);
    poll_export(app);
    if (app.mode == Mode::FirstRun)
        return draw_install_choice(app, ui);
    if (app.remote)
        run_remote_session(app, ui);
    // May log the user out, so it has to come before the question whether there is one, and before
    // a screen is drawn.
    follow_staff_changes(app);
    if (!app.user)
        return app.remote ? draw_remote_login_page(app, ui) : draw_entrance(app, ui);
    // Asked before app.locked is read, so the lock shows in the same pass.
    if (!app.remote)
        lock_when_idle(app, ui);
    if (app.locked)
        return draw_lock_panel(app, ui);
    // The rights may have changed with the user read again above, and the screen must fit them
    // before it is drawn.
    leave_forbidden_screen(app);
    watch_for_garments(app, ui.context);
    const bool shift_is_starting = app.shift_prompt && !app.shift;
    if (!shift_is_starting) // that page has no status line
        track_till_notices(app, ui);
    expire_status(app, ui);
    if (shift_is_starting)
        draw_shift_start(app, ui);
    else
        draw_screens(app, ui);
    draw_dialogs(app, ui);
}

} // namespace

void update_app(App& app, Ui& ui)
{
    begin_picture(app, ui);
    draw_window(app, ui);
    if (!ui.context.input_waits()) // once for a scanner's whole burst
        keep_draft(app);
    // complete_logout may not run while something is drawn, so the request waits for this point.
    // It also clears the flag, and the extra pass shows the login.
    if (app.logging_out) {
        complete_logout(app);
        ui.context.draw_again();
    }
    if (app.remote && has_changes_to_send(app)) // before the picture says that they were saved
        ui.context.draw_again();
    // Input still waiting was meant for the picture before this, so it is dropped before the next
    // pass.
    if (follow_phone_permission(app)) {
        ui.context.drop_input();
        ui.context.draw_again();
    }
}

} // namespace tendora
