// Vectors of several 32-bit pixels, and of their channels as 16-bit lanes. The operators of these types work
// lane by lane and wrap around.
#pragma once

#include <cstdint>
#include <cstring>

#ifdef __SSE2__
#include <emmintrin.h>
#endif

namespace ReRuv {

template <int Size> // in bytes
struct Vectors;

template <>
struct Vectors<16> {
    using Pixels = uint32_t __attribute__((vector_size(16)));
    using Lanes = uint16_t __attribute__((vector_size(16)));
    using SignedLanes = int16_t __attribute__((vector_size(16)));
    using Bytes = uint8_t __attribute__((vector_size(16)));
    using Halves = uint64_t __attribute__((vector_size(16)));

    // Load and store fewer pixels than a vector holds. The missing pixels are loaded as 0.
    static Pixels LoadSome(const uint32_t* from, int count) {
        Pixels pixels{};
        if (count & 2) std::memcpy(&pixels, from, 8);
        if (count & 1) pixels[count - 1] = from[count - 1];
        return pixels;
    }
    static void StoreSome(uint32_t* to, Pixels pixels, int count) {
        if (count & 2) std::memcpy(to, &pixels, 8);
        if (count & 1) to[count - 1] = pixels[count - 1];
    }

    // Whether no pixel has any of the bits, or each has all of them.
    static bool HasNone(Pixels pixels, Pixels bits) {
        const auto halves = Halves(pixels & bits);
        return (halves[0] | halves[1]) == 0;
    }
    static bool HasAll(Pixels pixels, Pixels bits) { return HasNone(~pixels, bits); }

    // The channels of the first and of the second half of the pixels. `Join` turns them back into pixels, if
    // all lanes are below 256.
    static Lanes Low(Pixels pixels) {
        return Lanes(__builtin_shufflevector(Bytes(pixels), Bytes{}, 0, 16, 1, 17, 2, 18, 3, 19, 4, 20, 5, 21,
                                             6, 22, 7, 23));
    }
    static Lanes High(Pixels pixels) {
        return Lanes(__builtin_shufflevector(Bytes(pixels), Bytes{}, 8, 24, 9, 25, 10, 26, 11, 27, 12, 28, 13,
                                             29, 14, 30, 15, 31));
    }
    // Copies the top byte of each pixel to all four lanes of the pixel.
    static Lanes SpreadTop(Lanes lanes) {
        return __builtin_shufflevector(lanes, lanes, 3, 3, 3, 3, 7, 7, 7, 7);
    }
    // Reads one byte for each pixel, and copies it to all four bytes of the pixel.
    static Pixels Spread(const uint8_t* bytes) {
        uint32_t four;
        std::memcpy(&four, bytes, sizeof four);
        const Bytes each = Bytes(Pixels{four});
        return Pixels(__builtin_shufflevector(each, each, 0, 0, 0, 0, 1, 1, 1, 1, 2, 2, 2, 2, 3, 3, 3, 3));
    }
#ifdef __SSE2__
    static Pixels Join(Lanes low, Lanes high) {
        return Pixels(_mm_packus_epi16(__m128i(low), __m128i(high)));
    }
    // Returns the upper half of each 32-bit product.
    static Lanes MultiplyHigh(Lanes a, Lanes b) { return Lanes(_mm_mulhi_epu16(__m128i(a), __m128i(b))); }
#else
    static Pixels Join(Lanes low, Lanes high) {
        return Pixels(__builtin_shufflevector(Bytes(low), Bytes(high), 0, 2, 4, 6, 8, 10, 12, 14, 16, 18, 20,
                                              22, 24, 26, 28, 30));
    }
    static Lanes MultiplyHigh(Lanes a, Lanes b) {
        Lanes result;
        for (int i = 0; i < 8; ++i) result[i] = uint16_t((uint32_t(a[i]) * b[i]) >> 16);
        return result;
    }
#endif
};

} // namespace ReRuv
