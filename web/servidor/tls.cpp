/*
 * Wraps OpenSSL's server side so that a caller can drive it step by step. One context holds the
 * certificate and settings, and each session built from it serves one socket. A session shakes
 * hands, reads and writes, then ends its output and drops what still arrives. OpenSSL's results
 * become a `Step`: go on, wait for the socket or give up.
 */
#include "web/servidor/tls.h"

#include "comun/openssl.h"

#include <openssl/err.h>
#include <openssl/ssl.h>

#include <cerrno>
#include <sys/socket.h>

namespace tendora::web {

namespace {

int choose_protocol(SSL*, const unsigned char** chosen, unsigned char* chosen_size, const unsigned char* offered,
                    unsigned offered_size, void*)
{
    // Each name follows its length in octal: `\10` is 8, for the 8 characters of `http/1.1`. Our
    // order decides, not the client's, and `- 1` leaves out the closing null.
    static constexpr unsigned char ours[] = "\2h2\10http/1.1";
    const int outcome = SSL_select_next_proto(const_cast<unsigned char**>(chosen), chosen_size, ours,
                                              sizeof ours - 1, offered, offered_size);
    // With no protocol in common, the handshake still goes on and `chose_http2` gives false.
    return outcome == OPENSSL_NPN_NEGOTIATED ? SSL_TLSEXT_ERR_OK : SSL_TLSEXT_ERR_NOACK;
}

bool use_certificate(SSL_CTX* context, const Certificate& certificate)
{
    const OwnedBio chain = open_pem(certificate.chain);
    // The server's own certificate must come first in the chain: those after it are added as
    // issuers.
    const OwnedX509 own = read_next_certificate(chain);
    const OwnedKey key = read_key(open_pem(certificate.key));
    if (!own || !key || SSL_CTX_use_cert_and_key(context, own.get(), key.get(), nullptr, 1) != 1)
        return false;
    while (const OwnedX509 issuer = read_next_certificate(chain))
        if (SSL_CTX_add1_chain_cert(context, issuer.get()) != 1)
            return false;
    return true;
}

} // namespace

Result<TlsContext> make_tls_context(const Certificate& certificate)
{
    const TlsContext context(SSL_CTX_new(TLS_server_method()), SSL_CTX_free);
    const bool is_usable = context && use_certificate(context.get(), certificate) &&
                           SSL_CTX_set_min_proto_version(context.get(), TLS1_2_VERSION) == 1 &&
                           SSL_CTX_set_cipher_list(context.get(), "ECDHE+AESGCM:ECDHE+CHACHA20") == 1;
    ERR_clear_error();
    if (!is_usable)
        return invalid("No se pudo usar el certificado: revisa certificado.pem y llave.pem.");
    SSL_CTX_set_options(context.get(), SSL_OP_NO_RENEGOTIATION);
    SSL_CTX_set_mode(context.get(), SSL_MODE_RELEASE_BUFFERS);
    // One receive may take in several records, leaving bytes that polling the socket won't report;
    // `holds_input` tells of them.
    SSL_CTX_set_read_ahead(context.get(), 1);
    SSL_CTX_set_session_cache_mode(context.get(), SSL_SESS_CACHE_OFF); // Tickets resume without our memory.
    SSL_CTX_set_alpn_select_cb(context.get(), choose_protocol, nullptr);
    return context;
}

TlsSession::TlsSession(const TlsContext& context, int socket) : m_ssl(SSL_new(context.get())), m_socket(socket)
{
    if (m_ssl)
        SSL_set_fd(m_ssl, socket);
}

TlsSession::~TlsSession()
{
    SSL_free(m_ssl);
}

TlsSession::Step TlsSession::step_of(int result) const
{
    if (result > 0)
        return Step::Done;
    const int error = SSL_get_error(m_ssl, result);
    if (error == SSL_ERROR_WANT_READ)
        return Step::NeedsInput;
    if (error == SSL_ERROR_WANT_WRITE)
        return Step::NeedsRoom;
    return Step::Ended;
}

// Errors queue up by thread: one left by another connection would end this one. So each call clears them first.

TlsSession::Step TlsSession::shake_hands()
{
    ERR_clear_error();
    // Only this step checks for a failed `SSL_new`, so it must come before the others.
    return m_ssl ? step_of(SSL_accept(m_ssl)) : Step::Ended;
}

TlsSession::Step TlsSession::read(std::span<char> room, std::size_t& count)
{
    ERR_clear_error();
    return step_of(SSL_read_ex(m_ssl, room.data(), room.size(), &count));
}

TlsSession::Step TlsSession::write(std::string_view bytes)
{
    ERR_clear_error();
    std::size_t count = 0;
    // Partial writes are not enabled, so success means all bytes were taken and `count` can be
    // ignored. A retry must also pass the same address.
    return step_of(SSL_write_ex(m_ssl, bytes.data(), bytes.size(), &count));
}

bool TlsSession::chose_http2() const
{
    const unsigned char* name = nullptr;
    unsigned size = 0;
    SSL_get0_alpn_selected(m_ssl, &name, &size);
    return std::string_view(reinterpret_cast<const char*>(name), size) == "h2";
}

bool TlsSession::holds_input() const
{
    return SSL_has_pending(m_ssl) == 1;
}

void TlsSession::end_output()
{
    SSL_shutdown(m_ssl);
    shutdown(m_socket, SHUT_WR);
}

TlsSession::Step TlsSession::discard_input()
{
    // On Linux TCP, `MSG_TRUNC` drops up to 1 MiB without copying, so no buffer is needed. Dropped
    // bytes give `NeedsInput`, never `Done`; 0, the peer's close, gives `Ended`.
    const ssize_t count = recv(m_socket, nullptr, 1 << 20, MSG_TRUNC);
    return count > 0 || (count < 0 && (errno == EAGAIN || errno == EINTR)) ? Step::NeedsInput : Step::Ended;
}

} // namespace tendora::web
