/// HTTP/2: many requests at once, framed by nghttp2.
#include "web/servidor/protocolo.h"

#include <algorithm>
#include <charconv>
#include <map>
#include <nghttp2/nghttp2.h>

namespace tendora::web {

namespace {

/// With its 9 bytes of head, a frame fills one TLS record.
constexpr std::size_t frame_bytes = (16 << 10) - 9;

/// The usual 64 KB would make a large upload through the tunnel wait for every piece.
constexpr std::int32_t window_bytes = 1 << 20;

// The view copies nothing, so it is good for as long as the bytes under it.
std::string_view as_text(const std::uint8_t* bytes, std::size_t size)
{
    return {reinterpret_cast<const char*>(bytes), size};
}

/// nghttp2 copies both texts and writes to neither.
nghttp2_nv as_field(std::string_view name, std::string_view value)
{
    // The library's struct has pointers to mutable bytes, hence the cast away from const.
    const auto bytes = [](std::string_view text) {
        return reinterpret_cast<std::uint8_t*>(const_cast<char*>(text.data()));
    };
    return {bytes(name), bytes(value), name.size(), value.size(), NGHTTP2_NV_FLAG_NONE};
}

// The state is one nghttp2 session and a map of exchanges by stream. Bytes given to receive() make
// the library call on_head, on_field, on_data, on_frame and on_close. on_frame hands a request
// over through deliver(), answer() later submits its response, and produce() lets the library pull
// the body through read_body. A reset is just queued: it goes out with the output, and the entry
// stays until on_close erases it.
class Http2 final : public Protocol {
public:
    Http2(const Limits& limits, Accounts accounts, Deliver deliver)
        : m_limits(limits), m_accounts(std::move(accounts)), m_deliver(std::move(deliver))
    {
        m_is_broken = !open_session();
    }

    ~Http2() override { nghttp2_session_del(m_session); }

    void receive(std::string_view bytes) override
    {
        const auto* data = reinterpret_cast<const std::uint8_t*>(bytes.data());
        // A session that failed, or was not opened at all, is not fed again.
        m_is_broken = m_is_broken || nghttp2_session_mem_recv(m_session, data, bytes.size()) < 0;
    }

    // Window updates and resets must be read even while answers go out: without the former, a
    // large answer would come to a halt.
    bool wants_input() const override { return true; }

    void answer(RequestId id, std::unique_ptr<OutgoingAnswer> answer) override
    {
        // Counted down before the lookup, since deliver() counted the request whether or not its
        // stream outlives the handler.
        --m_unanswered;
        const auto found = m_exchanges.find(id);
        if (found == m_exchanges.end()) // reset while its handler ran
            return;
        // An answer that comes after wind_down() has missed the loop there, so its stream is ended
        // here.
        if (m_is_winding_down)
            answer->end_stream();
        const std::string status = std::to_string(answer->status());
        // The fields point into `status` and the answer's headers, which must live until the
        // submit below. HTTP/2 wants `:status` ahead of the ordinary fields.
        std::vector<nghttp2_nv> fields{as_field(":status", status)};
        for (const auto& [name, value] : answer->headers())
            fields.push_back(as_field(name, value));
        // The body is read later, through this bare pointer. Moving the unique_ptr into the
        // exchange below leaves the object where it is, so the pointer holds for as long as the
        // exchange keeps the answer.
        const nghttp2_data_provider body{.source{.ptr = answer.get()}, .read_callback = read_body};
        if (nghttp2_submit_response(m_session, id, fields.data(), fields.size(),
                                    answer->is_complete() ? nullptr : &body) != 0)
            reset(id, NGHTTP2_INTERNAL_ERROR);
        found->second.answer = std::move(answer);
    }

    void produce(std::string& output, std::size_t enough) override
    {
        if (m_is_broken)
            return;
        // Streams that ran dry are resumed before the library is asked for output; otherwise their
        // new data would stay deferred.
        look_after_streams();
        // The size is checked before each piece, so the output may pass `enough` by the last one.
        // A piece belongs to the library and holds until its next call, hence the copy.
        while (output.size() < enough) {
            const std::uint8_t* bytes = nullptr;
            const ssize_t size = nghttp2_session_mem_send(m_session, &bytes);
            m_is_broken = size < 0;
            if (size <= 0)
                return;
            output += as_text(bytes, size);
        }
        // Reached when the output filled up, not when the library ran out of things to send: some
        // answer may have been held back by the others.
        m_last_full = Pace::Clock::now();
    }

