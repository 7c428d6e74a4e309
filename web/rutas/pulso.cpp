#include "web/rutas/pulso.h"

#include "web/avisos/notas.h"
#include "web/avisos/reparto.h"
#include "web/base/registro.h"

namespace tendora::web {
namespace {

Result<ChangeCounters> look_at_till(WebState& state)
{
    TillReader till = TRY(open_till_reader_quietly(state.till_db_path));
    const ChangeCounters counters = TRY(read_change_counters(till));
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
        state.till_status.set({Counters, *counters});
    } else {
        if (!was_unreadable)
            log_error("Error al leer la base: {}", counters.error().text);
        state.till_status.set({Unreadable});
        set_page_viewers(*state.notices, {});
    }
}

} // namespace

void run_web_ticker(WebState& state, LivePages& live, std::int64_t count)
{
    if (count % slow_ticks == 0) {
        state.auth.forget_the_old();
        state.notified_users = list_notified_user_ids(state.bitacora_path).value_or(std::vector<std::int64_t>());
        resend_overdue_notices(state);
    }
    update_till_status(state);
    live.tick();
}

} // namespace tendora::web
