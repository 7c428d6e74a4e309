/*
 * Keeps the till's requests for permission in the hub's memory and moves them through their states
 * under its mutex. A request waits 180 seconds for an answer; a granted one becomes active through
 * `mark_permission_used` and stays so until it is withdrawn or removed. `request_permission` gives
 * the id by which the other functions find it. Changes raise `notice_signal` once the lock is
 * released, so that open pages load again.
 */
#include "web/avisos/permisos.h"

#include "comun/texto.h"
#include "web/avisos/reparto.h"
#include "web/base/registro.h"
#include "web/base/textos.h"

#include <algorithm>

namespace tendora::web {
namespace {

constexpr std::chrono::seconds answer_time{180};
// Longer than the time to answer, so the outcome can still be polled: an answer given at second
// 179 stays for at least 181 seconds more.
constexpr std::chrono::seconds kept_time{360};

bool is_waiting(const PermissionRequest& request, Instant now)
{
    // At exactly 180 seconds the request no longer waits.
    return !request.answer && now - request.created < answer_time;
}

/// Under the hub's lock.
PermissionRequest* find_request(NoticeHub& hub, std::uint64_t id)
{
    const auto found = std::ranges::find(hub.permission_requests, id, &PermissionRequest::id);
    // Points into the vector, where adding or erasing may move the elements, so it must not be
    // used once the lock is released.
    return found == hub.permission_requests.end() ? nullptr : &*found;
}

void tell_open_pages(NoticeHub& hub)
{
    std::unique_lock lock(hub.mutex);
    // The copy keeps the state alive after the lock is released, even if the hub gets another
    // notifier meanwhile.
    const std::shared_ptr<WebState> state = hub.notifier;
    lock.unlock();
    if (state)
        state->notice_signal.increment();
}

/// `change` says whether it changed the request; then pages and till are told.
bool change_request(NoticeHub& hub, std::uint64_t id, const std::function<bool(PermissionRequest&)>& change)
{
    {
        const std::lock_guard lock(hub.mutex);
        PermissionRequest* const request = find_request(hub, id);
        // `change` runs under the hub's lock. When it returns false it must have left the request
        // untouched, because nobody is told.
        if (!request || !change(*request))
            return false;
    }
    tell_open_pages(hub);
    request_repaint(hub);
    return true;
}

} // namespace

std::optional<std::uint64_t> request_permission(NoticeHub& hub, std::string_view name, std::string_view what)
{
    PermissionRequest request{.de = first_characters(trim(name), 60),
                              .que = first_characters(trim(what), 300),
                              .hora = time_text_12h(now_timestamp()),
                              .created = hub.clock()};
    std::shared_ptr<WebState> state;
    {
        const std::lock_guard lock(hub.mutex);
        // A permission needs somebody who can answer now, so registered phones without an open
        // page do not count.
        if (!hub.notifier || hub.page_viewers.empty())
            return std::nullopt;
        state = hub.notifier;
        request.id = ++hub.next_request_id;
        // Old requests are cleared when a new one comes. Active ones stay whatever their age,
        // since they can still be withdrawn.
        std::erase_if(hub.permission_requests, [&](const PermissionRequest& old) {
            return !old.activo && request.created - old.created >= kept_time;
        });
        hub.permission_requests.push_back(request);
    }
    // Open pages are told at once, without waiting for the errand. The phones get the whole of
    // `what`, while the list keeps its first 300 characters.
    state->notice_signal.increment();
    // The log and the hidden administrators are files, and the caller is the window.
    hub.errands.start("aviso-caja", [state, request, title = fmt::format("{} pide tu permiso", trim(name)),
                                     text = std::string(what)] {
        log_info("{} pidió permiso desde la caja: {}", request.de, request.que);
        notify_admins(*state, title, text, fmt::format("permiso-{}", request.id));
    });
    return request.id;
}

std::optional<PermissionStatus> poll_permission_request(NoticeHub& hub, std::uint64_t id)
{
    const Instant now = hub.clock();
    const std::lock_guard lock(hub.mutex);
    const PermissionRequest* const request = find_request(hub, id);
    // None means either that it still waits or that the id is unknown; the caller cannot tell them
    // apart.
    if (!request || is_waiting(*request, now))
        return std::nullopt;
    // A request without an answer gets this far only when its time is over, hence `Expired`.
    return request->answer.value_or(PermissionStatus{PermissionStatus::Kind::Expired});
}

void mark_permission_used(NoticeHub& hub, std::uint64_t id)
{
    change_request(hub, id, [](PermissionRequest& request) {
        // Needs a granted answer; a refused, expired or unanswered request stays as it is.
        if (!request.answer || request.answer->kind != PermissionStatus::Kind::Granted)
            return false;
        request.autorizo = request.answer->name;
        request.activo = true;
        return true;
    });
}

std::optional<std::string> get_permission_withdrawer(NoticeHub& hub, std::uint64_t id)
{
    const std::lock_guard lock(hub.mutex);
    const PermissionRequest* const request = find_request(hub, id);
    // None for an unknown id too, so this does not show whether the request still exists.
    return request ? request->withdrawn_by : std::nullopt;
}

void remove_permission_request(NoticeHub& hub, std::uint64_t id)
{
    {
        const std::lock_guard lock(hub.mutex);
        std::erase_if(hub.permission_requests, [&](const PermissionRequest& request) { return request.id == id; });
    }
    tell_open_pages(hub);
}

std::vector<PermissionRequest> list_open_permission_requests(NoticeHub& hub)
{
    const Instant now = hub.clock();
    const std::lock_guard lock(hub.mutex);
    std::vector<PermissionRequest> open = hub.permission_requests;
    // Keeps those that wait and those in use. Answered requests that are not active, and expired
    // ones, are left out though the hub still has them.
    std::erase_if(open, [&](const PermissionRequest& each) { return !each.activo && !is_waiting(each, now); });
    return open;
}

bool answer_permission_request(NoticeHub& hub, std::uint64_t id, PermissionStatus answer)
{
    return change_request(hub, id, [&answer, now = hub.clock()](PermissionRequest& request) {
        // The first answer stands, and one that comes 180 seconds or more after the request gives
        // false. The clock is read before the lock is taken.
        if (!is_waiting(request, now))
            return false;
        request.answer = std::move(answer);
        return true;
    });
}

bool withdraw_permission(NoticeHub& hub, std::uint64_t id, std::string name)
{
    return change_request(hub, id, [&](PermissionRequest& request) {
        // A second withdrawal gives false and keeps the first name.
        if (!request.activo || request.withdrawn_by)
            return false;
        request.withdrawn_by = std::move(name);
        // No longer active, the request can now be cleared by age; until then
        // `get_permission_withdrawer` still finds the name.
        request.activo = false;
        return true;
    });
}

} // namespace tendora::web
