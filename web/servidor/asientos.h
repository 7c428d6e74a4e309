/// Who is connected, and who has to leave when the house is full.
#pragma once

#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <map>
#include <mutex>
#include <optional>
#include <string>

namespace tendora::web {

using SeatId = std::uint64_t;

/// Any thread may use it.
class Seats {
public:
    SeatId take(std::string peer);
    void note_answer(SeatId id, bool has_stream);
    void give_back(SeatId id);

    struct Loss {
        SeatId id;
        std::size_t bytes;
    };

    /// The bytes of its answers that nobody has taken yet. When all together are more than `most`, it gives who
    /// shall lose the excess: of the address with most, the connection with most. None while the one chosen before
    /// still has all.
    std::optional<Loss> note_unsent(SeatId id, std::size_t bytes, std::size_t most);

    std::size_t taken() const;
    void wait_until_empty(std::chrono::milliseconds at_most);

    /// Of the address with the most connections, the one longest without an answer; streams last. None while the
    /// one chosen before has not left.
    std::optional<SeatId> choose_to_leave();

private:
    struct Seat {
        std::string peer;
        bool has_stream = false;
        std::uint64_t last_served = 0;
        std::size_t unsent = 0;
    };

    SeatId find_most_unsent() const;

    mutable std::mutex m_mutex;
    std::condition_variable m_emptied;
    std::map<SeatId, Seat> m_seats;
    std::map<std::string, int> m_seats_of_peer;
    SeatId m_last_id = 0;
    SeatId m_leaving = 0;
    std::uint64_t m_moment = 0;
    std::size_t m_unsent = 0;
    SeatId m_losing = 0;
};

} // namespace tendora::web
