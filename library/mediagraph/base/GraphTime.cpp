/*
 * Converts the platform's nanoseconds into the graph's units of 100 ns and back, and builds a
 * reference clock on that. An advised event is a one-shot timer, whose id serves as the cookie.
 */
#include "library/mediagraph/base/GraphTime.h"

#include "platform/system/Clock.h"

#include <algorithm>

namespace ReRuv {
namespace {

constexpr int64_t NanosecondsPerStep = 100;

class SystemClock final : public SelfCounted<D_IReferenceClock> {
public:
    REFERENCE_TIME GetTime() override { return SystemTime(); }

    HRESULT AdviseTime(REFERENCE_TIME base, REFERENCE_TIME streamTime, EventHandle& event,
                       Cookie& cookie) override {
        // The timer holds a reference to `event`, so the event must live until the timer has fired
        // or `Unadvise` has stopped it.
        cookie = StartTimerAt(base + streamTime, [&event] { event.Set(); });
        return S_OK;
    }

    void Unadvise(Cookie cookie) override { Platform::KillTimer(cookie); }
};

} // namespace

REFERENCE_TIME SystemTime() { return Platform::Nanoseconds() / NanosecondsPerStep; }

Platform::TimerId StartTimerAt(REFERENCE_TIME systemTime, std::function<void()> callback) {
    // Past moments below 0 become 0, and the upper bound keeps the multiplication by 100 from
    // overflowing.
    const REFERENCE_TIME moment = std::clamp<REFERENCE_TIME>(systemTime, 0, INT64_MAX / NanosecondsPerStep);
    return Platform::StartOneShotTimer(moment * NanosecondsPerStep, std::move(callback));
}

Ref<D_IReferenceClock> CreateSystemClock() { return MakeSelfCounted<SystemClock>(); }

} // namespace ReRuv
