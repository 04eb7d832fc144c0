#include "sound/Samples.h"

#include <sys/mman.h>

#include <new>

namespace Vantrel::Sound {

Samples::Samples(int rate, int64_t mostFrames)
    : rate_(rate), capacity_(mostFrames),
      mappedBytes_(std::max<size_t>(static_cast<size_t>(mostFrames) * sizeof(Sample), 1)) {
    void* memory = mmap(nullptr, mappedBytes_, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
    if (memory == MAP_FAILED) throw std::bad_alloc();
    frames_ = static_cast<Sample*>(memory);
    ++live_;
}

Samples::Samples(int rate, std::string_view bytes) : Samples(rate, static_cast<int64_t>(bytes.size() / sizeof(Sample))) {
    std::copy_n(bytes.data(), static_cast<size_t>(capacity_) * sizeof(Sample), reinterpret_cast<char*>(frames_));
    ready_ = capacity_;
    Finish();
}

Samples::~Samples() {
    munmap(frames_, mappedBytes_);
    --live_;
}

bool Samples::Append(std::span<const Sample> frames) {
    int64_t ready = ready_.load(std::memory_order_relaxed);
    size_t count = std::min(frames.size(), static_cast<size_t>(capacity_ - ready));
    std::copy_n(frames.data(), count, frames_ + ready);
    ready_.store(ready + static_cast<int64_t>(count), std::memory_order_release);
    return count == frames.size();
}

}  // namespace Vantrel::Sound
