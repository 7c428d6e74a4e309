/// Phones for tests: their requests go through the real router, without a socket, to a shop in a temporary file.
#pragma once

#include "comun/json.h"
#include "pruebas/almacen/almacen.h"
#include "pruebas/mundo/carpeta.h"
#include "web/avisos/estado.h"
#include "web/servidor/http.h"
#include "web/servidor/pool.h"

#include <atomic>

namespace tendora::web {

class LivePages;

/// An event stream as the phone has received it so far.
class HeardStream : public Stream {
public:
    bool send(std::string bytes) override;
    void end() override { m_open = false; }
    bool is_open() const override { return m_open; }

    std::string take(); ///< what came since the last time

private:
    std::mutex m_mutex;
    std::string m_heard;
    std::atomic<bool> m_open = true;
};

struct Reply {
    int status = 0;
    Headers headers;
    std::string body;
    std::shared_ptr<HeardStream> stream;

    Json json() const;         ///< null when the body is none
    std::string error() const; ///< the text of a refusal, else empty
    std::string header(std::string_view name) const;
};

/// Sends what the web app would, and keeps the cookie it is given. Several threads may each use their own copy.
struct Phone {
    Service service;
    std::string address = "192.168.1.20";
    std::string token;
    Headers headers{{"host", "caja:8443"}, {"origin", "https://caja:8443"}, {"content-type", "application/json"}};

    Reply get(std::string_view target); ///< "/api/clientes?q=mar"
    Reply post(std::string_view path, const Json& body = Json::object());
    Reply post_text(std::string_view path, std::string body);
    Reply log_in(std::string_view name, std::string_view pin = everybodys_pin);

    Phone with(std::string_view header, std::optional<std::string> value) const; ///< none: without that header

    Request request(std::string_view method, std::string_view target, std::string body = "") const;
    Reply send(Request request);
};

class WebTest : public testing::Test {
protected:
    WebTest();
    ~WebTest() override;

    /// Starts the server anew with `config` and `backends`, and logs both phones in again.
    void restart();
    Phone stranger() const { return {.service = m_service}; }
    Phone phone_of(const User& user) const; ///< logged in, the PIN just typed

    void pass(std::chrono::milliseconds time) { *m_elapsed += time.count(); } ///< on the monotonic clock
    void tick();                                                              ///< the ticker, once

    std::vector<std::string> logged(std::string_view part = "") const; ///< the log's entries that hold this text
    std::vector<std::string> audited(std::string_view action) { return list_audited(db, action); }

    TestFolder folder;
    Db db; ///< the till's own connection to `config.ruta_base`; Rosa and Ana are in it
    Config config;
    std::shared_ptr<BackendFactory> backends; ///< the till's real one
    std::shared_ptr<NoticeHub> hub;
    std::shared_ptr<WebState> state;
    std::shared_ptr<LivePages> live;
    Phone admin;    ///< Rosa's
    Phone employee; ///< Ana's

private:
    std::shared_ptr<std::atomic<std::int64_t>> m_elapsed = std::make_shared<std::atomic<std::int64_t>>(0);
    Pool m_pool;
    std::int64_t m_ticks = 0;
    Service m_service;
    mutable std::mutex m_log_mutex;
    std::vector<std::string> m_log;
};

} // namespace tendora::web
