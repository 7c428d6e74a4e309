/*
 * Stores what the till has to say, then raises `notice_signal` for the open pages and notifies the
 * administrators' phones. A typed notice goes through `begin_sending`, an errand and
 * `end_sending`, which together allow one at a time. Alerts need no turn: with a server attached
 * they go straight to an errand, otherwise they wait in `pending_alerts` until
 * `attach_web_notifier` takes them. The hub's mutex guards the queue, the flags and the pointer to
 * the server's state, and is released before database work begins.
 */
#include "web/avisos/notas.h"

#include "comun/texto.h"
#include "web/avisos/reparto.h"
#include "web/base/registro.h"
#include "web/datos/bitacora.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace tendora::web {
namespace {

constexpr std::size_t most_pending_alerts = 200;

// Error and flag change under one lock, so whoever sees that the sending is over also finds its
// error. The repaint is asked for after the lock is released.
void end_sending(NoticeHub& hub, std::optional<std::string> error)
{
    {
        const std::lock_guard lock(hub.mutex);
        hub.notice_error = std::move(error);
        hub.notice_sending = false;
    }
    request_repaint(hub);
}

// Tests and sets the flag under one lock, so two callers cannot both get through. After a success
// `end_sending` must follow on every path, or all later notices are refused. It also drops an
// earlier error that nobody took.
Result<std::shared_ptr<WebState>> begin_sending(NoticeHub& hub)
{
    const std::lock_guard lock(hub.mutex);
    if (!hub.notifier)
        return invalid("La página del celular no está funcionando en este momento.");
    if (hub.page_viewers.empty() && hub.notified_admins.empty())
        return invalid("No hay nadie de administración que pueda recibir el aviso.");
    if (hub.notice_sending)
        return invalid("Espera, todavía se está enviando el aviso anterior.");
    hub.notice_sending = true;
    hub.notice_error.reset();
    return hub.notifier;
}

void store_and_push_till_notice(WebState& state, std::int64_t user_id, const std::string& name,
                                const std::string& text)
{
    const auto id = insert_notice(state.bitacora_path, user_id, name, text);
    if (id) {
        log_info("{} mandó un aviso desde la caja.", name);
        state.notice_signal.increment();
        notify_admins(state, fmt::format("Aviso de {}", name), text, fmt::format("nota-{}", *id));
    }
    // Done after a failure too. `end_sending` comes last, so the notice counts as being sent until
    // the list has been loaded again.
    reload_notices(state);
    end_sending(*state.notices, id ? std::nullopt : std::optional(id.error().text));
}

// `stored_as` is what prevents a second row: it is set after a successful insert and makes later
// calls return at once. After a failure it stays empty, so the alert can be tried again.
void store_alert(const std::filesystem::path& bitacora, WaitingAlert& alert)
{
    if (alert.stored_as)
        return;
    if (const auto id = insert_notice(bitacora, alert_sender_id, "Alerta", alert.text))
        alert.stored_as = *id;
    else
        log_error("Alerta de la caja: {}", id.error().text);
}

// Alerts that `store_waiting_alerts` already wrote keep their id and are just pushed here. One
// that cannot be stored is logged and skipped, because its tag needs the id.
void store_and_push_alerts(WebState& state, std::vector<WaitingAlert> alerts)
{
    for (WaitingAlert& alert : alerts) {
        store_alert(state.bitacora_path, alert);
        if (!alert.stored_as)
            continue;
        state.notice_signal.increment();
        notify_admins(state, "Alerta de la caja", alert.text, fmt::format("alerta-{}", *alert.stored_as));
    }
    reload_notices(state);
}

void spawn_alert_sender(const std::shared_ptr<WebState>& state, std::vector<WaitingAlert> alerts)
{
    state->notices->errands.start("alerta-caja",
                                  [state, alerts = std::move(alerts)] { store_and_push_alerts(*state, alerts); });
}

/// Whether it had not been.
bool mark_as_resent(NoticeHub& hub, std::int64_t notice)
{
    const std::lock_guard lock(hub.mutex);
    return hub.resent_notices.insert(notice).second;
}

/// Gives it trimmed.
Result<std::string> validate_notice_text(std::string_view text)
{
    text = trim(text);
    if (text.empty())
        return invalid("Escribe el aviso.");
    // Counts characters, not bytes, so accented letters do not shorten the limit.
    if (count_characters(text) > longest_notice)
        return invalid(fmt::format("El aviso es muy largo (máximo {} letras).", longest_notice));
    return std::string(text);
}

} // namespace

