/// Slow work in a thread of its own; the window asks each picture whether it is done.
#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <system_error>
#include <thread>
#include <utility>

namespace tendora {

/// Holds at most one running piece of work. Dropping the task does not wait for the thread: its result is let go,
/// so the work must own everything it uses.
template <class T>
class Task {
public:
    Task() = default;

    /// Starts `work`; `wake` is called from its thread when the result lies ready. None when no thread could be
    /// had.
    static std::optional<Task> start(std::function<T()> work, std::function<void()> wake = {})
    {
        Task task;
        task.m_shared = std::make_shared<Shared>();
        try {
            std::thread([shared = task.m_shared, work = std::move(work), wake = std::move(wake)] {
                T result = work();
                {
                    const std::lock_guard lock(shared->mutex);
                    shared->result = std::move(result);
                }
                if (wake)
                    wake();
            }).detach();
        } catch (const std::system_error&) {
            return std::nullopt;
        }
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

private:
    struct Shared {
        std::mutex mutex;
        std::optional<T> result;
    };

    std::shared_ptr<Shared> m_shared;
};

} // namespace tendora