    void wind_down() override
    {
        // The exchange makes a second call do nothing.
        if (m_is_broken || std::exchange(m_is_winding_down, true))
            return;
        // Names the last request taken up, so that the client knows which ones are still served
        // and which to send elsewhere.
        nghttp2_submit_goaway(m_session, NGHTTP2_FLAG_NONE, nghttp2_session_get_last_proc_stream_id(m_session),
                              NGHTTP2_NO_ERROR, nullptr, 0);
        for (auto& [id, exchange] : m_exchanges)
            if (exchange.answer)
                exchange.answer->end_stream();
    }

    Pace::Clock::time_point next_stall() const override
    {
        auto next = Pace::Clock::time_point::max();
        for (const auto& [id, exchange] : m_exchanges)
            next = std::min(next, next_stall_of(exchange));
        return next;
    }

    void drop_stalled() override
    {
        // drop() erases nothing from the map, so the loop may go on. It also marks the exchange as
        // reset and empties `incoming`, after which next_stall_of() gives no further deadline for
        // it.
        for (auto& [id, exchange] : m_exchanges)
            if (next_stall_of(exchange) <= Pace::Clock::now())
                drop(id, exchange);
    }

    void drop_largest_answer() override
    {
        const auto largest = std::ranges::max_element(m_exchanges, {}, [](const auto& entry) {
            return entry.second.answer ? entry.second.answer->held_bytes() : 0;
        });
        // When no answer holds bytes, the maximum is still some entry, with 0. Dropping that one
        // would free nothing.
        if (largest != m_exchanges.end() && largest->second.answer && largest->second.answer->held_bytes() > 0)
            drop(largest->first, largest->second);
    }

    Phase phase() const override
    {
        // Must come first: a session that could not be opened is null, and the library is asked
        // about it next.
        if (m_is_broken)
            return Phase::Broken;
        if (!nghttp2_session_want_read(m_session) && !nghttp2_session_want_write(m_session))
            return Phase::Finished;
        // Between heads m_open_head is 0, which is no request's stream, so the lookup fails.
        if (!m_has_had_head || m_exchanges.contains(m_open_head))
            return Phase::Head;
        return m_exchanges.empty() ? Phase::Idle : Phase::Busy;
    }

    bool has_stream() const override
    {
        return std::ranges::any_of(m_exchanges, [](const auto& entry) { return entry.second.is_stream(); });
    }

private:
    // Passes through three states: `incoming` while the request arrives, neither while its handler
    // runs, `answer` once there is one.
    struct Exchange {
        std::optional<IncomingRequest> incoming; ///< until it is delivered; what comes later is discarded
        std::unique_ptr<OutgoingAnswer> answer;
        bool is_reset = false;

        bool is_stream() const { return answer && answer->is_stream() && !is_reset; }
    };

    /// Lets a member stand as a callback. Nothing may be thrown through the library.
    template <auto member, class... Arguments>
    static int call(Arguments... arguments, void* self)
    try {
        (static_cast<Http2*>(self)->*member)(arguments...);
        return 0;
    } catch (...) {
        // Makes the library's receive call fail, and receive() then marks the connection as
        // broken.
        return NGHTTP2_ERR_CALLBACK_FAILURE;
    }

    using Session = nghttp2_session*;
    using Frame = const nghttp2_frame*;
    using Bytes = const std::uint8_t*;

    static void set_callbacks(nghttp2_session_callbacks* callbacks)
    {
        using std::int32_t, std::size_t, std::uint32_t, std::uint8_t;
        nghttp2_session_callbacks_set_on_begin_headers_callback(callbacks, call<&Http2::on_head, Session, Frame>);
        nghttp2_session_callbacks_set_on_header_callback(
            callbacks, call<&Http2::on_field, Session, Frame, Bytes, size_t, Bytes, size_t, uint8_t>);
        nghttp2_session_callbacks_set_on_data_chunk_recv_callback(
            callbacks, call<&Http2::on_data, Session, uint8_t, int32_t, Bytes, size_t>);
        nghttp2_session_callbacks_set_on_frame_recv_callback(callbacks, call<&Http2::on_frame, Session, Frame>);
        nghttp2_session_callbacks_set_on_stream_close_callback(callbacks,
                                                               call<&Http2::on_close, Session, int32_t, uint32_t>);
    }