Result<void> send_till_notice(NoticeHub& hub, std::int64_t user_id, std::string name, std::string_view text)
{
    const std::string notice = TRY(validate_notice_text(text));
    const std::shared_ptr<WebState> state = TRY(begin_sending(hub));
    // The errand captures copies, and its shared pointer keeps the state alive until it ends, even
    // if the hub gets another notifier.
    if (hub.errands.start("aviso-caja", [=] { store_and_push_till_notice(*state, user_id, name, notice); }))
        return {};
    // The errand never began, so nobody else would clear the flag. No error is left in the hub,
    // since the caller gets it directly.
    end_sending(hub, std::nullopt);
    return invalid("No se pudo enviar el aviso. Intenta de nuevo.");
}

bool is_notice_sending(NoticeHub& hub)
{
    const std::lock_guard lock(hub.mutex);
    return hub.notice_sending;
}

// Each error is given once; the next call finds none.
std::optional<std::string> take_notice_error(NoticeHub& hub)
{
    const std::lock_guard lock(hub.mutex);
    return std::exchange(hub.notice_error, std::nullopt);
}

void enqueue_admin_alert(NoticeHub& hub, std::string_view text)
{
    const std::string alert = first_characters(trim(text), longest_notice);
    if (alert.empty())
        return;
    std::unique_lock lock(hub.mutex);
    const std::shared_ptr<WebState> state = hub.notifier;
    std::vector<WaitingAlert>& waiting = hub.pending_alerts;
    // The oldest alert makes room if it is already in the database. With 200 waiting and the first
    // one stored, that one leaves and the new one goes in; with the first one not stored, the
    // queue stays as it is and the new one is dropped.
    if (waiting.size() >= most_pending_alerts && waiting.front().is_stored())
        waiting.erase(waiting.begin());
    if (!state && waiting.size() < most_pending_alerts)
        waiting.push_back({alert, {}});
    lock.unlock();
    if (state)
        spawn_alert_sender(state, {{alert, {}}});
}

void store_waiting_alerts(NoticeHub& hub, const std::filesystem::path& web_folder)
{
    std::vector<WaitingAlert> waiting;
    {
        const std::lock_guard lock(hub.mutex);
        // Also true of an empty queue, so nothing is read when no alert waits.
        if (std::ranges::all_of(hub.pending_alerts, &WaitingAlert::is_stored))
            return;
        // The queue is emptied so that the files can be read and written without the lock.
        waiting.swap(hub.pending_alerts);
    }
    // If the configuration cannot be loaded, the alerts go back unstored and a later call tries
    // again.
    if (const auto config = load_web_config(web_folder))
        for (WaitingAlert& alert : waiting)
            store_alert(config->ruta_bitacora, alert);
    const std::lock_guard lock(hub.mutex);
    // Newer alerts go behind the older ones: `enqueue_admin_alert` relies on the oldest being in
    // front.
    std::ranges::move(hub.pending_alerts, std::back_inserter(waiting)); // they came meanwhile
    hub.pending_alerts = std::move(waiting);
}

void attach_web_notifier(WebState& state)
{
    NoticeHub& hub = *state.notices;
    // The hub gets its list before the notifier is set. A list that cannot be read counts as
    // empty.
    set_notices(hub, list_recent_notices(state.bitacora_path).value_or(std::vector<Notice>()));
    std::shared_ptr<WebState> former; // ends outside the lock
    std::vector<WaitingAlert> waiting;
    {
        const std::lock_guard lock(hub.mutex);
        // Setting the notifier and taking the queue under one lock leaves no gap: an alert that
        // arrives at this moment is either in the queue taken here or finds the notifier and gets
        // its own errand.
        former = std::exchange(hub.notifier, state.shared_from_this());
        waiting.swap(hub.pending_alerts);
    }
    if (!waiting.empty())
        spawn_alert_sender(state.shared_from_this(), std::move(waiting));
}

void reload_notices(WebState& state)
{
    const std::lock_guard in_turn(state.reload_mutex); // else an older list might arrive last
    // If the list cannot be read, the hub keeps the one it has.
    if (auto notices = list_recent_notices(state.bitacora_path))
        set_notices(*state.notices, std::move(*notices));
}

void resend_overdue_notices(WebState& state)
{
    bool any = false;
    for (const Notice& notice : list_recent_notices(state.bitacora_path).value_or(std::vector<Notice>())) {
        // `mark_as_resent` must come last, since it records the id as it asks. Put earlier, it
        // would mark notices that are not overdue yet, and they would never be sent again.
        if (!notice.vencida || !is_notice_from_today(notice) || !mark_as_resent(*state.notices, notice.id))
            continue;
        log_info("El aviso {} de {} lleva {} minutos sin que nadie lo vea.", notice.id, notice.de, overdue_minutes);
        notify_admins(state, fmt::format("Aviso vencido de {}", notice.de),
                      fmt::format("Sin ver desde las {}: {}", notice.hora, notice.texto),
                      fmt::format("nota-{}", notice.id));
        // The tag above is the one of the first sending, so on a phone the reminder replaces the
        // original notification.
        any = true;
    }
    if (!any)
        return;
    state.notice_signal.increment();
    reload_notices(state);
}

} // namespace tendora::web
