/// For tests and trials: HTTP/2 frames by hand, so that they can be wrong.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace tendora::h2 {

enum Type : char { data = 0, headers = 1, reset = 3, settings = 4, ping = 6, goaway = 7, continuation = 9 };
enum Flag : char { end_stream = 1, end_headers = 4 };

inline std::string big_endian(std::uint32_t number)
{
    return {char(number >> 24), char(number >> 16), char(number >> 8), char(number)};
}

inline std::string frame(Type type, int flags, int stream, std::string_view payload = {})
{
    return big_endian(payload.size()).substr(1) + char(type) + char(flags) + big_endian(stream) +
           std::string(payload);
}

inline std::string greeting()
{
    return "PRI * HTTP/2.0\r\n\r\nSM\r\n\r\n" + frame(settings, 0, 0);
}

/// Both texts shorter than 127 bytes.
inline std::string field(std::string_view name, std::string_view value)
{
    return std::string{0, char(name.size())} + std::string(name) + char(value.size()) + std::string(value);
}

inline std::string head(std::string_view method, std::string_view path)
{
    return field(":method", method) + field(":scheme", "https") + field(":path", path) +
           field(":authority", "caja");
}

inline std::string get(int stream, std::string_view path, const std::string& more_fields = {})
{
    return frame(headers, end_headers | end_stream, stream, head("GET", path) + more_fields);
}

inline std::string cancel(int stream)
{
    return frame(reset, 0, stream, big_endian(8));
}

} // namespace tendora::h2
