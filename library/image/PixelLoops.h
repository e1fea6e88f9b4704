// Attributes and types for loops over rows of pixels.
#pragma once

#include <cstdint>

// Marks a function whose loops are simple enough for the compiler to vectorise.
#define VECTOR_LOOPS __attribute__((optimize("O3")))

// Marks a function that is compiled a second time for processors with AVX2. Off under the thread sanitizer:
// the program chooses the version before the sanitizer has started, and would crash.
#if defined(__x86_64__) && !defined(__SANITIZE_THREAD__)
#define ALSO_FOR_AVX2 __attribute__((target_clones("avx2", "default")))
#else
#define ALSO_FOR_AVX2
#endif

namespace ReRuv::Unaligned { // for rows at any address

using Pixel [[gnu::aligned(1), gnu::may_alias]] = uint32_t;
using Word [[gnu::aligned(1), gnu::may_alias]] = uint16_t;

} // namespace ReRuv::Unaligned
