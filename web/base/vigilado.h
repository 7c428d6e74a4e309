/// A value whose changes others are told of.
#pragma once

#include <functional>
#include <mutex>
#include <vector>

namespace tendora::web {

template <class T>
class Watched {
public:
    /// Called under the value's lock, so in the order of the changes: it must not wait. False ends its watch.
    using Watcher = std::function<bool(const T&)>;

    T get() const
    {
        const std::lock_guard lock(m_mutex);
        return m_value;
    }

    /// An equal value is no change.
    void set(T value)
    {
        const std::lock_guard lock(m_mutex);
        if (value == m_value)
            return;
        m_value = std::move(value);
        tell();
    }

    void increment()
    {
        const std::lock_guard lock(m_mutex);
        ++m_value;
        tell();
    }

    void watch(Watcher watcher)
    {
        const std::lock_guard lock(m_mutex);
        m_watchers.push_back(std::move(watcher));
    }

private:
    void tell()
    {
        std::erase_if(m_watchers, [this](const Watcher& watcher) { return !watcher(m_value); });
    }

    mutable std::mutex m_mutex;
    T m_value{};
    std::vector<Watcher> m_watchers;
};

} // namespace tendora::web
