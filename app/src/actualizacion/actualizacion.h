/// The self-update as the open till sees it: a thread that looks for new versions, the end of a trial, and the
/// restart after a cut.
#pragma once

#include "actualizacion/edicion.h"
#include "actualizacion/estante.h"

#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <thread>

namespace tendora {

/// What the checker's thread tells the window's.
class ReadyUpdate {
public:
    std::optional<Descargada> get() const;
    void set(std::optional<Descargada> version);

private:
    mutable std::mutex m_mutex;
    std::optional<Descargada> m_version;
};

struct UpdateState {
    Running running;
    bool on_trial = false;
    std::optional<double> trial_start; ///< on the window's clock; absent: counts from the next picture
    std::optional<std::string> notice; ///< for the status line, once

    bool offer_restart = false;  ///< a cut was made while a version was ready
    bool restart_chosen = false; ///< it waits for the backup and the printer
    bool restarting = false;     ///< once the window has closed, the program starts again

    std::shared_ptr<ReadyUpdate> ready = std::make_shared<ReadyUpdate>();
    std::jthread checker;
};

/// Only in `normal_mode`, and in an edition with a server and a key, does a thread look for versions. It calls
/// `wake` after each look, and keeps every failure to itself.
UpdateState start_update_checker(Running running, std::function<void()> wake, bool normal_mode,
                                 Edition edition = this_edition());

/// Every picture in which the shop's data is open: confirms a trial that has lasted long enough.
void confirm_trial_update(UpdateState& update, double now);

std::optional<Descargada> get_ready_update(const UpdateState& update);

/// True: the program must close; it then starts again, and that start hands over. False: the file is no longer what
/// was signed, or may not be run.
bool restart_into_update(UpdateState& update);

} // namespace tendora
