#include "comun/tarea.h"

#include <openssl/crypto.h>

#include <atomic>
#include <system_error>

namespace tendora {

namespace {

/// The program ends while threads still work: OpenSSL must not tidy itself away under them. That can only be asked
/// before its first use.
[[maybe_unused]] const int stays_at_exit = OPENSSL_init_crypto(OPENSSL_INIT_NO_ATEXIT, nullptr);

std::atomic<int> awaited_threads = 0;
thread_local bool works_at_once = false;

void count_out(int weight)
{
    awaited_threads -= weight;
    awaited_threads.notify_all();
}

} // namespace

void wait_for_tasks()
{
    while (const int running = awaited_threads)
        awaited_threads.wait(running);
}

void work_at_once_for_tests(bool on)
{
    works_at_once = on;
}

bool start_thread(std::function<void()> work, AtExit at_exit)
{
    if (works_at_once) {
        work();
        return true;
    }
    const int weight = at_exit == AtExit::Wait ? 1 : 0;
    awaited_threads += weight;
    try {
        std::thread([work = std::move(work), weight]() mutable {
            std::exchange(work, {})(); // what it owns is closed before anybody is told
            count_out(weight);
        }).detach();
        return true;
    } catch (const std::system_error&) {
        count_out(weight);
        return false;
    }
}

} // namespace tendora
