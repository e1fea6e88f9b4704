#include "library/core/Time.h"

#include "library/start/Library.h"
#include "platform/system/Clock.h"

namespace ReRuv {

int GetSystemMilliseconds() { return int(Platform::Nanoseconds() / 1'000'000 & 0x7FFFFFFF); }

uint64_t GetSystemMicroseconds() { return uint64_t(Platform::Nanoseconds()) / 1000; }

DateTimeRecord GetLocalDateTime() { return ToLocalDateTime(Platform::SecondsSince1970()); }

DateTimeRecord ToLocalDateTime(int64_t secondsSince1970) {
    const Platform::CalendarTime time = Platform::LocalTime(secondsSince1970);
    return {time.year, time.month, time.day, time.hour, time.minute, time.second};
}

int WaitMilliseconds(int milliseconds) {
    constexpr int64_t Millisecond = 1'000'000, ExactPart = 4 * Millisecond;
    const int64_t end = Platform::Nanoseconds() + milliseconds * Millisecond;
    while (Platform::Nanoseconds() < end - ExactPart) {
        if (ProcessWindowMessagesCore() != 0) return 0;
        Platform::SleepNanoseconds(Millisecond);
    }
    Platform::SleepUntil(end);
    return 0;
}

} // namespace ReRuv
