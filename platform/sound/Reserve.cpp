#include "sound/Reserve.h"

namespace Vantrel::Sound {

// For so long after a change, or after the device was opened, running dry does not count.
constexpr std::chrono::seconds SettlingTime{1};

int Reserve::Open(Time now) {
    lastChange_ = now;
    return length_;
}

int Reserve::Length(Time now) {
    if (isForgotten_.exchange(false) && length_ > Shortest) Change(Shortest, now);
    return length_;
}

void Reserve::RunDry(Time now) {
    if (now - lastChange_ >= SettlingTime) Change(std::min(length_ * 2, Longest), now);
}

void Reserve::Change(int length, Time now) {
    length_ = length;
    lastChange_ = now;
}

}  // namespace Vantrel::Sound
