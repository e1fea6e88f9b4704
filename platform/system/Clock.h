// Time: one clock that never goes back, sleeping, and the calendar.
#pragma once

#include <cstdint>

namespace Platform {

int64_t Nanoseconds();               // since some moment before the start of the program
void SleepNanoseconds(int64_t time); // at least this long; returns at once below 1
void SleepUntil(int64_t moment);     // a value of `Nanoseconds`; exact to some microseconds

struct CalendarTime {
    int year = 1970, month = 1, day = 1; // month and day from 1
    int hour = 0, minute = 0, second = 0;
    bool daylightSaving = false;
};

int64_t SecondsSince1970();
CalendarTime LocalTime(int64_t secondsSince1970);
CalendarTime UniversalTime(int64_t secondsSince1970);

// Replaces the real clock, so that a test can play minutes of a game in an instant. It must live as long as
// it is set.
class ClockSource {
public:
    virtual ~ClockSource() = default;
    virtual int64_t Nanoseconds() = 0;
    virtual void Sleep(int64_t nanoseconds) = 0;
    virtual int64_t SecondsSince1970() = 0;
};
void SetClockSource(ClockSource* source); // null: the real clock

} // namespace Platform
