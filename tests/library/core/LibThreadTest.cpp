/*
 * Checks that a thread starts suspended, advances only when resumed, and never runs if it is
 * closed before that.
 */
#include "library/core/LibThread.h"

#include <gtest/gtest.h>

#include <atomic>

namespace ReRuv {
namespace {

TEST(LibThread, RunsOnlyAsFarAsItIsResumed) {
    std::atomic<int> stage = 0;
    LibThread thread;
    ASSERT_EQ(thread.Create([&](LibThread&) { stage = 99; }), 0);
    thread.Close();
    EXPECT_EQ(stage, 0) << "a thread that was never resumed must not run";

    thread.Create([&](LibThread& self) {
        // Keeps the thread from suspending itself until both resumes have been tried, so their
        // results don't depend on timing.
        stage.wait(0);
        self.Suspend();
        stage = 2;
    });
    thread.SetPriority(ThreadPriority::Lowest);
    EXPECT_TRUE(thread.Resume()) << "a resume that comes before the thread suspends itself must count";
    EXPECT_FALSE(thread.Resume());
    stage = 1;
    stage.notify_one();
    while (!thread.Resume()) SleepMilliseconds(0);
    thread.Close();
    EXPECT_EQ(stage, 2);
    EXPECT_FALSE(thread.IsOpen());
}

} // namespace
} // namespace ReRuv
