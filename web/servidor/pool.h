/// Threads for work that blocks, so that the network's own never do.
#pragma once

#include <cstddef>
#include <functional>
#include <memory>
#include <string>

namespace tendora::web {

/// Names the calling thread "tendora-web", as all of the web part's are.
void name_web_thread();

/// Any thread may use it. Threads start when they are first needed. What a piece of work throws ends there.
class Pool {
public:
    using Work = std::function<void()>;

    explicit Pool(std::size_t threads = 8, std::size_t most_waiting = 1024);
    Pool(const Pool&) = delete;
    Pool& operator=(const Pool&) = delete;

    /// Drops the work that waits and does not wait for the work that runs: it must own all that it uses.
    ~Pool();

    // False, and `work` is dropped, when too much is waiting. Work waits in a `line`, as a rule its client's: the
    // lines are served by turns, and in a full room the longest loses its last. So nobody is kept waiting by how
    // much another asks for.

    [[nodiscard]] bool run(const std::string& line, Work work);

    /// On threads of its own that give way to the program's others. Not for work that keeps a lock which those wait
    /// for: they would wait the longer.
    [[nodiscard]] bool run_giving_way(const std::string& line, Work work);

    /// The work of one line runs one after another, in order, and holds no thread while it waits. All lines
    /// together take at most half of the threads and have a waiting room of their own: however long they get, `run`
    /// is served.
    [[nodiscard]] bool run_in_turn(const std::string& line, Work work);

private:
    struct Shared;
    std::shared_ptr<Shared> m_shared;
    std::shared_ptr<Shared> m_giving_way;
};

} // namespace tendora::web
