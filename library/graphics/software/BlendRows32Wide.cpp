// BlendRows32.h for processors with AVX2. Headers included before the pragma are still compiled for all
// processors.
#ifdef __x86_64__
#include <array>
#include <cstdint>
#include <cstring>
#include <immintrin.h>
#include <utility>

#ifdef __clang__
#pragma clang attribute push(__attribute__((target("avx2"))), apply_to = function)
#else
#pragma GCC target("avx2")
#endif
#include "library/graphics/software/BlendRows32.h"

namespace ReRuv {

// Unpacking and packing work within each 16-byte half: `Low` holds pixels 0, 1, 4 and 5, `High`
// the others, and `Join` restores the order only if both halves are passed in that way.
template <>
struct Vectors<32> {
    using Pixels = uint32_t __attribute__((vector_size(32)));
    using Lanes = uint16_t __attribute__((vector_size(32)));
    using SignedLanes = int16_t __attribute__((vector_size(32)));
    using Bytes = uint8_t __attribute__((vector_size(32)));

    // Sets all bits of the first `count` lanes: 3 is greater than 0, 1 and 2, so three lanes are
    // selected.
    static __m256i First(int count) {
        return _mm256_cmpgt_epi32(_mm256_set1_epi32(count), _mm256_setr_epi32(0, 1, 2, 3, 4, 5, 6, 7));
    }
    // Lanes outside the mask become 0 and their memory isn't read, so a row may end anywhere.
    static Pixels LoadSome(const uint32_t* from, int count) {
        return Pixels(_mm256_maskload_epi32(reinterpret_cast<const int*>(from), First(count)));
    }
    static void StoreSome(uint32_t* to, Pixels pixels, int count) {
        _mm256_maskstore_epi32(reinterpret_cast<int*>(to), First(count), __m256i(pixels));
    }

    static Lanes Low(Pixels pixels) { return Lanes(_mm256_unpacklo_epi8(__m256i(pixels), __m256i{})); }
    static Lanes High(Pixels pixels) { return Lanes(_mm256_unpackhi_epi8(__m256i(pixels), __m256i{})); }
    // 0xFF picks lane 3 of each four, which copies a pixel's top byte to all its channels.
    static Lanes SpreadTop(Lanes lanes) {
        return Lanes(_mm256_shufflehi_epi16(_mm256_shufflelo_epi16(__m256i(lanes), 0xFF), 0xFF));
    }
    // Reads eight bytes at once, so a shorter rest must be padded by the caller. The product
    // repeats a byte: 0x80 becomes 0x80808080.
    static Pixels Spread(const uint8_t* bytes) {
        const __m256i each = _mm256_cvtepu8_epi32(_mm_loadl_epi64(reinterpret_cast<const __m128i*>(bytes)));
        return Pixels(each) * 0x01010101;
    }
    // Lanes are taken as signed and clamped to 0 to 255.
    static Pixels Join(Lanes low, Lanes high) {
        return Pixels(_mm256_packus_epi16(__m256i(low), __m256i(high)));
    }
    static Lanes MultiplyHigh(Lanes a, Lanes b) { return Lanes(_mm256_mulhi_epu16(__m256i(a), __m256i(b))); }
    static bool HasNone(Pixels pixels, Pixels bits) {
        return _mm256_testz_si256(__m256i(pixels), __m256i(bits));
    }
    static bool HasAll(Pixels pixels, Pixels bits) {
        return _mm256_testc_si256(__m256i(pixels), __m256i(bits));
    }
};

BlendRow ChooseWideBlendRow32(const BlendRule& rule) { return Rows32<32>::Choose(rule); }

} // namespace ReRuv

#ifdef __clang__
#pragma clang attribute pop
#endif
#endif
