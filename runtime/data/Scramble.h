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

    int Next() { return NextState() >> 16 & 0x7FFF; } // 0 to 32767

    // How the state advances, by one value or by several at once.
    struct Step {
        uint32_t factor = 214013, summand = 2531011;
    };
    static constexpr Step StepOf(int count) {
        Step all{1, 0};
        for (constexpr Step one; count > 0; --count)
            all = {all.factor * one.factor, all.summand * one.factor + one.summand};
        return all;
    }
    uint32_t NextState() {
        constexpr Step one;
        return state = state * one.factor + one.summand;
    }

private:
    uint32_t state;
};

using ScrambleSeeds = std::array<uint8_t, 3>;

// Three zeros leave the bytes as they are.
void Scramble(std::span<uint8_t> bytes, const ScrambleSeeds& seeds);
uint8_t Checksum(std::span<const uint8_t> bytes);

} // namespace Tarnel
