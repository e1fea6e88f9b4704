/*
 * Splits a wait on the main thread into short slices and collects window events between them,
 * while other threads simply wait in one go.
 */
#include "library/mediagraph/render/PumpingWait.h"

#include "library/core/MainThread.h"
#include "platform/desktop/WindowEvents.h"

#include <algorithm>

namespace ReRuv {

int WaitPumpingMessages(std::span<Platform::WaitableEvent* const> events, uint32_t milliseconds,
                        const std::function<void()>& dispatch) {
    if (!IsMainThread()) return Platform::WaitForAny(events, milliseconds);
    constexpr uint32_t Slice = 10;
    for (uint32_t left = milliseconds;;) {
        const int result = Platform::WaitForAny(events, std::min(left, Slice));
        // A wait of 25 ms runs as 10, 10 and 5 ms, with events collected after the first two.
        if (result != Platform::WaitTimedOut || left <= Slice) return result;
        if (left != Platform::WaitForever) left -= Slice;
        Platform::CollectWindowEvents();
        if (dispatch) dispatch();
    }
}

} // namespace ReRuv
