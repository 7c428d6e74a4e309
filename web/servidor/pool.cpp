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

namespace {

/// Work by the line in which it stands. Lines are served by turns, and a new one before those that had a turn: a
/// long line does not hold up the others, and many long ones don't hold up who asks for one thing.
class Lines {
public:
    using Work = Pool::Work;

    std::size_t size() const { return m_size; }
    std::size_t due() const { return m_new.size() + m_due.size(); }

    /// In a full room the longest line loses its last, which becomes `left_out`. False when the work would come to
    /// the end of one as long.
    bool add(const std::string& line, Work work, std::size_t most, Work& left_out)
    {
        if (m_size >= most) {
            const auto own = m_waiting.find(line);
            const auto longest =
                std::ranges::max_element(m_waiting, {}, [](const auto& l) { return l.second.size(); });
            if (longest->second.size() <= 1 + (own == m_waiting.end() ? 0 : own->second.size()))
                return false;
            left_out = std::move(longest->second.back());
            longest->second.pop_back();
            --m_size;
        }
        const auto [place, is_new] = m_waiting.try_emplace(line);
        if (is_new)
            m_new.push_back(line);
        place->second.push_back(std::move(work));
        ++m_size;
        return true;
    }

    /// The line has no further turn before it is given back.
    std::pair<std::string, Work> take()
    {
        std::deque<std::string>& lines = m_new.empty() ? m_due : m_new;
        std::string line = std::move(lines.front());
        lines.pop_front();
        std::deque<Work>& waiting = m_waiting.at(line);
        Work work = std::move(waiting.front());
        waiting.pop_front();
        --m_size;
        return {std::move(line), std::move(work)};
    }

    void give_back(const std::string& line)
    {
        const auto found = m_waiting.find(line);
        if (found == m_waiting.end()) // closed meanwhile
            return;
        if (found->second.empty())
            m_waiting.erase(found);
        else
            m_due.push_back(line);
    }

private:
    std::map<std::string, std::deque<Work>> m_waiting; ///< a line is here while it has work, waiting or taken
    std::deque<std::string> m_new;                     ///< those of them that may have a turn, and have had none
    std::deque<std::string> m_due;                     ///< those that have
    std::size_t m_size = 0;
};

} // namespace

struct Pool::Shared : std::enable_shared_from_this<Shared> {
    using Lock = std::unique_lock<std::mutex>;

    std::size_t most_threads = 0;
    std::size_t most_waiting = 0;
    bool gives_way = false;

    std::mutex mutex;
    std::condition_variable has_work;
    Lines free;
    Lines in_turn; ///< of each line, one piece of work at a time
    std::size_t running_in_turn = 0;
    std::size_t threads = 0;
    std::size_t running = 0;
    bool closed = false;

    std::size_t startable_in_turn() const
    {
        return std::min(in_turn.due(), std::max<std::size_t>(most_threads / 2, 1) - running_in_turn);
    }

    /// For one more piece of work. False when there is no thread and none can be had.
    bool provide_thread()
    {
        if (threads < most_threads && running + free.size() + startable_in_turn() >= threads)
            threads += start_thread([self = shared_from_this()] { self->serve(); }, AtExit::LetGo);
        return threads > 0;
    }

    bool add(Lines& lines, const std::string& line, Work work)
    {
        Work left_out; // It is destroyed outside the lock.
        const std::lock_guard lock(mutex);
        if (!provide_thread() || !lines.add(line, std::move(work), most_waiting, left_out))
            return false;
        has_work.notify_one();
        return true;
    }

    void close()
    {
        Lines dropped, dropped_in_turn; // These two are destroyed outside the lock.
        const std::lock_guard lock(mutex);
        closed = true;
        std::swap(dropped, free);
        std::swap(dropped_in_turn, in_turn);
        has_work.notify_all();
    }

    void serve()
    {
        name_web_thread();
        if (gives_way) // On Linux it holds for this thread alone, and cannot be taken back.
            std::ignore = nice(10);
        Lock lock(mutex);
        while (true) {
            has_work.wait(lock, [&] { return closed || free.size() > 0 || startable_in_turn() > 0; });
            if (closed)
                return;
            if (startable_in_turn() > 0) {
                auto [line, work] = in_turn.take();
                ++running_in_turn;
                run(std::move(work), lock);
                --running_in_turn;
                in_turn.give_back(line);
            } else {
                auto [line, work] = free.take();
                free.give_back(line);
                run(std::move(work), lock);
            }
        }
    }

    void run(Work work, Lock& lock)
    {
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

bool Pool::run(const std::string& line, Work work)
{
    return m_shared->add(m_shared->free, line, std::move(work));
}

bool Pool::run_giving_way(const std::string& line, Work work)
{
    return m_giving_way->add(m_giving_way->free, line, std::move(work));
}

bool Pool::run_in_turn(const std::string& line, Work work)
{
    return m_shared->add(m_shared->in_turn, line, std::move(work));
}

} // namespace tendora::web
