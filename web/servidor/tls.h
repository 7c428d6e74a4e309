/// TLS over a socket that never blocks.
#pragma once

#include "web/servidor/certificado.h"

#include <memory>
#include <span>
#include <string_view>

struct ssl_st;
struct ssl_ctx_st;

namespace tendora::web {

using TlsContext = std::shared_ptr<ssl_ctx_st>;

/// TLS 1.2 and 1.3, offering HTTP/2 before HTTP/1.1.
Result<TlsContext> make_tls_context(const Certificate& certificate);

/// Its thread must have SIGPIPE blocked.
class TlsSession {
public:
    enum class Step { Done, NeedsInput, NeedsRoom, Ended };

    TlsSession(const TlsContext& context, int socket); ///< the socket stays the caller's
    TlsSession(const TlsSession&) = delete;
    TlsSession& operator=(const TlsSession&) = delete;
    ~TlsSession();

    Step shake_hands();
    bool chose_http2() const;

    Step read(std::span<char> room, std::size_t& count);
    bool holds_input() const; ///< taken from the socket, but not read yet

    /// All or nothing; after `NeedsRoom` the same bytes must be offered again.
    Step write(std::string_view bytes);

    void end_output();
    Step discard_input();

private:
    Step step_of(int result) const;

    ssl_st* m_ssl;
    int m_socket;
};

} // namespace tendora::web
