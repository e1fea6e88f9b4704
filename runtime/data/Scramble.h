// Game data and saves may lie scrambled in their files. Scrambling twice with the same seeds gives back the
// plain bytes.
#pragma once

#include <array>
#include <cstdint>
#include <span>

namespace Tarnel {

// The generator behind it; its numbers are part of the file formats.
class ScrambleRandom {
public:
    explicit ScrambleRandom(uint32_t seed) : state(seed) {}

    int Next() { // 0 to 32767
        state = state * 214013 + 2531011;
        return state >> 16 & 0x7FFF;
    }

private:
    uint32_t state;
};

using ScrambleSeeds = std::array<uint8_t, 3>;

void Scramble(std::span<uint8_t> bytes,
              const ScrambleSeeds& seeds); // three zeros leave the bytes as they are
uint8_t Checksum(std::span<const uint8_t> bytes);

} // namespace Tarnel
