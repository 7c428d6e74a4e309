/*
 * Locks the program after the configured minutes without use and lets the logged-in user back in
 * with the PIN. lock_when_idle compares the idle time with the limit and, once it is reached, has
 * lock_till withdraw approvals, close windows and set app.locked. The panel leaves that state
 * through the PIN or through a logout; app.user stays set in between, because the PIN is checked
 * against it.
 */
#include "app/bloqueo.h"

#include "app/pagina.h"
#include "db/base/bitacora.h"
#include "db/usuarios/usuarios.h"
#include "estado/caja.h"
#include "estado/calculadora.h"
#include "estado/config.h"
#include "estado/reportes.h"
#include "estado/venta.h"
#include "servicios/sesion.h"
#include "widgets/campos.h"
#include "widgets/kit.h"

#include <fmt/format.h>

#include <algorithm>

namespace tendora {

namespace {

/// The desktop's own windows would lie on top of the lock, and show the folders to whoever passes by.
void close_file_choosers(App& app)
{
    app.config.import.chooser.reset();
    app.config.backups.chooser.reset();
    app.reports.exporting.dialog.reset();
}

void lock_till(App& app)
{
    (void)audit_auto_lock(app.db, *app.user, app.settings.lock_minutes); // locked in any case
    // Approvals end with the lock, or they would still hold for whoever unlocks it later.
    app.temp_auth.reset();
    app.sale.drop_exchange_approval();
    app.cash.cut.drop_approval(*app.user);
    app.calculator.open = false;
    close_file_choosers(app);
    app.lock = {};
    app.last_activity.reset();
    app.locked = true;
}

void unlock_with_pin(App& app)
{
    // There are two ways to fail. An error means the check itself could not be made, and the typed
    // PIN stays; an empty result means a wrong PIN, and replacing app.lock empties the field too.
    const auto user = verify_pin(app.db, app.user->id, app.lock.pin);
    if (!user) {
        app.lock.error = display_app_error(user.error());
    } else if (!*user) {
        app.lock = {.error = "NIP incorrecto."};
    } else {
        app.lock = {};
        app.locked = false;
        app.last_activity.reset();
        app.focus_price_entry = true;
    }
}

void draw_lock_form(App& app, Ui& ui)
{
    ui.column({.align = Area::center, .width = ui.avail().x}, [&](Ui& middle) {
        label(middle, icon_text(middle, icon::lock), {.pt = 40, .color = color::muted});
        label(middle, "Caja bloqueada", {.pt = 26, .semi = true});
        label_wrapped(middle,
                      fmt::format("No se usó en {} minuto{}. Todo sigue como lo dejaste.",
                                  app.settings.lock_minutes, app.settings.lock_minutes == 1 ? "" : "s"),
                      {.color = color::muted});
        middle.space(16);
        const std::string request = app.user->name + ", escribe tu NIP";
        label_wrapped(middle, request, shrink_to_fit(middle, request, {.pt = 20}, middle.avail().x));
        middle.space(4);
        pin_field(middle, app.lock.pin, {.width = 240, .focus = true, .name = "NIP"});
        if (app.lock.error.empty())
            middle.take(middle.measure(" ", {})); // the buttons below stay where they are when it appears
        error_text(middle, app.lock.error);
    });
    ui.space(4);
    // Only remembered here: if the second button is clicked in the same picture, it goes first.
    const bool unlock =
        action_button(ui, "Desbloquear (Enter)", look::primary, 0, 48).clicked || ui.key(Key::enter);
    ui.space(4);
    if (action_button(ui, "Entrar con otra persona", look::secondary).clicked)
        begin_logout(app);
    else if (unlock)
        unlock_with_pin(app);
}

} // namespace

void lock_when_idle(App& app, Ui& ui)
{
    const double now = ui.context.now();
    const double limit = 60. * static_cast<double>(app.settings.lock_minutes);
    // A limit of zero or less turns the lock off. In these cases the last activity follows the
    // clock, so counting starts afresh when they end.
    if (limit <= 0 || app.mode == Mode::Screenshot || app.locked) {
        app.last_activity = now;
        return;
    }
    if (count_idle_time(app, ui.context) < limit) {
        // With a limit of 300, last use at 1000 and now 1100, the next look comes in 200 seconds,
        // even if nobody touches anything.
        ui.context.repaint_after(*app.last_activity + limit - now);
        return;
    }
    lock_till(app);
    // Whatever was pressed in this picture was meant for the screen, not for the PIN field.
    ui.context.drop_input();
    ui.context.release_focus();
}

void draw_lock_panel(App& app, Ui& ui)
{
    constexpr float half_card = 230;
    // A height of 700 puts the card at 120; below 540 it stays at 40.
    draw_page(ui, std::max(ui.avail().y / 2 - half_card, 40.f),
              [&](Ui& page) { page_card(page, 520, [&](Ui& card) { draw_lock_form(app, card); }); });
}

} // namespace tendora
