/*
 * Each call of `WaitForAny` lists a condition variable of its own with the events it waits for.
 * `Set` marks the event and notifies those variables, and the woken threads check their events
 * again under the shared lock.
 */
#include "platform/system/Waitables.h"

#include <algorithm>
#include <array>
#include <mutex>

namespace Platform {
namespace {

std::mutex eventLock; // shared by all events, so that a waiter can check several at once

} // namespace

void WaitableEvent::Set() {
    const std::lock_guard guard(eventLock);
    isSet = true;
    // Wakes every waiter, but the first to get the lock resets an `AutoReset` event; the others
    // find it unset and sleep on.
    for (std::condition_variable* waiter : waiters) waiter->notify_one();
}

void WaitableEvent::Reset() {
    const std::lock_guard guard(eventLock);
    isSet = false;
}

bool WaitableEvent::Wait(uint32_t milliseconds) { return WaitForAny(std::array{this}, milliseconds) == 0; }

int WaitForAny(std::span<WaitableEvent* const> events, uint32_t milliseconds) {
    std::unique_lock guard(eventLock);
    auto first = events.end();
    const auto anyIsSet = [&] {
        first = std::ranges::find(events, true, &WaitableEvent::isSet);
        return first != events.end();
    };

    std::condition_variable changed;
    for (WaitableEvent* event : events) event->waiters.push_back(&changed);
    if (milliseconds == WaitForever)
        changed.wait(guard, anyIsSet);
    else
        changed.wait_for(guard, std::chrono::milliseconds(milliseconds), anyIsSet);
    // `changed` ends with this call, so no event may keep a pointer to it.
    for (WaitableEvent* event : events) std::erase(event->waiters, &changed);

    if (first == events.end()) return WaitTimedOut;
    if ((*first)->kind == WaitableEvent::AutoReset) (*first)->isSet = false;
    return int(first - events.begin());
}

} // namespace Platform
