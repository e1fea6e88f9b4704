#include "library/window/LibraryLock.h"

#include <gtest/gtest.h>

#include <chrono>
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
        std::this_thread::sleep_for(std::chrono::milliseconds(30)); // until it waits
    }
    LeaveLibraryLock();
    EXPECT_EQ(order, "") << "entered twice, left once";
    LeaveLibraryLock();
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(order, "ABC");
}

} // namespace
} // namespace ReRuv
