#include "sound/Reserve.h"

namespace Vantrel::Sound {

// What happens several times in a row counts once, and a device that has just been opened says nothing.
constexpr std::chrono::seconds Moment{1};

int Reserve::Open(Time now) {
    changed_ = now;
    return length_;
}

int Reserve::Length(Time now) {
    if (now - changed_ < Moment) return length_;
    if (isForgotten_.exchange(false)) {
        quietTime_ = QuietTime;
        if (length_ > Shortest) Change(Shortest, now);
    } else if (length_ > Shortest && now - changed_ > quietTime_) {
        Change(length_ / 2, now);
    }
    return length_;
}

void Reserve::RunDry(Time now) {
    if (now - changed_ < Moment) return;
    if (isShortened_ && now - changed_ < quietTime_) quietTime_ *= 2;
    Change(std::min(length_ * 2, Longest), now);
}

void Reserve::Change(int length, Time now) {
    isShortened_ = length < length_;
    length_ = length;
    changed_ = now;
}

}  // namespace Vantrel::Sound
