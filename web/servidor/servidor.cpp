/// The waiting: a listening socket, and two threads that each look after their share of the connections.
#include "web/servidor/servidor.h"

#include "web/servidor/asientos.h"
#include "web/servidor/conexion.h"
#include "web/servidor/pool.h"

#include <arpa/inet.h>
#include <boost/asio/executor_work_guard.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/posix/stream_descriptor.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/steady_timer.hpp>
#include <cerrno>
#include <csignal>
#include <netinet/tcp.h>
#include <thread>
#include <unordered_map>

namespace tendora::web {

namespace {

namespace asio = boost::asio;
using namespace std::chrono_literals;
using boost::system::error_code;
using Socket = asio::posix::stream_descriptor;
using Clock = Connection::Clock;

// Sockets are opened here and not by Asio, whose own would be inherited: a browser started by the till, or the next
// version of the program, would keep the port busy.
constexpr int socket_flags = SOCK_CLOEXEC | SOCK_NONBLOCK;

/// The kernel would keep megabytes for each slow client, and ask for more so seldom that the answer would seem to
/// stand still.
constexpr int most_unsent_in_kernel = 128 << 10;

// A refusal by the system is ignored: the socket then goes on with the setting it had.
void set_option(int socket, int level, int option, int value = 1)
{
    setsockopt(socket, level, option, &value, sizeof value);
}

/// One thread and its connections. Only `context`, `run`, `visit` and `stop` are for other threads.
class Loop {
public:
    /// `relieve` is told of the guest, perhaps another loop's, who shall lose answers.
    Loop(const Site& site, Seats& seats, std::function<void(Seats::Loss)> relieve)
        : m_site(site), m_seats(seats), m_relieve(std::move(relieve)), m_thread([this] { work(); })
    {
    }

    ~Loop() { stop(); }

    asio::io_context& context() { return m_context; }
    // Queues the work and returns, even in the loop's own thread, so the caller's step ends before
    // the work begins.
    void run(auto work) { asio::post(m_context, std::move(work)); }

    // Can be called twice, as the server and the destructor do, but not from the loop's own
    // thread, which it joins.
    void stop()
    {
        {
            // Emptied first: an errand that holds the lock finishes queueing, and a later one
            // finds no loop and is dropped.
            const std::lock_guard lock(m_mailbox->mutex);
            m_mailbox->loop = nullptr;
        }
        m_context.stop();
        if (m_thread.joinable())
            m_thread.join();
    }

    // Runs in the loop's thread, like everything that touches `m_guests`, which has no lock.
    void welcome(SeatId id, Socket socket, std::string peer)
    {
        // Other threads may call this at any time, so it keeps the mailbox and not the loop. The
        // lock is held while the errand is queued, or the loop could end between the check and the
        // call.
        auto post = [mailbox = m_mailbox, id](Connection::Errand errand) {
            const std::lock_guard lock(mailbox->mutex);
            if (mailbox->loop)
                mailbox->loop->visit(id, std::move(errand));
        };
        m_guests.try_emplace(id, m_site, std::move(socket), std::move(peer), std::move(post));
        // The client may have sent something already, so there is a first attempt before any wait
        // is set up.
        advance(id, true);
    }

    void visit(SeatId id, Connection::Errand errand)
    {
        run([this, id, errand = std::move(errand)] {
            attend(id, [&](Guest& guest) {
                errand(guest.connection);
                // The errand only changes the connection; the turn that follows advances it and
                // sets up its next wait.
                give_turn(id, guest);
            });
        });
    }

    void wind_down()
    {
        // `visit` queues and does not run, so no guest is erased while this walks the map.
        for (const auto& [id, guest] : m_guests)
            visit(id, &Connection::wind_down);
    }

    void close(SeatId id)
    {
        // The socket closes before the seat is given back, so a newcomer cannot take the seat
        // while the old descriptor is still open. Waits that were pending come back with an error
        // and find no guest.
        m_guests.erase(id);
        m_seats.give_back(id);
    }

private:
    // The order of the members matters: the timer takes its executor from the socket, and the
    // connection its descriptor. Destroyed in reverse, the connection goes while the descriptor is
    // still open.
    struct Guest {
        Guest(const Site& site, Socket its_socket, std::string peer, Connection::Post post)
            : socket(std::move(its_socket)), timer(socket.get_executor(), Clock::time_point::max()),
              connection(site, socket.native_handle(), std::move(peer), std::move(post))
        {
        }

