// Calls that happen once, at a moment of the clock of `Clock.h`, on a thread that all timers share. Without a
// timer that thread sleeps.
#pragma once

#include <cstdint>
#include <functional>

namespace Platform {

using TimerId = uint64_t; // never 0, never given twice

TimerId StartOneShotTimer(int64_t moment, std::function<void()> callback);

// When this returns, the callback isn't running and won't run any more, unless the callback itself made the
// call. Unknown timers are ignored.
void KillTimer(TimerId timer);

// For tests that move a clock of their own: timers that are due fire now, not some milliseconds later.
void CheckTimers();

} // namespace Platform
