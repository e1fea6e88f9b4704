/*
 * Checks a byte queue against a deque through random writes, reads and peeks, then its growth and
 * its state after a failed reservation. The seed is fixed, so a failing turn can be repeated.
 */
#include "library/core/RingBuffer.h"

#include <gtest/gtest.h>

#include <deque>
#include <random>

namespace ReRuv {
namespace {

TEST(RingBuffer, KeepsTheOrderThroughWrappingAndGrowth) {
    RingBuffer ring;
    std::deque<uint8_t> model;
    std::mt19937 random(1);
    for (int turn = 0; turn < 2000; ++turn) {
        std::vector<uint8_t> bytes(random() % 500);
        // Two turns in five write up to 499 bytes, and the others read or peek.
        if (random() % 5 < 2) {
            for (uint8_t& byte : bytes) model.push_back(byte = uint8_t(random()));
            ASSERT_EQ(ring.Write(bytes), 0);
        } else if (bytes.size() > model.size()) {
            // A read of more than is stored must fail without taking anything, which the size
            // check below confirms.
            ASSERT_EQ(ring.Read(bytes), -1);
        } else {
            const bool peek = random() % 3 == 0;
            ASSERT_EQ(ring.Read(bytes, peek), 0);
            ASSERT_TRUE(std::equal(bytes.begin(), bytes.end(), model.begin()));
            if (!peek) model.erase(model.begin(), model.begin() + std::ssize(bytes));
        }
        ASSERT_EQ(ring.Stored(), model.size());
    }
}

TEST(RingBuffer, GrowsByHalfAndIsEmptyAfterAFailure) {
    RingBuffer ring;
    ring.Reserve(5);
    ring.Write(std::vector<uint8_t>(1000));
    EXPECT_EQ(ring.Capacity(), 1005u);
    ring.Reserve(10);
    EXPECT_EQ(ring.Capacity(), 2510u);
    // A reservation that can't be met drops the 1000 bytes stored as well, leaving neither content
    // nor capacity.
    EXPECT_EQ(ring.Reserve(SIZE_MAX), -1);
    EXPECT_EQ(ring.Capacity() + ring.Stored(), 0u);
}

} // namespace
} // namespace ReRuv
