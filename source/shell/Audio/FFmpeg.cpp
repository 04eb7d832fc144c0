#include "Audio/FFmpeg.h"

#include "base/Frame.h"

namespace Vantrel::Audio {

Task<bool> FFmpeg::Execute(std::string from, std::string to, std::variant<ToPcm, ToMp3> format, Ref<float> progress,
    CancellationToken token) {
    auto report = [&](float done) {
        if (!progress.IsAbsent()) progress.Set(done);
    };
    report(0);
    Sound::Transcoding run(from, to, format);
    while (!run.IsCompleted()) {
        co_await Frame::Next(token);
        report(run.Progress());
    }
    if (run.IsSuccess()) report(1);
    co_return run.IsSuccess();
}

}  // namespace Vantrel::Audio
