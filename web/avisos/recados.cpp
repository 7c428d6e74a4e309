/*
 * Counts the threads under way, so that finish can wait for them up to a limit and then signal a
 * stop to those that remain.
 */
#include "web/avisos/recados.h"

#include "comun/tarea.h"

#include <pthread.h>

namespace tendora::web {

struct Errands::Shared {
    std::mutex mutex;
    std::condition_variable changed;
    int under_way = 0;
    std::stop_source stop;

    void count(int more)
    {
        const std::lock_guard lock(mutex);
        under_way += more;
        changed.notify_all();
    }
};

Errands::Errands() : m_shared(std::make_shared<Shared>())
{
}

bool Errands::start(const char* thread_name, std::function<void()> work)
{
    // Counted before the thread exists; otherwise finish could see zero and not wait for it.
    m_shared->count(1);
    // The thread holds its own share of the state, so it can still count down after the Errands
    // object is gone.
    auto run = [shared = m_shared, thread_name, work = std::move(work)] {
        pthread_setname_np(pthread_self(), thread_name);
        work();
        shared->count(-1);
    };
    if (start_thread(std::move(run), AtExit::Wait))
        return true;
    m_shared->count(-1);
    return false;
}

void Errands::finish(std::chrono::milliseconds patience)
{
    std::unique_lock lock(m_shared->mutex);
    m_shared->changed.wait_for(lock, patience, [this] { return m_shared->under_way == 0; });
    m_shared->stop.request_stop();
}

std::stop_token Errands::stop_token() const
{
    return m_shared->stop.get_token();
}

} // namespace tendora::web
