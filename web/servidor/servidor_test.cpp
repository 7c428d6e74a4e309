/*
 * Runs the real server on the loopback address and talks to it as two kinds of client: phones,
 * which behave, and intruders, which send raw bytes, stop reading or stand still. The fixture's
 * `serve` picks its behaviour by path and keeps responders and streams, so that a test can answer
 * late or not at all. Most limits are tested by starting the server anew with small ones. What
 * happens in the server's threads is awaited by polling and not by fixed sleeps.
 */
#include "pruebas/mundo/carpeta.h"
#include "pruebas/red/intruso.h"
#include "pruebas/red/marcos.h"
#include "web/servidor/protocolo.h"
#include "web/servidor/servidor.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <future>
#include <list>
#include <mutex>
#include <spawn.h>
#include <sys/wait.h>
#include <thread>

namespace tendora::web {

namespace {

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

// Asks every 2 ms for up to 20 s, so a test that passes is quick and a slow machine does not fail
// it.
bool soon(const std::function<bool()>& holds)
{
    for (const auto end = Clock::now() + 20s; Clock::now() < end; std::this_thread::sleep_for(2ms))
        if (holds())
            return true;
    return false;
}

// For a size of 7 the text is "0 2 4 6": each number is its own position, so a piece lost, doubled
// or swapped changes the body.
std::string counting_text(std::size_t size)
{
    std::string text;
    while (text.size() < size)
        text += std::to_string(text.size()) + ' ';
    return text.substr(0, size);
}

// `server` is the last member and so is destroyed first, while the mutex and the vectors that
// `serve` uses still exist.
class ServerTest : public testing::Test {
protected:
    void SetUp() override { start({}); }

    void start(Limits limits)
    {
        // The old server goes first, because the new one asks for the same port; in the first
        // start it is 0, and any free one is taken.
        server.reset();
        server = Server::start({"127.0.0.1", port, certificate, {{"x-frame-options", "DENY"}}, limits},
                               std::bind_front(&ServerTest::serve, this))
                     .value();
        port = server->port();
    }

    void serve(Request request, Respond respond)
    {
        // `/forget` matches no branch and drops its responder uncalled. The default answer carries
        // a `connection` header, which has to be taken out before it leaves.
        if (request.body_too_large)
            respond({.status = 413, .body = "too large"});
        else if (request.path == "/who")
            respond({.body = request.method + " " + request.query + " " + request.peer + " " +
                             std::string(*request.header("host")) + " [" +
                             std::string(request.header("cookie").value_or("")) + "]"});
        else if (request.path == "/later")
            keep(held, std::move(respond));
        else if (request.path == "/page")
            respond({.body = std::string(page_size, 'x')});
        else if (request.path == "/copy")
            respond({.large_body = copy});
        else if (request.path == "/stream")
            respond({.on_stream = [this](std::shared_ptr<Stream> stream) {
                // Sent before the stream is kept, so a test that holds the stream knows that the
                // greeting comes ahead of its own bytes.
                stream->send("hello;");
                keep(streams, stream);
            }});
        else if (request.path == "/throw")
            throw std::runtime_error("fault");
        else if (request.path != "/forget")
            respond({.headers{{"connection", "keep-alive"}}, .body = request.body.empty() ? "fine" : request.body});
    }

    template <class T>
    void keep(std::vector<T>& kept, T one)
    {
        // The server's threads add here while the test's thread reads.
        const std::lock_guard lock(mutex);
        kept.push_back(std::move(one));
    }

    template <class T>
    T wait_for(const std::vector<T>& kept, std::size_t number = 1)
    {
        // The lock lasts until the comparison is done, and is free again during the pauses.
        soon([&] { return std::lock_guard(mutex), kept.size() >= number; });
        const std::lock_guard lock(mutex);
        // If the time ran out, `at` throws and the test fails there. The copy leaves the kept one
        // in place.
        return kept.at(number - 1);
    }

    static constexpr std::size_t page_size = 200'000;
    // 40 × 200,000 = 8,000,000 bytes. The server shares them and does not copy them, so the use
    // count tells whether it still holds an answer.
    const std::shared_ptr<const std::string> copy = std::make_shared<std::string>(40 * page_size, 'x');