    bool open_session()
    {
        // Both start as null because the calls that free them run even when one was not created,
        // and they accept null.
        nghttp2_session_callbacks* callbacks = nullptr;
        nghttp2_option* options = nullptr;
        if (nghttp2_session_callbacks_new(&callbacks) == 0 && nghttp2_option_new(&options) == 0) {
            set_callbacks(callbacks);
            // Otherwise the library may keep closed streams in memory for the sake of the priority
            // tree.
            nghttp2_option_set_no_closed_streams(options, 1);
            if (nghttp2_session_server_new2(&m_session, callbacks, this, options) != 0)
                m_session = nullptr;
        }
        // The session has its own copy of both by now.
        nghttp2_option_del(options);
        nghttp2_session_callbacks_del(callbacks);

        const nghttp2_settings_entry settings[]{
            {NGHTTP2_SETTINGS_MAX_CONCURRENT_STREAMS, static_cast<std::uint32_t>(m_limits.requests_at_once)},
            {NGHTTP2_SETTINGS_MAX_HEADER_LIST_SIZE, static_cast<std::uint32_t>(m_limits.head_bytes)},
            {NGHTTP2_SETTINGS_INITIAL_WINDOW_SIZE, window_bytes},
        };
        // The setting above governs each stream's window. Stream 0 stands for the whole
        // connection, whose window must be widened apart, or it would hold back uploads at the
        // default size.
        return m_session &&
               nghttp2_submit_settings(m_session, NGHTTP2_FLAG_NONE, settings, std::size(settings)) == 0 &&
               nghttp2_session_set_local_window_size(m_session, NGHTTP2_FLAG_NONE, 0, window_bytes) == 0;
    }

    // While the handler runs there is neither request nor answer here, and so no deadline: its
    // slowness is not the client's fault.
    Pace::Clock::time_point next_stall_of(const Exchange& exchange) const
    {
        if (exchange.incoming)
            return exchange.incoming->pace.last_step() + m_limits.body_pause;
        if (!exchange.answer || exchange.is_reset)
            return Pace::Clock::time_point::max();
        // An answer is not blamed for time in which others filled the output. With a pause of 30
        // s, an own deadline at 40 s and the output last full at 25 s, it stalls at 55 s.
        return std::max(exchange.answer->next_stall(m_limits.answer_pause), m_last_full + m_limits.answer_pause);
    }

    /// What it holds goes at once: its client may not even listen to the reset.
    void drop(RequestId id, Exchange& exchange)
    {
        // The reset sets the mark that takes the exchange out of is_stream(), so
        // look_after_streams() passes over it from then on.
        reset(id, NGHTTP2_CANCEL);
        exchange.incoming.reset();
        if (exchange.answer)
            exchange.answer->drop_body();
    }

    IncomingRequest* find_incoming(RequestId id)
    {
        const auto found = m_exchanges.find(id);
        return found != m_exchanges.end() && found->second.incoming ? &*found->second.incoming : nullptr;
    }

    void on_head(Session, Frame frame)
    {
        // Trailers come as another category. They open no new request, and on_field() skips their
        // fields.
        if (frame->headers.cat != NGHTTP2_HCAT_REQUEST)
            return;
        m_open_head = frame->hd.stream_id;
        // Its pace starts at construction, so a head that stops arriving has a deadline too.
        m_exchanges[m_open_head].incoming.emplace(m_limits, m_accounts);
    }

    void on_field(Session, Frame frame, Bytes name_bytes, std::size_t name_size, Bytes value_bytes,
                  std::size_t value_size, std::uint8_t)
    {
        IncomingRequest* incoming = find_incoming(frame->hd.stream_id);
        if (!incoming || frame->headers.cat != NGHTTP2_HCAT_REQUEST)
            return;
        const std::string_view name = as_text(name_bytes, name_size);
        const std::string_view value = as_text(value_bytes, value_size);
        if (name == ":method")
            incoming->set_method(value);
        else if (name == ":path")
            incoming->set_target(value);
        else if (name == ":authority")
            incoming->add_field("host", value);
        else if (!name.starts_with(':'))
            incoming->add_field(name, value);

        // What does not parse leaves 0, and add_body() still counts the real bytes. A length of
        // 5000000 is above the 2097152 allowed, so on_frame() delivers the request as soon as its
        // head ends, without the body.
        if (std::size_t length = 0; name == "content-length") {
            std::from_chars(value.begin(), value.end(), length);
            incoming->announce_body(length);
        }
    }

