// The one random generator of the game. Its state is a single number, so that saves and replays can carry it.
// Without a seed, or with a seed of 0, it starts from the clock.
#pragma once

#include <cstdint>

namespace Tarnel {

uint32_t GameRandom(); // the next value, 1 to 2,000,000,000

uint32_t GameRandomSeed(); // the current state, which decides all later values
void SetGameRandomSeed(uint32_t seed);

} // namespace Tarnel
