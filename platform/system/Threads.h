// What std::thread does not offer.
#pragma once

#include <cstdint>

namespace Platform {

uint32_t CurrentThreadId(); // never 0

// -2 lowest, -1 low, 0 normal, 1 high, 2 highest. Raising the priority needs rights that a player rarely has;
// without them nothing changes.
void SetThreadPriority(uint32_t threadId, int priority);
inline void SetCurrentThreadPriority(int priority) { SetThreadPriority(CurrentThreadId(), priority); }

} // namespace Platform
