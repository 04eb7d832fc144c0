// The time of day, which may jump. For durations there is Frame::RealTime.
#pragma once
#include <cstdint>
#include <functional>

#include "base/String.h"

namespace Vantrel::WallClock {

// The form in which files keep a time: steps of 100 nanoseconds since 1601-01-01 00:00 UTC.
int64_t FileTime();
// The form in which servers send one: milliseconds since 1970-01-01 00:00 UTC.
int64_t UnixMilliseconds();
// Fails for a time that no calendar shows (before 1601 or after 9999).
int64_t FileTimeFromUnix(int64_t milliseconds);

constexpr int64_t FileTimePerSecond = 10'000'000;

// An instant, in milliseconds since 1970, as people write date and time here: in the device's time zone and in its own
// language, whatever the program's. Empty for one that no calendar shows.
String ToText(int64_t unixMilliseconds);

// The same to the millisecond and fit for the name of a file, in every language: "2024-03-05-17-04-09-123".
String ToFileName(int64_t unixMilliseconds);

// Tests put their own clock, in file time, in place of the system's.
void Set(std::function<int64_t()> fileTime);

}  // namespace Vantrel::WallClock
