#include "sound/Pacer.h"

namespace Vantrel::Sound {

namespace {

constexpr int Taps = 32, Phases = 256, MostAtATime = 1024;
constexpr int64_t LongestSkip = 10;  // seconds that one call may skip, since it must not take long

// Filters that interpolate between frames: for each fraction of a frame, the weights of the frames around it. Halfway
// between two frames, 18 kHz is as loud as on a frame, so one cannot hear the reading position move.
const auto& Filters() {
    static const auto filters = [] {
        std::array<std::array<float, Taps>, Phases + 1> made{};
        constexpr double Pi = std::numbers::pi, Sharpness = 8;
        for (int phase = 0; phase <= Phases; ++phase) {
            double sum = 0;
            std::array<double, Taps> weights{};
            for (int tap = 0; tap < Taps; ++tap) {
                double x = tap - (Taps / 2 - 1) - static_cast<double>(phase) / Phases, edge = x / (Taps / 2);
                double wave = x == 0 ? 1 : std::sin(Pi * x) / (Pi * x);
                double window = std::cyl_bessel_i(0, Sharpness * std::sqrt(std::max(1 - edge * edge, 0.0)));
                sum += weights[tap] = wave * window;
            }
            for (int tap = 0; tap < Taps; ++tap) made[phase][tap] = static_cast<float>(weights[tap] / sum);
        }
        return made;
    }();
    return filters;
}

}  // namespace

Pacer::Pacer(Mixer& mixer) : mixer_(mixer), window_((MostAtATime + MostAtATime / 100 + Taps) * 2) { Filters(); }

double Pacer::Position() const { return static_cast<double>(mixer_.Rendered() - windowFrames_ + Taps / 2 - 1) + fraction_; }

void Pacer::Fill(std::span<float> into, int64_t heardAt) {
    double rate = mixer_.Rate(), behind = static_cast<double>(heardAt) * rate / 1e9 - Position();
    double missed = FindBreak(behind);
    if (missed < 0) {  // it would be heard too early
        std::ranges::fill(into, 0.0f);
        fade_ = 0;
        return;
    }
    if (missed > 0) {
        mixer_.Skip(std::min<int64_t>(std::llround(missed), LongestSkip * mixer_.Rate()));
        fade_ = 0;
    } else {
        Steer(behind / rate, static_cast<double>(into.size() / 2) / rate);
    }
    while (!into.empty()) {
        size_t next = std::min<size_t>(into.size(), MostAtATime * 2);
        Stretch(into.first(next));
        into = into.subspan(next);
    }
}

void Pacer::Break(std::span<float> into) {
    std::ranges::fill(into, 0.0f);
    fade_ = 0;
    sinceBreak_ = -1;
}

// Returns by how many frames the sound must jump ahead, negative if it is too early, and 0 if there was no break. A single
// late call proves nothing: the device may still have had enough to play. If several in a row agree, the smallest counts.
double Pacer::FindBreak(double behind) {
    if (sinceBreak_ < 0) latest_.fill(behind);
    std::ranges::rotate(latest_, latest_.begin() + 1);
    latest_.back() = behind;
    auto [least, most] = std::ranges::minmax(latest_);
    double missed = std::max(least, 0.0) + std::min(most, 0.0);
    bool isSettling = ++sinceBreak_ < 12;  // the device still fills its buffers: another break does no harm
    if (std::abs(missed) < mixer_.Rate() * (isSettling ? 0.001 : 0.01)) return 0;
    if (missed > 0) latest_.fill(0);
    sinceBreak_ = 0;
    lag_ = 0;
    return missed;
}

// Sets the speed so that it closes the gap within a few seconds, and then follows the device's own clock.
void Pacer::Steer(double behind, double seconds) {
    constexpr double Smoothing = 1, Pull = 0.2, Learning = 0.008, MostDrift = 0.002, MostChange = 0.005;
    lag_ += (behind - lag_) * std::min(seconds / Smoothing, 1.0);
    drift_ = std::clamp(drift_ + lag_ * Learning * seconds, -MostDrift, MostDrift);
    speed_ = 1 + std::clamp(drift_ + lag_ * Pull, -MostChange, MostChange);
}

void Pacer::Stretch(std::span<float> into) {
    auto count = static_cast<int64_t>(into.size() / 2);
    int64_t wanted = static_cast<int64_t>(fraction_ + static_cast<double>(count - 1) * speed_) + Taps;
    if (wanted > windowFrames_) {
        mixer_.Render(std::span(window_).subspan(
            static_cast<size_t>(windowFrames_) * 2, static_cast<size_t>(wanted - windowFrames_) * 2));
        windowFrames_ = wanted;
    }
    const float fadeStep = 200.0f / static_cast<float>(mixer_.Rate());
    for (int64_t i = 0; i < count; ++i) {
        double at = fraction_ + static_cast<double>(i) * speed_, whole = std::floor(at), phase = (at - whole) * Phases;
        const auto *filter = &Filters()[static_cast<size_t>(phase)], *nextFilter = filter + 1;
        auto between = static_cast<float>(phase - std::floor(phase));
        const float* frame = &window_[static_cast<size_t>(whole) * 2];
        float left = 0, right = 0;
        for (int tap = 0; tap < Taps; ++tap, frame += 2) {
            float weight = (*filter)[tap] + ((*nextFilter)[tap] - (*filter)[tap]) * between;
            left += frame[0] * weight;
            right += frame[1] * weight;
        }
        fade_ = std::min(fade_ + fadeStep, 1.0f);
        into[static_cast<size_t>(i) * 2] = left * fade_;
        into[static_cast<size_t>(i) * 2 + 1] = right * fade_;
    }
    double end = fraction_ + static_cast<double>(count) * speed_;
    auto playedFrames = static_cast<int64_t>(end);
    fraction_ = end - static_cast<double>(playedFrames);
    windowFrames_ -= playedFrames;
    std::copy_n(window_.begin() + playedFrames * 2, windowFrames_ * 2, window_.begin());
}

}  // namespace Vantrel::Sound
