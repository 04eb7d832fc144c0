// Decoded sound: stereo samples of 16 bits. Music grows while it already plays: one thread appends, others read what is
// ready. Nothing that is ready ever moves or changes.
#pragma once
#include <atomic>
#include <cstdint>
#include <span>
#include <string_view>

namespace Vantrel::Sound {

struct Sample {
    int16_t left, right;
    bool operator==(const Sample&) const = default;
};

class Samples {
public:
    Samples(int rate, int64_t mostFrames);
    // A whole sound; the bytes are interleaved, little-endian and without a header.
    Samples(int rate, std::string_view bytes);
    Samples(const Samples&) = delete;
    ~Samples();
    static int Live() { return live_; }

    int Rate() const { return rate_; }
    int64_t Ready() const { return ready_.load(std::memory_order_acquire); }
    bool IsWhole() const { return whole_.load(std::memory_order_acquire); }
    Sample operator[](int64_t index) const { return frames_[index]; }

    // Returns false if there was not enough room.
    bool Append(std::span<const Sample> frames);
    void Finish() { whole_.store(true, std::memory_order_release); }

private:
    static inline std::atomic<int> live_ = 0;
    int rate_;
    int64_t capacity_;
    // Address space for all frames, of which only the filled part takes memory. It is mapped directly, so that all of it
    // returns to the system: on the heap, freed music could leave memory behind that the program keeps.
    size_t mappedBytes_;
    Sample* frames_ = nullptr;
    std::atomic<int64_t> ready_ = 0;
    std::atomic<bool> whole_ = false;
};

}  // namespace Vantrel::Sound
