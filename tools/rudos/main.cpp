/// Rough guests at the door of a running till on loopback, one kind after another and then all at once. All the
/// while an administrator must be served and the till's memory stay bounded. Started by tools/web-trial.
#include "pruebas/red/intruso.h"
#include "pruebas/red/marcos.h"

#include <fmt/format.h>

#include <algorithm>
#include <atomic>
#include <fstream>
#include <future>
#include <latch>
#include <list>
#include <sys/resource.h>
#include <thread>
#include <unistd.h>

namespace {

using namespace tendora;
using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;
using Port = std::uint16_t;
using Crowd = std::list<Intruder>;

constexpr long most_mb = 400;
constexpr auto longest_wait = 1s;
constexpr auto longest_wait_in_the_crush = 10s;

const std::string post = "POST /api/entrar HTTP/1.1\r\nHost: caja\r\nContent-Type: application/json\r\n";

Call login(std::string_view name, std::string_view pin)
{
    return {"/api/entrar",
            "POST",
            {"Content-Type: application/json"},
            fmt::format(R"({{"nombre":"{}","nip":"{}"}})", name, pin)};
}

void repeat_for(Clock::duration time, int guests, const std::function<void()>& misbehave)
{
    std::vector<std::jthread> threads;
    while (std::ssize(threads) < guests)
        threads.emplace_back([&, end = Clock::now() + time] {
            while (Clock::now() < end)
                misbehave();
        });
}

// Each kind of guest gives whether the server treated it as it should.

bool stay_silent(Port port)
{
    Crowd crowd;
    const std::optional<Http> kinds[]{std::nullopt, Http::One, Http::Two};
    while (crowd.size() < 500)
        crowd.emplace_back(port, kinds[crowd.size() % 3]);
    std::this_thread::sleep_for(11s);
    return std::ranges::none_of(crowd, &Intruder::is_connected);
}

bool send_a_byte_a_second(Port port)
{
    Crowd crowd;
    while (crowd.size() < 500)
        crowd.emplace_back(port, Http::One);
    for (const char byte : post.substr(0, 11)) {
        for (Intruder& guest : crowd)
            guest.send({&byte, 1});
        std::this_thread::sleep_for(1s);
    }
    return std::ranges::none_of(crowd, &Intruder::is_connected);
}

bool never_finish_large_bodies(Port port)
{
    const std::string request = post + "Content-Length: 2000000\r\n\r\n" + std::string(1'900'000, ' ');
    Crowd crowd;
    while (crowd.size() < 500)
        crowd.emplace_back(port, Http::One).send(request);
    return crowd.back().hear_all().starts_with("HTTP/1.1 503");
}

bool overfill_the_house(Port port)
{
    const std::string request = post + "Content-Length: 70000\r\n\r\n" + std::string(60'000, ' ');
    Crowd crowd;
    while (crowd.size() < 900)
        crowd.emplace_back(port, Http::One).send(request);
    return std::ranges::count_if(crowd, &Intruder::is_connected) <= 384;
}

bool send_bodies_too_large(Port port)
{
    std::atomic<bool> all_refused = true;
    repeat_for(3s, 4, [&] {
        for (const Http version : {Http::One, Http::Two}) {
            Call call = login(std::string(3'000'000, 'a'), "1");
            for (const char* header : {"Expect:", "Transfer-Encoding: chunked"}) {
                call.headers.push_back(header);
                if (Phone(port, version).call(call).status != 413)
                    all_refused = false;
            }
        }
    });
    return all_refused;
}

bool break_chunks_and_frames(Port port)
{
    const std::string chunked = post + "Transfer-Encoding: chunked\r\n\r\n";
    std::string endless_head = h2::greeting() + h2::frame(h2::headers, 0, 1, h2::head("GET", "/"));
    while (endless_head.size() < 1'000'000)
        endless_head += h2::frame(h2::continuation, 0, 1, h2::field("x", std::string(100, 'a')));
    const std::pair<Http, std::string> requests[]{
        {Http::One, chunked + "zz\r\n"},
        {Http::One, chunked + "1;" + std::string(1'000'000, 'a')},
        {Http::Two, h2::greeting() + h2::frame(h2::data, 0, 0, "x")},
        {Http::Two, h2::greeting() + std::string(1000, '\xff')},
        {Http::Two, endless_head},
    };
    std::atomic<bool> all_thrown_out = true;
    repeat_for(3s, 4, [&] {
        for (const auto& [version, bytes] : requests) {
            Intruder guest(port, version);
            guest.send(bytes);
            if (!guest.is_thrown_out())
                all_thrown_out = false;
        }
    });
    return all_thrown_out;
}

bool open_and_reset_streams(Port port)
{
    const std::string cookie = h2::field("cookie", "tnw_sesion=" + std::string(64, '0'));
    std::string flood = h2::greeting();
    for (int stream = 1; stream < 10'000; stream += 2)
        flood += h2::get(stream, "/api/yo", cookie) + h2::cancel(stream);
    repeat_for(5s, 4, [&] { Intruder(port, Http::Two).send(flood); });
    return Phone(port, Http::Two).call({}).status == 200;
}

bool ask_and_never_listen(Port port)
{
    std::string many_streams = h2::greeting(), many_requests;
    for (int stream = 1; stream < 200; stream += 2) {
        many_streams += h2::get(stream, "/a/app.js");
        many_requests += "GET /a/app.js HTTP/1.1\r\nHost: caja\r\n\r\n";
    }
    Crowd crowd;
    while (crowd.size() < 400) {
        crowd.emplace_back(port, Http::Two).send(many_streams);
        if (crowd.size() % 10 == 1) // Each of these fills megabytes of the kernel's buffers.
            crowd.emplace_back(port, Http::One).send(many_requests);
    }
    std::this_thread::sleep_for(2s);
    return Phone(port, Http::Two).call({}).status == 200;
}

/// Four are told that they are wrong; the fifth starts the lock.
bool guess_200_at_once(Port port)
{
    std::atomic<int> wrong = 0, locked = 0;
    std::latch ready(200);
    std::vector<std::jthread> guessers;
    for (int guess = 0; guess < 200; ++guess)
        guessers.emplace_back([&, guess] {
            Phone phone(port, guess % 2 ? Http::One : Http::Two);
            phone.call({});
            ready.arrive_and_wait();
            const long status = phone.call(login("Nadie", std::to_string(9000 + guess))).status;
            wrong += status == 401;
            locked += status == 429;
        });
    guessers.clear();
    return wrong == 4 && locked == 196;
}

/// An employee's session, who asks for large pages on many streams and takes nothing of them.
bool ask_for_pages_and_never_listen(const std::string& session, Port port)
{
    std::string requests =
        "PRI * HTTP/2.0\r\n\r\nSM\r\n\r\n" +
        h2::frame(h2::settings, 0, 0, std::string{0, 4} + h2::big_endian(0)); // the initial window
    for (int stream = 1; stream < 200; stream += 2)
        requests += h2::get(stream, "/api/apartados?filtro=todos", h2::field("cookie", session));
    Crowd crowd;
    while (crowd.size() < 60)
        crowd.emplace_back(port, Http::Two).send(requests);
    std::this_thread::sleep_for(20s);
    return true;
}

/// Two bytes of such a body become fifty, were it built before it is known that she is no administrator.
bool send_nested_bodies(const std::string& session, Port port)
{
    std::string body = R"({"datos":[[])";
    while (body.size() < 2'000'000)
        body += ",[]";
    const Call call{"/api/admin/cliente_guardar",
                    "POST",
                    {"Content-Type: application/json", "Cookie: " + session},
                    body + "]}"};
    std::atomic<bool> all_refused = true;
    repeat_for(5s, 16, [&] {
        const long status = Phone(port, Http::Two).call(call).status;
        if (status != 403 && status != 503)
            all_refused = false;
    });
    return all_refused;
}

std::string fields_of(std::size_t bytes)
{
    std::string fields;
    while (fields.size() < bytes)
        fields += h2::field("x-a", std::string(100, 'a'));
    return fields;
}

bool never_finish_long_heads_and_names(Port port)
{
    std::string requests = h2::greeting();
    const std::string head = h2::head("POST", "/api/entrar") + fields_of(15'000);
    for (int stream = 1; stream < 200; stream += 2)
        requests += h2::frame(h2::headers, h2::end_headers, stream, head);
    Crowd crowd;
    while (crowd.size() < 300)
        crowd.emplace_back(port, Http::Two).send(requests);

    std::string name;
    while (name.size() < 1'900'000)
        name += "a ";
    repeat_for(5s, 16, [&] { Phone(port, Http::Two).call(login(name, "1")); });
    return true;
}

/// They go on by a byte a second.
bool hold_the_shared_budget(Port port)
{
    const std::string request = post + "Content-Length: 2000000\r\n\r\n" + std::string(1'900'000, ' ');
    Crowd crowd;
    while (crowd.size() < 38)
        crowd.emplace_back(port, Http::One).send(request);
    for (int second = 0; second < 12; ++second) {
        for (Intruder& guest : crowd)
            guest.send(" ");
        std::this_thread::sleep_for(1s);
    }
    return std::ranges::none_of(crowd, &Intruder::is_connected);
}

/// From six addresses at a time, as a tunnel tells them. Each is locked soon, so others follow.
bool flood_with_logins(Port port)
{
    const std::string body = R"({"nombre":"Nadie","nip":"1"})";
    std::atomic<int> round = 0;
    repeat_for(10s, 6, [&] {
        const std::string from = fmt::format("10.9.{}.{}", round / 250, round % 250);
        ++round;
        std::string requests = h2::greeting();
        for (int stream = 1; stream < 200; stream += 2)
            requests += h2::frame(h2::headers, h2::end_headers, stream,
                                  h2::head("POST", "/api/entrar") + h2::field("content-type", "application/json") +
                                      h2::field("cf-connecting-ip", from)) +
                        h2::frame(h2::data, h2::end_stream, stream, body);
        Crowd crowd;
        while (crowd.size() < 3)
            crowd.emplace_back(port, Http::Two).send(requests);
        std::this_thread::sleep_for(500ms);
    });
    return true;
}

long resident_mb(const std::string& process)
{
    long size = 0, resident_pages = 0;
    std::ifstream("/proc/" + process + "/statm") >> size >> resident_pages;
    return resident_pages / 256;
}

/// An administrator's phone, at an address of its own, and with it her second computer.
class Admin {
public:
    Admin(Port port, std::string_view name, std::string_view pin) : m_phone(port, Http::Two), m_pin(pin)
    {
        m_is_in = ask(login(name, pin)) == 200;
    }

    bool is_in() const { return m_is_in; }

    /// A page, a list of changes of 100 KB, and the answer to a request of the till's, which is over by now.
    bool is_served()
    {
        const std::string json = "Content-Type: application/json";
        return ask({"/api/yo"}) == 200 &&
               ask({"/api/cambios", "POST", {json}, "[" + std::string(100'000, ' ') + "]"}) == 200 &&
               ask({"/api/permisos/1", "POST", {json}, fmt::format(R"({{"aceptar":true,"nip":"{}"}})", m_pin)}) ==
                   409;
    }

private:
    long ask(Call call)
    {
        call.headers.push_back("CF-Connecting-IP: 192.168.1.20");
        return m_phone.call(call).status;
    }

    Phone m_phone;
    std::string m_pin;
    bool m_is_in = false;
};

using Visit = std::function<bool(Port)>;

struct Trial {
    Port port;
    std::string till;
    Admin admin;
    bool all_held = true;

    void receive(std::string_view name, const Visit& visit, Clock::duration patience)
    {
        auto treated_right = std::async(std::launch::async, [&] {
            setpriority(PRIO_PROCESS, gettid(), 15); // Real guests bring their own processors.
            return visit(port);
        });
        long memory = 0, calls = 0, served = 0;
        Clock::duration slowest{};
        do {
            const auto asked = Clock::now();
            served += admin.is_served();
            ++calls;
            slowest = std::max(slowest, Clock::now() - asked);
            memory = std::max(memory, resident_mb(till));
        } while (treated_right.wait_for(20ms) != std::future_status::ready);

        const bool held = served == calls && slowest < patience && memory < most_mb;
        const std::string_view verdict = !treated_right.get() ? "TREATED WRONGLY" : held ? "ok" : "FAILED";
        fmt::print("{:<38} phone served {:>3}/{:<3} slowest {:>4} ms   memory {:>4} MiB   {}\n", name, served,
                   calls, slowest / 1ms, memory, verdict);
        std::fflush(stdout);
        all_held = all_held && verdict == "ok";
    }
};

} // namespace

int main(int count, char** arguments)
{
    if (count != 7) {
        fmt::print(stderr, "usage: tendora_rudos PORT PROCESS ADMIN PIN EMPLOYEE PIN\n");
        return 2;
    }
    const Port port = std::atoi(arguments[1]);
    Trial trial{port, arguments[2], Admin(port, arguments[3], arguments[4])};
    const std::string head = Phone(port, Http::Two).call(login(arguments[5], arguments[6])).head;
    const std::size_t cookie = head.find("tnw_sesion=");
    if (!trial.admin.is_in() || cookie == head.npos) {
        fmt::print(stderr, "The phones could not log in.\n");
        return 1;
    }
    const std::string session = head.substr(cookie, head.find(';', cookie) - cookie);

    const std::pair<std::string_view, Visit> guests[]{
        {"500 that send nothing", stay_silent},
        {"500 that send a byte a second", send_a_byte_a_second},
        {"500 large bodies never finished", never_finish_large_bodies},
        {"38 of them that drip on", hold_the_shared_budget},
        {"900 small bodies never finished", overfill_the_house},
        {"long heads never finished, long names", never_finish_long_heads_and_names},
        {"bodies too large", send_bodies_too_large},
        {"nested bodies", std::bind_front(send_nested_bodies, session)},
        {"broken chunks and frames", break_chunks_and_frames},
        {"streams opened and reset", open_and_reset_streams},
        {"400 that ask and never listen", ask_and_never_listen},
        {"60 that ask for pages and never listen", std::bind_front(ask_for_pages_and_never_listen, session)},
        {"200 logins at once", guess_200_at_once},
        {"a flood of logins", flood_with_logins},
    };
    for (const auto& [name, visit] : guests)
        trial.receive(name, visit, longest_wait);

    const auto come_together = [&](Port) {
        std::vector<std::jthread> together;
        for (const auto& [name, visit] : guests)
            together.emplace_back([&, visit] { visit(port); }); // Each spoils the others' manners.
        return true;
    };
    trial.receive("all of them at once", come_together, longest_wait_in_the_crush);
    return trial.all_held ? 0 : 1;
}
