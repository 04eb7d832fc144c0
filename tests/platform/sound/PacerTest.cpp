#include "sound/Pacer.h"

#include <gtest/gtest.h>

#include "base/Random.h"

using namespace Vantrel;
using namespace Vantrel::Sound;

namespace {

constexpr int Rate = 48000, Buffer = 256;
constexpr double BufferLength = static_cast<double>(Buffer) / Rate;

// A sound card that plays one buffer while another waits. Its clock has its own speed, and its requests come a bit late.
class SimulatedCard {
public:
    explicit SimulatedCard(double speed) : speed_(speed) {
        // Each frame of the music holds its own position.
        std::vector<Sample> ruler(Period);
        for (int i = 0; i < Period; ++i) ruler[i] = {static_cast<int16_t>(i - Period / 2), 0};
        auto samples = std::make_shared<Samples>(Rate, Period);
        samples->Append(ruler);
        samples->Finish();
        mixer_.Play(NewChannel(), {.samples = samples, .at = 0, .loopFrom = 0, .keepsTime = true});
    }

    // Returns the largest distance between music and clock since `judgedFrom`, in seconds.
    double Run(double until, double judgedFrom) {
        double worst = 0;
        while (now_ < until) {
            double asked = std::max(now_, end_ - BufferLength / speed_) + Random::Between(0, 0.002f);
            now_ = asked;
            double begin = std::max(end_, now_);  // later if the card has run dry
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
        bool isNearSeam = due < 1000 || due > Period - 1000;  // where the music starts again, its position is unclear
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
