/*
 * Restores the samples of a PNG row, which are stored as differences from a prediction made of the
 * left, upper and upper left neighbours. `UnfilterPngRow` sends `Up`, which needs no left
 * neighbour, to a plain loop and the rest to code made for the pixel size. Pixels of 3 and 4 bytes
 * go through SSE2 where there is any, one pixel at a time, because each depends on the finished
 * one before it. Rows must therefore be undone from top to bottom, and each from left to right.
 */
#include "library/image/load/PngFilters.h"
#include "library/image/PixelLoops.h"

#include <cstdlib>
#include <cstring>

#ifdef __SSE2__
#include <emmintrin.h>
#endif

namespace ReRuv {
namespace {

// The numbers are the filter bytes of PNG. Zero and unknown ones match no branch, which leaves the
// row as it is.
enum Filter { Sub = 1, Up = 2, Average = 3, Paeth = 4 };

// No byte depends on another of its row, so many can be added at once; `__restrict` demands that
// the rows don't overlap.
VECTOR_LOOPS void AddAbove(uint8_t* __restrict row, const uint8_t* __restrict above, int64_t size) {
    for (int64_t i = 0; i < size; ++i) row[i] = uint8_t(row[i] + above[i]);
}

// Picks the neighbour closest to left + above - corner; the distances are simplified, as that
// estimate minus left is above - corner. With left 10, above 20 and corner 12, they are 8, 2 and
// 6, so above wins. Ties must go to left first, then above.
int Predict(int left, int above, int corner) {
    const int toLeft = std::abs(above - corner), toAbove = std::abs(left - corner),
              toCorner = std::abs(left + above - 2 * corner);
    if (toLeft <= toAbove && toLeft <= toCorner) return left;
    return toAbove <= toCorner ? above : corner;
}

template <int Bytes>
void UnfilterBytes(int filter, uint8_t* row, const uint8_t* above, int64_t size) {
    // The first pixel has no neighbours to the left, which count as zeros.
    uint8_t left[Bytes] = {}, corner[Bytes] = {};
    const auto each = [&](auto predict) {
        for (int64_t i = 0; i + Bytes <= size; i += Bytes)
            for (int k = 0; k < Bytes; ++k) {
                // The sum wraps at 256, as the filter's difference did. The finished byte becomes
                // the left neighbour of the next pixel.
                left[k] = row[i + k] = uint8_t(row[i + k] + predict(left[k], above[i + k], corner[k]));
                corner[k] = above[i + k];
            }
    };
    if (filter == Sub) each([](int a, int, int) { return a; });
    // Added as `int`, so 200 and 100 give 150 and don't wrap.
    if (filter == Average) each([](int a, int b, int) { return (a + b) >> 1; });
    if (filter == Paeth) each([](int a, int b, int c) { return Predict(a, b, c); });
}

#ifdef __SSE2__
// A pixel of 3 or 4 bytes at a time. Rows are followed by at least one more readable byte.
template <int Bytes>
struct PixelVector {
    // Reads 4 bytes even for a pixel of 3; the surplus byte goes through the sums but is never
    // stored.
    static __m128i Load(const uint8_t* at) {
        uint32_t pixel;
        std::memcpy(&pixel, at, 4);
        return _mm_cvtsi32_si128(int(pixel));
    }
    static void Store(uint8_t* at, __m128i pixel) {
        const uint32_t value = uint32_t(_mm_cvtsi128_si32(pixel));
        if constexpr (Bytes == 4) {
            std::memcpy(at, &value, 4);
        } else {
            // A fourth byte written here would destroy the next pixel, which is still filtered, or
            // what follows the row.
            const uint16_t low = uint16_t(value);
            std::memcpy(at, &low, 2);
            at[2] = uint8_t(value >> 16);
        }
    }
};

__m128i Choose(__m128i mask, __m128i yes, __m128i no) {
    return _mm_or_si128(_mm_and_si128(mask, yes), _mm_andnot_si128(mask, no));
}
// SSE2 has no absolute value for 16-bit numbers, so this takes the larger of the value and its
// negative.
__m128i Magnitude(__m128i value) { return _mm_max_epi16(value, _mm_sub_epi16(_mm_setzero_si128(), value)); }

template <int Bytes>
void UnfilterPixels(int filter, uint8_t* row, const uint8_t* above, int64_t size) {
    using Vector = PixelVector<Bytes>;
    const __m128i zero = _mm_setzero_si128();
    __m128i left = zero;
    if (filter == Sub) {
        for (int64_t i = 0; i < size; i += Bytes) {
            left = _mm_add_epi8(Vector::Load(row + i), left);
            Vector::Store(row + i, left);
        }
    } else if (filter == Average) {
        const __m128i one = _mm_set1_epi8(1);
        for (int64_t i = 0; i < size; i += Bytes) {
            const __m128i up = Vector::Load(above + i);
            // `_mm_avg_epu8` rounds up but the filter rounds down, so 1 is taken off when the sum
            // is odd. Left 5 and up 8 average to 7; their lowest bits differ, which gives 6.
            const __m128i roundedUp = _mm_and_si128(_mm_xor_si128(left, up), one);
            left = _mm_add_epi8(Vector::Load(row + i), _mm_sub_epi8(_mm_avg_epu8(left, up), roundedUp));
            Vector::Store(row + i, left);
        }
    } else if (filter == Paeth) { // in 16 bits a channel
        __m128i corner = zero;
        for (int64_t i = 0; i < size; i += Bytes) {
            // Widened because the differences reach from -510 to 510.
            const __m128i up = _mm_unpacklo_epi8(Vector::Load(above + i), zero);
            const __m128i leftStep = _mm_sub_epi16(up, corner), upStep = _mm_sub_epi16(left, corner);
            const __m128i toLeft = Magnitude(leftStep), toUp = Magnitude(upStep),
                          toCorner = Magnitude(_mm_add_epi16(leftStep, upStep));
            const __m128i nearest = _mm_min_epi16(toCorner, _mm_min_epi16(toLeft, toUp));
            // Left is tested first and up second, to settle ties as `Predict` does.
            const __m128i predicted = Choose(_mm_cmpeq_epi16(nearest, toLeft), left,
                                             Choose(_mm_cmpeq_epi16(nearest, toUp), up, corner));
            // The prediction lies within 0 to 255, so packing doesn't change it; the addition in
            // bytes wraps.
            const __m128i pixel = _mm_add_epi8(Vector::Load(row + i), _mm_packus_epi16(predicted, predicted));
            Vector::Store(row + i, pixel);
            left = _mm_unpacklo_epi8(pixel, zero);
            corner = up;
        }
    }
}
#else
template <int Bytes>
void UnfilterPixels(int filter, uint8_t* row, const uint8_t* above, int64_t size) {
    UnfilterBytes<Bytes>(filter, row, above, size);
}
#endif

} // namespace

void UnfilterPngRow(int filter, uint8_t* row, const uint8_t* above, int64_t size, int pixelBytes) {
    if (filter == Up) return AddAbove(row, above, size);
    switch (pixelBytes) {
    case 1: return UnfilterBytes<1>(filter, row, above, size);
    case 2: return UnfilterBytes<2>(filter, row, above, size);
    case 3: return UnfilterPixels<3>(filter, row, above, size);
    case 4: return UnfilterPixels<4>(filter, row, above, size);
    case 6: return UnfilterBytes<6>(filter, row, above, size);
    case 8: return UnfilterBytes<8>(filter, row, above, size);
    }
}

} // namespace ReRuv
