#include "app/bloqueo.h"

#include "app/pagina.h"
#include "db/base/bitacora.h"
#include "db/usuarios/usuarios.h"
#include "estado/calculadora.h"
#include "estado/venta.h"
#include "servicios/sesion.h"
#include "widgets/campos.h"
#include "widgets/kit.h"

#include <fmt/format.h>

#include <algorithm>

namespace tendora {

namespace {

void lock_till(App& app)
{
    (void)audit_auto_lock(app.db, *app.user, app.settings.lock_minutes); // locked in any case
    app.temp_auth.reset();
    app.sale.drop_exchange_approval();
    app.calculator.open = false;
    app.lock = {};
    app.last_activity.reset();
    app.locked = true;
}

void draw_lock_form(App& app, Ui& ui)
{
    ui.column({.align = Area::center, .width = ui.avail().x}, [&](Ui& middle) {
        label(middle, icon_text(middle, icon::lock), {.pt = 40, .color = color::muted});
        label(middle, "Caja bloqueada", {.pt = 26, .semi = true});
        label_wrapped(
            middle, fmt::format("No se usó en {} minutos. Todo sigue como lo dejaste.", app.settings.lock_minutes),
            {.color = color::muted});
        middle.space(16);
        label(middle, app.user->name + ", escribe tu NIP", {.pt = 20, .fit = to_the_edge});
        middle.space(4);
        pin_field(middle, app.lock.pin, {.width = 240, .focus = true, .name = "NIP"});
        if (app.lock.error.empty())
            middle.take(middle.measure(" ", {})); // the buttons below stay where they are when it appears
        error_text(middle, app.lock.error);
    });
    ui.space(4);
    const bool unlock =
        action_button(ui, "Desbloquear (Enter)", look::primary, 0, 48).clicked || ui.key(Key::enter);
    ui.space(4);
    if (action_button(ui, "Entrar con otra persona", look::secondary).clicked)
        reset_session(app);
    else if (unlock)
        unlock_with_pin(app);
}

} // namespace

void lock_when_idle(App& app, Ui& ui)
{
    const double now = ui.context.now();
    const double limit = 60. * static_cast<double>(app.settings.lock_minutes);
    const bool never = limit <= 0 || app.mode == Mode::Screenshot || app.locked;
    if (never || !app.last_activity)
        app.last_activity = now;
    app.last_activity = std::max(*app.last_activity, ui.context.last_input());
    if (never)
        return;
    const double left = *app.last_activity + limit - now;
    if (left > 0) {
        ui.context.repaint_after(left);
        return;
    }
    lock_till(app);
    ui.context.release_focus();
}

void draw_lock_panel(App& app, Ui& ui)
{
    constexpr float half_card = 230;
    draw_page(ui, std::max(ui.avail().y / 2 - half_card, 40.f),
              [&](Ui& page) { page_card(page, 520, [&](Ui& card) { draw_lock_form(app, card); }); });
}

void unlock_with_pin(App& app)
{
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

} // namespace tendora