        Socket socket;
        asio::steady_timer timer;
        Connection connection;
        std::size_t unsent = 0; ///< as the seats know it
        // Each flag says that a handler of its kind is pending, so that a second one is not queued
        // beside it.
        bool awaits_input = false;
        bool awaits_room = false;
        bool awaits_turn = false;
    };

    /// What handlers and streams keep of the loop, which they may outlive.
    struct Mailbox {
        explicit Mailbox(Loop* its_loop) : loop(its_loop) {}
        std::mutex mutex;
        Loop* loop;
    };

    void work()
    {
        name_web_thread();
        sigset_t broken_pipe;
        sigemptyset(&broken_pipe);
        sigaddset(&broken_pipe, SIGPIPE);
        // Writing to a client that has left would raise SIGPIPE and end the whole program;
        // blocked, it leaves just the failed write.
        pthread_sigmask(SIG_BLOCK, &broken_pipe, nullptr);

        // Without it `run` would return as soon as nothing was pending, as before the first
        // client.
        const auto stays_without_work = asio::make_work_guard(m_context);
        // After an exception the context can be run again, and the handlers still queued are not
        // lost.
        while (!m_context.stopped()) {
            try {
                m_context.run();
            } catch (...) { // Out of memory, say: the till goes on selling.
            }
        }
    }

    /// A guest can be gone by the time something happens for it, so it is always looked up.
    void attend(SeatId id, auto&& work)
    {
        const auto found = m_guests.find(id);
        if (found == m_guests.end())
            return;
        // A failure costs this guest its connection and leaves the others alone. `work` may also
        // close the guest itself, so `found` is not used after it.
        try {
            work(found->second);
        } catch (...) {
            close(id);
        }
    }

    void advance(SeatId id, bool has_input)
    {
        attend(id, [&](Guest& guest) {
            const Connection::Wait wait = guest.connection.advance(has_input);
            // `close` destroys `guest`, so nothing may follow it here.
            if (wait == Connection::Wait::Over)
                return close(id);
            if (guest.connection.take_news_of_answer())
                m_seats.note_answer(id, guest.connection.has_stream());
            note_unsent(id, guest);
            if (wait == Connection::Wait::Input)
                await(id, guest, Socket::wait_read, &Guest::awaits_input);
            else if (wait == Connection::Wait::Room)
                await(id, guest, Socket::wait_write, &Guest::awaits_room);
            else if (wait == Connection::Wait::Turn)
                give_turn(id, guest);
            // The timer is only ever brought forward: setting it for every request is costly.
            if (guest.connection.deadline() < guest.timer.expiry())
                set_timer(id, guest);
        });
    }

    void note_unsent(SeatId id, Guest& guest)
    {
        const std::size_t unsent = guest.connection.unsent_bytes();
        // The seats hear only of changes. The loser they name may belong to the other loop, which
        // is why `m_relieve` queues an errand and drops nothing here.
        if (std::exchange(guest.unsent, unsent) != unsent)
            if (const auto loser = m_seats.note_unsent(id, unsent, m_site.limits.unsent_bytes))
                m_relieve(*loser);
    }

    void await(SeatId id, Guest& guest, Socket::wait_type what, bool Guest::* awaits)
    {
        // The error is not looked at: a broken socket shows itself when the connection next
        // advances, and a cancelled wait finds its guest gone.
        if (!std::exchange(guest.*awaits, true))
            guest.socket.async_wait(what, [=, this](error_code) { resume(id, awaits); });
    }

    /// After the errands that are already queued, so that their answers leave together.
    void give_turn(SeatId id, Guest& guest)
    {
        // With three errands queued, the first puts the turn behind the other two, and these find
        // the flag set: one advance serves all three.
        if (!std::exchange(guest.awaits_turn, true))
            run([this, id] { resume(id, &Guest::awaits_turn); });
    }

