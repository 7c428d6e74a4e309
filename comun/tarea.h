/// Slow work in a thread of its own; the window asks each picture whether it is done.
#pragma once

#include <condition_variable>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <thread>
#include <utility>

namespace tendora {

enum class AtExit {
    LetGo, ///< the program may end in the middle of the work
    Wait,  ///< `wait_for_tasks` waits for it, also when its task was dropped
};

/// The last thing that the program does.
void wait_for_tasks();

/// Runs `work` in a thread of its own. False when no thread could be had.
bool start_thread(std::function<void()> work, AtExit at_exit);

/// While it is on, this thread does what it starts by itself, at once: the same test then always sees the same.
void work_at_once_for_tests(bool on);

/// Holds at most one running piece of work. Dropping the task does not wait for the thread: its result is let go,
/// so the work must own everything it uses.
template <class T>
class Task {
public:
    Task() = default;

    /// Starts `work`; `wake` is called from its thread when the result lies ready. None when no thread could be
    /// had.
    static std::optional<Task> start(std::function<T()> work, std::function<void()> wake = {},
                                     AtExit at_exit = AtExit::LetGo)
    {
        Task task;
        task.m_shared = std::make_shared<Shared>();
        auto run = [shared = task.m_shared, work = std::move(work), wake = std::move(wake)] {
            T result = work();
            {
                const std::lock_guard lock(shared->mutex);
                shared->result = std::move(result);
            }
            shared->done.notify_all();
            if (wake)
                wake();
        };
        if (!start_thread(std::move(run), at_exit))
            return std::nullopt;
        return task;
    }

    /// For work that had to be done on the spot.
    static Task finished(T result)
    {
        Task task;
        task.m_shared = std::make_shared<Shared>();
        task.m_shared->result = std::move(result);
        return task;
    }

    bool running() const { return m_shared != nullptr; }

    /// The result, once, when it is there.
    std::optional<T> poll()
    {
        if (!m_shared)
            return std::nullopt;
        std::optional<T> result;
        {
            const std::lock_guard lock(m_shared->mutex);
            result = std::exchange(m_shared->result, std::nullopt);
        }
        if (result)
            m_shared.reset();
        return result;
    }

    /// Returns when `poll` has a result to give, or at once when nothing runs.
    void wait() const
    {
        if (!m_shared)
            return;
        std::unique_lock lock(m_shared->mutex);
        m_shared->done.wait(lock, [&] { return m_shared->result.has_value(); });
    }

private:
    struct Shared {
        std::mutex mutex;
        std::condition_variable done;
        std::optional<T> result;
    };

    std::shared_ptr<Shared> m_shared;
};

} // namespace tendora
