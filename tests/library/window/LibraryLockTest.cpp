/*
 * Checks that a lock entered twice by its owner opens only after it is left twice, and then lets
 * waiting threads in by their order of arrival.
 */
#include "library/window/LibraryLock.h"
#include "tests/support/VirtualDesktop.h"

#include <gtest/gtest.h>

#include <string>
#include <thread>
#include <vector>

namespace ReRuv {
namespace {

TEST(LibraryLock, LetsThreadsInAsTheyCame) {
    std::string order;
    std::vector<std::thread> threads;
    EnterLibraryLock();
    EnterLibraryLock();
    for (const char name : {'A', 'B', 'C'}) {
        threads.emplace_back([&order, name] {
            const LibraryLock lock;
            order += name;
        });
        // Each thread must be waiting before the next one starts, otherwise the scheduler would
        // decide the order.
        EXPECT_TRUE(
            TestSupport::Eventually([&] { return CountLibraryLockWaiters() == int(threads.size()); }));
    }
    LeaveLibraryLock();
    EXPECT_EQ(order, "") << "the lock was entered twice and left only once";
    LeaveLibraryLock();
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(order, "ABC");
}

} // namespace
} // namespace ReRuv
