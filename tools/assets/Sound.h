// A stretch of stereo sound, and the instruments and effects that fill it. Times are in seconds; a note is its number on a
// keyboard, in semitones (69 is the a of 440 Hz); `pan` runs from -1 (left) to 1 (right).
#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace Assets {

// A tone is a sum of partials, each of which fades by itself: to a third of its volume after its decay.
struct Partial {
    double ratio, volume, decay;
};
struct Instrument {
    std::vector<Partial> partials;
    double attack = 0.003, release = 0.08;
    double detune = 0;  // two voices so many semitones apart, one on each side
};

class Sound {
public:
    Sound(int rate, double seconds) : rate_(rate), left_(static_cast<size_t>(rate * seconds)), right_(left_) {}

    double Seconds() const { return static_cast<double>(left_.size()) / rate_; }
    const std::vector<float>& Left() const { return left_; }

    Sound& Note(const Instrument& instrument, double note, double at, double length, double volume, double pan = 0);
    // A burst of noise between two frequencies. It swells for `swell` seconds before `at`, and then fades as a partial does.
    Sound& Noise(double at, double decay, double volume, double lowest, double highest, double pan = 0, double swell = 0);
    // A drum whose pitch falls.
    Sound& Thump(double at, double decay, double volume, double from, double to);

    Sound& Add(const Sound& other, double volume = 1);
    // Adds echoes that grow softer and change sides.
    Sound& Echo(double distance, double share);
    // Adds reverb. `share` is how loud it is, `seconds` how long it rings.
    Sound& Reverb(double share, double seconds);
    // Lowers the volume at a moment, to make way for another sound, and raises it again over the length.
    Sound& Duck(double at, double length, double depth);

    Sound& Scale(double factor);
    Sound& ScaleToPeak(double peak);
    Sound& FadeOut(double seconds);
    // Keeps only the beginning.
    Sound& Cut(double seconds);

private:
    friend std::string Pcm(const Sound& sound);
    friend std::string Wav(const Sound& sound);
    void AddVoice(const Instrument& instrument, double frequency, double at, double length, double left, double right);

    int rate_;
    std::vector<float> left_, right_;
};

// Interleaved samples of 16 bits, little-endian: bare, as a WAV file, and compressed.
std::string Pcm(const Sound& sound);
std::string Wav(const Sound& sound);
std::string Mp3(const Sound& sound, int kilobits = 256);  // a second

}  // namespace Assets
