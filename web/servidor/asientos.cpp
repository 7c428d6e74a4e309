/*
 * Keeps a seat for each connection and chooses who gives way when there are too many connections
 * or too many unsent bytes. A seat is taken, updated by `note_answer` and `note_unsent`, and given
 * back. Totals per address and overall are kept in step under one mutex. Each choice stands until
 * it is resolved, so one excess does not cost several connections.
 */
#include "web/servidor/asientos.h"

#include <algorithm>
#include <string_view>
#include <tuple>
#include <utility>

namespace tendora::web {

SeatId Seats::take(std::string peer)
{
    const std::lock_guard lock(m_mutex);
    ++m_seats_of_peer[peer];
    // Ids start at 1, which leaves 0 free to mean that nobody is chosen. The peer is moved only
    // after it was counted above.
    m_seats[++m_last_id] = {.peer = std::move(peer), .last_served = ++m_moment};
    return m_last_id;
}

void Seats::note_answer(SeatId id, bool has_stream)
{
    const std::lock_guard lock(m_mutex);
    // Throws if the seat was already given back.
    Seat& seat = m_seats.at(id);
    seat.has_stream = has_stream;
    seat.last_served = ++m_moment;
}

void Seats::give_back(SeatId id)
{
    const std::lock_guard lock(m_mutex);
    const auto seat = m_seats.extract(id);
    if (!seat)
        return;
    m_unsent -= seat.mapped().unsent;
    if (--m_seats_of_peer[seat.mapped().peer] == 0)
        m_seats_of_peer.erase(seat.mapped().peer);
    if (m_seats.empty())
        m_emptied.notify_all();
}

std::optional<Seats::Loss> Seats::note_unsent(SeatId id, std::size_t bytes, std::size_t most)
{
    const std::lock_guard lock(m_mutex);
    // Unsigned arithmetic wraps, so a decrease works too: from 100 to 30 the sum ends up 70
    // smaller.
    m_unsent += bytes - std::exchange(m_seats.at(id).unsent, bytes);
    // Any new report from the chosen connection settles the choice, and another may be made.
    if (m_losing == id)
        m_losing = 0;
    if (m_unsent <= most || m_seats.contains(m_losing))
        return std::nullopt;
    m_losing = find_most_unsent();
    return Loss{m_losing, m_unsent - most};
}

// Needs the mutex held and at least one seat.
SeatId Seats::find_most_unsent() const
{
    std::map<std::string_view, std::size_t> of_peer;
    for (const auto& [id, seat] : m_seats)
        of_peer[seat.peer] += seat.unsent;
    const auto share = [&](const auto& entry) {
        return std::pair(of_peer[entry.second.peer], entry.second.unsent);
    };
    return std::ranges::max_element(m_seats, {}, share)->first;
}

std::size_t Seats::taken() const
{
    const std::lock_guard lock(m_mutex);
    return m_seats.size();
}

void Seats::wait_until_empty(std::chrono::milliseconds at_most)
{
    std::unique_lock lock(m_mutex);
    m_emptied.wait_for(lock, at_most, [&] { return m_seats.empty(); });
}

std::optional<SeatId> Seats::choose_to_leave()
{
    const std::lock_guard lock(m_mutex);
    if (m_seats.empty() || m_seats.contains(m_leaving))
        return std::nullopt;
    const auto claim_to_stay = [&](const auto& entry) {
        const Seat& seat = entry.second;
        // The smallest tuple leaves. The count is negated so that the fullest address comes first:
        // with 5 seats against 2, -5 is below -2. After that, `false` sorts before `true`, and an
        // older moment before a newer one.
        return std::tuple(-m_seats_of_peer.at(seat.peer), seat.has_stream, seat.last_served);
    };
    m_leaving = std::ranges::min_element(m_seats, {}, claim_to_stay)->first;
    return m_leaving;
}

} // namespace tendora::web
