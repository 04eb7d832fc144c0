#include "Sound.h"

#include <algorithm>
#include <cmath>
#include <complex>
#include <filesystem>
#include <fstream>
#include <numbers>
#include <sstream>

#include "process/Process.h"

namespace Assets {

namespace {

constexpr double FullTurn = 2 * std::numbers::pi;

double Frequency(double note) { return 440 * std::exp2((note - 69) / 12); }

// Lets low frequencies pass.
class LowPass {
public:
    LowPass(double frequency, int rate) : share_(static_cast<float>(1 - std::exp(-FullTurn * frequency / rate))) {}
    float operator()(float value) { return held_ += (value - held_) * share_; }

private:
    float share_, held_ = 0;
};

// A comb filter, one of several that make the reverb: each repeat is a little darker than the one before.
class Comb {
public:
    Comb(double seconds, double ring, int rate) : delayLine_(static_cast<size_t>(seconds * rate)), lowPass_(4500, rate) {
        feedback_ = static_cast<float>(std::pow(0.001, seconds / ring));
    }
    float operator()(float value) {
        float out = delayLine_[at_];
        delayLine_[at_] = value + lowPass_(out) * feedback_;
        at_ = at_ + 1 == delayLine_.size() ? 0 : at_ + 1;
        return out;
    }

private:
    std::vector<float> delayLine_;
    LowPass lowPass_;
    size_t at_ = 0;
    float feedback_;
};

// An all-pass filter, which blurs the echoes without changing their colour.
class AllPass {
public:
    AllPass(double seconds, int rate) : delayLine_(static_cast<size_t>(seconds * rate)) {}
    float operator()(float value) {
        float held = delayLine_[at_], out = held - value * 0.5f;
        delayLine_[at_] = value + out * 0.5f;
        at_ = at_ + 1 == delayLine_.size() ? 0 : at_ + 1;
        return out;
    }

private:
    std::vector<float> delayLine_;
    size_t at_ = 0;
};

}  // namespace

Sound& Sound::Note(const Instrument& instrument, double note, double at, double length, double volume, double pan) {
    double left = volume * std::min(1.0, 1 - pan), right = volume * std::min(1.0, 1 + pan);
    if (instrument.detune == 0) {
        AddVoice(instrument, Frequency(note), at, length, left, right);
    } else {
        AddVoice(instrument, Frequency(note - instrument.detune / 2), at, length, left * 0.8, right * 0.3);
        AddVoice(instrument, Frequency(note + instrument.detune / 2), at, length, left * 0.3, right * 0.8);
    }
    return *this;
}

void Sound::AddVoice(const Instrument& instrument, double frequency, double at, double length, double left, double right) {
    auto first = static_cast<size_t>(at * rate_);
    if (first >= left_.size()) return;
    size_t count = std::min(static_cast<size_t>((length + instrument.release) * rate_), left_.size() - first);
    thread_local std::vector<float> tone;  // reused, since a piece has thousands of notes
    tone.assign(count, 0);
    for (auto [ratio, volume, decay] : instrument.partials) {
        if (frequency * ratio > rate_ * 0.45) continue;
        // Rotating a complex number by the same angle again and again gives the sine without computing it each time.
        auto step = std::polar(std::exp(-1.1 / (decay * rate_)), FullTurn * frequency * ratio / rate_);
        std::complex<double> pointer(volume, 0);
        for (float& value : tone) {
            value += static_cast<float>(pointer.imag());
            pointer = {pointer.real() * step.real() - pointer.imag() * step.imag(),
                pointer.real() * step.imag() + pointer.imag() * step.real()};
        }
    }
    for (size_t i = 0; i < count; ++i) {
        double time = static_cast<double>(i) / rate_;
        double rise = std::min(time / instrument.attack, 1.0), rest = length + instrument.release - time;
        double fall = std::clamp(rest / instrument.release, 0.0, 1.0);
        double value = tone[i] * rise * (2 - rise) * fall * fall;
        left_[first + i] += static_cast<float>(value * left);
        right_[first + i] += static_cast<float>(value * right);
    }
}

Sound& Sound::Noise(double at, double decay, double volume, double lowest, double highest, double pan, double swell) {
    // The same noise each time: what repeats in the score is identical to the sample.
    uint32_t random = 12345;
    LowPass low(lowest, rate_), lower(lowest, rate_), high(highest, rate_), higher(highest, rate_);
    auto first = static_cast<int64_t>((at - swell) * rate_), count = static_cast<int64_t>((swell + decay * 6) * rate_);
    for (int64_t i = 0; i < count; ++i) {
        random = random * 1664525 + 1013904223;
        float value = static_cast<float>(static_cast<int32_t>(random)) / 2147483648.0f;
        value -= low(value);
        value = higher(high(value - lower(value)));
        if (first + i < 0 || first + i >= static_cast<int64_t>(left_.size())) continue;
        double time = static_cast<double>(i) / rate_ - swell;
        double attack = swell > 0 ? 1 : std::min(1.0, time * 1000);
        double loud = volume * (time < 0 ? std::pow(1 + time / swell, 3) : std::exp(-1.1 * time / decay) * attack);
        left_[static_cast<size_t>(first + i)] += static_cast<float>(value * loud * std::min(1.0, 1 - pan));
        right_[static_cast<size_t>(first + i)] += static_cast<float>(value * loud * std::min(1.0, 1 + pan));
    }
    return *this;
}

Sound& Sound::Thump(double at, double decay, double volume, double from, double to) {
    auto first = static_cast<size_t>(at * rate_);
    double phase = 0;
    for (size_t i = first; i < left_.size() && static_cast<double>(i - first) < decay * 6 * rate_; ++i) {
        double time = static_cast<double>(i - first) / rate_;
        phase += FullTurn * (to + (from - to) * std::exp(-time * 30)) / rate_;
        double loud = volume * std::exp(-1.1 * time / decay) * std::min(1.0, time * 400);
        auto value = static_cast<float>(std::sin(phase) * loud);
        left_[i] += value;
        right_[i] += value;
    }
    return *this;
}

Sound& Sound::Add(const Sound& other, double volume) {
    for (size_t i = 0; i < std::min(left_.size(), other.left_.size()); ++i) {
        left_[i] += other.left_[i] * static_cast<float>(volume);
        right_[i] += other.right_[i] * static_cast<float>(volume);
    }
    return *this;
}

Sound& Sound::Echo(double distance, double share) {
    auto behind = static_cast<size_t>(distance * rate_);
    LowPass left(3000, rate_), right(3000, rate_);
    std::vector<float> echoLeft(left_.size()), echoRight(left_.size());
    for (size_t i = behind; i < left_.size(); ++i) {
        echoLeft[i] = left((left_[i - behind] + echoRight[i - behind]) * static_cast<float>(share));
        echoRight[i] = right((right_[i - behind] + echoLeft[i - behind]) * static_cast<float>(share));
    }
    for (size_t i = 0; i < left_.size(); ++i) {
        left_[i] += echoLeft[i];
        right_[i] += echoRight[i];
    }
    return *this;
}

Sound& Sound::Reverb(double share, double seconds) {
    const std::vector<float> left = left_, right = right_;
    int side = 0;
    for (auto* channel : {&left_, &right_}) {
        std::vector<Comb> combs;
        for (double length : {0.0297, 0.0371, 0.0411, 0.0437, 0.0317, 0.0353}) {
            combs.emplace_back(length + side * 0.0005, seconds, rate_);
        }
        AllPass allPasses[] = {{0.0050 + side * 0.0004, rate_}, {0.0017, rate_}, {0.0126 + side * 0.0003, rate_}};
        LowPass rumble(200, rate_);
        for (size_t i = 0; i < channel->size(); ++i) {
            float dry = left[i] * (side ? 0.3f : 0.7f) + right[i] * (side ? 0.7f : 0.3f), wet = 0;
            dry -= rumble(dry);
            for (auto& comb : combs) wet += comb(dry);
            for (auto& blur : allPasses) wet = blur(wet);
            (*channel)[i] += wet * static_cast<float>(share) / 6;
        }
        side = 1;
    }
    return *this;
}

Sound& Sound::Duck(double at, double length, double depth) {
    auto first = static_cast<size_t>(at * rate_), count = static_cast<size_t>(length * rate_);
    for (size_t i = 0; i < count && first + i < left_.size(); ++i) {
        double back = static_cast<double>(i) / static_cast<double>(count);
        double in = std::min(1.0, static_cast<double>(i) / (0.004 * rate_));
        auto share = static_cast<float>(1 - depth * in * (1 - back) * (1 - back));
        left_[first + i] *= share;
        right_[first + i] *= share;
    }
    return *this;
}

Sound& Sound::Scale(double factor) {
    for (auto* channel : {&left_, &right_}) {
        for (float& value : *channel) value *= static_cast<float>(factor);
    }
    return *this;
}

Sound& Sound::ScaleToPeak(double peak) {
    float most = 0;
    for (auto* channel : {&left_, &right_}) {
        for (float value : *channel) most = std::max(most, std::abs(value));
    }
    return Scale(peak / most);
}

Sound& Sound::FadeOut(double seconds) {
    auto count = std::min(left_.size(), static_cast<size_t>(seconds * rate_));
    for (size_t i = 1; i <= count; ++i) {
        float share = static_cast<float>(i - 1) / static_cast<float>(count);
        left_[left_.size() - i] *= share;
        right_[left_.size() - i] *= share;
    }
    return *this;
}

Sound& Sound::Cut(double seconds) {
    left_.resize(static_cast<size_t>(std::lround(seconds * rate_)));
    right_.resize(left_.size());
    return *this;
}

std::string Pcm(const Sound& sound) {
    std::string bytes;
    bytes.reserve(sound.left_.size() * 4);
    for (size_t i = 0; i < sound.left_.size(); ++i) {
        for (float value : {sound.left_[i], sound.right_[i]}) {
            auto sample = static_cast<int>(std::lround(std::clamp(value, -1.0f, 1.0f) * 32767));
            bytes += {static_cast<char>(sample), static_cast<char>(sample >> 8)};
        }
    }
    return bytes;
}

std::string Wav(const Sound& sound) {
    std::string samples = Pcm(sound);
    auto number = [](size_t value, int bytes) {
        std::string text;
        for (int i = 0; i < bytes; ++i) text += static_cast<char>(value >> 8 * i);
        return text;
    };
    auto rate = static_cast<size_t>(sound.rate_);
    return "RIFF" + number(samples.size() + 36, 4) + "WAVEfmt " + number(16, 4) + number(1, 2) + number(2, 2) +
        number(rate, 4) + number(rate * 4, 4) + number(4, 2) + number(16, 2) + "data" + number(samples.size(), 4) + samples;
}

std::string Mp3(const Sound& sound, int kilobits) {
    static std::atomic<int> last;
    std::string name = "vantrel-" + std::to_string(getpid()) + "-" + std::to_string(++last);
    auto from = std::filesystem::temp_directory_path() / (name + ".wav"), to = from;
    to.replace_extension("mp3");
    std::ofstream(from, std::ios::binary) << Wav(sound);
    Vantrel::Process encoder(
        {"ffmpeg", "-v", "error", "-y", "-i", from, "-codec:a", "libmp3lame", "-b:a", std::to_string(kilobits) + "k", to});
    int exitCode = encoder.Wait();
    std::ostringstream bytes;
    if (exitCode == 0) bytes << std::ifstream(to, std::ios::binary).rdbuf();
    std::filesystem::remove(from);
    std::filesystem::remove(to);
    if (exitCode != 0) throw std::runtime_error("ffmpeg cannot compress a sound");
    return bytes.str();
}

}  // namespace Assets