    void resume(SeatId id, bool Guest::* awaited)
    {
        // Cleared before advancing, or the wait that `advance` may ask for again would be taken
        // for pending.
        attend(id, [&](Guest& guest) { guest.*awaited = false; });
        // A ready socket counts as possible input, whether reading or writing was awaited; a turn
        // does not.
        advance(id, awaited != &Guest::awaits_turn);
    }

    void set_timer(SeatId id, Guest& guest)
    {
        // Setting the time cancels the earlier wait, whose handler then sees the error and does
        // nothing.
        guest.timer.expires_at(guest.connection.deadline());
        guest.timer.async_wait([this, id](error_code cancelled) {
            if (!cancelled)
                attend(id, [&](Guest& late) { look_at_deadline(id, late); });
        });
    }

    void look_at_deadline(SeatId id, Guest& guest)
    {
        // The deadline may have moved on since the timer was set: set for second 10 with the
        // deadline now at 25, it is simply set again.
        if (Clock::now() < guest.connection.deadline())
            return set_timer(id, guest);
        if (guest.connection.outlives_deadline()) {
            // The connection may have changed in outliving its deadline, so it gets a turn to send
            // and to choose its next wait.
            give_turn(id, guest);
            return set_timer(id, guest);
        }
        guest.connection.wind_down(); // One try at saying goodbye.
        guest.connection.advance(false);
        close(id);
    }

    const Site& m_site;
    Seats& m_seats;
    const std::function<void(Seats::Loss)> m_relieve;
    const std::shared_ptr<Mailbox> m_mailbox = std::make_shared<Mailbox>(this);
    asio::io_context m_context{1};
    std::unordered_map<SeatId, Guest> m_guests;
    // Last, because the thread starts at once and uses the members above.
    std::thread m_thread;
};

// Accepts clients in the first loop's thread and hands each one to the loop that its seat number
// picks. From then on the other threads reach a guest only through that loop's queue.
class RunningServer final : public Server {
public:
    explicit RunningServer(Site site) : m_site(std::move(site)) {}

    ~RunningServer() override
    {
        // In the listener's thread, so that no connection is accepted behind the back of the wind-down.
        m_loops[0].run([this] {
            error_code ignored;
            // Closing ends the pending wait; its handler sees the closed listener and does not
            // wait again.
            m_listener.close(ignored);
            for (Loop& loop : m_loops)
                loop.run([&loop] { loop.wind_down(); });
        });
        // Returns when the last guest has gone, or after `stop_time` with some still there.
        m_seats.wait_until_empty(m_site.limits.stop_time);
        // Both threads have ended before either loop is destroyed, since each can send errands to
        // the other.
        for (Loop& loop : m_loops)
            loop.stop();
    }

    // After a false result `start` looks at errno, so nothing should be called in between.
    bool listen_on(const std::string& address, std::uint16_t port)
    {
        sockaddr_in place{.sin_family = AF_INET, .sin_port = htons(port)};
        socklen_t size = sizeof place;
        const int listener = socket(AF_INET, SOCK_STREAM | socket_flags, 0);
        if (listener < 0 || !adopt(m_listener, listener))
            return false;
        set_option(listener, SOL_SOCKET, SO_REUSEADDR); // For the last run's closed connections; it shares nothing.
        if (inet_pton(AF_INET, address.c_str(), &place.sin_addr) != 1 ||
            bind(listener, reinterpret_cast<sockaddr*>(&place), size) != 0 || listen(listener, SOMAXCONN) != 0 ||
            getsockname(listener, reinterpret_cast<sockaddr*>(&place), &size) != 0)
            return false;
        // Read back from the socket, because for port 0 the system has chosen one.
        m_port = ntohs(place.sin_port);
        m_loops[0].run([this] { await_client(); });
        return true;
    }

    std::uint16_t port() const override { return m_port; }

private:
    // Takes over the descriptor in either case: on failure it is closed here, and the caller must
    // not close it again.
    static bool adopt(Socket& socket, int descriptor)
    {
        error_code error;
        if (socket.assign(descriptor, error))
            close(descriptor);
        return !error;
    }

    void relieve(Seats::Loss loss)
    {
        loop_of(loss.id).visit(loss.id, [=](Connection& guest) { guest.drop_answers(loss.bytes); });
    }

