// The library's clocks and waits. `Platform::Nanoseconds` is the clock below all of them.
#pragma once

#include <cstdint>

namespace ReRuv {

int GetSystemMilliseconds(); // 0 to 2147483647, then 0 again
uint64_t GetSystemMicroseconds();

// The clock with the finest resolution, and its counts converted to and from other units.
uint64_t GetPerfCount();
uint64_t MillisecondsToPerfCount(int64_t milliseconds);
uint64_t PerfCountToMicroseconds(uint64_t count);
uint64_t PerfCountToNanoseconds(uint64_t count);

struct DateTimeRecord {
    int32_t year = 0, month = 0, day = 0; // month and day from 1
    int32_t hour = 0, minute = 0, second = 0;
    bool operator==(const DateTimeRecord&) const = default;
};
DateTimeRecord GetLocalDateTime();
DateTimeRecord FileTimeToLocalDate(int64_t secondsSince1970);

// Exact to a fraction of a millisecond. Keeps the window alive meanwhile and returns at once when the program
// must quit. Only on the main thread.
int WaitMilliseconds(int milliseconds);

} // namespace ReRuv
