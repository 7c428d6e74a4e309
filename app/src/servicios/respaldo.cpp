/*
 * Runs the shop's backups as tasks and reports on them from the window's passes. Starting up
 * settles the folders and queues the first run; after that, polling collects results, and queues
 * another run each half hour or when a shift has been closed. BackupState holds the queue, the
 * time of the last check and the failures waiting to be shown. Manual backups and restores go
 * through the same start_in_turn, which hands each job a store of its own or an error.
 */
#include "servicios/respaldo.h"

#include "comun/fechas.h"
#include "db/caja/caja.h"
#include "db/respaldos/carpetas.h"
#include "db/respaldos/copias.h"
#include "db/respaldos/rescate.h"
#include "db/respaldos/respaldos.h"
#include "estado/respaldo.h"
#include "plataforma/lugares.h"
#include "servicios/lectura.h"
#include "servicios/sesion.h"
#include "servicios/trabajo.h"
#include "web_admin/backend.h"

#include <fmt/format.h>

namespace tendora {

namespace {

namespace fs = std::filesystem;

constexpr double seconds_between_checks = 1800;

/// Not at the first run, in a picture, on a second computer or when the store could not be opened.
bool holds_the_shops_file(const App& app)
{
    // A store without a file lives in memory and holds nothing to back up.
    return app.mode == Mode::Till && !app.db.file().empty();
}

std::string describe_failures(std::string failures)
{
    if (failures.contains(data_is_damaged)) // then no folder is to blame
        return fmt::format("{}. Restaura un respaldo en Configuración > Respaldos.", data_is_damaged);
    // The text is put into the middle of a sentence, where a full stop at its end would cut it:
    // "USB." becomes "en USB. Revisa".
    if (failures.ends_with('.'))
        failures.pop_back();
    return fmt::format("No se pudo guardar el respaldo del día en {}. Revisa Configuración > Respaldos.", failures);
}

/// The day's first copy is made before anybody has logged in: what there is to say of it waits until the status
/// line is in sight and free.
void tell_of_backups(App& app, Ui& ui)
{
    BackupState& backups = app.backups;
    // The message waits while nobody is logged in, the screen is locked, the question about the
    // shift is open or a dialog lies over the status line.
    if (!app.user || app.locked || (!app.shift && app.shift_prompt) || dialog_open(app))
        return;
    const bool tells_failure = !backups.failures.empty() && backups.failure_shown_on != today_text();
    // The look-up comes last in the condition, so it is skipped for other users and once the day's
    // message has been shown.
    const bool tells_other_data = app.user->is_admin() && backups.other_data_shown_on != today_text() &&
                                  !look_up_quietly(app, read_other_data).empty();
    if (!tells_failure && !tells_other_data)
        return;
    // Another message is in sight; a further pass in a second looks again without waiting for
    // input.
    if (app.status)
        return ui.context.repaint_after(1);
    if (tells_failure) {
        set_status_error(app, describe_failures(std::exchange(backups.failures, {})));
        backups.failure_shown_on = today_text();
        // One message at a time: the note on other data would replace the failure at once, so it
        // is left for a later pass.
        return;
    }
    set_status_error(app, "Se conservó un respaldo con otros datos. Está en Configuración > Respaldos.");
    backups.other_data_shown_on = today_text();
}

} // namespace

void start_daily_backups(App& app)
{
    if (!holds_the_shops_file(app))
        return;
    const fs::path own_folder = app.data_dir / "respaldos";
    // The settings are reloaded after each step that changed them, because the next step and the
    // backup itself read backup_dirs from there.
    if (const auto moved = follow_data_folder(app.db, own_folder); moved && *moved)
        reload_settings(app);
    std::vector<fs::path> cloud_folders;
    for (const CloudFolderCandidate& candidate : find_cloud_backup_folders())
        cloud_folders.push_back(candidate.path);
    // After a failure the next start tries again.
    if (const auto added = enable_cloud_backups_once(app.db, app.settings.backup_dirs, cloud_folders);
        added && *added)
        reload_settings(app);
    run_daily_backup(app, false);
}

void run_daily_backup(App& app, bool force)
{
    // Set before the conditions, so a check that does nothing also waits half an hour for the
    // next. The first call is also what makes poll_daily_backups start working.
    app.backups.last_backup_check = app.picture.value_or(0);
    if (!app.settings.auto_backup || !holds_the_shops_file(app) || app.closing)
        return;
    // Holds copies of all it needs, since the settings may change before its turn comes.
    const auto back_up = [folders = app.settings.backup_dirs, force,
                          web_database = app.data_dir / "web" / "bitacora.db"](Result<Db*> db) {
        if (db)
            return describe_backup_failures(run_daily_backups(**db, folders, force, web_database));
        // Without a store no folder can get its copy, so the one error is listed for each of them
        // and described like any other failure.
        std::vector<DailyBackupResult> results;
        for (const std::string& folder : folders)
            results.push_back({folder, std::unexpected(db.error())});
        return describe_backup_failures(results);
    };
    app.backups.runs.push_back(start_in_turn<std::string>(app, back_up));
}

void poll_daily_backups(App& app, Ui& ui)
{
    BackupState& backups = app.backups;
    if (!backups.last_backup_check || !holds_the_shops_file(app))
        return;
    // Each finished run overwrites the text, so a later success, whose text is empty, also clears
    // a failure that has not been shown yet.
    for (Task<std::string>& run : backups.runs)
        if (auto failures = run.poll())
            backups.failures = std::move(*failures);
    tell_of_backups(app, ui);
    // Comes after the polling, or a finished run would be removed with its result unread.
    std::erase_if(backups.runs, [](const Task<std::string>& run) { return !run.running(); });
    // Reading and clearing in one step lets one closing cause one forced run. It stands before the
    // check below, so this run is queued even behind another.
    if (shift_closed.exchange(false))
        run_daily_backup(app, true);
    if (daily_backup_is_running(app)) // a folder that hangs must not gather a queue
        return;

    // With the last check at 100 seconds the next is due at 1900; a pass at 1000 asks to be called
    // again in 900.
    const double now = ui.context.now();
    if (now >= *backups.last_backup_check + seconds_between_checks)
        run_daily_backup(app, false);
    ui.context.repaint_after(*backups.last_backup_check + seconds_between_checks - now);
}

// A finished run still counts until poll_daily_backups has collected it.
bool daily_backup_is_running(const App& app)
{
    return !app.backups.runs.empty();
}

Task<Result<fs::path>> start_manual_backup(App& app, std::string folder)
{
    return start_in_turn<Result<fs::path>>(app, [folder = std::move(folder)](Result<Db*> db) -> Result<fs::path> {
        // Without a store TRY returns its error as the task's result, and no copy is attempted.
        Db* const own = TRY(db);
        return back_up_now(*own, folder);
    });
}

Task<Result<fs::path>> start_restore(App& app, const User& admin, fs::path backup)
{
    // The user and both paths are captured by value, because the task may outlive the caller's
    // variables.
    const auto restore = [admin, backup = std::move(backup),
                          copies = app.data_dir / "respaldos"](Result<Db*> db) -> Result<fs::path> {
        Db* const own = TRY(db);
        return restore_backup(*own, admin, backup, copies);
    };
    return start_in_turn<Result<fs::path>>(app, restore);
}

} // namespace tendora
