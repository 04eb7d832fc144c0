#include "base/WallClock.h"

#include <langinfo.h>
#include <locale.h>
#include <time.h>

#include <chrono>

#include "base/Error.h"
#include "base/Format.h"

namespace Vantrel::WallClock {

constexpr int64_t UnixStart = 116'444'736'000'000'000;  // 1970 in file time

static std::function<int64_t()>& TestClock() {
    [[clang::no_destroy]] static std::function<int64_t()> clock;
    return clock;
}

int64_t FileTime() {
    if (TestClock()) return TestClock()();
    using Steps = std::chrono::duration<int64_t, std::ratio<1, FileTimePerSecond>>;
    return UnixStart + std::chrono::duration_cast<Steps>(std::chrono::system_clock::now().time_since_epoch()).count();
}

int64_t UnixMilliseconds() { return (FileTime() - UnixStart) / 10'000; }

int64_t FileTimeFromUnix(int64_t milliseconds) {
    constexpr int64_t End = 253'402'300'800'000;  // the year 10000
    if (milliseconds < -UnixStart / 10'000 || milliseconds >= End) throw RangeError("time " + std::to_string(milliseconds));
    return UnixStart + milliseconds * 10'000;
}

static tm ToLocal(int64_t unixMilliseconds) {
    time_t time = unixMilliseconds / 1000 - (unixMilliseconds % 1000 < 0);
    tzset();
    tm local;
    localtime_r(&time, &local);
    return local;
}

// The language's date format for that year, but with the full year where it has only the last two digits.
static std::string GetDateFormat(locale_t culture, int year) {
    std::string format = nl_langinfo_l(D_FMT, culture);
    for (size_t at = format.find('%'); at < format.size(); at = format.find('%', at + 2)) {
        if (format.compare(at, 2, "%y") == 0) format[at + 1] = 'Y';
        else if (format.compare(at, 2, "%D") == 0) format.replace(at, 2, "%m/%d/%Y");
        else if (format.compare(at, 3, "%Oy") == 0) {  // in the language's own digits, which may lack the 0 of 05
            if (at >= 3 && format.compare(at - 3, 3, "%OC") == 0) format.erase(at -= 3, 3);  // Burmese has the century already
            if (year % 100 < 10) format.replace(at, 3, "%Y");
            else format.insert(at, "%OC"), at += 3;
        }
    }
    return format;
}

String ToText(int64_t unixMilliseconds) {
    constexpr int64_t First = -62'135'596'800'000, End = 253'402'300'800'000;  // the years 1 to 9999
    if (unixMilliseconds < First || unixMilliseconds >= End) return "";
    tm local = ToLocal(unixMilliseconds);
    locale_t culture = newlocale(LC_TIME_MASK, "", nullptr);
    if (!culture) culture = newlocale(LC_TIME_MASK, "C", nullptr);
    std::string format = GetDateFormat(culture, 1900 + local.tm_year) + " %X";
    char text[200];
    size_t size = strftime_l(text, sizeof text, format.c_str(), &local, culture);
    freelocale(culture);
    return std::string_view(text, size);
}

String ToFileName(int64_t unixMilliseconds) {
    tm local = ToLocal(unixMilliseconds);
    char text[40];
    size_t size = strftime(text, sizeof text, "%Y-%m-%d-%H-%M-%S", &local);
    return Format("{0}-{1:000}", std::string_view(text, size), (unixMilliseconds % 1000 + 1000) % 1000);
}

void Set(std::function<int64_t()> fileTime) { TestClock() = std::move(fileTime); }

}  // namespace Vantrel::WallClock
