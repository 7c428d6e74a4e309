/// For tests and trials: a client on loopback that sends whatever it is told to.
#pragma once

#include "pruebas/red/telefono.h"

#include <optional>
#include <string_view>

struct ssl_st;

namespace tendora {

/// No call waits longer than 20 s.
class Intruder {
public:
    /// Without a `version` it makes no handshake. `from` is any address of loopback.
    Intruder(std::uint16_t port, std::optional<Http> version, const char* from = "127.0.0.1");
    Intruder(const Intruder&) = delete;
    Intruder& operator=(const Intruder&) = delete;
    ~Intruder();

    bool send(std::string_view bytes); ///< false once the server has hung up

    /// All it has heard, once that holds `text` or nothing more comes.
    const std::string& hear_until(std::string_view text);
    const std::string& hear_all();

    bool is_thrown_out(); ///< waits for that
    bool is_connected() const;

private:
    bool hear_more();

    int m_socket;
    ssl_st* m_ssl = nullptr;
    std::string m_heard;
};

} // namespace tendora
