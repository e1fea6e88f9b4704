/*
 * Steps a single number in GameValues: the old state times 16807, modulo 2147483647. A state of 0
 * means unseeded and is replaced from the clock before use.
 */
#include "runtime/base/GameRandom.h"

#include "platform/system/Clock.h"
#include "runtime/base/GameGlobals.h"

namespace Tarnel {
namespace {

constexpr uint32_t LargestValue = 2'000'000'000;

uint32_t SeededState() {
    uint32_t& state = Game().values.randomState;
    if (state == 0) state = uint32_t(Platform::Nanoseconds() / 1'000'000);
    if (state == 0) state = 1; // the clock of a test may start at 0
    return state;
}

} // namespace

uint32_t GameRandom() {
    uint64_t next = SeededState();
    // The product needs 64 bits. Results above LargestValue are skipped, not folded back, which
    // would favour some values. State 1 gives 16807, then 282475249.
    do next = next * 16807 % 2147483647;
    while (next > LargestValue);
    Game().values.randomState = uint32_t(next);
    // A seed that is a multiple of 2147483647 steps to 0; SeededState then takes the clock
    // instead.
    return SeededState();
}

uint32_t GameRandomSeed() { return SeededState(); }

void SetGameRandomSeed(uint32_t seed) {
    Game().values.randomState = seed;
    SeededState();
}

} // namespace Tarnel
