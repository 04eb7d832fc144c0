#include "video/LiveCamera.h"

#include <unistd.h>

#include "base/Frame.h"
#include "base/Log.h"

namespace Vantrel::Video {

// Returns the first usable device file. A camera has one for its pictures, often followed by others for other data.
static std::string FindCamera() {
    bool exists = false;
    for (int number = 0; number < 64; ++number) {
        std::string path = "/dev/video" + std::to_string(number);
        if (access(path.c_str(), R_OK | W_OK) == 0) return path;
        exists |= access(path.c_str(), F_OK) == 0;
    }
    if (!exists) throw NoCamera();
    throw Error("The camera may not be used");
}

static std::vector<std::string> MakeArguments(const std::vector<std::string>& input) {
    std::string size = std::to_string(LiveCamera::Width) + ":" + std::to_string(LiveCamera::Height);
    std::string shape = "scale=" + size + ":force_original_aspect_ratio=increase,crop=" + size + ",vflip";
    // With several threads, ffmpeg would hold pictures back until each thread has one.
    std::vector<std::string> arguments{"ffmpeg", "-v", "quiet", "-nostdin", "-threads", "1"};
    arguments.insert(arguments.end(), input.begin(), input.end());
    arguments.insert(arguments.end(), {"-vf", shape, "-pix_fmt", "rgba", "-f", "rawvideo", "pipe:1"});
    return arguments;
}

LiveCamera::LiveCamera() : LiveCamera(std::vector<std::string>{"-f", "v4l2", "-video_size", "640x480", "-i", FindCamera()}) {}
LiveCamera::LiveCamera(const std::string& pictures)
    : LiveCamera(std::vector<std::string>{"-re", "-f", "image2", "-framerate", "20", "-loop", "1", "-i", pictures}) {}

LiveCamera::LiveCamera(const std::vector<std::string>& input)
    : program_(MakeArguments(input)), reader_([this] { Read(); }) {}

LiveCamera::~LiveCamera() {
    isEnding_ = true;
    program_.Kill();
    reader_.join();
    feed_->isPlaying = false;
    feed_->picture->Destroy();
}

void LiveCamera::Read() {
    std::vector<uint8_t> pixels(static_cast<size_t>(Width) * Height * 4);
    size_t filled = 0;
    while (size_t got = program_.Read(reinterpret_cast<char*>(pixels.data()) + filled, pixels.size() - filled)) {
        filled += got;
        if (filled < pixels.size()) continue;
        filled = 0;
        std::lock_guard lock(feed_->mutex);
        bool isOnItsWay = !feed_->newest.empty();  // then the call already posted shows this picture instead
        feed_->newest = pixels;
        if (!isOnItsWay) Frame::Post([feed = feed_] { Show(*feed); });
    }
    if (isEnding_) return;
    Log(LogLevel::Warning, "The camera has stopped");
    Frame::Post([feed = feed_] { feed->isPlaying = false; });
}

void LiveCamera::Show(Feed& feed) {
    std::lock_guard lock(feed.mutex);
    std::vector<uint8_t> newest = std::exchange(feed.newest, {});
    if (!feed.picture->Exists()) return;
    std::ranges::copy(newest, feed.picture->Pixels().begin());
    feed.picture->Apply();
    feed.isPlaying = true;
}

}  // namespace Vantrel::Video
