/*
 * Carries an answer's body from whoever makes it to the connection, which takes it in pieces. A
 * fixed body is cut from bytes that the answer holds; a stream's bytes gather in an outlet, behind
 * its mutex, until the connection fetches them all at once. The outlet wakes the connection for
 * news, while the answer keeps the shared count of unsent bytes and reckons when it will have
 * stalled.
 */
#include "web/servidor/respuesta.h"

#include <fmt/chrono.h>

#include <algorithm>
#include <ctime>

namespace tendora::web {

namespace {

constexpr std::size_t cost_of_an_answer = 1 << 10; ///< beyond its body

const std::string& date_of_now()
{
    thread_local std::time_t written_at = 0;
    thread_local std::string date;
    // The text is made anew when the second changes, and reused within it. Being local to the
    // thread, it needs no lock.
    if (const std::time_t now = std::time(nullptr); std::exchange(written_at, now) != now)
        date = fmt::format("{:%a, %d %b %Y %H:%M:%S} GMT", fmt::gmtime(now));
    return date;
}

/// How the body travels is the server's to say; in HTTP/2 most of these would break the stream.
bool is_about_framing(const Headers::value_type& field)
{
    const std::string_view name = field.first;
    return name == "connection" || name == "content-length" || name == "transfer-encoding" || name == "keep-alive";
}

std::string_view body_of(const Answer& answer)
{
    if (answer.large_body)
        return *answer.large_body;
    return answer.embedded_body.empty() ? answer.body : answer.embedded_body;
}

} // namespace

bool Outlet::send(std::string bytes)
{
    std::unique_lock lock(m_mutex);
    if (m_state != State::Open)
        return false;
    // With a limit of 100 and 80 bytes waiting, 30 more overflow and none of them is kept. Bytes
    // that join others already waiting cause no wake, since one `take` fetches them together.
    const bool fits = m_unsent.size() + bytes.size() <= m_most_unsent;
    const bool is_news = m_unsent.empty() || !fits;
    if (m_unsent.empty())
        m_waits_since = Pace::Clock::now();
    if (fits)
        m_unsent += bytes;
    else
        m_state = State::Overflowed;
    // Before the wake, so that it may call the outlet without blocking on this lock.
    lock.unlock();
    if (is_news)
        m_wake();
    return fits;
}

void Outlet::end()
{
    std::unique_lock lock(m_mutex);
    if (m_state != State::Open)
        return;
    m_state = State::Ended;
    // Bytes already waiting keep their earlier time; with none, `max()` gives way to now.
    m_waits_since = std::min(m_waits_since, Pace::Clock::now());
    lock.unlock();
    m_wake();
}

bool Outlet::is_open() const
{
    const std::lock_guard lock(m_mutex);
    return m_state == State::Open;
}

std::string Outlet::take()
{
    const std::lock_guard lock(m_mutex);
    m_waits_since = Pace::Clock::time_point::max();
    return std::exchange(m_unsent, {});
}

Pace::Clock::time_point Outlet::waits_since() const
{
    const std::lock_guard lock(m_mutex);
    return m_waits_since;
}

bool Outlet::is_exhausted() const
{
    const std::lock_guard lock(m_mutex);
    return m_state == State::Ended && m_unsent.empty();
}

bool Outlet::has_overflowed() const
{
    const std::lock_guard lock(m_mutex);
    return m_state == State::Overflowed;
}

void Outlet::close()
{
    const std::lock_guard lock(m_mutex);
    m_state = State::Ended;
    std::string().swap(m_unsent);
}

OutgoingAnswer::OutgoingAnswer(Answer answer, bool head_only, std::shared_ptr<Outlet> outlet, ByteCount unsent)
    : m_answer(std::move(answer)), m_unsent(std::move(unsent)), m_outlet(std::move(outlet))
{
    std::erase_if(m_answer.headers, is_about_framing);
    m_answer.headers.emplace_back("date", date_of_now());
    // The answer to a HEAD has no body, so the stream is closed at once and the answer stops being
    // one.
    if (m_outlet && head_only)
        std::exchange(m_outlet, nullptr)->close();
    else if (!m_outlet && status() != 204 && status() != 304) {
        const std::string_view body = body_of(m_answer);
        m_answer.headers.emplace_back("content-length", std::to_string(body.size()));
        if (!head_only)
            m_rest = body;
    }
    *m_unsent += m_held = m_answer.body.capacity() + cost_of_an_answer;
}

OutgoingAnswer::~OutgoingAnswer()
{
    drop_body();
}

// May be called again, as the destructor does: `m_held` is 0 by then, so the count is not lowered
// twice.
void OutgoingAnswer::drop_body()
{
    if (m_outlet)
        m_outlet->close();
    m_rest = {};
    std::string().swap(m_answer.body);
    m_answer.large_body.reset();
    *m_unsent -= std::exchange(m_held, 0);
}

std::string_view OutgoingAnswer::take(std::size_t most)
{
    if (m_outlet && m_rest.empty()) {
        // The answer keeps the bytes, since the outlet gives them up and `m_rest` is only a view.
        m_rest = m_answer.body = m_outlet->take();
        m_pace.begin();
    }
    const std::string_view piece = m_rest.substr(0, most);
    m_rest.remove_prefix(piece.size());
    m_pace.note(piece.size());
    return piece;
}

Pace::Clock::time_point OutgoingAnswer::next_stall(std::chrono::milliseconds pause) const
{
    if (!m_outlet || !m_rest.empty())
        return m_pace.last_step() + pause;
    const auto since = m_outlet->waits_since();
    // Bytes that came at second 10, after a last step at second 12, stall at 12 plus the pause.
    return since == Pace::Clock::time_point::max() ? since : std::max(since, m_pace.last_step()) + pause;
}

bool OutgoingAnswer::is_complete() const
{
    return m_rest.empty() && (!m_outlet || m_outlet->is_exhausted());
}

void OutgoingAnswer::end_stream()
{
    if (m_outlet)
        m_outlet->end();
}

} // namespace tendora::web
