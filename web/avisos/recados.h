/// The short threads that store and send notices, so that nobody at the till waits for a file or the network.
#pragma once

#include <chrono>
#include <functional>
#include <memory>
#include <stop_token>

namespace tendora::web {

class Errands {
public:
    Errands();

    /// `wait_for_tasks` waits for it. False when no thread could be had.
    bool start(const char* thread_name, std::function<void()> work);

    /// For when the program ends: the alert of the day's last cut still gets out, and a service that hangs does not
    /// keep the program alive. After that time, `stop_token` tells those under way to give up.
    void finish(std::chrono::milliseconds patience);
    std::stop_token stop_token() const;

private:
    struct Shared;
    std::shared_ptr<Shared> m_shared;
};

} // namespace tendora::web
