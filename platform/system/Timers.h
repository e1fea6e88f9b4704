// Calls that happen once, at a moment of the clock of `Clock.h`, on a thread that all timers share. Without a
// timer that thread sleeps.
#pragma once

#include <cstdint>
#include <functional>

namespace Platform {

using TimerId = uint64_t; // never 0, never given twice

TimerId StartOneShotTimer(int64_t moment, std::function<void()> callback);

// Afterwards the callback neither runs nor will run, unless it is the caller. Any number may be given.
void KillTimer(TimerId timer);

// For whoever moves a clock of their own: timers that are due fire now, and not some milliseconds later.
void CheckTimers();

} // namespace Platform
