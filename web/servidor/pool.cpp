#include "web/servidor/pool.h"

#include "comun/tarea.h"

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <map>
#include <mutex>
#include <pthread.h>
#include <unistd.h>

namespace tendora::web {

void name_web_thread()
{
    pthread_setname_np(pthread_self(), "tendora-web");
}

struct Pool::Shared : std::enable_shared_from_this<Shared> {
    using Lines = std::map<std::string, std::deque<Work>>;
    using Lock = std::unique_lock<std::mutex>;

    std::size_t most_threads = 0;
    std::size_t most_waiting = 0;
    bool gives_way = false;

    std::mutex mutex;
    std::condition_variable has_work;
    std::deque<Work> waiting;
    Lines lines;                       ///< a line is here while it has work, waiting or running
    std::deque<std::string> due_lines; ///< those of them with nothing running
    std::size_t waiting_in_lines = 0;
    std::size_t running_lines = 0;
    std::size_t threads = 0;
    std::size_t running = 0;
    bool closed = false;

    std::size_t startable_lines() const
    {
        return std::min(due_lines.size(), std::max<std::size_t>(most_threads / 2, 1) - running_lines);
    }

    /// For one more piece of work. False when there is no thread and none can be had.
    bool provide_thread()
    {
        if (threads < most_threads && running + waiting.size() + startable_lines() >= threads)
            threads += start_thread([self = shared_from_this()] { self->serve(); }, AtExit::LetGo);
        has_work.notify_one();
        return threads > 0;
    }

    bool add(Work work)
    {
        const std::lock_guard lock(mutex);
        if (waiting.size() >= most_waiting || !provide_thread())
            return false;
        waiting.push_back(std::move(work));
        return true;
    }

    void close()
    {
        std::deque<Work> dropped; // These two are destroyed outside the lock.
        Lines dropped_lines;
        const std::lock_guard lock(mutex);
        closed = true;
        dropped.swap(waiting);
        dropped_lines.swap(lines);
        has_work.notify_all();
    }

    void serve()
    {
        name_web_thread();
        if (gives_way) // On Linux it holds for this thread alone, and cannot be taken back.
            std::ignore = nice(10);
        Lock lock(mutex);
        while (true) {
            has_work.wait(lock, [&] { return closed || !waiting.empty() || startable_lines() > 0; });
            if (closed)
                return;
            if (startable_lines() > 0)
                take_turn(lock);
            else
                run_first(waiting, lock);
        }
    }

    void take_turn(Lock& lock)
    {
        const std::string line = std::move(due_lines.front());
        due_lines.pop_front();
        --waiting_in_lines;
        ++running_lines;
        run_first(lines[line], lock);
        --running_lines;
        if (lines[line].empty())
            lines.erase(line);
        else
            due_lines.push_back(line);
    }

    void run_first(std::deque<Work>& queue, Lock& lock)
    {
        Work work = std::move(queue.front());
        queue.pop_front();
        ++running;
        lock.unlock();
        try {
            work();
        } catch (...) { // Whoever waits for an answer learns of it when the work is dropped.
        }
        work = nullptr; // It may hold the last reference to the pool itself.
        lock.lock();
        --running;
    }
};

Pool::Pool(std::size_t threads, std::size_t most_waiting)
    : m_shared(std::make_shared<Shared>()), m_giving_way(std::make_shared<Shared>())
{
    m_shared->most_threads = m_giving_way->most_threads = threads;
    m_shared->most_waiting = m_giving_way->most_waiting = most_waiting;
    m_giving_way->gives_way = true;
}

Pool::~Pool()
{
    m_shared->close();
    m_giving_way->close();
}

bool Pool::run(Work work)
{
    return m_shared->add(std::move(work));
}

bool Pool::run_giving_way(Work work)
{
    return m_giving_way->add(std::move(work));
}

bool Pool::run_in_turn(const std::string& line, Work work)
{
    Shared& pool = *m_shared;
    const std::lock_guard lock(pool.mutex);
    if (pool.waiting_in_lines >= pool.most_waiting)
        return false;
    if (const auto known = pool.lines.find(line); known == pool.lines.end()) {
        if (!pool.provide_thread())
            return false;
        pool.due_lines.push_back(line);
    } else if (known->second.size() >= pool.most_waiting / 4) {
        return false;
    }
    pool.lines[line].push_back(std::move(work));
    ++pool.waiting_in_lines;
    return true;
}

} // namespace tendora::web
