// The date and time of day, which may jump. For durations, use Frame::RealTime.
#pragma once
#include <cstdint>
#include <functional>

#include "base/String.h"

namespace Vantrel::WallClock {

// The form in which files keep a time: steps of 100 nanoseconds since 1601-01-01 00:00 UTC.
int64_t FileTime();
// The form in which servers send one: milliseconds since 1970-01-01 00:00 UTC.
int64_t UnixMilliseconds();
// Fails for a time before 1601 or after 9999.
int64_t FileTimeFromUnix(int64_t milliseconds);

constexpr int64_t FileTimePerSecond = 10'000'000;

// Date and time as people write them, in the device's time zone and language, whatever the program's language is. Takes
// milliseconds since 1970; empty outside the years 1 to 9999.
String ToText(int64_t unixMilliseconds);

// The same to the millisecond, for file names, in the same form for every language: "2024-03-05-17-04-09-123".
String ToFileName(int64_t unixMilliseconds);

// Tests replace the system's clock with their own, in file time.
void Set(std::function<int64_t()> fileTime);

}  // namespace Vantrel::WallClock
