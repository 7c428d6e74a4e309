/*
 * Holds what the till and the web server tell each other and wakes the window when it changes.
 * Setters store a value under the hub's lock, release it and then ask for a repaint; getters
 * return copies, so nobody keeps a reference into guarded data. The repaint hook has a lock of its
 * own and runs with neither held, because it may read the hub again. Stopping the server goes
 * through a separate signal that can be given before anyone waits for it.
 */
#include "web/avisos/central.h"

#include "web/base/config.h"
#include "web/base/registro.h"

#include <algorithm>
#include <utility>

namespace tendora::web {
namespace {

template <class T>
T copy_of(NoticeHub& hub, T NoticeHub::* field)
{
    const std::lock_guard lock(hub.mutex);
    return hub.*field;
}

/// Gives the former value, which thereby ends outside the lock.
template <class T>
T replace(NoticeHub& hub, T NoticeHub::* field, std::type_identity_t<T> value)
{
    const std::lock_guard lock(hub.mutex);
    return std::exchange(hub.*field, std::move(value));
}

} // namespace

void StopSignal::give()
{
    const std::lock_guard lock(m_mutex);
    m_given = true;
    m_changed.notify_all();
}

void StopSignal::give_for_good()
{
    const std::lock_guard lock(m_mutex);
    m_for_good = true;
    m_changed.notify_all();
}

bool StopSignal::wait_for(std::chrono::milliseconds time)
{
    std::unique_lock lock(m_mutex);
    // The condition covers a signal given before the wait began as well as wake-ups without any
    // signal.
    m_changed.wait_for(lock, time, [this] { return m_given || m_for_good; });
    // The exchange must stand on the left: it uses up the single signal even when the lasting one
    // is set, which is never cleared.
    return std::exchange(m_given, false) || m_for_good;
}

bool StopSignal::is_for_good()
{
    const std::lock_guard lock(m_mutex);
    return m_for_good;
}

std::shared_ptr<NoticeHub> new_notice_hub(Clock clock)
{
    auto hub = std::make_shared<NoticeHub>();
    hub->clock = std::move(clock);
    return hub;
}

void set_repaint_hook(NoticeHub& hub, std::function<void()> hook)
{
    const std::lock_guard lock(hub.repaint_mutex);
    // The former hook ends up in the parameter and is destroyed after the lock is released.
    hub.repaint_hook.swap(hook);
}

void request_repaint(NoticeHub& hub)
{
    std::unique_lock lock(hub.repaint_mutex);
    // The copy keeps the hook alive if another thread replaces it during the call, and unlocking
    // first lets the hook set or request a repaint itself.
    const auto hook = hub.repaint_hook;
    lock.unlock();
    if (hook)
        hook();
}

void set_page_started(NoticeHub& hub, const std::filesystem::path& folder, std::optional<std::string> url)
{
    {
        const std::lock_guard lock(hub.mutex);
        hub.page_folder = folder;
        // Without an address the earlier error stays, so it can still be shown.
        if (url)
            hub.page_error.reset();
        hub.page_url = std::move(url);
    }
    request_repaint(hub);
}

void set_page_stopped(NoticeHub& hub)
{
    std::shared_ptr<WebState> state; // ends outside the lock
    {
        const std::lock_guard lock(hub.mutex);
        state.swap(hub.notifier);
        hub.page_url.reset();
        // Only the viewers go; administrators whose phones get notifications still count as
        // receivers.
        hub.page_viewers.clear();
    }
    request_repaint(hub);
}

void set_page_error(NoticeHub& hub, AppError error)
{
    // `replace` takes its type from the field alone, which lets the plain error turn into an
    // optional here.
    replace(hub, &NoticeHub::page_error, std::move(error));
    request_repaint(hub);
}

std::optional<std::string> get_page_url(NoticeHub& hub)
{
    return copy_of(hub, &NoticeHub::page_url);
}

std::optional<AppError> get_page_error(NoticeHub& hub)
{
    return copy_of(hub, &NoticeHub::page_error);
}

std::optional<std::string> read_page_ip(NoticeHub& hub)
{
    const auto folder = copy_of(hub, &NoticeHub::page_folder);
    // A configuration that cannot be loaded counts as a default one.
    return folder ? load_web_config(*folder).value_or(Config()).ip : std::nullopt;
}

Result<void> change_page_ip(NoticeHub& hub, std::string_view ip)
{
    const auto folder = copy_of(hub, &NoticeHub::page_folder);
    if (!folder)
        return invalid("La página del celular no está funcionando en este momento.");
    // Saving comes first: if it fails, the function returns here and the server is not restarted.
    TRY(save_page_ip(*folder, ip));
    log_info("Se cambió la IP de la página del celular a '{}'.", ip);
    hub.stop_signal.give();
    return {};
}

void set_page_viewers(NoticeHub& hub, std::vector<std::string> names)
{
    // The names are copied in because they are compared afterwards. The order counts, so the same
    // names in another order also repaint.
    if (replace(hub, &NoticeHub::page_viewers, names) != names)
        request_repaint(hub);
}

void set_notified_admins(NoticeHub& hub, std::vector<std::string> names)
{
    if (replace(hub, &NoticeHub::notified_admins, names) != names)
        request_repaint(hub);
}

std::vector<std::string> get_page_viewers(NoticeHub& hub)
{
    return copy_of(hub, &NoticeHub::page_viewers);
}

std::vector<std::string> list_notice_receivers(NoticeHub& hub)
{
    // One lock spans both lists, so they belong to the same moment.
    const std::lock_guard lock(hub.mutex);
    std::vector<std::string> names = hub.page_viewers;
    for (const std::string& name : hub.notified_admins)
        if (std::ranges::find(names, name) == names.end())
            names.push_back(name);
    return names;
}

void set_notices(NoticeHub& hub, std::vector<Notice> notices)
{
    replace(hub, &NoticeHub::notices, std::move(notices));
    request_repaint(hub);
}

std::vector<Notice> list_till_notices(NoticeHub& hub)
{
    std::vector<Notice> notices = copy_of(hub, &NoticeHub::notices);
    // Filters the copy; the hub keeps its alerts.
    std::erase_if(notices, [](const Notice& notice) { return notice.alerta; });
    return notices;
}

} // namespace tendora::web