    TestFolder folder;
    Certificate certificate = prepare_certificate(folder.path(), "192.168.1.20", "").value();
    std::mutex mutex;
    std::vector<Respond> held;
    std::vector<std::shared_ptr<Stream>> streams;
    std::uint16_t port = 0;
    std::unique_ptr<Server> server;
};

class EitherProtocol : public ServerTest, public testing::WithParamInterface<Http> {
protected:
    Phone new_phone() { return Phone(port, GetParam(), certificate.chain); }

    // The future waits in its destructor until the call has ended, so a test has to let each call
    // finish.
    std::future<Heard> call_aside(Call call)
    {
        return std::async(std::launch::async, [phone = new_phone(), call]() mutable { return phone.call(call); });
    }
};

INSTANTIATE_TEST_SUITE_P(Server, EitherProtocol, testing::Values(Http::One, Http::Two));

TEST_P(EitherProtocol, ServesOneRequestAfterAnotherOnOneConnection)
{
    Phone phone = new_phone();
    const Heard who = phone.call({.path = "/who?a=%20?b", .headers{"Cookie: a=1"}});
    EXPECT_TRUE(who.head.starts_with(GetParam() == Http::One ? "HTTP/1.1 200" : "HTTP/2 200")) << who.head;
    // The path ends at the first question mark; the second one and the escape reach the service as
    // they were sent.
    EXPECT_EQ(who.body, "GET a=%20?b 127.0.0.1 127.0.0.1:" + std::to_string(port) + " [a=1]");

    const Heard head = phone.call({.method = "HEAD"});
    // The length is that of "fine", though no body follows.
    EXPECT_TRUE(head.is_whole && head.head.contains("content-length: 4\r\n")) << head.head;

    const std::string largest = counting_text(Limits().body_bytes);
    // Compared inside EXPECT_TRUE, so that a failure does not print the whole body.
    EXPECT_TRUE(phone.call({.method = "POST", .body = largest}).body == largest);
    EXPECT_TRUE(phone.call({"/", "POST", {"Transfer-Encoding: chunked"}, largest}).body == largest);

    for (const char* path : {"/throw", "/forget"}) {
        const Heard failed = phone.call({path});
        EXPECT_EQ(failed.status, 500);
        EXPECT_TRUE(failed.head.contains("x-frame-options: DENY"));
    }
    EXPECT_EQ(phone.call({}).body, "fine");
    // The two failures of the service have cost their requests but not the connection.
    EXPECT_EQ(phone.connections_made(), 1);
}

TEST_P(EitherProtocol, WhatIsTooLargeStillGetsItsAnswer)
{
    Phone phone = new_phone();
    const std::string body(Limits().body_bytes + 1, 'x');
    for (const char* header : {"Expect:", "Expect: 100-continue", "Transfer-Encoding: chunked"})
        EXPECT_EQ(phone.call({"/", "POST", {header}, body}).body, "too large") << header;
    // 40 headers of 1,005 bytes make 40,200, more than a head may hold.
    EXPECT_EQ(phone.call({.headers = std::vector<std::string>(40, "x-a: " + std::string(1000, 'a'))}).status, 431);
    EXPECT_EQ(phone.call({}).body, "fine");
}

TEST_P(EitherProtocol, BodiesShareOneBudgetAndSmallRequestsPassBesideThem)
{
    start({.shared_bytes = 1'000'000});
    const Call large{.path = "/later", .method = "POST", .body = std::string(800'000, 'x')};
    auto first = call_aside(large);
    wait_for(held);
    // The first body still counts while its answer is pending: 800,000 more would make 1,600,000
    // of 1,000,000, whereas the 100,000 below come to 900,000.
    EXPECT_EQ(new_phone().call(large).status, 503);
    for (const char* header : {"Expect:", "Transfer-Encoding: chunked"})
        EXPECT_EQ(new_phone().call({"/", "POST", {header}, std::string(100'000, 'x')}).status, 200) << header;

    (std::lock_guard(mutex), held.clear());
    // Dropping the responder has answered the first call, so its share of the budget is free for
    // the next large body.
    first.get();
    EXPECT_EQ(new_phone().call({.method = "POST", .body = large.body}).status, 200);
}

TEST_P(EitherProtocol, AStreamDeliversAtOnceAndNoticesThatItsClientLeft)
{
    std::promise<void> greeted;
    auto heard = call_aside({.path = "/stream", .keep_listening = [&](const std::string& so_far) {
                                 if (so_far == "hello;")
                                     greeted.set_value();
                                 return so_far != "hello;bye;";
                             }});
    // The greeting has arrived while the stream is still open, so it was not held back until the
    // end.
    greeted.get_future().wait();
    const auto stream = wait_for(streams);
    EXPECT_TRUE(stream->send("bye;"));
    EXPECT_EQ(heard.get().body, "hello;bye;");
    heard = {};
    // The phone left after "bye;", but the server learns of it a little later.
    EXPECT_TRUE(soon([&] { return !stream->is_open(); }));
    EXPECT_FALSE(stream->send("nobody"));
}

TEST_P(EitherProtocol, AStreamThatIsNotReadIsDropped)
{
    Intruder deaf(port, GetParam());
    deaf.send(GetParam() == Http::One ? "GET /stream HTTP/1.1\r\n\r\n" : h2::greeting() + h2::get(1, "/stream"));
    const auto stream = wait_for(streams);
    // What the kernel and the connection accept goes first; then the outlet fills up, and a send
    // fails.
    EXPECT_TRUE(soon([&] { return !stream->send(std::string(100'000, 'x')); }));
}

/// Asks for a path on many streams, or many times, and takes nothing of the answers.
std::string ask_and_close_the_window(Http version, std::string_view path)
{
    std::string requests;
    // With a window of 0 the server may send heads but not a byte of a body, so the answers stay
    // in its memory.
    if (version == Http::Two)
        requests = "PRI * HTTP/2.0\r\n\r\nSM\r\n\r\n" +
                   h2::frame(h2::settings, 0, 0, std::string{0, 4} + h2::big_endian(0)); // the initial window
    // Clients use odd stream numbers: 1 to 99 makes 50 requests.
    for (int stream = 1; stream < 100; stream += 2)
        requests += version == Http::Two ? h2::get(stream, path) : fmt::format("GET {} HTTP/1.1\r\n\r\n", path);
    return requests;
}

TEST_P(EitherProtocol, UntakenAnswersShareOneBudgetThatTheGreediestPay)
{
    // Room for five pages, while each of the ten guests asks for 50.
    start({.unsent_bytes = 5 * page_size});
    std::list<Intruder> crowd;
    for (int guest = 0; guest < 10; ++guest)
        crowd.emplace_back(port, GetParam()).send(ask_and_close_the_window(GetParam(), "/page"));
    Phone phone = new_phone();
    // The phone takes what it asks for, so the crowd's answers must be the ones dropped, and each
    // page arrives whole.
    for (int page = 0; page < 20; ++page)
        ASSERT_EQ(phone.call({"/page"}).body.size(), page_size);
    // Larger than the whole budget, yet it passes: shared bytes are not counted, just the small
    // cost of an answer.
    EXPECT_EQ(phone.call({"/copy"}).body.size(), copy->size());
}

TEST_P(EitherProtocol, WhatStandsStillIsDroppedAndWhatMovesOnPasses)
{
    start({.body_pause = 1s, .answer_pause = 1s});
    std::size_t next_rest = 0;
    const auto listen_slowly = [&](const std::string& so_far) {
        if (so_far.size() > next_rest) {
            // Up to 16 rests of 100 ms, one for each 500,000 bytes: about 1.6 s in all, longer
            // than the pause allowed, but no single rest comes near it.
            next_rest += copy->size() / 16;
            std::this_thread::sleep_for(100ms);
        }
        return true;
    };
    EXPECT_EQ(new_phone().call({.path = "/copy", .keep_listening = listen_slowly}).body.size(), copy->size());
    auto streamed = call_aside({"/stream"});
    const auto stream = wait_for(streams);

    Intruder deaf(port, GetParam()), dripping(port, GetParam());
    deaf.send(ask_and_close_the_window(GetParam(), "/copy"));
    // The server must be seen holding the copy first, or the next line could pass before the
    // requests were read.
    EXPECT_TRUE(soon([&] { return copy.use_count() > 1; }));
    EXPECT_TRUE(soon([&] { return copy.use_count() == 1; }));
    if (GetParam() == Http::One) {
        dripping.send("POST / HTTP/1.1\r\nContent-Length: 1000\r\n\r\n");
        // Sending fails once the server has closed the connection.
        EXPECT_TRUE(soon([&] { return !dripping.send("a"); }));
    } else {
        // In HTTP/2 a body that stands still costs its stream and not the connection, so a reset
        // of stream 1 is awaited.
        const std::string reset = h2::frame(h2::reset, 0, 1, h2::big_endian(8));
        dripping.send(h2::greeting() + h2::frame(h2::headers, h2::end_headers, 1, h2::head("POST", "/")));
        EXPECT_TRUE(dripping.hear_until(reset).contains(reset));
        Intruder deaf_to_events(port, Http::Two);
        deaf_to_events.send(ask_and_close_the_window(Http::Two, "/stream"));
        // The second stream kept is the first of this guest's; its greeting cannot leave through
        // the closed window, so it counts as standing still.
        EXPECT_TRUE(soon([&, untaken = wait_for(streams, 2)] { return !untaken->is_open(); }));
    }
    // This one has been silent for longer than the pause, but its client has taken everything:
    // quiet is not the same as stalled.
    EXPECT_TRUE(stream->is_open());
    stream->end();
    EXPECT_TRUE(streamed.get().is_whole);
}

TEST_P(EitherProtocol, StoppingEndsStreamsAndLetsRequestsFinish)
{
    // Far longer than the 10 s allowed below, so the stop must end because the requests have
    // finished and not because time ran out.
    start({.stop_time = 60s});
    Phone idle = new_phone();
    idle.call({});
    const Intruder silent(port, std::nullopt);
    auto streamed = call_aside({"/stream"});
    auto awaited = call_aside({"/later"});
    const Respond respond = wait_for(held);
    wait_for(streams);

    // In a thread of its own, because it blocks until the answer that this test gives further
    // down.
    auto stopped = std::async(std::launch::async, [&] { server.reset(); });
    // The listener is closed before the streams are ended, so from here on a new client must fail
    // to connect.
    EXPECT_TRUE(streamed.get().is_whole);
    EXPECT_EQ(new_phone().call({}).status, 0);
    respond({.body = "in time"});
    EXPECT_EQ(awaited.get().body, "in time");
    EXPECT_EQ(stopped.wait_for(10s), std::future_status::ready);
}

TEST_P(EitherProtocol, StoppingDoesNotWaitForAHandlerThatHangs)
{
    start({.stop_time = 50ms});
    auto awaited = call_aside({"/later"});
    const Respond respond = wait_for(held);
    server.reset();
    EXPECT_EQ(awaited.get().status, 0);
    // The responder has outlived the server, and calling it must do no harm.
    respond({.body = "too late"});
}

TEST_F(ServerTest, ThePortIsNeverSharedAndFreeAtOnce)
{
    // The fixture's server is listening there, and SO_REUSEADDR does not let two listeners share a
    // port.
    EXPECT_EQ(Server::start({.port = port, .certificate = certificate}, {}).error().text,
              "No se pudo abrir el puerto " + std::to_string(port));

    Phone phone(port, Http::One);
    phone.call({});
    char sleep[] = "sleep", seconds[] = "30";
    char* const arguments[]{sleep, seconds, nullptr};
    pid_t child = 0;
    // A child inherits each descriptor that is not marked to close on exec, and this one lives on
    // through the restart.
    ASSERT_EQ(posix_spawnp(&child, sleep, nullptr, nullptr, arguments, environ), 0);
    EXPECT_NO_THROW(start({})); // neither the closed connection nor the child keeps it
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);
    // The old connection went with the old server, so the phone has to make a new one.
    EXPECT_EQ(phone.call({}).body, "fine");
}

TEST_F(ServerTest, AKeyThatDoesNotFitIsAFailure)
{
    // A valid key, but of another certificate.
    certificate.key = prepare_certificate(folder / "otra", "10.0.0.1", "").value().key;
    EXPECT_TRUE(Server::start({.certificate = certificate}, {}).error().text.contains("llave.pem"));
}

TEST_F(ServerTest, BrokenHttp1IsRefusedAndNothingBehindItIsServed)
{
    const std::string chunked = "POST / HTTP/1.1\r\nTransfer-Encoding: chunked\r\n\r\n";
    // It has no line end, so a chunk's line, a trailer or a request line never finishes and must
    // meet a limit.
    const std::string endless(100'000, 'a');
    const std::pair<std::string, std::string> cases[]{
        {"\1\2 nonsense\r\n\r\n", "400"},
        {"POST / HTTP/1.1\r\nContent-Length: 1\r\nContent-Length: 2\r\n\r\n", "400"},
        {"POST / HTTP/1.1\r\nContent-Length: 99999999999999999999999\r\n\r\n", "400"},
        {"POST / HTTP/1.1\r\nContent-Length: 5\r\nTransfer-Encoding: chunked\r\n\r\n0\r\n\r\n", "400"},
        {"POST / HTTP/1.1\r\nTransfer-Encoding: gzip\r\n\r\n", "400"},
        {chunked + "zz\r\n", "400"},
        {chunked + "1;" + endless, "431"},
        {chunked + "0\r\nx: " + endless, "431"},
        {"GET /" + endless, "431"},
    };
    for (const auto& [request, status] : cases) {
        Intruder intruder(port, Http::One);
        // A sound request follows each broken one; were it served, "fine" would be heard.
        intruder.send(request + "GET / HTTP/1.1\r\n\r\n");
        const std::string& heard = intruder.hear_all();
        EXPECT_TRUE(heard.starts_with("HTTP/1.1 " + status) && !heard.contains("fine")) << request.substr(0, 80);
    }
}

TEST_F(ServerTest, PipelinedRequestsAreAnsweredInOrderAndTrailersAreNoHeaders)
{
    // The second and third requests arrive while the first is still held, and their answers have
    // to wait for its own. The last is HTTP/1.0, which ends the connection and lets `hear_all`
    // return.
    Intruder client(port, Http::One);
    client.send("GET /later HTTP/1.1\r\n\r\n"
                "POST /who HTTP/1.1\r\nHost: caja\r\nTransfer-Encoding: chunked\r\n\r\n0\r\nCookie: a=1\r\n\r\n"
                "GET / HTTP/1.0\r\n\r\n");
    wait_for(held)({.body = "first"});
    const std::string& heard = client.hear_all();
    // The brackets are empty because the cookie came after the body, as a trailer.
    EXPECT_TRUE(heard.find("first") < heard.find("caja []") && heard.contains("caja []") && heard.ends_with("fine"))
        << heard;
}

TEST(Http1, AChunkedBodyMayArriveByteByByte)
{
    const Limits limits;
    std::vector<std::string> bodies;
    const auto protocol = speak_http1(
        limits, Accounts(), [&](RequestId, IncomingRequest incoming) { bodies.push_back(incoming.request.body); });
    // Both rounds use one protocol: first an empty body, then one chunk of two bytes.
    for (const std::string chunks : {"", "2\r\nab\r\n"}) {
        for (const char byte : "POST / HTTP/1.1\r\nTransfer-Encoding: chunked\r\n\r\n" + chunks + "0\r\n\r\n")
            protocol->receive({&byte, 1});
        // The next request has its turn once this one is answered and the answer has been
        // produced.
        protocol->answer(0, std::make_unique<OutgoingAnswer>(Answer(), false, nullptr));
        std::string output;
        protocol->produce(output, 1000);
    }
    EXPECT_EQ(bodies, (std::vector<std::string>{"", "ab"}));
}

TEST_F(ServerTest, BrokenFramesEndTheConnection)
{
    // In turn: HTTP/1.1 text where HTTP/2 was agreed, data on stream 0, which belongs to the
    // connection, and a header block that cannot be decoded.
    for (const std::string& bytes :
         {std::string("GET / HTTP/1.1\r\nHost: caja\r\n\r\n"), h2::greeting() + h2::frame(h2::data, 0, 0, "x"),
          h2::greeting() + h2::frame(h2::headers, h2::end_headers, 1, "\xff\xff\xff\xff\xff\xff\xff")}) {
        Intruder intruder(port, Http::Two);
        const auto began = Clock::now();
        intruder.send(bytes);
        EXPECT_TRUE(intruder.is_thrown_out());
        // Sooner than the time for a head, so the fault ended the connection and not the timeout.
        EXPECT_LT(Clock::now() - began, Limits().head_time);
    }
}

TEST_F(ServerTest, ResetStreamsDoNotPileUpHandlers)
{
    Intruder intruder(port, Http::Two);
    std::string flood = h2::greeting();
    // 300 requests, each cancelled at once: the client has no stream left open, but the handlers
    // already started go on.
    for (int stream = 1; stream < 600; stream += 2)
        flood += h2::get(stream, "/later") + h2::cancel(stream);
    // A ping's answer repeats its eight bytes, and frames are read in order: hearing them means
    // that the flood has been read.
    intruder.send(flood + h2::frame(h2::ping, 0, 0, "all read"));
    intruder.hear_until("all read");
    wait_for(held);
    EXPECT_EQ(held.size(), Limits().requests_at_once);

    // The late answers go to streams that no longer exist, but they free the places for new
    // requests.
    for (const Respond& respond : held)
        respond({.body = "to nobody"});
    intruder.send(h2::frame(h2::ping, 0, 0, "answered"));
    intruder.hear_until("answered");
    // Stream numbers must rise, and the flood ended at 599.
    intruder.send(h2::get(601, "/"));
    EXPECT_TRUE(intruder.hear_until("fine").contains("fine"));
}

TEST_F(ServerTest, HandshakeAndHeadHaveTheirTimeButAHandlerHasNone)
{
    start({.head_time = 500ms});
    Intruder slow_body(port, Http::One);
    // The head is complete and half of the body is still to come, so the time for heads no longer
    // applies.
    slow_body.send("POST /later HTTP/1.1\r\nContent-Length: 2\r\n\r\na");
    Intruder between_requests(port, Http::Two);
    between_requests.send(h2::greeting() + h2::get(1, "/"));

    Intruder no_handshake(port, std::nullopt), no_request(port, Http::Two), half_a_head(port, Http::Two);
    // The second request's headers lack the flag that ends them, so its head stays unfinished
    // after an answered request.
    half_a_head.send(h2::greeting() + h2::get(1, "/") + h2::frame(h2::headers, 0, 3, h2::head("GET", "/")));
    Intruder dripping(port, Http::One);
    dripping.send("GET / HTTP/1.1\r\n\r\nGET /");
    // Single bytes keep coming, but they do not renew the time of a head that has begun.
    EXPECT_TRUE(soon([&] { return !dripping.send("a"); }));
    EXPECT_FALSE(dripping.hear_all().contains("HTTP/1.1 4"));
    for (Intruder* late : {&no_handshake, &no_request, &half_a_head})
        EXPECT_TRUE(late->is_thrown_out());

    EXPECT_TRUE(between_requests.is_connected());
    // More than the 500 ms have passed by now, since the late ones above have been thrown out.
    slow_body.send("b");
    wait_for(held)({.body = "waited"});
    EXPECT_TRUE(slow_body.hear_until("waited").contains("waited"));
}

TEST_F(ServerTest, InAFullHouseTheCrowdMakesRoom)
{
    // With 60 s for a head, nobody leaves for being late during the test: whoever goes has been
    // made to.
    start({.head_time = 60s, .connections = 8});
    const Intruder neighbour(port, Http::One, "127.0.0.2");
    Intruder listener(port, Http::One);
    listener.send("GET /stream HTTP/1.1\r\n\r\n");
    listener.hear_until("hello;");
    std::list<Intruder> crowd;
    while (crowd.size() < 40)
        crowd.emplace_back(port, std::nullopt);

    Phone phone(port, Http::Two);
    EXPECT_EQ(phone.call({}).body, "fine");
    EXPECT_TRUE(neighbour.is_connected() && listener.is_connected());
    // Of the eight places the neighbour, the listener and the phone have three, which leaves five
    // for the crowd.
    EXPECT_EQ(std::ranges::count_if(crowd, &Intruder::is_connected), 5);
}

} // namespace

} // namespace tendora::web
