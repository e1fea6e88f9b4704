// The platform's clock in the time unit of the graph, and the reference clock that new graphs use.
#pragma once

#include "library/mediagraph/interfaces/Filters.h"
#include "platform/system/Timers.h"

namespace ReRuv {

REFERENCE_TIME SystemTime();
Platform::TimerId StartTimerAt(REFERENCE_TIME systemTime, std::function<void()> callback);

Ref<D_IReferenceClock> CreateSystemClock();

} // namespace ReRuv
