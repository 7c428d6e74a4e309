/*
 * Gathers a request piece by piece and charges its memory before keeping it. Each part of the head
 * passes through admit_to_head() and each piece of the body through make_room(); both draw on a
 * Charge, which takes from the connection's account first and from the shared one next. A limit
 * that is passed sets `refusal` or `body_too_large`, after which no more is stored. The charge is
 * given back when the request is destroyed.
 */
#include "web/servidor/peticion.h"

#include "comun/texto.h"

#include <algorithm>

namespace tendora::web {

namespace {

constexpr std::size_t field_overhead = 32; ///< as HTTP/2 counts a field: empty ones are not free
constexpr std::size_t field_cost = 128;    ///< what keeping one takes beyond its text

bool take_from(std::atomic<std::size_t>& account, std::size_t bytes, std::size_t most)
{
    // Adding first and checking after lets threads compete without a lock: two cannot both take
    // the last room.
    if (account.fetch_add(bytes) + bytes <= most)
        return true;
    account -= bytes;
    return false;
}

} // namespace

ByteCount new_byte_count()
{
    return std::make_shared<std::atomic<std::size_t>>(0);
}

Charge::~Charge()
{
    if (!m_accounts.own) // moved away
        return;
    *m_accounts.own -= m_own;
    *m_accounts.shared -= m_shared;
}

// An amount is not split. With 120 KB of 128 KB used, 20 KB more go wholly to the shared account.
bool Charge::add(std::size_t bytes, const Limits& limits)
{
    if (take_from(*m_accounts.own, bytes, limits.own_bytes))
        m_own += bytes;
    else if (take_from(*m_accounts.shared, bytes, limits.shared_bytes))
        m_shared += bytes;
    else
        return false;
    return true;
}

void Pace::begin()
{
    m_last_step = Clock::now();
    m_bytes = 0;
}

void Pace::note(std::size_t bytes)
{
    m_bytes += bytes;
    // 1000 bytes leave the time as it was; 24 more renew it.
    if (m_bytes >= 1024)
        begin();
}

bool IncomingRequest::admit_to_head(std::size_t bytes)
{
    if (refusal != 0)
        return false;
    m_head_bytes += bytes + field_overhead;
    // At 32 bytes each, 1024 empty fields fill the 32768 allowed, and one more gives 431.
    if (m_head_bytes > m_limits.head_bytes)
        refusal = 431;
    else if (!charge.add(bytes + field_cost, m_limits))
        refusal = 503;
    return refusal == 0;
}

void IncomingRequest::set_method(std::string_view method)
{
    if (admit_to_head(method.size()))
        request.method = method;
}

void IncomingRequest::set_target(std::string_view target)
{
    if (!admit_to_head(target.size()))
        return;
    const std::size_t mark = target.find('?');
    request.path = target.substr(0, mark);
    if (mark != std::string_view::npos)
        request.query = target.substr(mark + 1);
}

void IncomingRequest::add_field(std::string_view name, std::string_view value)
{
    if (admit_to_head(name.size() + value.size()))
        request.headers.emplace_back(to_ascii_lower(name), value);
}

void IncomingRequest::announce_body(std::size_t bytes)
{
    m_announced = bytes;
    request.body_too_large = bytes > m_limits.body_bytes;
}

/// A text that grows takes twice its room each time. A small body is spared that where its length is known, or
/// where only its bare size fits, so that it finds room in the connection's own share.
bool IncomingRequest::make_room(std::size_t bytes)
{
    if (bytes <= m_room)
        return true;
    // With 1000 bytes of room and no length announced, a need of 1500 asks for 2000, then for just
    // 1500 if that is refused.
    std::size_t room = std::max({bytes, 2 * m_room, m_announced <= m_limits.own_bytes ? m_announced : 0});
    if (!charge.add(room - m_room, m_limits)) {
        room = bytes;
        if (!charge.add(room - m_room, m_limits))
            return false;
    }
    request.body.reserve(room);
    m_room = room;
    return true;
}

void IncomingRequest::add_body(std::string_view bytes)
{
    if (is_cut_short())
        return;
    const std::size_t size = request.body.size() + bytes.size();
    pace.note(bytes.size());
    request.body_too_large = size > m_limits.body_bytes;
    if (!request.body_too_large && !make_room(size))
        refusal = 503;
    if (is_cut_short())
        std::string().swap(request.body);
    else
        request.body += bytes;
}

} // namespace tendora::web
