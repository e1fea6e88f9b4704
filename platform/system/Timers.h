// Timers that call a function once, at a given time of the clock in Clock.h. All share one thread, which
// sleeps while there is no timer.
#pragma once

#include <cstdint>
#include <functional>

namespace Platform {

using TimerId = uint64_t; // never 0, never given twice

TimerId StartOneShotTimer(int64_t moment, std::function<void()> callback);

// When this returns, the callback isn't running and won't run any more, unless the callback itself made the
// call. Unknown timers are ignored.
void KillTimer(TimerId timer);

// For tests with a clock of their own: lets due timers fire now instead of some milliseconds later.
void CheckTimers();

} // namespace Platform
