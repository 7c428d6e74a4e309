/*
 * Answers HTTPS requests on a loopback port with replies that the test has laid out by path. A
 * thread accepts one connection at a time, reads one request, records it, and sends the reply in
 * the way its `ending` asks for, including the broken ways. The test's thread and the server's
 * share `m_replies` and `m_received` under `m_mutex`. The certificate is made anew and handed to
 * the HTTP client as its authority before the thread starts.
 */
#include "pruebas/mundo/https.h"

#include "comun/http.h"

#include <fmt/format.h>
#include <gtest/gtest.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>

#include <arpa/inet.h>
#include <csignal>
#include <sys/socket.h>
#include <unistd.h>

namespace tendora {

namespace {

/// Its own authority, which is written to that file.
void use_new_certificate(SSL_CTX* tls, const std::filesystem::path& file)
{
    EVP_PKEY* const key = EVP_EC_gen("P-256");
    X509* const certificate = X509_new();
    // Extensions, such as the address below, exist only from version 3 on.
    X509_set_version(certificate, X509_VERSION_3);
    // Valid from an hour ago until an hour from now, so it is good at once and for the length of a
    // test.
    X509_gmtime_adj(X509_getm_notBefore(certificate), -3600);
    X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
    X509_NAME* const name = X509_get_subject_name(certificate);
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("pruebas"), -1, -1,
                               0);
    // Issuer and subject are the same, and its own key signs it: that makes it its own authority.
    X509_set_issuer_name(certificate, name);
    // For a URL with an IP address, clients compare this field and not the common name.
    X509_EXTENSION* const address = X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "IP:127.0.0.1");
    X509_add_ext(certificate, address, -1);
    X509_set_pubkey(certificate, key);
    X509_sign(certificate, key, EVP_sha256());

    SSL_CTX_use_certificate(tls, certificate);
    SSL_CTX_use_PrivateKey(tls, key);
    BIO* const out = BIO_new_file(file.c_str(), "w");
    PEM_write_bio_X509(out, certificate);

    // Closing flushes the PEM file, which the client can read only after that. The context holds
    // its own references to the certificate and the key, so these can go too.
    BIO_free(out);
    X509_EXTENSION_free(address);
    X509_free(certificate);
    EVP_PKEY_free(key);
}

bool send_text(SSL* connection, std::string_view text)
{
    // `SSL_write` is not defined for zero bytes, so empty text counts as sent.
    return text.empty() || SSL_write(connection, text.data(), static_cast<int>(text.size())) > 0;
}

bool read_more(SSL* connection, std::string& text)
{
    char bytes[4096];
    const int count = SSL_read(connection, bytes, sizeof bytes);
    if (count > 0)
        text.append(bytes, static_cast<std::size_t>(count));
    return count > 0;
}

/// Without a path when the client left before it had asked.
TestRequest read_request(SSL* connection)
{
    constexpr std::string_view length_field = "Content-Length: ";
    std::string text;
    while (!text.contains("\r\n\r\n"))
        if (!read_more(connection, text))
            return {};
    // The path lies between the first two blanks: in "POST /a HTTP/1.1" `start` is 5, the next
    // blank is at 7, and two characters give "/a".
    const std::size_t start = text.find(' ') + 1;
    const std::size_t end = text.find("\r\n\r\n") + 4;
    // The last read may have gone past the empty line; those bytes are the beginning of the body.
    TestRequest request{text.substr(start, text.find(' ', start) - start), text.substr(0, end), text.substr(end)};
    // Matched in exactly this spelling. Without the field, the body is just what arrived together
    // with the head.
    if (const std::size_t field = request.head.find(length_field); field != std::string::npos) {
        const std::size_t length = std::stoul(request.head.substr(field + length_field.size()));
        while (request.body.size() < length && read_more(connection, request.body)) {
        }
    }
    return request;
}

} // namespace

