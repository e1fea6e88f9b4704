// What std::thread does not offer.
#pragma once

#include <cstdint>

namespace Platform {

uint32_t CurrentThreadId(); // never 0

// A wish: -2 lowest, -1 low, 0 normal, 1 high, 2 highest. Raising it needs rights that a player rarely has.
void SetThreadPriority(uint32_t threadId, int priority);
inline void SetCurrentThreadPriority(int priority) { SetThreadPriority(CurrentThreadId(), priority); }

} // namespace Platform
