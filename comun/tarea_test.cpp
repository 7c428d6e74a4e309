/*
 * Tests with real threads how a task hands over its result and how the program waits at its end.
 */
#include "comun/tarea.h"

#include <gtest/gtest.h>

#include <atomic>
#include <future>
#include <string>

namespace tendora {
namespace {

TEST(Task, GivesItsResultOnce)
{
    std::promise<void> go;
    const auto woken = std::make_shared<std::promise<void>>();
    auto task = Task<std::string>::start(
        [go = go.get_future().share()] {
            go.wait();
            return std::string("listo");
        },
        [woken] { woken->set_value(); });
    ASSERT_TRUE(task);
    EXPECT_EQ(task->poll(), std::nullopt);
    EXPECT_TRUE(task->running());
    go.set_value();
    // `wake` runs after the result is stored, so the next poll must find it.
    woken->get_future().wait();
    EXPECT_EQ(task->poll(), "listo");
    EXPECT_FALSE(task->running());
    EXPECT_EQ(task->poll(), std::nullopt);
}

TEST(Task, IsWaitedForAlsoWhenItWasDropped)
{
    std::atomic<bool> done = false;
    const auto work = [&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        return done = true;
    };
    // The dropped task's thread still writes to `done`, a local, so `wait_for_tasks` has to come
    // before the test returns.
    ASSERT_TRUE(Task<bool>::start(work, {}, AtExit::Wait));
    wait_for_tasks();
    EXPECT_TRUE(done);
}

} // namespace
} // namespace tendora