    // Seat 6 belongs to loop 0 and seat 7 to loop 1. The number alone decides, so any thread can
    // find a guest's loop without a lock.
    Loop& loop_of(SeatId id) { return m_loops[id % std::size(m_loops)]; }

    void await_client()
    {
        // Each way on from here starts one new wait or pause, so there is a single chain of
        // accepting. In a full house the client stays in the kernel's queue meanwhile.
        m_listener.async_wait(Socket::wait_read, [this](error_code) {
            if (!m_listener.is_open())
                return;
            if (m_seats.taken() >= m_site.limits.connections)
                make_room();
            else if (accept_client())
                await_client();
            else
                await_client_after(100ms); // Out of descriptors, it would spin.
        });
    }

    void await_client_after(Clock::duration pause)
    {
        m_pause.expires_after(pause);
        m_pause.async_wait([this](error_code) { await_client(); });
    }

    void make_room()
    {
        // The guest is closed in its own loop's thread, so its seat is not free yet on return;
        // hence the short pause before looking again.
        if (const auto id = m_seats.choose_to_leave())
            loop_of(*id).run([this, id] { loop_of(*id).close(*id); });
        await_client_after(1ms);
    }

    bool accept_client()
    {
        sockaddr_in from{};
        socklen_t size = sizeof from;
        const int client =
            accept4(m_listener.native_handle(), reinterpret_cast<sockaddr*>(&from), &size, socket_flags);
        // The client left before it was accepted: nothing is wrong, and the next can be awaited
        // without a pause.
        if (client < 0)
            return errno == EAGAIN || errno == ECONNABORTED;
        // Small pieces, such as a stream's events, leave without waiting for earlier ones to be
        // acknowledged.
        set_option(client, IPPROTO_TCP, TCP_NODELAY);
        set_option(client, IPPROTO_TCP, TCP_NOTSENT_LOWAT, most_unsent_in_kernel);
        char peer[INET_ADDRSTRLEN]{};
        inet_ntop(AF_INET, &from.sin_addr, peer, sizeof peer);

        const SeatId id = m_seats.take(peer);
        Loop& loop = loop_of(id);
        // Tied to the context of the guest's loop, so that its handlers run in that thread and not
        // in the listener's.
        Socket socket(loop.context());
        if (!adopt(socket, client)) {
            m_seats.give_back(id);
            return false;
        }
        // The socket can be moved but not copied, so the work must be mutable to pass it on.
        loop.run([&loop, id, socket = std::move(socket), address = std::string(peer)]() mutable {
            loop.welcome(id, std::move(socket), std::move(address));
        });
        return true;
    }

    // The loops refer to the site and the seats, and the listener and its pause use the first
    // loop's context: each must be declared before what uses it.
    const Site m_site;
    Seats m_seats;
    Loop m_loops[2]{{m_site, m_seats, std::bind_front(&RunningServer::relieve, this)},
                    {m_site, m_seats, std::bind_front(&RunningServer::relieve, this)}};
    Socket m_listener{m_loops[0].context()};
    asio::steady_timer m_pause{m_loops[0].context()};
    std::uint16_t m_port = 0;
};

} // namespace

Result<std::unique_ptr<Server>> Server::start(ServerOptions options, Service service)
try {
    // A certificate or key that cannot be used returns its error from here, before any thread is
    // started.
    TlsContext tls = TRY(make_tls_context(options.certificate));
    auto server = std::make_unique<RunningServer>(
        Site{std::move(tls), std::move(service), std::move(options.refusal_headers), options.limits});
    if (!server->listen_on(options.address, options.port)) {
        if (errno == EACCES)
            return invalid("El sistema se reserva el puerto " + std::to_string(options.port) +
                           ". En config.toml pon otro, como 8443.");
        return std::unexpected(
            AppError{.text = "No se pudo abrir el puerto " + std::to_string(options.port), .code = EADDRINUSE});
    }
    return server;
} catch (const std::exception& failure) {
    // A thread that cannot be started, for one, arrives here as an exception from the server's
    // constructor.
    return invalid(std::string("No se pudo arrancar el servidor: ") + failure.what());
}

} // namespace tendora::web
