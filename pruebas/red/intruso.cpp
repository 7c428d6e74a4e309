#include "pruebas/red/intruso.h"

#include <openssl/ssl.h>

#include <arpa/inet.h>
#include <csignal>
#include <poll.h>
#include <unistd.h>

namespace tendora {

Intruder::Intruder(std::uint16_t port, std::optional<Http> version, const char* from)
    : m_socket(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0))
{
    static SSL_CTX* const context = [] {
        std::signal(SIGPIPE, SIG_IGN);
        return SSL_CTX_new(TLS_client_method());
    }();
    const timeval patience{.tv_sec = 20};
    setsockopt(m_socket, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
    setsockopt(m_socket, SOL_SOCKET, SO_SNDTIMEO, &patience, sizeof patience);
    const sockaddr_in here{.sin_family = AF_INET, .sin_addr{inet_addr(from)}};
    const sockaddr_in there{.sin_family = AF_INET, .sin_port = htons(port), .sin_addr{inet_addr("127.0.0.1")}};
    if (bind(m_socket, reinterpret_cast<const sockaddr*>(&here), sizeof here) != 0 ||
        connect(m_socket, reinterpret_cast<const sockaddr*>(&there), sizeof there) != 0 || !version)
        return;

    const std::string_view offer = version == Http::Two ? "\2h2" : "\10http/1.1";
    m_ssl = SSL_new(context);
    SSL_set_fd(m_ssl, m_socket);
    SSL_set_alpn_protos(m_ssl, reinterpret_cast<const unsigned char*>(offer.data()), offer.size());
    SSL_connect(m_ssl);
}

Intruder::~Intruder()
{
    SSL_free(m_ssl);
    close(m_socket);
}

bool Intruder::send(std::string_view bytes)
{
    const long sent =
        m_ssl ? SSL_write(m_ssl, bytes.data(), bytes.size()) : write(m_socket, bytes.data(), bytes.size());
    return sent == std::ssize(bytes);
}

bool Intruder::hear_more()
{
    char bytes[16 << 10];
    const long count = m_ssl ? SSL_read(m_ssl, bytes, sizeof bytes) : read(m_socket, bytes, sizeof bytes);
    if (count > 0)
        m_heard.append(bytes, count);
    return count > 0;
}

const std::string& Intruder::hear_until(std::string_view text)
{
    while (!m_heard.contains(text) && hear_more()) {
    }
    return m_heard;
}

const std::string& Intruder::hear_all()
{
    while (hear_more()) {
    }
    return m_heard;
}

bool Intruder::is_thrown_out()
{
    hear_all();
    pollfd end{.fd = m_socket, .events = POLLRDHUP};
    return poll(&end, 1, 5000) == 1; // TLS says goodbye a moment before the socket does.
}

bool Intruder::is_connected() const
{
    pollfd end{.fd = m_socket, .events = POLLRDHUP};
    return poll(&end, 1, 0) == 0;
}

} // namespace tendora
