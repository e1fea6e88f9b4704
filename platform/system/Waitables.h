// Events that threads wait for, one or several at a time. A waiting thread takes no processor time. Time-outs
// guard against hangs and count real time, whatever clock `Clock.h` was given.
#pragma once

#include <condition_variable>
#include <cstdint>
#include <span>
#include <vector>

namespace Platform {

inline constexpr uint32_t WaitForever = UINT32_MAX; // in place of milliseconds
inline constexpr int WaitTimedOut = -1;

class WaitableEvent {
public:
    // `AutoReset` lets one waiter through, however often `Set` was called.
    enum Kind { AutoReset, ManualReset };

    explicit WaitableEvent(Kind resetKind) : kind(resetKind) {}
    WaitableEvent(const WaitableEvent&) = delete;

    void Set();
    void Reset();
    bool Wait(uint32_t milliseconds = WaitForever); // false: the time ran out

private:
    friend int WaitForAny(std::span<WaitableEvent* const> events, uint32_t milliseconds);

    const Kind kind;
    bool isSet = false;
    std::vector<std::condition_variable*> waiters;
};

// The index of the first event that is set, or `WaitTimedOut`. No other event is changed.
int WaitForAny(std::span<WaitableEvent* const> events, uint32_t milliseconds = WaitForever);

} // namespace Platform
