/*
 * Decides which screen a person gets to see, and looks after the status line, idle time and
 * settings around it. `open_screen` asks `may_open` and then either changes the screen or opens
 * the authorization dialog with the wanted screen as its target.
 */
#include "servicios/sesion.h"

#include "actualizacion/actualizacion.h"
#include "db/caja/caja.h"
#include "db/usuarios/usuarios.h"
#include "estado/avisos.h"
#include "estado/config.h"
#include "estado/impresion.h"
#include "estado/remoto.h"
#include "gui/context.h"
#include "servicios/autorizacion.h"
#include "servicios/lectura.h"
#include "servicios/pantallas.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace tendora {

namespace {

void set_status_line(App& app, std::string text, bool is_error)
{
    app.status = StatusLine{.text = std::move(text), .is_error = is_error};
}

} // namespace

std::string_view role_word(const User& user)
{
    if (user.is_admin())
        return user.male ? "Administrador" : "Administradora";
    return user.male ? "Empleado" : "Empleada";
}

bool may_open(App& app, Screen screen)
{
    const std::optional<Permission> permission = screen_row(screen).permission;
    // A screen without a permission opens even when nobody is logged in. A temporary authorization
    // counts for its own screen alone.
    if (!permission || (app.temp_auth && app.temp_auth->screen == screen))
        return true;
    return app.user && look_up(app, has_permission, *app.user, *permission);
}

void open_screen(App& app, Screen screen)
{
    if (may_open(app, screen))
        go_to_screen(app, screen);
    else
        app.modal = AuthorizationDialog{.target = screen};
}

void go_to_screen(App& app, Screen screen)
{
    if (app.temp_auth && app.temp_auth->screen != screen)
        app.temp_auth.reset();
    app.screen = screen;
}

bool dialog_open(const App& app)
{
    // A print failure that `waits` does not count as a dialog, nor does the offer to restart
    // during an open shift.
    return app.modal.is_open() || app.drawer_confirm || app.drawer_reason ||
           (app.print_failure && !app.print_failure->waits) || app.alerts.notice_dialog_open ||
           (app.update.offer_restart && !app.shift) || (app.remote && app.remote->needs_pin);
}

double count_idle_time(App& app, const Context& context)
{
    const double now = context.now();
    // The first call returns 0. Later ones measure from the input known before: with 100 stored,
    // now 700 and input at 699, the result is 600 and 699 is kept.
    const double last = app.last_activity.value_or(now);
    app.last_activity = std::max(last, context.last_input());
    return now - last;
}

void begin_logout(App& app)
{
    app.logging_out = true;
}

void reload_settings(App& app)
{
    auto settings = load_general_settings(app.db, (app.data_dir / "respaldos").string());
    // After a failed read the settings in use stay as they are.
    if (!settings)
        return report_failed_read(app, settings.error());
    // `config.stored` keeps the values as loaded; the changes for a remote database touch
    // `app.settings` only.
    app.config.stored = app.settings = std::move(*settings);
    if (app.db.is_remote()) { // what is stored, or holds when nothing is, is meant for the till
        app.settings.lock_minutes = 0;
        app.settings.auto_backup = app.settings.print_ticket = app.settings.open_drawer = false;
    }
}

void set_status(App& app, std::string text)
{
    set_status_line(app, std::move(text), false);
}

void set_status_error(App& app, std::string text)
{
    set_status_line(app, std::move(text), true);
}

} // namespace tendora
