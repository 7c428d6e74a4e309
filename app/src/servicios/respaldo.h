/// Backups while the till goes on selling: each in the background on a connection of its own, one at a time. The
/// program waits for them before it ends (`wait_for_tasks`).
#pragma once

#include "comun/tarea.h"
#include "estado/app.h"
#include "gui/region.h"

#include <filesystem>
#include <string>

namespace tendora {

/// At the start: switches the daily backups on if that was never done, and makes the day's copy.
void start_daily_backups(App& app);

/// Makes the day's copy where it is missing; with `force`, again. Only at the till, with `auto_backup` on.
void run_daily_backup(App& app, bool force);

/// Every picture, from the first run on: tells of a failure, and administrators of a backup with other data, once a
/// day, and looks again every half hour.
void poll_daily_backups(App& app, Ui& ui);

bool daily_backup_is_running(const App& app); ///< as of this picture

// The caller keeps the task and polls it; the window is woken when it is done.

/// `back_up_now`: answers with the path of the copy.
Task<Result<std::filesystem::path>> start_manual_backup(App& app, std::string folder);

/// `restore_backup`: answers with the path of the copy made before, in the data folder's "respaldos". The caller
/// lets nothing be written meanwhile, and afterwards reads settings and shift again and ends the session.
Task<Result<std::filesystem::path>> start_restore(App& app, const User& admin, std::filesystem::path backup);

} // namespace tendora
