/*
 * Replaces the shop's data with a backup and brings the running window in line with it. The dialog
 * has the file checked, asks for a PIN and starts the restore; from then on app.config.restore
 * holds the running task and later the path of the former data. draw_restore_window takes the
 * result, begins with the new data, ends the session and shows where the former data went. A
 * restore made elsewhere is noticed by a changed data number and goes through the same new
 * beginning, but without the logout and the notice.
 */
#include "config/restaurar.h"

#include "config/tarea.h"
#include "db/base/esquema.h"
#include "db/base/lecturas.h"
#include "db/respaldos/respaldos.h"
#include "db/usuarios/usuarios.h"
#include "estado/config.h"
#include "servicios/respaldo.h"
#include "servicios/sesion.h"
#include "servicios/ticket_en_curso.h"
#include "servicios/turno.h"
#include "widgets/ajustes.h"
#include "widgets/campos.h"
#include "widgets/dialogo.h"
#include "widgets/formulario.h"

namespace tendora {
namespace {

namespace fs = std::filesystem;

constexpr float window_width = 600;

struct RestoreDialog {
    static constexpr Right needs = Permission::Settings;

    fs::path file;
    std::string name;
    Task<Result<std::string>> checking;
    // Unset while the check runs, then either an error or the text that tells what the backup
    // holds. Only the text leads to the question for the PIN.
    std::optional<Result<std::string>> summary{};
    std::string pin{};
    std::string error{};
};

/// Returns whether the dialog stays open.
bool confirm_restore(RestoreDialog& dialog, App& app)
{
    // The exchange empties the field with each try, so a refused PIN has to be typed again and
    // none stays in the dialog.
    const Result<User> admin = authorize_admin_pin(app.db, get_acting_user(app).id, std::exchange(dialog.pin, {}));
    if (!admin) {
        dialog.error = display_app_error(admin.error());
        return true;
    }
    // Closing the dialog is right here: is_restoring now holds, and the restore window takes over.
    app.config.restore.restoring = start_restore(app, *admin, dialog.file);
    return false;
}

/// Returns whether the dialog stays open.
bool draw_restore_question(RestoreDialog& dialog, App& app, Ui& ui)
{
    label_wrapped(ui, dialog.name, {.semi = true});
    // Behind a backup to a folder that hangs, the restore would keep the till closed for good.
    const bool is_backing_up = daily_backup_is_running(app) || app.config.backups.copying.running();
    if (!dialog.summary || !*dialog.summary || is_backing_up) {
        if (!dialog.summary)
            busy_note(ui, "Revisando el respaldo…");
        else if (*dialog.summary)
            busy_note(ui, "Esperando a que termine el respaldo en curso…");
        else
            error_text(ui, display_app_error(dialog.summary->error()));
        ui.space(8);
        // In these states there is no PIN field and no way to confirm, only to go back. The dialog
        // moves on by itself in a later picture, once the check is good and no backup is running.
        return !action_button(ui, "Regresar (Esc)", look::secondary).clicked && !ui.key(Key::esc);
    }
    label_wrapped(ui, **dialog.summary);
    ui.space(4);
    caution_text(ui,
                 "Todos los datos de la caja se cambian por los de este respaldo, también los usuarios y sus NIP.");
    label_wrapped(ui, "Antes se guarda una copia de los datos de ahora.", {.color = color::muted});
    ui.space(4);
    form_row(ui, "NIP de " + get_acting_user(app).name + ":",
             [&](Ui& cell) { pin_field(cell, dialog.pin, {.focus = true, .name = "NIP"}); });
    error_text(ui, dialog.error);
    const Answer answer =
        answer_buttons(ui, "Sí, restaurar (Enter)", "Regresar (Esc)", !dialog.pin.empty(), look::danger);
    // A yes leaves it to the PIN whether the dialog closes, no answer keeps it open, and anything
    // else closes it.
    return answer == Answer::Yes ? confirm_restore(dialog, app) : answer == Answer::None;
}

bool draw_dialog(RestoreDialog& dialog, App& app, Ui& ui)
{
    if (auto summary = dialog.checking.poll())
        dialog.summary = std::move(summary);
    return dialog_window(ui, "Restaurar respaldo", window_width,
                         [&](Ui& body) { return draw_restore_question(dialog, app, body); });
}

void begin_with_restored_data(App& app)
{
    // What was remembered from the former data must go before the settings and the shift are read
    // again below.
    app.db.memory().forget();
    (void)app.db.hold_to_this_data();
    keep_only_pieces_after_restore(app);
    // Noting the new number keeps begin_anew_if_restored_elsewhere from taking this window's own
    // restore for somebody else's.
    app.config.restore.data_number = app.db.data_number().value_or(0);
    reload_settings(app);
    reload_shift(app);
    app.shift_start = {};
    app.status.reset();
}

void draw_restored_notice(Ui& ui, RestoreState& state)
{
    label_wrapped(ui, "Los datos que había antes quedaron guardados en:");
    label_wrapped(ui, state.former_data->string(), {.semi = true});
    label_wrapped(ui, "Entra con el NIP que tenías cuando se hizo el respaldo.", {.color = color::muted});
    ui.space(8);
    // Clearing the path is what ends is_restoring and gives the rest of the program its pictures
    // back.
    if (action_button(ui, "Entendido (Enter)", look::primary).clicked || ui.key(Key::enter))
        state.former_data.reset();
}

} // namespace

void open_restore_dialog(App& app, const fs::path& file, std::string name)
{
    app.config.backups.restore_error.clear();
    // The version of the live data is read here, before the check starts, so the check works with
    // a plain value and not with the database. If that reading failed, its error becomes the
    // answer of the check.
    const auto check = [file, live_version = read_user_version(app.db)]() -> Result<std::string> {
        const std::int64_t version = TRY(live_version);
        return check_backup_file(file, version);
    };
    auto checking = start_asking<Result<std::string>>(app, check);
    app.modal = RestoreDialog{.file = file, .name = std::move(name), .checking = std::move(checking)};
}

bool begin_anew_if_restored_elsewhere(App& app)
{
    if (app.mode != Mode::Till || is_restoring(app))
        return false;
    const Result<std::int64_t> now = app.db.data_number();
    // The first number read is only remembered. Later, with 3 known and 4 read, the window begins
    // anew; a failed reading changes nothing.
    std::optional<std::int64_t>& known = app.config.restore.data_number;
    if (now && !known)
        known = *now;
    if (!now || *now == known)
        return false;
    begin_with_restored_data(app);
    return true;
}

bool is_restoring(const App& app)
{
    return app.config.restore.restoring.running() || app.config.restore.former_data;
}

void draw_restore_window(App& app, Ui& ui)
{
    RestoreState& state = app.config.restore;
    if (const std::optional<Result<fs::path>> copy = state.restoring.poll()) {
        // The result changes what has to be shown, and after a failure this call draws no window
        // at all, so another picture must follow.
        ui.context.draw_again();
        if (!*copy) {
            app.config.backups.restore_error = display_app_error(copy->error());
            return;
        }
        begin_with_restored_data(app);
        run_daily_backup(app, true); // or the day's copy would be one of the former data until the next cut
        begin_logout(app);
        // Set in the same call that took the result, so is_restoring holds without a break until
        // the notice is acknowledged.
        state.former_data = **copy;
    }
    if (state.former_data)
        modal(ui, "Respaldo restaurado", window_width, [&](Ui& body) { draw_restored_notice(body, state); });
    else
        modal(ui, "Restaurando el respaldo", window_width,
              [](Ui& body) { busy_note(body, "Tarda unos segundos. No apagues la computadora."); });
}

} // namespace tendora
