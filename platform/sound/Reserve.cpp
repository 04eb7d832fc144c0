#include "sound/Reserve.h"

namespace Vantrel::Sound {

// For so long after a change, or after the device was opened, running dry does not count.
constexpr std::chrono::seconds Moment{1};

int Reserve::Open(Time now) {
    changed_ = now;
    return length_;
}

int Reserve::Length(Time now) {
    if (isForgotten_.exchange(false) && length_ > Shortest) Change(Shortest, now);
    return length_;
}

void Reserve::RunDry(Time now) {
    if (now - changed_ >= Moment) Change(std::min(length_ * 2, Longest), now);
}

void Reserve::Change(int length, Time now) {
    length_ = length;
    changed_ = now;
}

}  // namespace Vantrel::Sound