    void on_data(Session, std::uint8_t, RequestId id, Bytes bytes, std::size_t size)
    {
        if (IncomingRequest* incoming = find_incoming(id))
            incoming->add_body(as_text(bytes, size));
    }

    void on_frame(Session, Frame frame)
    {
        // The library reports a head once it is whole, continuations included, and no other frame
        // may come between its parts. So at either type no head is open any more.
        if (frame->hd.type != NGHTTP2_HEADERS && frame->hd.type != NGHTTP2_DATA)
            return;
        m_open_head = 0;
        m_has_had_head = true;
        IncomingRequest* incoming = find_incoming(frame->hd.stream_id);
        if (incoming && frame->hd.type == NGHTTP2_HEADERS)
            incoming->pace.begin();
        // Trailers also end a request here, by their flag. After delivery `incoming` is empty, so
        // later frames of the stream cannot deliver it twice.
        if (incoming && (incoming->is_cut_short() || (frame->hd.flags & NGHTTP2_FLAG_END_STREAM)))
            deliver(frame->hd.stream_id);
    }

    void on_close(Session, RequestId id, std::uint32_t) { m_exchanges.erase(id); }

    void deliver(RequestId id)
    {
        std::optional<IncomingRequest>& place = m_exchanges.at(id).incoming;
        IncomingRequest incoming = std::move(*place);
        // A moved-from optional still counts as full; without this, find_incoming() would go on
        // finding the request.
        place.reset();
        // A stream that the client resets frees its place with nghttp2, but its handler is still to run.
        if (m_unanswered >= m_limits.requests_at_once)
            return reset(id, NGHTTP2_REFUSED_STREAM);
        ++m_unanswered;
        m_deliver(id, std::move(incoming));
    }

    void reset(RequestId id, nghttp2_error_code why)
    {
        m_exchanges.at(id).is_reset = true;
        if (nghttp2_submit_rst_stream(m_session, NGHTTP2_FLAG_NONE, id, why) != 0)
            m_is_broken = true;
    }

    void look_after_streams()
    {
        for (const auto& [id, exchange] : m_exchanges) {
            if (!exchange.is_stream())
                continue;
            if (exchange.answer->has_overflowed())
                reset(id, NGHTTP2_CANCEL);
            else
                nghttp2_session_resume_data(m_session, id);
        }
    }

    static ssize_t read_body(Session, RequestId, std::uint8_t* room, std::size_t room_size, std::uint32_t* flags,
                             nghttp2_data_source* source, void*)
    {
        OutgoingAnswer& answer = *static_cast<OutgoingAnswer*>(source->ptr);
        // Room for 16384 bytes is cut to 16375, which with the head makes 16384 again.
        const std::string_view piece = answer.take(std::min(room_size, frame_bytes));
        // Asked after taking, so the last piece carries the end itself and needs no empty frame
        // behind it.
        if (answer.is_complete())
            *flags |= NGHTTP2_DATA_FLAG_EOF;
        else if (piece.empty())
            return NGHTTP2_ERR_DEFERRED;
        return piece.copy(reinterpret_cast<char*>(room), piece.size());
    }

    // Held by reference, here and in each request: the limits must outlive the connection.
    const Limits& m_limits;
    const Accounts m_accounts;
    const Deliver m_deliver;

    Session m_session = nullptr;
    std::map<RequestId, Exchange> m_exchanges;
    // Requests handed over and not yet answered, those of closed streams included, so it can
    // exceed the size of the map.
    std::size_t m_unanswered = 0;
    RequestId m_open_head = 0;           ///< of the request whose head is arriving
    Pace::Clock::time_point m_last_full; ///< when answers last had to wait for one another
    bool m_has_had_head = false;
    bool m_is_winding_down = false;
    bool m_is_broken = false;
};

} // namespace

std::unique_ptr<Protocol> speak_http2(const Limits& limits, Accounts accounts, Protocol::Deliver deliver)
{
    return std::make_unique<Http2>(limits, std::move(accounts), std::move(deliver));
}

} // namespace tendora::web
