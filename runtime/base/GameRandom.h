// The one random generator of the game. Its state is a single number, so that saves and replays can carry it.
// A first use without a seed, and a seed of 0, take the clock.
#pragma once

#include <cstdint>

namespace Tarnel {

uint32_t GameRandom(); // the next value, 1 to 2,000,000,000

uint32_t GameRandomSeed(); // the state as it is; the next values follow from it
void SetGameRandomSeed(uint32_t seed);

} // namespace Tarnel
