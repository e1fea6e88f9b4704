/*
 * Picks rows with 32-byte vectors when the processor reports AVX2, a check made once, and 16-byte
 * ones otherwise.
 */
#include "library/graphics/software/BlendRows32.h"

namespace ReRuv {

BlendRow ChooseWideBlendRow32(const BlendRule& rule); // in BlendRows32Wide.cpp

BlendRow ChooseBlendRow32(const BlendRule& rule) {
#ifdef __x86_64__
    static const bool isWide = __builtin_cpu_supports("avx2");
    if (isWide) return ChooseWideBlendRow32(rule);
#endif
    return Rows32<16>::Choose(rule);
}

} // namespace ReRuv
