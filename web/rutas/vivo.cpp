/*
 * Keeps the event streams of the open pages and writes to them. `watch` hooks the pages to the
 * till's status and to the notice signal, the route hands each new stream to `add`, and `tick`
 * ends or keeps alive what is there. The list of pages and the last status event are shared
 * between these paths, so each takes `m_mutex` before touching them.
 */
#include "web/rutas/vivo.h"

#include "web/rutas/guardias.h"

#include <fmt/core.h>

namespace tendora::web {
namespace {

constexpr std::chrono::seconds keep_alive{15};

// The blank line is what ends an event. Neither argument may contain a line break, which would
// begin another field.
std::string format_event(std::string_view name, std::string_view data)
{
    return fmt::format("event: {}\ndata: {}\n\n", name, data);
}

/// Neither opening a stream nor reading it keeps the session alive.
ApiResult<Answer> handle_live_events(const Call& call)
{
    std::string token(read_cookie(call.request, session_cookie).value_or(""));
    if (!call.state.auth.lookup_session(token, false))
        return session_ended_error();
    return Answer{.headers = {{"content-type", "text/event-stream"}},
                  .on_stream = [live = call.live.shared_from_this(), token](std::shared_ptr<Stream> stream) {
                      live->add(token, std::move(stream));
                  }};
}

std::string db_status_event(const TillStatus& status)
{
    switch (status.kind) {
    case TillStatus::Kind::NotYetRead:
        // "0" differs from any pair of counters, even from "0-0", so the first reading always
        // shows as a change.
        return format_event("cambio", "0");
    case TillStatus::Kind::Counters:
        return format_event("cambio", fmt::format("{}-{}", status.counters.sales, status.counters.data));
    default:
        return format_event("problema", "base");
    }
}

} // namespace

std::shared_ptr<LivePages> LivePages::watch(std::shared_ptr<WebState> state)
{
    auto live = std::make_shared<LivePages>();
    live->m_state = state;
    live->m_status_event = db_status_event(state->till_status.get());

    // The pages own the state, and the state keeps these callbacks. A strong reference here would
    // be a cycle that frees neither. The result says whether the pages still exist.
    const std::weak_ptr<LivePages> weak = live;
    state->till_status.watch([weak](const TillStatus& status) {
        const auto pages = weak.lock();
        if (pages) {
            const std::lock_guard lock(pages->m_mutex);
            pages->m_status_event = db_status_event(status);
            pages->send_to_all(pages->m_status_event);
        }
        return pages != nullptr;
    });
    // Unlike the status, a notice is not stored: a page that opens later does not receive it.
    state->notice_signal.watch([weak](std::uint64_t count) {
        const auto pages = weak.lock();
        if (pages) {
            const std::lock_guard lock(pages->m_mutex);
            pages->send_to_all(format_event("nota", std::to_string(count)));
        }
        return pages != nullptr;
    });
    return live;
}

// Call with `m_mutex` held. Whatever is sent restarts the page's wait for a keep-alive.
void LivePages::send(Page& page, std::string text)
{
    page.stream->send(std::move(text));
    page.last_sent = m_state->notices->clock();
}

void LivePages::send_to_all(const std::string& event)
{
    for (Page& page : m_pages)
        send(page, event);
}

void LivePages::add(std::string token, std::shared_ptr<Stream> stream)
{
    const std::lock_guard lock(m_mutex);
    m_pages.push_back({std::move(token), std::move(stream)});
    send(m_pages.back(), m_status_event);
}

void LivePages::tick()
{
    const std::lock_guard lock(m_mutex);
    for (Page& page : m_pages) {
        if (!m_state->auth.lookup_session(page.token, false)) {
            send(page, format_event("salir", "1"));
            // Emptying the pointer marks the page for removal below; the farewell has to be sent
            // before the stream ends.
            std::exchange(page.stream, nullptr)->end();
        } else if (m_state->notices->clock() - page.last_sent >= keep_alive) {
            // A line that begins with a colon is a comment, which the browser skips.
            send(page, ":\n\n");
        }
    }
    std::erase_if(m_pages, [](const Page& page) { return !page.stream || !page.stream->is_open(); });
}

Routes live_routes()
{
    return {{"GET", "/api/vivo", guard::at_once, handle_live_events}};
}

} // namespace tendora::web
