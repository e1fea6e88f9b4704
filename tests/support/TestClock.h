// Takes the place of the real clock while it lives. Only `Pass` and sleeps move it.
#pragma once

#include "platform/system/Clock.h"

#include <atomic>

namespace TestSupport {

class TestClock : Platform::ClockSource {
public:
    TestClock() { Platform::SetClockSource(this); }
    ~TestClock() override { Platform::SetClockSource(nullptr); }

    void Pass(int64_t nanoseconds) { now += nanoseconds; }

private:
    int64_t Nanoseconds() override { return now; }
    void Sleep(int64_t nanoseconds) override { Pass(nanoseconds); }
    int64_t SecondsSince1970() override { return now / 1'000'000'000; }

    std::atomic<int64_t> now = 1'000'000'000;
};

} // namespace TestSupport
