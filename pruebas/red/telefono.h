/// For tests and trials: a well-behaved client of a server on loopback.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <ostream>
#include <string>
#include <vector>

namespace tendora {

enum class Http { One, Two };

inline void PrintTo(Http version, std::ostream* out)
{
    *out << (version == Http::One ? "Http1" : "Http2");
}

struct Call {
    std::string path = "/";
    std::string method = "GET";
    std::vector<std::string> headers; ///< "name: value"
    std::string body;

    /// Is shown all that has come of the body so far; false hangs up.
    std::function<bool(const std::string&)> keep_listening;
};

struct Heard {
    long status = 0;       ///< 0 when no answer came
    bool is_whole = false; ///< it ended as it should
    std::string head;
    std::string body;
};

/// Keeps its connection and its cookies from one call to the next.
class Phone {
public:
    /// With a `trusted` certificate (PEM), it accepts no other.
    Phone(std::uint16_t port, Http version, std::string trusted = {});

    Heard call(const Call& call);
    long connections_made() const { return m_connections_made; }

private:
    std::shared_ptr<void> m_curl;
    std::string m_origin;
    long m_connections_made = 0;
};

} // namespace tendora
