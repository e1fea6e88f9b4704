/*
 * Checks number helpers at the edges of their ranges: truncation to int, multiplication with a
 * wide intermediate result, sines from a table, and a seeded random sequence.
 */
#include "library/core/Math.h"

#include "library/core/Random.h"

#include <gtest/gtest.h>

namespace ReRuv {
namespace {

TEST(Math, TruncatesAsScriptsExpectAtTheLimits) {
    // The fraction is dropped before the range is judged, so 2147483647.9 still fits. Whatever
    // doesn't fit, and NaN too, becomes INT32_MIN.
    const std::pair<double, int32_t> cases[] = {{-1.9, -1},
                                                {2147483647.9, INT32_MAX},
                                                {2147483648.0, INT32_MIN},
                                                {-2147483647.9, -INT32_MAX},
                                                {-2147483649.0, INT32_MIN},
                                                {INFINITY, INT32_MIN},
                                                {NAN, INT32_MIN}};
    for (const auto& [value, whole] : cases) EXPECT_EQ(TruncateToInt(value), whole) << value;
    EXPECT_EQ(Float4ToInt4({1.9f, -1.9f, 0.5f, 3e9f}), (std::array{1, -1, 0, INT32_MIN}));
}

TEST(Math, MultipliesAndDividesBeyond64Bits) {
    EXPECT_EQ(MultiplyDivide(UINT64_MAX, UINT64_MAX, UINT64_MAX), UINT64_MAX);
    // The quotient of 10^20 / 3 is 33'333'333'333'333'333'333, too large for 64 bits, so its low
    // 64 bits remain: that number less 2^64.
    EXPECT_EQ(MultiplyDivide(10'000'000'000, 10'000'000'000, 3), 14'886'589'259'623'781'717u);
    EXPECT_EQ(MultiplyDivide(1, 1, 0), UINT64_MAX);
}

TEST(Math, TheSineTableHoldsOneTurn) {
    EXPECT_EQ(SineTable()[0], 0);
    // The table has 65536 entries to a turn, so 8192 is an eighth of a turn and 49152 three
    // quarters.
    EXPECT_FLOAT_EQ(SineTable()[8192], std::sqrt(0.5f));
    EXPECT_FLOAT_EQ(SineTable()[49152], -1);

    constexpr float Nearest = 0.00005f; // half the step between two entries of the table
    // Negative angles and angles of several turns must wrap around to the same table.
    for (const float angle : {0.f, 0.7f, -2.f, 9.9f, -10.f, 10.1f, -1000.f}) {
        float sine, cosine;
        SinCosLookup(angle, sine, cosine);
        EXPECT_NEAR(sine, std::sin(double(angle)), Nearest) << angle;
        EXPECT_NEAR(cosine, std::cos(double(angle)), Nearest) << angle;
    }
}

TEST(LibraryRandom, GivesThePublishedNumbersOfItsSeeding) {
    SeedLibraryRandom(4357);
    EXPECT_EQ(NextLibraryRandom(), 2867219139u);
    EXPECT_EQ(NextLibraryRandom(), 1585203162u);
}

} // namespace
} // namespace ReRuv
