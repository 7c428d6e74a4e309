/*
 * Compares the till's database with what was last seen and publishes the outcome in `till_status`,
 * before the live pages get their tick. `look_at_till` does all its reading through one reader,
 * and its failure at any step makes the till count as unreadable. Every thirtieth tick also clears
 * out old sessions and resends notices. What is remembered from tick to tick lives in `WebState`,
 * apart from the memory marks in `give_back_memory`.
 */
#include "web/rutas/pulso.h"

#include "web/avisos/notas.h"
#include "web/avisos/reparto.h"
#include "web/base/registro.h"
#include "web/datos/usuarios.h"

#include <algorithm>
#include <atomic>
#include <fstream>
#include <limits>
#include <malloc.h>

namespace tendora::web {
namespace {

/// For the pages that only listen: a request finds out by itself.
void end_sessions_of_old_pins(AuthState& auth, TillReader& till)
{
    // While another thread holds the lock this tick skips the check instead of waiting; the next
    // one tries again.
    const std::unique_lock lock(auth.changing_pin, std::try_to_lock);
    if (!lock || auth.list_active_session_users().empty())
        return;
    const auto users = list_login_users(till);
    // A failed read must not go on as an empty map, in which nobody would have a PIN.
    if (!users)
        return;
    std::map<std::int64_t, std::string> pin_hashes;
    for (const LoginUser& user : *users)
        pin_hashes[user.id] = user.pin_hash;
    auth.end_sessions_of_old_pins(pin_hashes);
}

/// A restore gives every number to somebody or something else, whichever program made it.
Result<void> notice_a_restore(WebState& state, TillReader& till)
{
    const std::int64_t number = TRY(till.data_number());
    // The first look after a start just records the number. If reading it fails, the old one
    // stays, so a restore is still noticed later.
    if (state.data_number != number && state.data_number != WebState::no_data_seen) {
        state.auth.end_all_sessions();
        state.answers.forget_all();
        log_info("Se restauró un respaldo: terminaron todas las sesiones.");
    }
    state.data_number = number;
    return {};
}

Result<ChangeCounters> look_at_till(WebState& state)
{
    TillReader till = TRY(open_till_reader_quietly(state.till_db_path));
    // Comes before any use of the sessions, whose user numbers may mean other people after a
    // restore. Old PINs are dealt with next, so that ended sessions don't count as viewers.
    TRY(notice_a_restore(state, till));
    const ChangeCounters counters = TRY(read_change_counters(till));
    end_sessions_of_old_pins(state.auth, till);
    set_page_viewers(*state.notices, name_visible_admins(state, state.auth.list_active_session_users(), till));
    set_notified_admins(*state.notices, name_visible_admins(state, state.notified_users, till));
    return counters;
}

void update_till_status(WebState& state)
{
    using enum TillStatus::Kind;
    const bool was_unreadable = state.till_status.get().kind == Unreadable;
    const auto counters = look_at_till(state);
    if (counters) {
        if (was_unreadable)
            log_info("La base de datos se puede leer otra vez.");
        // With the date in it, the status differs after midnight even if no counter moved.
        state.till_status.set({Counters, *counters, local_today()});
    } else {
        if (!was_unreadable)
            log_error("Error al leer la base: {}", counters.error().text);
        state.till_status.set({Unreadable});
        set_page_viewers(*state.notices, {});
    }
}

long resident_pages()
{
    long size = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> size >> resident;
    return resident;
}

/// After a rush of requests the C library would keep most of what they took, in pieces. While the rush lasts there
/// is little to give back, so it is tried `again` later.
void give_back_memory(bool again)
{
    constexpr long rush = (24 << 20) / 4096;
    // 24 MiB are 6144 pages. Starting that far below the maximum keeps the sum below from
    // overflowing.
    static std::atomic<long> least = std::numeric_limits<long>::max() - rush;
    static std::atomic<long> last_left = 0;
    const long resident = resident_pages();
    least = std::min(least.load(), resident);
    // With `least` at 5000 and `last_left` at 20000, an ordinary tick trims above 26144 pages, a
    // slow one above 11144.
    if (resident > (again ? least.load() : std::max(least.load(), last_left.load())) + rush) {
        malloc_trim(0);
        last_left = resident_pages();
    }
}

} // namespace

void run_web_ticker(WebState& state, LivePages& live, std::int64_t count)
{
    // Tick 0 is a slow one, so `notified_users` is filled before `update_till_status` first needs
    // it.
    if (count % slow_ticks == 0) {
        state.auth.forget_the_old();
        state.notified_users = list_notified_user_ids(state.bitacora_path).value_or(std::vector<std::int64_t>());
        resend_overdue_notices(state);
    }
    update_till_status(state);
    live.tick();
    give_back_memory(count % slow_ticks == 0);
}

} // namespace tendora::web
