/// Which executable runs: the hand-over at the start, and the trial of a new version.
///
///     pending ──start──► in trial ──19 s on the shop's data──► confirmed
///        ▲                  │ │
///        └──closed early────┘ └──died, or could not open the data──► bad
///
/// A trial that ended with the computer's run is begun again, once.
///
/// None of this touches the shop's data.
#pragma once

#include "actualizacion/estante.h"

#include <functional>
#include <optional>
#include <span>

namespace tendora {

Running this_program(std::filesystem::path data_dir);

/// Before the window opens, unless the arguments hold "--sin-cambiar". Doesn't come back when another executable
/// takes over. Returns whether this run is a trial.
bool run_startup_update_step(const std::filesystem::path& data_dir, std::span<char* const> arguments);

enum class Start { Normal, Trial, HandedOver };

/// Returns whether that executable took over; `on_trial`: with "--probando-version".
using StartInstead = std::function<bool(const std::filesystem::path& program, bool on_trial)>;

/// What `run_startup_update_step` decides and records.
Start hand_over(const Running& running, bool started_on_trial, const StartInstead& start);

/// The running version has passed its trial. Returns it.
Result<Descargada> confirm_trial(const Running& running);

/// The window closes in good order before that.
void leave_trial(const Running& running, bool data_failed);

/// The program that was not downloaded. It hands over to the newest version, so the desktop may go on naming it.
std::filesystem::path find_installed_program(const Running& running);

/// The version that the next start will try, with its file checked.
std::optional<Descargada> find_pending_update(const Running& running);

} // namespace tendora
