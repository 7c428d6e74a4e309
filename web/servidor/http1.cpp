/// HTTP/1.1: one request at a time, read by Beast's parser.
#include "comun/texto.h"
#include "web/servidor/protocolo.h"

#include <fmt/format.h>

#include <boost/beast/http/basic_parser.hpp>
#include <boost/beast/http/status.hpp>

namespace tendora::web {

namespace {

namespace http = boost::beast::http;
using boost::beast::error_code;
using Text = boost::beast::string_view;

// Beast calls the functions below from within put, and they pour the request straight into
// incoming, without building a message of Beast's own. The true makes it a parser of requests.
class Parser final : public http::basic_parser<true> {
public:
    Parser(const Limits& limits, const Accounts& accounts) : incoming(limits, accounts)
    {
        header_limit(limits.head_bytes);
        body_limit(boost::none); // `incoming` counts, and the request is still answered.
    }

    IncomingRequest incoming;
    bool is_version_1_1 = true;

private:
    void on_request_impl(http::verb, Text method, Text target, int version, error_code&) override
    {
        incoming.set_method(method);
        incoming.set_target(target);
        // Beast gives the version as ten times the major number plus the minor, so HTTP/1.0 comes
        // as 10.
        is_version_1_1 = version == 11;
    }

    void on_field_impl(http::field, Text name, Text value, error_code&) override
    {
        if (!m_has_head) // Trailers must not pass for fields of the head.
            incoming.add_field(name, value);
    }

    void on_header_impl(error_code& error) override
    {
        m_has_head = true;
        incoming.pace.begin();
        incoming.announce_body(content_length().value_or(0));
        // Beast would read such a body as the next request.
        if (incoming.request.header("transfer-encoding") && !chunked())
            error = http::error::bad_transfer_encoding;
    }

    std::size_t on_body_impl(Text bytes, error_code&) override
    {
        incoming.add_body(bytes);
        return bytes.size();
    }

    std::size_t on_chunk_body_impl(std::uint64_t, Text bytes, error_code& error) override
    {
        return on_body_impl(bytes, error);
    }

    void on_response_impl(int, Text, int, error_code&) override {}
    void on_body_init_impl(const boost::optional<std::uint64_t>&, error_code&) override {}
    void on_chunk_header_impl(std::uint64_t, Text, error_code&) override {}
    void on_finish_impl(error_code&) override {}

    bool m_has_head = false;
};

// Takes requests strictly in turn. m_parser exists while one arrives, m_is_answering holds from
// its delivery to the end of its answer, and with neither the connection is idle or finished.
// Bytes of a following request wait in m_input meanwhile.
class Http1 final : public Protocol {
public:
    Http1(const Limits& limits, Accounts accounts, Deliver deliver)
        : m_limits(limits), m_accounts(std::move(accounts)), m_deliver(std::move(deliver))
    {
        // Made before any byte has come, so a new connection starts in the Head phase and not in
        // Idle. After an answer there is no parser until the next request's first bytes.
        m_parser.emplace(m_limits, m_accounts);
    }

    void receive(std::string_view bytes) override
    {
        if (m_is_last && !m_parser)
            return;
        m_input += bytes;
        read_request();
    }

    /// Also while an answer is under way: only a read tells that the client has left.
    bool wants_input() const override { return m_input.size() <= m_limits.head_bytes; }

    void answer(RequestId, std::unique_ptr<OutgoingAnswer> answer) override
    {
        m_answer = std::move(answer);
        if (m_answer->is_stream() && m_is_winding_down)
            m_answer->end_stream();
        // Has to come before write_head, which announces the close. For an HTTP/1.0 client, which
        // gets no chunks, the close is what marks the end of a stream.
        if (m_answer->is_stream())
            make_last();
        write_head();
    }

    void produce(std::string& output, std::size_t enough) override
    {
        output += m_head;
        m_head.clear();
        if (!m_answer)
            return;
        const bool in_chunks = m_answer->is_stream() && m_is_version_1_1;
        while (output.size() < enough) {
            const std::string_view piece = m_answer->take(enough - output.size());
            if (piece.empty())
                break;
            // A piece of 26 bytes goes out as "1a", a line break, the bytes and another line
            // break. An empty piece must not get this far, since a chunk of size 0 would end the
            // body.
            if (in_chunks)
                output += fmt::format("{:x}\r\n{}\r\n", piece.size(), piece);
            else
                output += piece;
        }
        if (!m_answer->is_complete())
            return;
        if (in_chunks)
            output += "0\r\n\r\n";
        m_answer.reset();
        m_is_answering = false;
        // The next request may lie complete in m_input, and then no further input would come to
        // set it going. m_is_answering has to be false by now, or read_request would return at
        // once.
        read_request();
    }

    void wind_down() override
    {
        m_is_winding_down = true;
        // A request whose head is incomplete is owed no answer and is dropped; one whose body is
        // arriving is still read and answered. The reset comes first because make_last clears the
        // input only when there is no parser.
        if (phase() == Phase::Head)
            m_parser.reset();
        make_last();
        if (m_answer)
            m_answer->end_stream();
    }

