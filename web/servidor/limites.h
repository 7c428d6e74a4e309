/// What a client may cost. Together they bound the server's memory and descriptors, whatever is sent to it.
#pragma once

#include <chrono>
#include <cstddef>

namespace tendora::web {

struct Limits {
    std::chrono::milliseconds head_time{10'000};  ///< for the handshake, and again for each request's head
    std::chrono::milliseconds idle_time{120'000}; ///< of a connection between requests
    std::chrono::milliseconds stop_time{2'500};   ///< for the requests under way when the server stops

    // Whatever moves on passes, however slow the line; an event stream may be quiet.
    std::chrono::milliseconds body_pause{10'000};   ///< a body that stands still for so long is dropped
    std::chrono::milliseconds answer_pause{30'000}; ///< an answer that nobody takes

    std::size_t head_bytes = 32 << 10;
    std::size_t body_bytes = 2 << 20;
    std::size_t unsent_stream_bytes = 256 << 10; ///< beyond it a stream's client is dropped for not reading

    /// The unanswered requests of a connection may always hold this much; more comes out of `shared_bytes`, and
    /// is answered 503 when those are used up. A second computer's list of changes finds room in the former.
    std::size_t own_bytes = 128 << 10;
    std::size_t shared_bytes = 12 << 20;

    /// In the answers of all that wait to be taken. Beyond it, whoever has most of it loses the excess.
    std::size_t unsent_bytes = 12 << 20;

    std::size_t requests_at_once = 100; ///< of one HTTP/2 connection

    /// A further one takes the place of another. Well below the 1024 descriptors that the whole program may have.
    std::size_t connections = 384;
};

} // namespace tendora::web
