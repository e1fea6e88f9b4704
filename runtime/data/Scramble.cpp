#include "runtime/data/Scramble.h"

#include <numeric>

namespace Tarnel {

void Scramble(std::span<uint8_t> bytes, const ScrambleSeeds& seeds) {
    if (seeds == ScrambleSeeds{}) return;
    constexpr size_t strides[] = {1, 2, 5};
    for (size_t pass = 0; pass < seeds.size(); ++pass) {
        ScrambleRandom random(seeds[pass]);
        for (size_t i = 0; i < bytes.size(); i += strides[pass]) bytes[i] ^= random.Next() >> 12;
    }
}

uint8_t Checksum(std::span<const uint8_t> bytes) {
    return static_cast<uint8_t>(std::accumulate(bytes.begin(), bytes.end(), 0u));
}

} // namespace Tarnel
