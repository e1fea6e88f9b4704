// For the loops that run over rows of pixels.
#pragma once

#include <cstdint>

// Before a function whose loops are so simple that the compiler makes vector code of them.
#define VECTOR_LOOPS __attribute__((optimize("O3")))

// Before a function that is built a second time for processors with AVX2.
// The choice is made before the thread sanitizer has started, and would crash in it.
#if defined(__x86_64__) && !defined(__SANITIZE_THREAD__)
#define ALSO_FOR_AVX2 __attribute__((target_clones("avx2", "default")))
#else
#define ALSO_FOR_AVX2
#endif

namespace ReRuv::Unaligned { // rows may begin anywhere

using Pixel [[gnu::aligned(1), gnu::may_alias]] = uint32_t;
using Word [[gnu::aligned(1), gnu::may_alias]] = uint16_t;

} // namespace ReRuv::Unaligned
