/*
 * Hands work to a pool and learns through promises what ran, in which order and at which priority.
 * Where the pool's threads must stay busy, their work waits at a gate that the test opens at its
 * end. Work that may still run after a test has moved on keeps what it needs in shared ownership.
 */
#include "web/servidor/pool.h"

#include <gtest/gtest.h>

#include <future>
#include <numeric>
#include <unistd.h>

namespace tendora::web {

namespace {

using namespace std::chrono_literals;

/// Holds up work until it is opened; the work may outlive the test.
struct Gate {
    std::promise<void> opener;
    // Each copy of the work holds the shared future, so it does not need the gate itself to wait.
    Pool::Work wait = [opened = opener.get_future().share()] { opened.wait(); };
};

bool is_run(const std::function<bool(Pool::Work)>& hand_in)
{
    // Shared with the work, which may run after the wait below has given up.
    const auto done = std::make_shared<std::promise<void>>();
    auto future = done->get_future();
    return hand_in([done] { done->set_value(); }) && future.wait_for(20s) == std::future_status::ready;
}

} // namespace

TEST(Pool, ALineRunsOneAfterAnotherEvenPastAFault)
{
    Pool pool;
    std::vector<int> order, expected(200);
    std::iota(expected.begin(), expected.end(), 0);
    for (const int turn : expected)
        ASSERT_TRUE(pool.run_in_turn("10.0.0.9", [&order, turn] {
            // Sleeps of 0, 100 and 200 µs: turn 3 would overtake turn 2 if the two ran side by
            // side.
            std::this_thread::sleep_for(turn % 3 * 100us);
            order.push_back(turn);
            if (turn == 7)
                throw std::runtime_error("fault");
        }));
    // Last in the same line, so once it has run, `order` is complete and can be read without a
    // lock.
    ASSERT_TRUE(is_run([&](Pool::Work work) { return pool.run_in_turn("10.0.0.9", work); }));
    EXPECT_EQ(order, expected);
}

TEST(Pool, HoweverMuchOthersAskForAFurtherLineIsServed)
{
    for (const auto hand_in : {&Pool::run, &Pool::run_giving_way, &Pool::run_in_turn}) {
        Pool pool(4, 16);
        Gate gate;
        int asked = 0; // A thread may still be about to take its first, and make room.
        while ((pool.*hand_in)("stranger " + std::to_string(asked % 6), gate.wait))
            ASSERT_LT(++asked, 100);

        const auto done = std::make_shared<std::promise<void>>();
        auto served = done->get_future();
        ASSERT_TRUE((pool.*hand_in)("phone", [done] { done->set_value(); }));
        if (hand_in == &Pool::run_in_turn) {
            EXPECT_TRUE(is_run([&](Pool::Work work) { return pool.run("phone", work); }));
        }
        gate.opener.set_value();
        EXPECT_EQ(served.wait_for(20s), std::future_status::ready);
    }
}

TEST(Pool, WorkThatGivesWayNeitherHoldsUpOtherWorkNorLowersItsPriority)
{
    const int ours = nice(0);
    Pool pool(1);
    Gate gate;
    int of_page = 0, of_change = 0;
    ASSERT_TRUE(is_run([&](Pool::Work tell) {
        return pool.run_giving_way("phone", [&, tell, wait = gate.wait] { of_page = nice(0), tell(), wait(); });
    }));
    ASSERT_TRUE(
        is_run([&](Pool::Work tell) { return pool.run("phone", [&, tell] { of_change = nice(0), tell(); }); }));
    gate.opener.set_value();
    // Niceness ends at 19: from 0 the work goes to 10, from 15 to 19 and not to 25.
    EXPECT_EQ(of_page, std::min(ours + 10, 19));
    EXPECT_EQ(of_change, ours);
    EXPECT_EQ(nice(0), ours);
}

TEST(Pool, IsBoundedAndItsEndWaitsForNothing)
{
    Gate gate;
    const auto waiting_work = std::make_shared<int>();
    {
        Pool pool(1, 3);
        ASSERT_TRUE(is_run(
            [&](Pool::Work tell) { return pool.run("phone", [tell, wait = gate.wait] { tell(), wait(); }); }));
        for (int place = 1; place <= 4; ++place)
            EXPECT_EQ(pool.run("phone", [waiting_work] {}), place <= 3);
    }
    // The three waiting copies have gone with the pool, though the running work is still at the
    // gate.
    EXPECT_EQ(waiting_work.use_count(), 1);
    gate.opener.set_value();
}

} // namespace tendora::web
