/// What a client may cost. Together they bound the server's memory and descriptors, whatever is sent to it.
#pragma once

#include <chrono>
#include <cstddef>

namespace tendora::web {

struct Limits {
    std::chrono::milliseconds head_time{10'000};  ///< for the handshake, and again for each request's head
    std::chrono::milliseconds idle_time{120'000}; ///< of a connection between requests
    std::chrono::milliseconds stop_time{2'500};   ///< for the requests under way when the server stops

    std::size_t head_bytes = 32 << 10;
    std::size_t body_bytes = 2 << 20;
    std::size_t unsent_stream_bytes = 256 << 10; ///< beyond it a stream's client is dropped for not reading

    /// The unanswered requests of a connection may always hold this much; more comes out of `shared_bytes`, and
    /// is answered 503 when those are used up.
    std::size_t own_bytes = 64 << 10;
    std::size_t shared_bytes = 32 << 20;

    std::size_t requests_at_once = 100; ///< of one HTTP/2 connection

    /// A further one takes the place of another. Well below the 1024 descriptors that the whole program may have.
    std::size_t connections = 512;
};

} // namespace tendora::web
