/// One client, from the handshake to the close. It does what can be done without waiting and says what it waits
/// for; the waiting is the server's.
#pragma once

#include "web/servidor/protocolo.h"
#include "web/servidor/tls.h"

namespace tendora::web {

/// What all connections of one server have in common.
struct Site {
    TlsContext tls;
    Service service;
    Headers refusal_headers;
    Limits limits;
    ByteCount shared_bytes = new_byte_count();
};

class Connection {
public:
    using Clock = std::chrono::steady_clock;
    using Errand = std::function<void(Connection&)>;

    /// From any thread: has the errand run in the connection's, and then `advance`, if it is still there.
    using Post = std::function<void(Errand)>;

    enum class Wait {
        Input,
        Room,
        Errand,
        Turn, ///< it has more to do, after the others
        Over,
    };

    Connection(const Site& site, int socket, std::string peer, Post post);

    Wait advance(bool has_input);
    void wind_down();

    Clock::time_point deadline() const { return m_deadline; } ///< `max()` for never
    bool outlives_deadline();                                 ///< false: it is to be closed
    void drop_answers(std::size_t bytes);                     ///< the largest first, until they held that much

    std::size_t unsent_bytes() const { return *m_unsent; } ///< in answers
    bool has_stream() const { return m_protocol && m_protocol->has_stream(); }
    bool take_news_of_answer() { return std::exchange(m_has_answered, false); }

private:
    class Reply;
    using Phase = Protocol::Phase;

    Wait exchange_bytes(bool has_input);
    TlsSession::Step shake_hands();
    TlsSession::Step write_some();
    Wait begin_to_linger();
    void keep_time();

    void serve(RequestId id, IncomingRequest incoming);
    void answer(RequestId id, Answer answer, bool head_only);
    Answer make_refusal(int status) const;

    const Site& m_site;
    const std::string m_peer;
    const std::shared_ptr<const Post> m_post;
    TlsSession m_tls;
    std::unique_ptr<Protocol> m_protocol; ///< after the handshake
    std::string m_output;
    const ByteCount m_unsent = new_byte_count();

    Clock::time_point m_phase_end;
    Clock::time_point m_deadline;
    std::optional<Phase> m_timed_phase; ///< for which its end was set
    bool m_has_answered = false;
    bool m_is_dismissed = false; ///< wound down with nothing under way
    bool m_is_lingering = false;
};

} // namespace tendora::web
