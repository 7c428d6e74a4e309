/// What one of our writes costs beside the same rows written with bare SQLite calls.
#pragma once

#include "db/base/db.h"

#include <benchmark/benchmark.h>
#include <sqlite3.h>

#include <chrono>
#include <ctime>
#include <functional>
#include <string>
#include <vector>

namespace tendora {

/// Statements prepared once and run as one transaction. ?1, where one has it, counts the writes from 0.
class BareWrite {
public:
    BareWrite(Db& db, std::vector<std::string> texts)
    {
        texts.insert(texts.begin(), "BEGIN IMMEDIATE");
        texts.push_back("COMMIT");
        for (const std::string& text : texts)
            sqlite3_prepare_v2(db.handle(), text.c_str(), -1, &m_statements.emplace_back(), nullptr);
    }
    BareWrite(const BareWrite&) = delete;
    ~BareWrite()
    {
        for (sqlite3_stmt* statement : m_statements)
            sqlite3_finalize(statement);
    }

    bool write()
    {
        bool done = true;
        for (sqlite3_stmt* statement : m_statements) {
            if (sqlite3_bind_parameter_count(statement) > 0)
                sqlite3_bind_int64(statement, 1, m_writes);
            done = done && sqlite3_step(statement) == SQLITE_DONE;
            sqlite3_reset(statement);
        }
        ++m_writes;
        return done;
    }

private:
    std::vector<sqlite3_stmt*> m_statements;
    std::int64_t m_writes = 0;
};

/// Takes the two in turns, since the disk is not equally fast all the time. `times_bare` is to stay below 1.2;
/// `times_bare_cpu` leaves out the waiting for the disk. For benchmarks with manual time.
inline void compare_with_bare(benchmark::State& state, BareWrite& bare, const std::function<bool()>& ours)
{
    struct Spent {
        double seconds = 0;
        double processor = 0;
    };
    const auto measure = [&](Spent& spent, const std::function<bool()>& write) {
        const auto start = std::chrono::steady_clock::now();
        const std::clock_t processor_start = std::clock();
        if (!write())
            state.SkipWithError("a write failed");
        spent.processor += static_cast<double>(std::clock() - processor_start);
        const std::chrono::duration<double> took = std::chrono::steady_clock::now() - start;
        spent.seconds += took.count();
        return took.count();
    };
    Spent by_ours;
    Spent by_bare;
    while (state.KeepRunning()) {
        state.SetIterationTime(measure(by_ours, ours));
        measure(by_bare, [&] { return bare.write(); });
    }
    state.counters["times_bare"] = by_ours.seconds / by_bare.seconds;
    state.counters["times_bare_cpu"] = by_ours.processor / by_bare.processor;
}

} // namespace tendora
