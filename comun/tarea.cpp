#include "comun/tarea.h"

#include <atomic>
#include <system_error>

namespace tendora {

namespace {

std::atomic<int> awaited_threads = 0;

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

bool start_thread(std::function<void()> work, AtExit at_exit)
{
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
