#include "library/core/Random.h"

#include <random>

namespace ReRuv {
namespace {

// Each word of the state is made of the upper halves of two steps of a linear generator.
struct StateFromSeed {
    using result_type = uint32_t;
    uint32_t seed;

    uint32_t NextUpperHalf() {
        const uint32_t half = seed >> 16;
        seed = seed * 69069 + 1;
        return half;
    }

    template <class Iterator>
    void generate(Iterator word, Iterator end) {
        for (; word != end; ++word) {
            const uint32_t high = NextUpperHalf();
            *word = high << 16 | NextUpperHalf();
        }
    }
};

std::mt19937& Generator() {
    static std::mt19937 generator;
    return generator;
}

} // namespace

void SeedLibraryRandom(uint32_t seed) {
    StateFromSeed state{seed};
    Generator().seed(state);
}

uint32_t NextLibraryRandom() { return uint32_t(Generator()()); }

} // namespace ReRuv
