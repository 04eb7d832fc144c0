#include "sound/Pacer.h"

#include <gtest/gtest.h>

#include "base/Random.h"

using namespace Vantrel;
using namespace Vantrel::Sound;

namespace {

constexpr int Rate = 48000, Buffer = 256;
constexpr double BufferLength = static_cast<double>(Buffer) / Rate;

// A card that plays one buffer while the next one waits. Its clock runs at its own speed, and it asks a little late.
class SimulatedCard {
public:
    explicit SimulatedCard(double speed) : speed_(speed) {
        // Music whose every frame tells its place.
        std::vector<Sample> ruler(Period);
        for (int i = 0; i < Period; ++i) ruler[i] = {static_cast<int16_t>(i - Period / 2), 0};
        auto samples = std::make_shared<Samples>(Rate, Period);
        samples->Append(ruler);
        samples->Finish();
        mixer_.Play(NewChannel(), {.samples = samples, .at = 0, .loopFrom = 0, .keepsTime = true});
    }

    // Gives how far the music was from the clock at most, in seconds, after the given time.
    double Run(double until, double judgedFrom) {
        double worst = 0;
        while (now_ < until) {
            double asked = std::max(now_, end_ - BufferLength / speed_) + Random::Between(0, 0.002f);
            now_ = asked;
            double begin = std::max(end_, now_);  // it ran dry when nothing was left
            std::array<float, Buffer * 2> frames{};
            pacer_.Fill(frames, std::llround((now_ + BufferLength) * 1e9));
            end_ = begin + BufferLength / speed_;
            if (begin >= judgedFrom) worst = std::max(worst, std::abs(Lag(frames[0], begin)));
        }
        return worst;
    }
    void Stop(double seconds) { now_ += seconds; }

private:
    static constexpr int Period = 48000;
    static double Lag(float heard, double time) {
        double place = heard * 32768 + Period / 2.0, due = std::fmod(time * Rate, Period);
        bool isNearSeam = due < 1000 || due > Period - 1000;  // where the ruler begins anew, nothing can be read
        return isNearSeam ? 0 : std::remainder(due - place, Period) / Rate;
    }

    double speed_, now_ = 0, end_ = 0;
    Mixer mixer_{Rate};
    Pacer pacer_{mixer_};
};

}  // namespace

TEST(PacerTest, MusicKeepsToTheClockForTenMinutesWhateverTheCardsOwnClock) {
    for (double speed : {1.0005, 0.9995}) EXPECT_LT(SimulatedCard(speed).Run(600, 0.2), 0.005) << speed;
}

TEST(PacerTest, WhatACardHasMissedIsOver) {
    for (double stop : {0.03, 0.1, 0.3, 60.0}) {
        SimulatedCard card(1.0002);
        EXPECT_LT(card.Run(20, 0.2), 0.005);
        card.Stop(stop);
        EXPECT_LT(card.Run(30 + stop, 20.5 + stop), 0.005) << stop;
    }
}
