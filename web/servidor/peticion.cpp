#include "web/servidor/peticion.h"

#include "comun/texto.h"

namespace tendora::web {

namespace {

/// What a field costs beyond its text, as HTTP/2 counts it: empty ones are not free.
constexpr std::size_t field_overhead = 32;

bool take_from(std::atomic<std::size_t>& account, std::size_t bytes, std::size_t most)
{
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

bool IncomingRequest::admit_to_head(std::size_t bytes)
{
    if (refusal != 0)
        return false;
    m_head_bytes += bytes + field_overhead;
    if (m_head_bytes > m_limits.head_bytes)
        refusal = 431;
    else if (!charge.add(bytes + field_overhead, m_limits))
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
    request.body_too_large = bytes > m_limits.body_bytes;
}

void IncomingRequest::add_body(std::string_view bytes)
{
    if (is_cut_short())
        return;
    announce_body(request.body.size() + bytes.size());
    if (!request.body_too_large && !charge.add(bytes.size(), m_limits))
        refusal = 503;
    if (is_cut_short())
        std::string().swap(request.body);
    else
        request.body += bytes;
}

} // namespace tendora::web
