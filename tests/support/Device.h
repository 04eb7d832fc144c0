// The program without a screen: its clock is moved by hand, fingers are scripted, and what it draws can be looked at.
//
//     Device device;
//     device.TapOn("Name");
//     device.Type("somebody");
//     device.Advance(0.5);
//     EXPECT_EQ(device.ColorAt({10, 10}), (Color{1, 0, 0, 1}));
//
// It runs the same frames as the program in a window. The graphics context is opened only for the first picture.
#pragma once
#include <memory>
#include <string>

#include "base/String.h"
#include "draw/Picture.h"
#include "loop/Event.h"
#include "loop/Window.h"
#include "scene/Graphics.h"

namespace Vantrel {

class Device {
public:
    explicit Device(int width = 1422, int height = 800);
    ~Device();
    Device(const Device&) = delete;

    // Runs frames of 1/64 second, so that times add up exactly. The last one may be shorter. Time passes only in calls to
    // this class.
    void Advance(double seconds);
    void RunFrame() { Advance(FrameLength); }
    // Runs a single frame, this many seconds after the last one.
    void Stall(double seconds) { RunFrameAt(time_ + seconds); }
    double Time() const { return time_; }
    // Runs frames until a condition holds that depends on other threads, such as a server's answer. Throws after 3 minutes.
    void WaitUntil(const std::function<bool()>& condition);
    // Waits until at most this many counted objects are left. Those of unanswered requests disappear by themselves.
    void WaitForObjects(int most) { WaitUntil([most] { return Counted::Live() <= most; }); }
    void WaitFor(const String& text);  // until it is on the screen

    // Each event, such as a press or a release, takes one frame.
    void Tap(Vector2 pixel);
    void Drag(Vector2 from, Vector2 to, int steps = 5);
    void Press(Vector2 pixel, int finger = 1);
    void Move(Vector2 pixel, int finger = 1);
    void Release(int finger = 1);
    void PressKey(Loop::Key key, bool hasControl = false, bool hasShift = false);
    void Type(const std::string& text);

    // The visible texts, in the order in which they are drawn.
    std::vector<String> Texts() const;
    bool Shows(const String& text) const;
    // Returns the front-most object that shows the text or the picture. Throws if none is visible.
    Scene::Object& Find(const String& text) const;
    Scene::Object& Find(const Handle<Draw::Texture>& picture) const;
    // The middles of all objects that show the picture, such as the same button in each row, from top to bottom.
    std::vector<Vector2> FindAll(const Handle<Draw::Texture>& picture) const;
    // Taps the middle of the object.
    template <class Shown> void TapOn(const Shown& shown) { Tap(Find(shown).Place().Bounds().Center()); }
    // Waits until the text is visible, nothing covers it, and its screen has come to rest. Then taps it.
    void WaitAndTap(const String& text);

    // The sound between two moments: interleaved stereo samples at 48000 Hz. Only the last ten seconds are kept, unless a
    // test asks for more beforehand.
    std::span<const float> Heard(double from, double to) const;
    void KeepSound(double seconds) { keptSeconds_ = seconds; }

    // Draws the current state of the screen.
    Draw::Picture TakePicture();
    Color ColorAt(Vector2 pixel);
    void SavePicture(const std::string& path);

private:
    static constexpr double FrameLength = 1 / 64.0;
    struct Finger {
        int32_t pressId;
        Vector2 pixel;
    };
    void Touch(Loop::PointerEvent::Phase phase, int finger);
    bool CanTap(const String& text) const;
    void RunFrameAt(double time);

    double time_ = 0;
    int width_, height_;
    int32_t lastPressId_ = 0;
    std::map<int, Finger> fingers_;
    std::vector<float> heard_;
    size_t removedSamples_ = 0;  // samples already removed from the beginning of heard_
    double keptSeconds_ = 10;
    std::unique_ptr<Loop::Window> window_;
};

// Calls the function for each visible graphic in this part of the screen, in the order in which they are drawn.
void ForEachVisible(const Scene::Object& part, const std::function<void(Scene::Graphic&)>& visit);

}  // namespace Vantrel
