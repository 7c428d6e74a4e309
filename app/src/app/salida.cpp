/*
 * Ends sessions, on request or because the store no longer backs them. At the till, request_logout
 * and may_close look for an open shift and put a dialog in the way; its answer only sets something
 * in motion, through begin_logout or app.closing. complete_logout then clears what belonged to the
 * user, and follow_staff_changes calls it by itself when the user is gone or inactive.
 */
#include "app/salida.h"

#include "db/base/lecturas.h"
#include "db/usuarios/usuarios.h"
#include "estado/caja.h"
#include "estado/remoto.h"
#include "servicios/prenda.h"
#include "servicios/remoto.h"
#include "servicios/sesion.h"
#include "servicios/turno.h"
#include "widgets/dialogo.h"
#include "widgets/kit.h"

namespace tendora {

namespace {

struct CutMissingDialog {
    static constexpr Right needs = everybody;

    bool closing_app = false; ///< false: logging out
};

/// "Falta hacer el corte". Returns whether it stays open.
bool draw_cut_missing(const CutMissingDialog& dialog, App& app, Ui& ui)
{
    label_wrapped(ui, "Todavía no se ha hecho el corte de caja de este turno.",
                  {.pt = 20, .semi = true, .color = color::caution});
    label_wrapped(ui, dialog.closing_app ? "¿Seguro que quieres cerrar la aplicación sin hacer el corte?"
                                         : "¿Seguro que quieres cerrar sesión sin hacer el corte?");
    ui.space(4);
    // The values double as column numbers, so their order is the order of the buttons.
    enum Choice { go_to_cut, leave, stay };
    std::optional<int> choice;
    ui.columns(3, [&](int column, Ui& side) {
        const std::string_view leaving = dialog.closing_app ? "Cerrar la aplicación" : "Cerrar sesión";
        const Response button = column == go_to_cut ? action_button(side, "Ir a Caja y corte", look::primary)
                                : column == leave   ? action_button(side, leaving, look::danger)
                                                    : action_button(side, "Regresar (Esc)", look::secondary);
        if (button.clicked)
            choice = column;
    });
    // Leaving only sets a mark here, since the dialog is still being drawn: app.closing makes
    // may_close agree the next time it is asked.
    if (choice == go_to_cut)
        go_to_screen(app, Screen::Caja);
    else if (choice == leave && dialog.closing_app)
        app.closing = true;
    else if (choice == leave)
        begin_logout(app);
    return !choice && !ui.key(Key::esc) && !sells_on(app, ui);
}

bool draw_dialog(CutMissingDialog& dialog, App& app, Ui& ui)
{
    return dialog_window(ui, "Falta hacer el corte", 640,
                         [&](Ui& body) { return draw_cut_missing(dialog, app, body); });
}

/// Whether somebody would walk away from a shift without its cash cut.
bool cut_is_missing(App& app)
{
    // Loaded again first, so the answer does not rest on an old copy.
    reload_shift(app);
    return app.shift.has_value();
}

/// Returns whether they still work here. A store that cannot be read just now dismisses nobody.
bool read_again(Db& db, User& user)
{
    // `stored` is empty when the read failed, `*stored` when there is no such user. Only a found
    // user is copied over the old one.
    const auto& stored = remembered(db, find_user, user.id);
    if (stored && *stored)
        user = **stored;
    return !stored || (*stored && user.active);
}

} // namespace

void request_logout(App& app)
{
    if (app.remote)
        end_remote_session(app, "");
    else if (cut_is_missing(app))
        app.modal = CutMissingDialog{.closing_app = false};
    else
        begin_logout(app);
}

bool may_close(App& app)
{
    const bool at_work = app.mode == Mode::Till && !app.db_error && app.user && !app.locked;
    if (!at_work || app.closing || !cut_is_missing(app))
        return true;
    app.modal = CutMissingDialog{.closing_app = true};
    return false;
}

void complete_logout(App& app)
{
    // Taken before app.locked is cleared below: a session that ends while locked is reported as
    // ended by inactivity.
    app.login = {.inactivity_notice = app.locked};
    app.logging_out = false;
    app.user.reset();
    app.temp_auth.reset();
    app.locked = false;
    app.lock = {};
    app.must_change_pin = false;
    app.modal.close();
    app.shift_prompt = false;
    app.drawer_confirm.reset();
    app.drawer_reason.reset();
    app.screen = Screen::Cobrar;
    app.clear_screens_at_logout();
    if (app.remote)
        leave_the_till(app);
}

void follow_staff_changes(App& app)
{
    if (app.user && !read_again(app.db, *app.user)) {
        // Put together before complete_logout, which resets the user whose name it needs, and
        // shown after it, because complete_logout overwrites app.login.
        std::string why = "El usuario de " + app.user->name + " ya no está activo.";
        complete_logout(app);
        app.login = {.error = std::move(why)};
    }
    // Being active is not enough here: who is no longer an administrator can no longer authorize.
    if (app.temp_auth && !(read_again(app.db, app.temp_auth->admin) && app.temp_auth->admin.is_admin()))
        app.temp_auth.reset();
    std::optional<User>& informer = app.cash.cut.informer;
    if (informer && !(read_again(app.db, *informer) && informer->is_admin()))
        informer.reset();
    // Asked last, when the user and the authorizing one are up to date. After a logout
    // drawer_reason is already empty, so get_acting_user is not called without a user.
    if (app.drawer_reason && !get_acting_user(app).is_admin())
        app.drawer_reason.reset();
}

} // namespace tendora
