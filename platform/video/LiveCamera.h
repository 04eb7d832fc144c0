// The live picture of a camera. The program ffmpeg reads the camera as a child process, since it knows every format that
// cameras speak.
#pragma once
#include <atomic>
#include <functional>
#include <memory>
#include <string>
#include <thread>

#include "draw/Texture.h"
#include "process/Process.h"

namespace Vantrel::Video {

// The device has no camera at all, so no permission would help.
struct NoCamera : Error {
    NoCamera() : Error("There is no camera") {}
};

// Plays from its construction to its destruction. Main thread only.
class LiveCamera {
public:
    static constexpr int Width = 640, Height = 480;  // what lies outside this shape is cut off

    // Opens the device's first camera that the program may use.
    LiveCamera();
    // Numbered picture files in place of a camera, over and over: "folder/%d.png".
    explicit LiveCamera(const std::string& pictures);
    LiveCamera(const LiveCamera&) = delete;
    ~LiveCamera();

    // The same texture all the time; empty until the camera gives its first picture, and destroyed with the camera.
    const Handle<Draw::Texture>& Picture() const { return feed_->picture; }
    bool IsPlaying() const { return feed_->isPlaying; }

private:
    // Shared with the calls that the reader thread posts to the main thread, which may run after the camera is destroyed.
    struct Feed {
        Handle<Draw::Texture> picture = New<Draw::Texture>(Width, Height);
        bool isPlaying = false;
        std::mutex mutex;
        std::vector<uint8_t> newest;  // empty once it is shown
    };
    explicit LiveCamera(const std::vector<std::string>& input);
    void Read();
    static void Show(Feed& feed);

    std::shared_ptr<Feed> feed_ = std::make_shared<Feed>();
    Process program_;
    std::atomic<bool> isEnding_ = false;
    std::thread reader_;
};

// How screens get the device's camera. Tests put one with pictures in its place.
[[clang::no_destroy]] inline std::function<std::unique_ptr<LiveCamera>()> openCamera = [] { return std::make_unique<LiveCamera>(); };

}  // namespace Vantrel::Video
