/// For tests: a CUPS of their own, and a printer at the end of a socket that keeps what it is sent.
#pragma once

#include "plataforma/impresoras.h"

#include <cups/cups.h>
#include <gtest/gtest.h>

#include <arpa/inet.h>
#include <atomic>
#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <poll.h>
#include <spawn.h>
#include <string>
#include <sys/socket.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>
#include <vector>

namespace tendora {

/// Off, and so refusing connections, until `turn_on`.
class TestPrinter {
public:
    // What happens to a connection once its sender has finished: closed straight away, or held
    // open until the printer is destroyed.
    enum class Closing { WithSender, Never };

    // Port 0 lets the system pick a free one, which `getsockname` then reads back. The socket is
    // bound but does not listen yet, so the address is already known and reserved while
    // connections to it are refused.
    explicit TestPrinter(Closing closing = Closing::WithSender) : m_closing(closing)
    {
        sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
        socklen_t length = sizeof address;
        if (bind(m_socket, reinterpret_cast<sockaddr*>(&address), length) != 0 ||
            getsockname(m_socket, reinterpret_cast<sockaddr*>(&address), &length) != 0)
            ADD_FAILURE() << "no port for the printer";
        m_port = ntohs(address.sin_port);
    }

    // The thread must be joined before anything is closed, since it uses the socket and fills
    // `m_kept_open` without a lock. A printer that was never turned on has no thread to join.
    ~TestPrinter()
    {
        m_ending = true;
        if (m_thread.joinable())
            m_thread.join();
        for (const int connection : m_kept_open)
            close(connection);
        close(m_socket);
    }

    TestPrinter(const TestPrinter&) = delete;
    TestPrinter& operator=(const TestPrinter&) = delete;

    // To be called once at most: assigning to `m_thread` while it still runs would end the
    // program.
    void turn_on()
    {
        listen(m_socket, 8);
        m_thread = std::thread([this] { receive(); });
    }

    std::string address() const { return "socket://127.0.0.1:" + std::to_string(m_port); }

    /// Everything that came, once there are at least that many bytes, or two seconds have passed.
    std::vector<std::uint8_t> received(std::size_t expected)
    {
        // A hundred waits of 20 ms make the two seconds. The lock is released before each wait, so
        // that the thread can add bytes meanwhile; on running out of time, the caller gets what
        // there is, even if it is too little.
        for (int tries = 0;; ++tries) {
            {
                const std::lock_guard lock(m_mutex);
                if (m_received.size() >= expected || tries == 100)
                    return m_received;
            }
            usleep(20'000);
        }
    }

private:
    void receive()
    {
        while (!m_ending) {
            pollfd waiting{m_socket, POLLIN, 0};
            // Gives up after 20 ms to look at `m_ending` again, as a blocking `accept` would never
            // notice it.
            if (::poll(&waiting, 1, 20) != 1)
                continue;
            const int connection = accept(m_socket, nullptr, nullptr);
            std::uint8_t bytes[4096];
            // Reads until the sender ends its side, so one connection is served at a time and the
            // destructor waits for a sender that is still connected.
            for (ssize_t count; (count = read(connection, bytes, sizeof bytes)) > 0;) {
                const std::lock_guard lock(m_mutex);
                m_received.insert(m_received.end(), bytes, bytes + count);
            }
            if (m_closing == Closing::Never)
                m_kept_open.push_back(connection);
            else
                close(connection);
        }
    }

    Closing m_closing;
    int m_socket = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    int m_port = 0;
    std::atomic<bool> m_ending = false;
    std::thread m_thread;
    std::mutex m_mutex;
    std::vector<std::uint8_t> m_received;
    std::vector<int> m_kept_open;
};

// One queue of `printers.conf`. The fields are written there as they stand, with `address` as the
// device URI, which `TestPrinter::address` can supply.
struct TestQueue {
    std::string name;
    std::string address;
    bool accepting = true;
    std::string state = "Idle";
};

/// A cupsd with its own folder, to which this process prints while it lives.
class TestCups {
public:
    // Writes the whole configuration, points this process at the new socket and only then starts
    // cupsd.
    explicit TestCups(const std::vector<TestQueue>& queues)
    {
        std::string name = std::filesystem::temp_directory_path() / "tendora_cups_XXXXXX";
        m_folder = mkdtemp(name.data());
        // The part of CUPS that sends the bytes runs as another user.
        std::filesystem::permissions(m_folder, std::filesystem::perms{0755});
        std::filesystem::create_directory(m_folder / "conf");

        std::ofstream(m_folder / "files.conf")
            << "ServerRoot " << (m_folder / "conf").string() << "\nRequestRoot " << (m_folder / "spool").string()
            << "\nCacheDir " << (m_folder / "cache").string() << "\nStateDir " << (m_folder / "state").string()
            << "\nErrorLog " << (m_folder / "log").string() << "\nAccessLog /dev/null\nPageLog /dev/null\n";
        std::ofstream(m_folder / "cupsd.conf") << "Listen " << socket_path() << "\nBrowsing No\nWebInterface No\n";
        std::ofstream printers(m_folder / "conf/printers.conf");
        // With `abort-job`, a job that cannot be delivered is dropped, and neither stops the queue
        // nor is tried again.
        for (const TestQueue& queue : queues)
            printers << "<Printer " << queue.name << ">\nDeviceURI " << queue.address << "\nState " << queue.state
                     << "\nAccepting " << (queue.accepting ? "Yes" : "No")
                     << "\nErrorPolicy abort-job\n</Printer>\n";
        // Flushes the file before cupsd reads it. The two streams above are temporaries, closed at
        // the end of their statements.
        printers.close();

        setenv("CUPS_SERVER", socket_path().c_str(), 1);
        cupsSetServer(socket_path().c_str()); // this thread may have read the variable before
        start();
    }

    ~TestCups()
    {
        stop();
        std::filesystem::remove_all(m_folder);
    }

    TestCups(const TestCups&) = delete;
    TestCups& operator=(const TestCups&) = delete;

    // Can be called again after `stop`, with the same folder and queues. It is a function of its
    // own because `FAIL` returns from where it stands, which a constructor does not allow.
    void start()
    {
        const std::string config = m_folder / "cupsd.conf";
        const std::string files = m_folder / "files.conf";
        // `-f` keeps cupsd in the foreground, so `m_process` is the server itself and `stop` can
        // signal it and wait for it.
        const char* const arguments[] = {"cupsd", "-f", "-c", config.c_str(), "-s", files.c_str(), nullptr};
        if (posix_spawn(&m_process, "/usr/sbin/cupsd", nullptr, nullptr, const_cast<char* const*>(arguments),
                        environ) != 0)
            FAIL() << "cupsd does not start";
        // The process exists before its socket answers; this asks up to 500 times, 20 ms apart,
        // about ten seconds.
        for (int tries = 0; tries < 500 && !list_printers(); ++tries)
            usleep(20'000);
        EXPECT_TRUE(list_printers()) << "cupsd does not answer";
    }

    void stop()
    {
        if (m_process > 0) {
            kill(m_process, SIGTERM);
            // Waits until cupsd is gone, so that it no longer writes to the folder when the
            // destructor removes it.
            waitpid(m_process, nullptr, 0);
        }
        // Makes a second `stop` harmless, as when the destructor follows one made by the test.
        m_process = 0;
    }

private:
    std::string socket_path() const { return m_folder / "cups.sock"; }

    std::filesystem::path m_folder;
    pid_t m_process = 0;
};

} // namespace tendora
