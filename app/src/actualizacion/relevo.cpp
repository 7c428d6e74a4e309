/*
 * Decides at startup which executable should run, and replaces the process if it is another one.
 * hand_over first settles a trial left open, then leaves a bad version, tries a pending one or
 * moves to a newer confirmed one. An open trial shows in two places: its stage on the shelf, and a
 * file lock held by the process that runs it. A stage without a lock means that the process is
 * gone. A running trial ends through confirm_trial or leave_trial.
 */
#include "actualizacion/relevo.h"

#include "actualizacion/edicion.h"
#include "plataforma/carpeta_datos.h"
#include "plataforma/reinicio.h"

#include <algorithm>
#include <fcntl.h>
#include <unistd.h>

namespace tendora {

namespace {

namespace fs = std::filesystem;

constexpr std::string_view trial_flag = "--probando-version";
constexpr std::string_view stay_flag = "--sin-cambiar";

/// Tells other starts that a trial is alive. A record lock belongs to the process: it lasts through the hand-over,
/// so that a double click finds no gap, and no browser that the till opens inherits it.
class TrialLock {
public:
    explicit TrialLock(const fs::path& data_dir) : m_file(data_dir / updates_folder / "prueba.lock") {}

    /// Until `release`, or the end of the process.
    void hold()
    {
        // Opened without O_CLOEXEC: the descriptor has to stay open when the process is replaced,
        // since closing it would drop the lock.
        m_descriptor = ::open(m_file.c_str(), O_RDONLY | O_CREAT, 0666);
        // The zeroed fields cover the whole file, and a read lock is what a read-only descriptor
        // allows.
        const struct flock lock = {.l_type = F_RDLCK};
        ::fcntl(m_descriptor, F_SETLK, &lock);
    }

    void release() { ::close(std::exchange(m_descriptor, -1)); }

