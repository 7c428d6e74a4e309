/// An answer while it leaves.
#pragma once

#include "web/servidor/peticion.h"

#include <mutex>

namespace tendora::web {

/// The bytes of a stream between the thread that sends them and the connection's.
class Outlet final : public Stream {
public:
    /// `wake` is called, from any thread, when the connection has something new to take.
    Outlet(std::size_t most_unsent, std::function<void()> wake)
        : m_most_unsent(most_unsent), m_wake(std::move(wake))
    {
    }

    bool send(std::string bytes) override;
    void end() override;
    bool is_open() const override;

    std::string take();
    Pace::Clock::time_point waits_since() const; ///< for somebody to take its bytes or its end; `max()` for neither
    bool is_exhausted() const;                   ///< ended, and all taken
    bool has_overflowed() const;
    void close(); ///< the client has left

private:
    enum class State { Open, Ended, Overflowed };

    const std::size_t m_most_unsent;
    const std::function<void()> m_wake;
    mutable std::mutex m_mutex;
    std::string m_unsent;
    Pace::Clock::time_point m_waits_since = Pace::Clock::time_point::max();
    State m_state = State::Open;
};

class OutgoingAnswer {
public:
    /// With an `outlet`, the body is what comes through it. What the answer holds is added to `unsent` while it
    /// lives.
    OutgoingAnswer(Answer answer, bool head_only, std::shared_ptr<Outlet> outlet,
                   ByteCount unsent = new_byte_count());
    OutgoingAnswer(const OutgoingAnswer&) = delete;
    OutgoingAnswer& operator=(const OutgoingAnswer&) = delete;
    ~OutgoingAnswer();

    int status() const { return m_answer.status; }
    const Headers& headers() const { return m_answer.headers; } ///< with the date, and the length where it has one

    /// The next bytes of the body, valid until the next call. Empty at its end and while a stream is quiet.
    std::string_view take(std::size_t most);
    bool is_complete() const;

    bool is_stream() const { return m_outlet != nullptr; }
    bool has_overflowed() const { return m_outlet && m_outlet->has_overflowed(); }
    void end_stream();
    void drop_body(); ///< nothing more will be taken

    std::size_t held_bytes() const { return m_held; }

    /// When nobody will have taken anything of it for that long; `max()` while a stream is quiet.
    Pace::Clock::time_point next_stall(std::chrono::milliseconds pause) const;

private:
    Answer m_answer;
    const ByteCount m_unsent;
    std::size_t m_held = 0;
    Pace m_pace;
    std::shared_ptr<Outlet> m_outlet;
    std::string_view m_rest;
};

} // namespace tendora::web