TestHttpsServer::TestHttpsServer(const TestHttpsServer* beside)
    : m_tls(SSL_CTX_new(TLS_server_method())), m_socket(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0))
{
    // The client is given one authority file, so the second server shows the first one's
    // certificate. That fits, as a certificate names the address and not the port.
    if (beside) {
        SSL_CTX_use_certificate(m_tls, SSL_CTX_get0_certificate(beside->m_tls));
        SSL_CTX_use_PrivateKey(m_tls, SSL_CTX_get0_privatekey(beside->m_tls));
    } else {
        use_new_certificate(m_tls, m_folder / "autoridad.pem");
        set_http_authority_for_tests(m_folder / "autoridad.pem");
    }

    sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    socklen_t length = sizeof address;
    if (bind(m_socket, reinterpret_cast<sockaddr*>(&address), length) != 0 || listen(m_socket, 8) != 0 ||
        getsockname(m_socket, reinterpret_cast<sockaddr*>(&address), &length) != 0)
        ADD_FAILURE() << "no port for the server";
    m_port = ntohs(address.sin_port);
    // Last, because the thread uses the socket, the context and the replies from its first moment.
    m_thread = std::thread([this] { accept_connections(); });
}

TestHttpsServer::~TestHttpsServer()
{
    m_ending = true;
    // Wakes the thread out of `accept4`. The flag is set before, so the loop ends there, and the
    // socket is closed only when the thread no longer uses it.
    shutdown(m_socket, SHUT_RDWR);
    m_thread.join();
    close(m_socket);
    SSL_CTX_free(m_tls);
    set_http_authority_for_tests({});
}

std::string TestHttpsServer::url(std::string_view path) const
{
    return fmt::format("https://127.0.0.1:{}{}", m_port, path);
}

void TestHttpsServer::serve(const std::string& path, TestReply reply)
{
    const std::lock_guard lock(m_mutex);
    m_replies[path] = std::move(reply);
}

std::vector<std::string> TestHttpsServer::asked() const
{
    std::vector<std::string> paths;
    for (const TestRequest& request : received())
        paths.push_back(request.path);
    return paths;
}

std::vector<TestRequest> TestHttpsServer::received() const
{
    const std::lock_guard lock(m_mutex);
    return m_received;
}

void TestHttpsServer::accept_connections()
{
    // Writing to a client that has left raises SIGPIPE, which would end the whole test program. It
    // goes to the thread that wrote, so blocking it here is enough, and the write just fails.
    sigset_t client_left;
    sigemptyset(&client_left);
    sigaddset(&client_left, SIGPIPE);
    pthread_sigmask(SIG_BLOCK, &client_left, nullptr);
    while (!m_ending) {
        const int accepted = accept4(m_socket, nullptr, nullptr, SOCK_CLOEXEC);
        if (accepted < 0)
            continue;
        SSL* const connection = SSL_new(m_tls);
        SSL_set_fd(connection, accepted);
        // A client that refuses the certificate fails here and leaves no request behind.
        if (SSL_accept(connection) == 1)
            answer(connection);
        SSL_free(connection);
        close(accepted);
    }
}

void TestHttpsServer::answer(SSL* connection)
{
    const TestRequest request = read_request(connection);
    const std::string& path = request.path;
    if (path.empty())
        return;
    TestReply reply{.status = 404};
    {
        // Recorded before anything is sent, so a client that has its answer finds its request in
        // `received`. The reply is copied, and the lock is free again during a slow sending.
        const std::lock_guard lock(m_mutex);
        m_received.push_back(request);
        if (m_replies.contains(path))
            reply = m_replies[path];
    }
    // The client sees the connection end without a single byte of an answer, though its request
    // counts as received.
    if (reply.ending == TestReply::Lost)
        return;
    if (reply.ending != TestReply::Endless)
        reply.headers += fmt::format("Content-Length: {}\r\n", reply.body.size());
    // After the length was written: a body of 10 bytes is announced as 10 and sent as 5.
    if (reply.ending == TestReply::BrokenOff || reply.ending == TestReply::Stalled)
        reply.body.resize(reply.body.size() / 2);
    send_text(connection, fmt::format("HTTP/1.1 {} -\r\nConnection: close\r\n{}\r\n{}", reply.status, reply.headers,
                                      reply.body));
    // Blanks without end and without a declared length, until the client leaves and a write fails.
    while (reply.ending == TestReply::Endless && send_text(connection, std::string(4096, ' '))) {
    }
    if (reply.ending == TestReply::Stalled)
        read_request(connection); // until the client gives up
    SSL_shutdown(connection);
}

} // namespace tendora