    Pace::Clock::time_point next_stall() const override
    {
        // While a body arrives, the client's pace counts; afterwards that of the answer. A head
        // that is still arriving has no stall here, as the connection times that phase itself.
        if (m_parser && m_parser->is_header_done())
            return m_parser->incoming.pace.last_step() + m_limits.body_pause;
        return m_answer ? m_answer->next_stall(m_limits.answer_pause) : Pace::Clock::time_point::max();
    }

    void drop_stalled() override { m_is_broken = m_is_broken || next_stall() <= Pace::Clock::now(); }
    // With a single answer on the connection, dropping it means giving up the connection. Nothing
    // is freed yet, so a caller that waits for the count of unsent bytes to fall must not repeat
    // this without end.
    void drop_largest_answer() override { m_is_broken = m_is_broken || m_answer; }

    Phase phase() const override
    {
        if (m_is_broken || (m_answer && m_answer->has_overflowed()))
            return Phase::Broken;
        if (m_parser)
            return m_parser->is_header_done() ? Phase::Busy : Phase::Head;
        return m_is_answering ? Phase::Busy : m_is_last ? Phase::Finished : Phase::Idle;
    }

    bool has_stream() const override { return m_answer && m_answer->is_stream(); }

private:
    void make_last()
    {
        m_is_last = true;
        if (!m_parser)
            m_input.clear();
    }

    void read_request()
    {
        if (m_is_answering || m_input.empty())
            return;
        if (!m_parser)
            m_parser.emplace(m_limits, m_accounts);
        // Remembered so that "100 Continue" is sent once, by the call in which the head becomes
        // complete, and not when the whole request came along with it.
        const bool had_head = m_parser->is_header_done();
        parse_input();
        if (m_parser->incoming.is_cut_short() || m_parser->is_done())
            deliver();
        else if (!had_head && m_parser->is_header_done() && waits_for_leave())
            m_head += "HTTP/1.1 100 Continue\r\n\r\n";
    }

    void parse_input()
    {
        IncomingRequest& incoming = m_parser->incoming;
        std::string_view rest = m_input;
        error_code error;
        // Beast asserts when the end of a chunked body, "0\r\n\r\n", comes to it in smaller pieces.
        const auto must_wait = [&] {
            return rest.empty() ||
                   (rest.size() < 5 && rest[0] == '0' && m_parser->is_header_done() && m_parser->chunked());
        };
        // One put may stop after the head or after a piece of the body, hence the loop. need_more
        // ends it without a refusal unless more than head_bytes are left over; the rest then stays
        // for the next receive.
        while (!must_wait() && !error && !m_parser->is_done() && !incoming.is_cut_short())
            rest.remove_prefix(m_parser->put(boost::asio::const_buffer(rest.data(), rest.size()), error));
        // Beast's own limits miss endless chunk extensions and trailers.
        if (error == http::error::header_limit ||
            (error == http::error::need_more && rest.size() > m_limits.head_bytes))
            incoming.refusal = 431;
        else if (error && error != http::error::need_more)
            incoming.refusal = 400;
        // rest looks into m_input, so the parsed part is cut off only now. With 100 bytes held and
        // 40 left in rest, the first 60 go.
        m_input.erase(0, m_input.size() - rest.size());
    }

    bool waits_for_leave() const
    {
        const auto expectation = m_parser->incoming.request.header("expect");
        return m_parser->is_version_1_1 && expectation && to_ascii_lower(*expectation) == "100-continue";
    }

    void deliver()
    {
        IncomingRequest incoming = std::move(m_parser->incoming);
        m_is_version_1_1 = m_parser->is_version_1_1;
        // After a request that was cut short, the start of the next one cannot be found, so it has
        // to be the last. All this is read from the parser before the reset.
        const bool is_last = m_is_last || incoming.is_cut_short() || !m_is_version_1_1 || !m_parser->keep_alive();
        m_parser.reset();
        if (is_last)
            make_last();
        // Set before the delivery, so that the connection is already Busy, and parses nothing
        // further, while the request is handed on.
        m_is_answering = true;
        m_deliver(0, std::move(incoming));
    }

    void write_head()
    {
        const std::string_view reason = http::obsolete_reason(http::int_to_status(m_answer->status()));
        fmt::format_to(std::back_inserter(m_head), "HTTP/1.1 {} {}\r\n", m_answer->status(), reason);
        for (const auto& [name, value] : m_answer->headers())
            m_head.append(name).append(": ").append(value).append("\r\n");
        if (m_answer->is_stream() && m_is_version_1_1)
            m_head += "transfer-encoding: chunked\r\n";
        if (m_is_last)
            m_head += "connection: close\r\n";
        m_head += "\r\n";
    }

    const Limits& m_limits;
    const Accounts m_accounts;
    const Deliver m_deliver;

    std::string m_input;            ///< not parsed yet
    std::optional<Parser> m_parser; ///< while a request arrives
    bool m_is_answering = false;    ///< from its delivery to the end of its answer
    std::string m_head;
    std::unique_ptr<OutgoingAnswer> m_answer;
    bool m_is_version_1_1 = true;
    bool m_is_last = false;
    bool m_is_winding_down = false;
    bool m_is_broken = false;
};

} // namespace

std::unique_ptr<Protocol> speak_http1(const Limits& limits, Accounts accounts, Protocol::Deliver deliver)
{
    return std::make_unique<Http1>(limits, std::move(accounts), std::move(deliver));
}

} // namespace tendora::web
