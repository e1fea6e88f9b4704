/*
 * Keeps one set of unseen presses for each kind of input call: Add fills them all, Take empties
 * one, and EndFrame makes them equal again.
 */
#include "library/input/Taps.h"

#include "library/core/Time.h"

namespace ReRuv {
namespace {

constexpr int Lifetime = 1000; // milliseconds; a program that looks less often was not waiting for a press

} // namespace

void Taps::Add(int number) {
    if (number < 0 || size_t(number) >= Bits().size()) return;
    for (Bits& bits : unseen) bits.set(size_t(number));
    lastTime = GetSystemMilliseconds();
}

Taps::Bits Taps::Take(InputCall call, const Bits& asked) {
    const Bits taken = unseen[size_t(call)] & asked;
    unseen[size_t(call)] &= ~asked;
    return taken;
}

uint32_t Taps::TakeButtons(InputCall call) { return uint32_t(Take(call, UINT32_MAX).to_ulong()); }

void Taps::EndFrame() {
    Bits seenByNone = unseen.front();
    // A press survives only if it is still in every set, so one look by any kind of call ends it.
    for (const Bits& bits : unseen) seenByNone &= bits;
    if (seenByNone.any() && GetSystemMilliseconds() - lastTime > Lifetime) seenByNone.reset();
    unseen.fill(seenByNone);
}

} // namespace ReRuv
