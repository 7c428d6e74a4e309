/// For tests: an HTTPS server on this machine, which the HTTP client trusts while it lives.
#pragma once

#include "pruebas/mundo/carpeta.h"

#include <atomic>
#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

struct ssl_st;
struct ssl_ctx_st;

namespace tendora {

struct TestReply {
    enum Ending { Whole, BrokenOff, Endless, Stalled, Lost };

    std::string body;
    int status = 200;
    std::string headers; ///< whole lines, each with its "\r\n"
    Ending ending = Whole;
};

struct TestRequest {
    std::string path;
    std::string head; ///< up to the empty line
    std::string body;
};

class TestHttpsServer {
public:
    /// A second one, on another port, is trusted `beside` the first.
    explicit TestHttpsServer(const TestHttpsServer* beside = nullptr);
    ~TestHttpsServer();

    std::string url(std::string_view path = "") const;    ///< its certificate names only 127.0.0.1
    void serve(const std::string& path, TestReply reply); ///< "/name"; any other path is answered with 404
    std::vector<std::string> asked() const;               ///< the paths, in order
    std::vector<TestRequest> received() const;

private:
    void accept_connections();
    void answer(ssl_st* connection);

    TestFolder m_folder;
    ssl_ctx_st* m_tls;
    int m_socket;
    int m_port = 0;
    mutable std::mutex m_mutex;
    std::map<std::string, TestReply> m_replies;
    std::vector<TestRequest> m_received;
    std::atomic<bool> m_ending = false;
    std::thread m_thread;
};

} // namespace tendora
