/*
 * Gives monotonic time, sleeping and calendar time, from the system or from a replacement set by
 * SetClockSource. The pointer to the replacement has no lock, so it must be set while no other
 * thread uses these functions.
 */
#include "platform/system/Clock.h"

#include <ctime>

namespace Platform {
namespace {

ClockSource* replacement = nullptr;

CalendarTime FromTm(const tm& broken) {
    // tm counts years from 1900 and months from 0; a negative tm_isdst means unknown and becomes
    // false.
    return {broken.tm_year + 1900, broken.tm_mon + 1, broken.tm_mday,     broken.tm_hour,
            broken.tm_min,         broken.tm_sec,     broken.tm_isdst > 0};
}

} // namespace

int64_t Nanoseconds() {
    if (replacement) return replacement->Nanoseconds();
    timespec now;
    clock_gettime(CLOCK_MONOTONIC, &now);
    return int64_t(now.tv_sec) * 1'000'000'000 + now.tv_nsec;
}

void SleepNanoseconds(int64_t time) {
    if (time < 1) return;
    if (replacement) return replacement->Sleep(time);
    timespec left{time / 1'000'000'000, time % 1'000'000'000};
    // A signal can end the sleep early; the call then stores the rest in left, and the loop sleeps
    // on.
    while (clock_nanosleep(CLOCK_MONOTONIC, 0, &left, &left) != 0) {
    }
}

void SleepUntil(int64_t moment) {
    constexpr int64_t LatestWaking = 300'000; // nanoseconds by which the system may end a sleep too late
    // A replaced clock may move only when Sleep is called, so spinning on it could last forever.
    if (replacement) return SleepNanoseconds(moment - Nanoseconds());
    // With 200'000 ns to go the argument is negative, so the loop below does all the waiting.
    SleepNanoseconds(moment - Nanoseconds() - LatestWaking);
    while (Nanoseconds() < moment) {
    }
}

int64_t SecondsSince1970() {
    return replacement ? replacement->SecondsSince1970() : int64_t(std::time(nullptr));
}

CalendarTime LocalTime(int64_t secondsSince1970) {
    const time_t time = secondsSince1970;
    tm broken{};
    localtime_r(&time, &broken);
    return FromTm(broken);
}

CalendarTime UniversalTime(int64_t secondsSince1970) {
    const time_t time = secondsSince1970;
    tm broken{};
    gmtime_r(&time, &broken);
    return FromTm(broken);
}

void SetClockSource(ClockSource* source) { replacement = source; }

} // namespace Platform