    // Call it before hold: closing any descriptor of the file releases all record locks this
    // process has on it.
    bool is_held_by_another() const
    {
        const int descriptor = ::open(m_file.c_str(), O_RDONLY | O_CLOEXEC);
        if (descriptor < 0)
            return false;
        // Asks whether a write lock would be possible, which even a read lock prevents. F_GETLK
        // writes F_UNLCK when nothing stands in the way, and ignores this process's own locks.
        struct flock lock = {.l_type = F_WRLCK};
        const bool is_held = ::fcntl(descriptor, F_GETLK, &lock) == 0 && lock.l_type != F_UNLCK;
        ::close(descriptor);
        return is_held;
    }

private:
    fs::path m_file;
    // No destructor closes it, because the lock must outlast this object: hand_over returns while
    // the trial goes on.
    int m_descriptor = -1;
};

/// Another one each time the computer is switched on.
std::string boot_id()
{
    return read_file("/proc/sys/kernel/random/boot_id").value_or("");
}

constexpr std::string_view begun_again = "otra vez";

/// Switched off in the middle of it, as at the end of the day: that proves nothing against the version.
bool was_cut_short(const Descargada& tried)
{
    // A trial from this same boot ended by itself and counts as a failure. The mark for a repeat
    // rules out a third attempt.
    return !tried.tried_in.empty() && tried.tried_in != begun_again && tried.tried_in != boot_id();
}

/// Without the record nobody would notice a failure, so without it there is no trial.
bool begin_trial(Shelf& shelf, Descargada& version, TrialLock& lock)
{
    // The mark is kept, or each shutdown would grant one more trial.
    if (version.tried_in != begun_again)
        version.tried_in = boot_id();
    if (!shelf.set_stage(version, Stage::InTrial)) {
        version.stage = Stage::Pending;
        return false;
    }
    lock.hold();
    return true;
}

bool start_pending(Shelf& shelf, const Running& running, TrialLock& lock, const StartInstead& start)
{
    Descargada* const pending = shelf.newest_sound(Stage::Pending, shelf.running_version());
    if (!pending)
        return false;
    // The program that begins the trial may not be the one that downloaded the version.
    pending->before = running.program;
    if (!begin_trial(shelf, *pending, lock))
        return false;
    // When the replacement works, the real start does not return. Coming back means that it
    // failed, so the stage and the lock are undone.
    if (start(shelf.file_of(*pending), true))
        return true;
    (void)shelf.set_stage(*pending, Stage::Pending);
    lock.release();
    return false;
}

bool start_confirmed(Shelf& shelf, const Version& above, const StartInstead& start)
{
    const Descargada* const confirmed = shelf.newest_sound(Stage::Confirmed, above);
    return confirmed && start(shelf.file_of(*confirmed), false);
}

/// Where nothing is left to fall back to, a bad version is still better than no till.
bool fall_back(Shelf& shelf, const Running& running, fs::path before, const StartInstead& start)
{
    // Follows the fallbacks past damaged files. `before` is a copy, since forget changes the
    // entries it came from.
    for (const Descargada* damaged; (damaged = shelf.find_file(before)) && !shelf.is_sound(*damaged);) {
        before = damaged->before;
        shelf.forget(damaged->version);
    }
    // A program in the updates folder without an entry has no hash to be compared with, so it is
    // not started.
    const bool is_unchecked = before.parent_path().filename() == updates_folder && !shelf.find_file(before);
    // Starting the running program again would only lead back here.
    if (!is_unchecked && before != running.program && start(before, false))
        return true;
    // The lowest floor lets in a confirmed version older than the bad one.
    return start_confirmed(shelf, Version{}, start);
}

bool start_instead(const fs::path& program, bool on_trial)
{
    (void)replace_program(program, on_trial ? trial_flag : "");
    // Reached only if the replacement failed.
    return false;
}

} // namespace

Running this_program(fs::path data_dir)
{
    return {.data_dir = std::move(data_dir),
            .program = program_path().value_or(""),
            .version = parse_version(this_edition().version).value_or(Version{})};
}

bool run_startup_update_step(const fs::path& data_dir, std::span<char* const> arguments)
{
    const auto has = [&](std::string_view flag) { return std::ranges::find(arguments, flag) != arguments.end(); };
    // With the stay flag the shelf is not even opened, and the program runs as it is.
    return !has(stay_flag) && hand_over(this_program(data_dir), has(trial_flag), start_instead) == Start::Trial;
}

Start hand_over(const Running& running, bool started_on_trial, const StartInstead& start)
{
    Shelf shelf(running);
    TrialLock lock(running.data_dir);
    if (Descargada* const tried = shelf.newest(Stage::InTrial)) {
        // This is the new version just after the hand-over; a start without the flag goes on to
        // judge the trial instead.
        if (started_on_trial && tried == shelf.own()) {
            lock.hold();
            return Start::Trial;
        }
        // Nobody is running the trial any more: it goes back to Pending if the computer was
        // switched off, and otherwise becomes Bad.
        if (!lock.is_held_by_another()) {
            const bool again = was_cut_short(*tried);
            if (again)
                tried->tried_in = begun_again;
            (void)shelf.set_stage(*tried, again ? Stage::Pending : Stage::Bad);
        }
    }
    // Still true of a trial that another process holds; no second one begins beside it.
    const bool may_try = !shelf.newest(Stage::InTrial);

    Descargada* const own = shelf.own();
    if (own && own->stage == Stage::Bad)
        return fall_back(shelf, running, own->before, start) ? Start::HandedOver : Start::Normal;
    // The pending program was started directly, or its trial was left early, so it goes on trial
    // without a hand-over.
    if (own && own->stage == Stage::Pending)
        return may_try && begin_trial(shelf, *own, lock) ? Start::Trial : Start::Normal;
    if (may_try && start_pending(shelf, running, lock, start))
        return Start::HandedOver;
    // Only versions above the running one count, so this can't start the same program again or go
    // back to an older one.
    return start_confirmed(shelf, shelf.running_version(), start) ? Start::HandedOver : Start::Normal;
}

Result<Descargada> confirm_trial(const Running& running)
{
    Shelf shelf(running);
    Descargada* const own = shelf.own();
    if (!own)
        return not_found("la versión en prueba");
    // Copied first, as confirm may erase entries and move this one.
    Descargada confirmed = *own;
    TRY(shelf.confirm(*own));
    return confirmed;
}

void leave_trial(const Running& running, bool data_failed)
{
    Shelf shelf(running);
    // A version already confirmed keeps its stage. Pending means that the next start tries it
    // again.
    if (Descargada* const own = shelf.own(); own && own->stage == Stage::InTrial)
        (void)shelf.set_stage(*own, data_failed ? Stage::Bad : Stage::Pending);
}

fs::path find_installed_program(const Running& running)
{
    Shelf shelf(running);
    fs::path installed;
    // Goes from each version to the one it came from. Versions must fall at each step, so entries
    // that point at each other can't loop.
    for (const Descargada* downloaded = shelf.own(); downloaded;) {
        installed = downloaded->before;
        const Descargada* const before = shelf.find_file(installed);
        downloaded = before && before->version < downloaded->version ? before : nullptr;
    }
    // The whole folder may have been copied or moved since.
    for (const fs::path& program : {running.data_dir.parent_path() / installed.filename(), installed})
        if (std::error_code missing; fs::is_regular_file(program, missing))
            return program;
    // Also the answer for a program without an entry: `installed` is then empty, and neither
    // candidate is a regular file.
    return running.program;
}

std::optional<Descargada> find_pending_update(const Running& running)
{
    Shelf shelf(running);
    const Descargada* const pending = shelf.newest_sound(Stage::Pending, shelf.running_version());
    // Returns a copy, since the pointer ends with the Shelf.
    return pending ? std::optional(*pending) : std::nullopt;
}

} // namespace tendora
