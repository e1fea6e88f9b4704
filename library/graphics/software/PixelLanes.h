// Four 32-bit pixels at a time, and the channels of two of them as eight lanes of 16 bits: blue, green, red and the
// top byte, twice. The operators of these types work lane by lane and wrap around.
#pragma once

#include <cstdint>
#include <cstring>

#ifdef __SSE2__
#include <emmintrin.h>
#endif

namespace ReRuv {

using Pixels = uint32_t __attribute__((vector_size(16)));
using Lanes = uint16_t __attribute__((vector_size(16)));
using SignedLanes = int16_t __attribute__((vector_size(16)));
using Bytes = uint8_t __attribute__((vector_size(16)));

inline Pixels LoadPixels(const uint32_t* from) {
    Pixels pixels;
    std::memcpy(&pixels, from, sizeof pixels);
    return pixels;
}
inline void StorePixels(uint32_t* to, Pixels pixels) { std::memcpy(to, &pixels, sizeof pixels); }

inline Pixels FourPixels(uint32_t pixel) { return Pixels{pixel, pixel, pixel, pixel}; }
inline Lanes EightLanes(uint16_t value) { return Lanes{} + value; }

inline Lanes FirstTwo(Bytes bytes) {
    return Lanes(__builtin_shufflevector(bytes, Bytes{}, 0, 16, 1, 17, 2, 18, 3, 19, 4, 20, 5, 21, 6, 22, 7, 23));
}
inline Lanes LastTwo(Bytes bytes) {
    return Lanes(
        __builtin_shufflevector(bytes, Bytes{}, 8, 24, 9, 25, 10, 26, 11, 27, 12, 28, 13, 29, 14, 30, 15, 31));
}

// The upper half of each 32-bit product.
inline Lanes MultiplyHigh(Lanes a, Lanes b) {
#ifdef __SSE2__
    return Lanes(_mm_mulhi_epu16(__m128i(a), __m128i(b)));
#else
    Lanes result;
    for (int i = 0; i < 8; ++i) result[i] = uint16_t((uint32_t(a[i]) * b[i]) >> 16);
    return result;
#endif
}

// Back to four pixels; every lane must be below 256.
inline Pixels JoinLanes(Lanes first, Lanes last) {
#ifdef __SSE2__
    return Pixels(_mm_packus_epi16(__m128i(first), __m128i(last)));
#else
    return Pixels(__builtin_shufflevector(Bytes(first), Bytes(last), 0, 2, 4, 6, 8, 10, 12, 14, 16, 18, 20, 22, 24,
                                          26, 28, 30));
#endif
}

inline Pixels Choose(Pixels mask, Pixels whereSet, Pixels elsewhere) {
    return (mask & whereSet) | (~mask & elsewhere);
}

// The top byte of each pixel in all four of its lanes.
inline Lanes SpreadTop(Lanes lanes) {
    return __builtin_shufflevector(lanes, lanes, 3, 3, 3, 3, 7, 7, 7, 7);
}

// value / 255, rounded down.
inline Lanes DivideBy255(Lanes value) { return MultiplyHigh(value, EightLanes(0x8081)) >> 7; }

} // namespace ReRuv
