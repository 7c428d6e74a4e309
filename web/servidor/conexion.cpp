/*
 * Drives one client's TLS socket in turns: advance finishes the handshake, then writes what the
 * protocol produces and feeds it what was read, and returns what has to happen before the next
 * call. A complete request leaves the protocol through serve, which gives the service a callback
 * around a shared Reply. The answer comes back as a posted errand, so protocol, output and
 * deadlines are touched in the connection's own thread alone. After the last answer the connection
 * lingers and discards input until its deadline.
 */
#include "web/servidor/conexion.h"

#include <array>

namespace tendora::web {

namespace {

using Step = TlsSession::Step;

constexpr std::size_t record_bytes = 16 << 10;
constexpr std::size_t bytes_of_a_write = 2 * record_bytes;
// Bounds what one busy client gets before the others have their turn: 8 rounds with writes of
// about 32 KiB make some 256 KiB.
constexpr int rounds_of_a_turn = 8;
constexpr std::chrono::seconds linger_time{2};

Connection::Wait wait_after(Step step)
{
    using Wait = Connection::Wait;
    return step == Step::NeedsInput ? Wait::Input : step == Step::NeedsRoom ? Wait::Room : Wait::Over;
}

std::string_view describe_refusal(int status)
{
    switch (status) {
    case 400:
        return "La petición no se entiende.";
    case 431:
        return "La petición trae demasiados encabezados.";
    case 503:
        return "La caja está muy ocupada. Intenta de nuevo.";
    default:
        return "Algo falló. Intenta de nuevo.";
    }
}

} // namespace

/// The one answer that a request is owed. It may outlive the connection and the server.
class Connection::Reply {
public:
    Reply(std::shared_ptr<const Post> post, RequestId id, bool head_only, Charge charge)
        : m_post(std::move(post)), m_id(id), m_head_only(head_only), m_charge(std::move(charge))
    {
    }

    // A service that lets go of its callback without calling it still owes an answer; the client
    // then gets a 500. After an earlier send this does nothing.
    ~Reply() { refuse(500); }

    void send(Answer answer)
    {
        // The exchange lets the first answer through and drops later ones, from whichever thread
        // they come. The errand copies id and head_only, as the Reply may be gone when it runs.
        if (!m_is_sent.exchange(true))
            (*m_post)([id = m_id, head_only = m_head_only, answer = std::move(answer)](Connection& to) mutable {
                to.answer(id, std::move(answer), head_only);
            });
    }

