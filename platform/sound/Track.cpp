#include "sound/Track.h"

#include "base/Limits.h"
#include "base/Log.h"
#include "sound/Media.h"

namespace Vantrel::Sound {

Track::Track(const std::string& path, int rate)
    : path_(path), stamp_(Files::GetStamp(path)),
      samples_(std::make_shared<Samples>(rate, Limits::MusicSeconds.most * rate)) {
    if (!Files::Exists(path)) throw Error("Cannot open " + path);
    decoder_ = Decode(path, rate);
    reader_ = std::thread([this] { Read(); });
}

Track::~Track() {
    ending_ = true;
    decoder_->Kill();
    reader_.join();
}

bool Track::Matches(const std::string& path, int rate) const {
    return path_ == path && samples_->Rate() == rate && stamp_ == Files::GetStamp(path);
}

void Track::Read() {
    std::vector<Sample> frames(1 << 14);
    auto* bytes = reinterpret_cast<char*>(frames.data());
    size_t filled = 0;
    while (size_t got = decoder_->Read(bytes + filled, frames.size() * sizeof(Sample) - filled)) {
        filled += got;
        size_t wholeFrames = filled / sizeof(Sample);
        if (!samples_->Append(std::span(frames).first(wholeFrames))) break;
        filled -= wholeFrames * sizeof(Sample);
        std::memcpy(bytes, bytes + wholeFrames * sizeof(Sample), filled);
    }
    samples_->Finish();
    if (samples_->Ready() == 0 && !ending_) Log(LogLevel::Warning, "Cannot play " + path_);
}

}  // namespace Vantrel::Sound
