// Which way the player steers, from the four directions that are held. Where they contradict each other the
// one pressed last wins, and the older one takes over again when the newer is let go.
#pragma once

#include <array>

namespace Tarnel {

struct InputState;

constexpr int QuarterTurn = 9000; // of the hat, in hundredths of a degree

// Everything about directions in the record follows from `dirHeld`, from what was held before, and from what
// the last poll chose. Delay and interval of the key repeat in polls.
void ResolveDirections(InputState& input, const std::array<bool, 4>& heldBefore, int repeatDelay,
                       int repeatInterval);

bool IsRepeatPulse(int frames, int delay, int interval);

// Reduces a diagonal hat angle to one of its two neighbours: the one that the hat didn't point to before.
int ResolveHatAngle(int angle, int lastStraightAngle);

} // namespace Tarnel
