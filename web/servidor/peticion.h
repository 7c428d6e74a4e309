/// A request while it arrives, and the memory it is charged for.
#pragma once

#include "web/servidor/http.h"
#include "web/servidor/limites.h"

#include <atomic>
#include <chrono>

namespace tendora::web {

using ByteCount = std::shared_ptr<std::atomic<std::size_t>>;

ByteCount new_byte_count();

/// What is held by the unanswered requests of one connection, and by those of all beyond their own share.
struct Accounts {
    ByteCount own = new_byte_count();
    ByteCount shared = new_byte_count();
};

/// Bytes taken from the accounts, given back when it is dropped, in whatever thread.
class Charge {
public:
    explicit Charge(Accounts accounts) : m_accounts(std::move(accounts)) {}
    Charge(Charge&&) = default;
    ~Charge();

    [[nodiscard]] bool add(std::size_t bytes, const Limits& limits);

private:
    Accounts m_accounts;
    std::size_t m_own = 0;
    std::size_t m_shared = 0;
};

/// When a body last moved on. Less than a kilobyte is standing still: a byte now and then would keep it for ever.
class Pace {
public:
    using Clock = std::chrono::steady_clock;

    void begin();
    void note(std::size_t bytes);
    Clock::time_point last_step() const { return m_last_step; }

private:
    Clock::time_point m_last_step = Clock::now();
    std::size_t m_bytes = 0; ///< since then
};

class IncomingRequest {
public:
    IncomingRequest(const Limits& limits, const Accounts& accounts) : charge(accounts), m_limits(limits) {}

    void set_method(std::string_view method);
    void set_target(std::string_view target);
    void add_field(std::string_view name, std::string_view value);
    void announce_body(std::size_t bytes);
    void add_body(std::string_view bytes);

    /// Nothing more of it is kept, and it is answered without waiting for its end.
    bool is_cut_short() const { return refusal != 0 || request.body_too_large; }

    Request request;
    Charge charge;
    Pace pace;       ///< of the body
    int refusal = 0; ///< the status with which the server answers by itself

private:
    bool admit_to_head(std::size_t bytes);
    bool make_room(std::size_t bytes);

    const Limits& m_limits;
    std::size_t m_head_bytes = 0;
    std::size_t m_announced = 0;
    std::size_t m_room = 0; ///< charged for the body
};

} // namespace tendora::web
