#include "sound/Samples.h"

namespace Vantrel::Sound {

Samples::Samples(int rate, int64_t mostFrames)
    : rate_(rate), most_(mostFrames), blocks_(static_cast<size_t>((mostFrames + BlockFrames - 1) / BlockFrames)) {
    ++live_;
}

Samples::Samples(int rate, std::string_view bytes) : Samples(rate, static_cast<int64_t>(bytes.size() / sizeof(Sample))) {
    std::vector<Sample> frames(static_cast<size_t>(most_));
    std::copy_n(bytes.data(), frames.size() * sizeof(Sample), reinterpret_cast<char*>(frames.data()));
    Append(frames);
    Finish();
}

bool Samples::Append(std::span<const Sample> frames) {
    int64_t ready = ready_.load(std::memory_order_relaxed);
    while (!frames.empty() && ready < most_) {
        auto& block = blocks_[static_cast<size_t>(ready / BlockFrames)];
        int64_t begin = ready % BlockFrames, room = std::min(BlockFrames, most_ - (ready - begin));
        if (!block) block = std::make_unique_for_overwrite<Sample[]>(static_cast<size_t>(room));
        size_t count = std::min(frames.size(), static_cast<size_t>(room - begin));
        std::copy_n(frames.data(), count, &block[begin]);
        frames = frames.subspan(count);
        ready += static_cast<int64_t>(count);
        ready_.store(ready, std::memory_order_release);
    }
    return frames.empty();
}

}  // namespace Vantrel::Sound
