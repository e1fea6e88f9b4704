/*
 * Converts the platform's nanosecond clock with integer arithmetic, so fractions are dropped; one
 * performance count is one nanosecond. Waiting alternates message steps with short sleeps.
 */
#include "library/core/Time.h"

#include "library/core/LibraryState.h"
#include "platform/system/Clock.h"

namespace ReRuv {

// The mask keeps 31 bits, so the result is never negative and wraps after about 24.8 days.
int GetSystemMilliseconds() { return int(Platform::Nanoseconds() / 1'000'000 & 0x7FFFFFFF); }

uint64_t GetSystemMicroseconds() { return PerfCountToMicroseconds(GetPerfCount()); }

uint64_t GetPerfCount() { return uint64_t(Platform::Nanoseconds()); }
uint64_t MillisecondsToPerfCount(int64_t milliseconds) { return uint64_t(milliseconds) * 1'000'000; }
uint64_t PerfCountToMicroseconds(uint64_t count) { return count / 1000; }
uint64_t PerfCountToNanoseconds(uint64_t count) { return count; }

DateTimeRecord GetLocalDateTime() { return FileTimeToLocalDate(Platform::SecondsSince1970()); }

DateTimeRecord FileTimeToLocalDate(int64_t secondsSince1970) {
    const Platform::CalendarTime time = Platform::LocalTime(secondsSince1970);
    return {time.year, time.month, time.day, time.hour, time.minute, time.second};
}

int WaitMilliseconds(int milliseconds) {
    constexpr int64_t Millisecond = 1'000'000, ExactPart = 4 * Millisecond;
    // The end is fixed beforehand, so time spent on messages counts towards the wait.
    const int64_t end = Platform::Nanoseconds() + milliseconds * Millisecond;
    while (Platform::Nanoseconds() < end - ExactPart) {
        if (ProcessWindowMessagesCore() != 0) return 0;
        Platform::SleepNanoseconds(Millisecond);
    }
    // The last 4 ms run without message steps, whose length could overshoot the end.
    Platform::SleepUntil(end);
    return 0;
}

} // namespace ReRuv
