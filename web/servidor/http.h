/// Requests and answers as plain records, the same for HTTP/1.1 and HTTP/2.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace tendora::web {

using Headers = std::vector<std::pair<std::string, std::string>>; ///< names in lower case

struct Request {
    std::string method;
    std::string path;  ///< as sent, not decoded
    std::string query; ///< behind the "?", not decoded
    Headers headers;   ///< HTTP/2's authority stands here as "host"; "cookie" may come several times
    std::string body;
    bool body_too_large = false; ///< it was not kept; whether that matters is for the route to say
    std::string peer;            ///< the client's address, without its port

    std::optional<std::string_view> header(std::string_view name) const
    {
        for (const auto& [key, value] : headers)
            if (key == name)
                return value;
        return std::nullopt;
    }
};

/// The open end of an answer that goes on. Any thread may use it, also after the client has left.
class Stream {
public:
    virtual ~Stream() = default;

    /// Never waits. False once the client has left, or was dropped for not reading.
    virtual bool send(std::string bytes) = 0;
    virtual void end() = 0;
    virtual bool is_open() const = 0;
};

struct Answer {
    int status = 200;
    Headers headers;
    std::string body;
    std::string_view embedded_body; ///< in place of `body`: bytes that live as long as the program

    /// In place of `body`: so large that the service itself sees to it that there are few. The server does not
    /// count it, and lets go of it when it has left.
    std::shared_ptr<const std::string> large_body;

    /// Makes it an answer without a length: called once with its stream, after the head. It must not block.
    std::function<void(std::shared_ptr<Stream>)> on_stream;
};

/// Called once, from any thread, at any later time: a request may wait its turn without holding a thread.
using Respond = std::function<void(Answer)>;

/// Runs on the network's threads and must not block: slow work goes to a pool of its own.
using Service = std::function<void(Request, Respond)>;

} // namespace tendora::web
