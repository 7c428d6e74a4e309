/*
 * Connects the window to the self-update. A background thread fetches versions and leaves what it
 * finds in a slot guarded by a mutex, which the window reads. The window's side also ends a trial
 * once it has lasted long enough, and reads the shelf afresh before it agrees to a restart. The
 * thread works on its own copies, so it shares only that slot with UpdateState.
 */
#include "actualizacion/actualizacion.h"

#include "actualizacion/descarga.h"
#include "actualizacion/relevo.h"
#include "comun/texto.h"

#include <condition_variable>
#include <pthread.h>
#include <system_error>
#include <unistd.h>

namespace tendora {

namespace {

constexpr double trial_seconds = 19;

/// False when it was told to stop.
bool sleep_for(std::chrono::milliseconds time, const std::stop_token& stop)
{
    std::mutex mutex;
    std::unique_lock lock(mutex);
    // The predicate stays false, so a spurious wake-up goes back to waiting; only a stop request
    // or the full time ends it.
    std::condition_variable_any().wait_for(lock, stop, time, [] { return false; });
    return !stop.stop_requested();
}

void check_for_updates(std::stop_token stop, const Edition& edition, const Running& running,
                       const std::shared_ptr<ReadyUpdate>& ready, const std::function<void()>& wake)
{
    pthread_setname_np(pthread_self(), "actualizaciones");
    for (auto wait = edition.first_check; sleep_for(wait, stop); wait = edition.between_checks) {
        ready->set(find_pending_update(running)); // first, so that a damaged file is fetched again at once
        // A failed fetch leaves the value set just before it in place.
        if (fetch_update(edition, running, stop))
            ready->set(find_pending_update(running));
        wake();
    }
}

} // namespace

std::optional<Descargada> ReadyUpdate::get() const
{
    const std::lock_guard lock(m_mutex);
    return m_version;
}

void ReadyUpdate::set(std::optional<Descargada> version)
{
    const std::lock_guard lock(m_mutex);
    m_version = std::move(version);
}

UpdateState start_update_checker(Running running, std::function<void()> wake, bool normal_mode, Edition edition)
{
    UpdateState update{.running = std::move(running)};
    // Without a thread the slot still exists, so get_ready_update works and finds nothing.
    if (!normal_mode || edition.server.empty() || edition.public_key.empty())
        return update;
    try {
        update.checker =
            std::jthread(check_for_updates, std::move(edition), update.running, update.ready, std::move(wake));
    } catch (const std::system_error&) {
        // The till sells without it.
    }
    return update;
}

void confirm_trial_update(UpdateState& update, double now)
{
    if (!update.on_trial)
        return;
    update.trial_start = update.trial_start.value_or(now);
    // Begun at 100, the trial still runs at 119 and is confirmed at 119.5.
    if (now - *update.trial_start <= trial_seconds)
        return;
    update.trial_start.reset(); // after a failure, a full disk for one, the time runs once more
    const auto confirmed = confirm_trial(update.running);
    if (!confirmed)
        return;
    update.on_trial = false;
    // Line breaks in the notes become single spaces, since the notice is one line.
    const std::string notes = join(split_words(confirmed->notes), " ");
    update.notice = "Tendora se actualizó: " + (notes.empty() ? format_version(confirmed->version) : notes);
}

std::optional<Descargada> get_ready_update(const UpdateState& update)
{
    return update.ready->get();
}

bool restart_into_update(UpdateState& update)
{
    const std::optional<Descargada> pending = find_pending_update(update.running);
    // The shelf may just have forgotten a damaged file, so the slot must not go on offering it.
    update.ready->set(pending);
    update.restarting = pending && ::access(Shelf(update.running).file_of(*pending).c_str(), X_OK) == 0;
    return update.restarting;
}

} // namespace tendora
