/*
 * Compares Scramble with a plain byte-by-byte model on sizes from 0 to 199, which covers empty
 * data and each remainder of the strides.
 */
#include "runtime/data/Scramble.h"

#include <gtest/gtest.h>

#include <vector>

using namespace Tarnel;

namespace {

// The scrambling as the file format defines it, one byte at a time.
void ScrambleSlowly(std::vector<uint8_t>& bytes, const ScrambleSeeds& seeds) {
    const size_t strides[] = {1, 2, 5};
    for (size_t pass = 0; pass < 3; ++pass) {
        uint32_t state = seeds[pass];
        for (size_t i = 0; i < bytes.size(); i += strides[pass]) {
            state = state * 214013 + 2531011;
            // Of the 15 bits kept, the shift by 12 leaves a number from 0 to 7, so only the low
            // three bits change.
            bytes[i] ^= (state >> 16 & 0x7FFF) >> 12;
        }
    }
}

TEST(Scramble, ChangesTheBytesThatTheFormatSays) {
    const ScrambleSeeds seeds = {201, 0, 94};
    for (size_t size = 0; size < 200; ++size) {
        std::vector<uint8_t> bytes(size, 0x55), expected = bytes;
        ScrambleSlowly(expected, seeds);
        Scramble(bytes, seeds);
        EXPECT_EQ(bytes, expected) << size;
    }
}

} // namespace