    void refuse(int status)
    {
        if (!m_is_sent.exchange(true))
            (*m_post)([id = m_id, head_only = m_head_only, status](Connection& to) {
                to.answer(id, to.make_refusal(status), head_only);
            });
    }

private:
    const std::shared_ptr<const Post> m_post;
    const RequestId m_id;
    const bool m_head_only;
    const Charge m_charge;
    std::atomic<bool> m_is_sent = false;
};

Connection::Connection(const Site& site, int socket, std::string peer, Post post)
    : m_site(site), m_peer(std::move(peer)), m_post(std::make_shared<const Post>(std::move(post))),
      m_tls(site.tls, socket), m_phase_end(Clock::now() + site.limits.head_time), m_deadline(m_phase_end)
{
}

Connection::Wait Connection::advance(bool has_input)
{
    if (m_is_lingering)
        return wait_after(m_tls.discard_input());
    if (!m_protocol) {
        if (const Step step = m_is_dismissed ? Step::Ended : shake_hands(); step != Step::Done)
            return wait_after(step);
    }
    const Wait wait = exchange_bytes(has_input);
    // Lingering has set a deadline of its own, which keep_time would overwrite with that of the
    // phase.
    if (!m_is_lingering)
        keep_time();
    return wait;
}

void Connection::wind_down()
{
    if (!m_protocol || m_protocol->phase() == Phase::Idle || m_protocol->phase() == Phase::Head)
        m_is_dismissed = true; // It has no answer to lose, and a phone asleep would hold up the stop.
    if (m_protocol)
        m_protocol->wind_down();
}

Step Connection::shake_hands()
{
    const Step step = m_tls.shake_hands();
    if (step == Step::Done) {
        const auto speak = m_tls.chose_http2() ? speak_http2 : speak_http1;
        m_protocol = speak(m_site.limits, {.shared = m_site.shared_bytes},
                           [this](RequestId id, IncomingRequest incoming) { serve(id, std::move(incoming)); });
    }
    return step;
}

/// Nothing is read while output waits for room: who does not listen cannot pile up answers.
Connection::Wait Connection::exchange_bytes(bool has_input)
{
    for (int round = 0; round < rounds_of_a_turn; ++round) {
        if (m_output.empty())
            m_protocol->produce(m_output, bytes_of_a_write);
        if (m_protocol->phase() == Phase::Broken)
            return Wait::Over;
        if (!m_output.empty()) {
            if (const Step step = write_some(); step != Step::Done)
                return wait_after(step);
            continue;
        }
        if (m_protocol->phase() == Phase::Finished)
            return begin_to_linger();
        if (!m_protocol->wants_input())
            return Wait::Errand;
        // Readiness of the socket is good for one read, so has_input is used up here. After that
        // TLS is asked, because bytes it has already taken from the socket would not make the
        // socket ready again.
        if (!std::exchange(has_input, false) && !m_tls.holds_input())
            return Wait::Input;

        std::array<char, record_bytes> input;
        std::size_t count = 0;
        if (const Step step = m_tls.read(input, count); step != Step::Done)
            return wait_after(step);
        m_protocol->receive({input.data(), count});
    }
    return Wait::Turn;
}

Step Connection::write_some()
{
    const Step step = m_tls.write(m_output);
    if (step == Step::Done)
        m_output.clear();
    return step;
}

/// Closing on a client that still sends would reset the connection, and it would lose the answer.
Connection::Wait Connection::begin_to_linger()
{
    m_tls.end_output();
    m_is_lingering = true;
    m_deadline = Clock::now() + linger_time;
    return m_is_dismissed ? Wait::Over : Wait::Input;
}

void Connection::keep_time()
{
    const Phase phase = m_protocol->phase();
    // The end is set on entering a phase and not on each call, so a client that sends its head
    // byte by byte gains no time. Busy has no end; there next_stall alone limits it.
    if (std::exchange(m_timed_phase, phase) != phase) {
        if (phase == Phase::Busy)
            m_phase_end = Clock::time_point::max();
        else
            m_phase_end = Clock::now() + (phase == Phase::Head ? m_site.limits.head_time : m_site.limits.idle_time);
        if (phase == Phase::Idle && m_output.empty())
            m_output.shrink_to_fit();
    }
    m_deadline = std::min(m_phase_end, m_protocol->next_stall());
}

/// Of what shares an HTTP/2 connection, only that is dropped which stands still. With its socket full, nothing
/// moves.
bool Connection::outlives_deadline()
{
    if (!m_protocol || m_is_lingering || m_phase_end <= Clock::now())
        return false;
    m_protocol->drop_stalled();
    keep_time();
    return m_protocol->phase() != Phase::Broken && (m_output.empty() || has_stream());
}

void Connection::drop_answers(std::size_t bytes)
{
    const std::size_t held = *m_unsent;
    // With 100 bytes held and 50 to free, dropping 30 and then 20 ends the loop. It also ends when
    // a drop frees nothing, since the count is then no longer below before; held + 1 lets the
    // first round through.
    std::size_t before = held + 1;
    while (m_protocol && held - *m_unsent < bytes && *m_unsent < before) {
        before = *m_unsent;
        m_protocol->drop_largest_answer();
    }
}

void Connection::serve(RequestId id, IncomingRequest incoming)
{
    // A whole request may pass between two calls of keep_time and leave the phase looking
    // unchanged. Forgetting the timed phase makes its time start afresh.
    m_timed_phase.reset();
    const bool head_only = incoming.request.method == "HEAD";
    const auto reply = std::make_shared<Reply>(m_post, id, head_only, std::move(incoming.charge));
    if (incoming.refusal != 0)
        return reply->refuse(incoming.refusal);
    incoming.request.peer = m_peer;
    try {
        m_site.service(std::move(incoming.request), [reply](Answer given) { reply->send(std::move(given)); });
    } catch (...) {
        reply->refuse(500);
    }
}

void Connection::answer(RequestId id, Answer answer, bool head_only)
{
    m_has_answered = true;
    // Taken out before the answer is moved away, and called once the protocol has the answer, so
    // that the stream's first bytes find their place. The empty errand is posted for the advance
    // that follows it.
    const auto on_stream = std::exchange(answer.on_stream, nullptr);
    std::shared_ptr<Outlet> outlet;
    if (on_stream)
        outlet = std::make_shared<Outlet>(m_site.limits.unsent_stream_bytes,
                                          [post = m_post] { (*post)([](Connection&) {}); });
    m_protocol->answer(id, std::make_unique<OutgoingAnswer>(std::move(answer), head_only, outlet, m_unsent));
    if (on_stream)
        on_stream(std::move(outlet));
}

Answer Connection::make_refusal(int status) const
{
    Answer refusal{.status = status, .headers = m_site.refusal_headers, .embedded_body = describe_refusal(status)};
    refusal.headers.emplace_back("content-type", "text/plain; charset=utf-8");
    return refusal;
}

} // namespace tendora::web
