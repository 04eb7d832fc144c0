// The program without a screen: its clock is moved by hand, fingers are scripted, and what it draws can be looked at.
//
//     Device device;
//     device.TapOn("Name");
//     device.Type("somebody");
//     device.Advance(0.5);
//     EXPECT_EQ(device.ColorAt({10, 10}), (Color{1, 0, 0, 1}));
//
// It runs the very frames of the window's program. The graphics context is only opened for the first picture.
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

    // Time goes on only here: in frames of 1/64 second, so that times add up exactly; the last may be shorter.
    void Advance(double seconds);
    void RunFrame() { Advance(FrameLength); }
    // One frame that comes so late.
    void Stall(double seconds) { RunFrameAt(time_ + seconds); }
    double Time() const { return time_; }
    // For what comes from other threads, such as a server's answer: frames go on until it is there. Fails after some minutes.
    void WaitUntil(const std::function<bool()>& isThere);
    // Until there are no more than these. What is still asked of servers goes by itself.
    void WaitForObjects(int most) { WaitUntil([most] { return Counted::Live() <= most; }); }
    void WaitFor(const String& text);  // that is to be seen

    // Each takes a frame for every step of the hand.
    void Tap(Vector2 pixel);
    void Drag(Vector2 from, Vector2 to, int steps = 5);
    void Press(Vector2 pixel, int finger = 1);
    void Move(Vector2 pixel, int finger = 1);
    void Release(int finger = 1);
    void PressKey(Loop::Key key, bool hasControl = false, bool hasShift = false);
    void Type(const std::string& text);

    // What is seen, in the order of drawing.
    std::vector<String> Texts() const;
    bool Shows(const String& text) const;
    // The front-most object that shows the text or the picture. Fails when none is seen.
    Scene::Object& Find(const String& text) const;
    Scene::Object& Find(const Handle<Draw::Texture>& picture) const;
    // In its middle.
    template <class Shown> void TapOn(const Shown& shown) { Tap(Find(shown).Place().Bounds().Center()); }
    // The same once the text is there, no screen at work covers it, and the one that shows it has come to rest.
    void WaitAndTap(const String& text);

    // What the speakers gave between two moments: left and right in turn, 48000 times a second. Only the last seconds are
    // kept, unless a test asks for more in time.
    std::span<const float> Heard(double from, double to) const;
    void KeepSound(double seconds) { keptSound_ = seconds; }

    // As the screen stands now.
    Draw::Picture TakePicture();
    Color ColorAt(Vector2 pixel);
    void SavePicture(const std::string& path);

private:
    static constexpr double FrameLength = 1 / 64.0;
    struct Finger {
        int32_t press;
        Vector2 pixel;
    };
    void Touch(Loop::PointerEvent::Phase phase, int finger);
    bool CanTap(const String& text) const;
    void RunFrameAt(double time);

    double time_ = 0;
    int width_, height_;
    int32_t lastPress_ = 0;
    std::map<int, Finger> fingers_;
    std::vector<float> heard_;
    size_t forgotten_ = 0;  // samples before those
    double keptSound_ = 10;
    std::unique_ptr<Loop::Window> window_;
};

}  // namespace Vantrel
