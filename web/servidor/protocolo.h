/// HTTP/1.1 and HTTP/2 without a socket: bytes go in and requests come out, answers go in and bytes come out.
#pragma once

#include "web/servidor/peticion.h"
#include "web/servidor/respuesta.h"

namespace tendora::web {

using RequestId = int;

class Protocol {
public:
    enum class Phase {
        Head,     ///< a request's head has begun, or the first is awaited
        Busy,     ///< a request or its answer is under way
        Idle,     ///< between requests
        Finished, ///< once the output has left, the connection ends
        Broken,   ///< it ends now
    };

    /// Each request, refused ones too, must get one `answer`, but not from inside this call.
    using Deliver = std::function<void(RequestId, IncomingRequest)>;

    virtual ~Protocol() = default;

    virtual void receive(std::string_view bytes) = 0;
    virtual bool wants_input() const = 0;

    virtual void answer(RequestId id, std::unique_ptr<OutgoingAnswer> answer) = 0;

    /// Appends what is ready to leave, stopping soon after `output` holds `enough`.
    virtual void produce(std::string& output, std::size_t enough) = 0;

    /// Takes no further request and ends the streams.
    virtual void wind_down() = 0;

    /// When a body or an answer under way will have stood still for too long; `max()` for never.
    virtual Pace::Clock::time_point next_stall() const = 0;
    virtual void drop_stalled() = 0;
    virtual void drop_largest_answer() = 0;

    virtual Phase phase() const = 0;
    virtual bool has_stream() const = 0;
};

/// `limits` must outlive them.
std::unique_ptr<Protocol> speak_http1(const Limits& limits, Accounts accounts, Protocol::Deliver deliver);
std::unique_ptr<Protocol> speak_http2(const Limits& limits, Accounts accounts, Protocol::Deliver deliver);

} // namespace tendora::web
