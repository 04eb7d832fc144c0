#include "support/Device.h"

#include "base/Frame.h"
#include "draw/Stage.h"
#include "files/Files.h"
#include "input/Input.h"
#include "input/Receiver.h"
#include "loop/Display.h"
#include "loop/FrameLoop.h"
#include "sound/Output.h"
#include "text/ShownText.h"

namespace Vantrel {

using Phase = Loop::PointerEvent::Phase;

Device::Device(int width, int height) : width_(width), height_(height) {
    Frame::SetRealTime([this] { return time_; });
    // Earlier tests may have changed these.
    Display::SetSize(width, height);
    Display::SetInsets(0, 0, 0, 0);
    Frame::Begin(time_);
    Input::Start();
    Sound::OpenByHand();
}

Device::~Device() {
    Loop::TearDown();
    Frame::SetRealTime(nullptr);
}

static size_t SamplesUntil(double time) { return static_cast<size_t>(time * 48000) * 2; }

void Device::RunFrameAt(double time) {
    time_ = time;
    size_t before = heard_.size(), kept = SamplesUntil(keptSeconds_);
    heard_.resize(SamplesUntil(time_) - removedSamples_);
    Sound::GetMixer().Render(std::span(heard_).subspan(before));
    if (heard_.size() > 2 * kept) {
        removedSamples_ += heard_.size() - kept;
        heard_.erase(heard_.begin(), heard_.end() - static_cast<ptrdiff_t>(kept));
    }
    Loop::RunFrame(time_);  // when it begins, frame time and real time are equal
}

void Device::Advance(double seconds) {
    double end = time_ + seconds;
    do RunFrameAt(std::min(time_ + FrameLength, end));
    while (time_ < end);
}
void Device::WaitUntil(const std::function<bool()>& condition) {
    auto giveUp = std::chrono::steady_clock::now() + std::chrono::minutes(3);
    while (!condition()) {
        if (std::chrono::steady_clock::now() > giveUp) {
            std::string seen;
            for (auto& text : Texts()) seen += "\n" + text.ToStd();
            throw Error("Waited for minutes in vain. To be seen is:" + seen);
        }
        RunFrame();
        std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
}
void Device::WaitFor(const String& text) {
    WaitUntil([&] { return Shows(text); });
}
void Device::WaitAndTap(const String& text) {
    do {
        WaitUntil([&] { return CanTap(text); });
        Advance(1);
    } while (!CanTap(text));  // an answer may have rebuilt the screen meanwhile
    TapOn(text);
}

void Device::Touch(Phase phase, int finger) {
    Finger& held = fingers_.at(finger);
    Loop::Push({time_, Loop::PointerEvent{phase, held.pressId, held.pixel}});
    RunFrame();
}

void Device::Press(Vector2 pixel, int finger) {
    fingers_[finger] = {++lastPressId_, pixel};
    Touch(Phase::Down, finger);
}
void Device::Move(Vector2 pixel, int finger) {
    fingers_.at(finger).pixel = pixel;
    Touch(Phase::Move, finger);
}
void Device::Release(int finger) {
    Touch(Phase::Up, finger);
    fingers_.erase(finger);
}
void Device::Tap(Vector2 pixel) {
    Press(pixel);
    Release();
}
void Device::Drag(Vector2 from, Vector2 to, int steps) {
    Press(from);
    for (int step = 1; step <= steps; ++step) Move(Lerp(from, to, static_cast<float>(step) / steps));
    Release();
}

void Device::PressKey(Loop::Key key, bool hasControl, bool hasShift) {
    Loop::Push({time_, Loop::KeyEvent{key, hasShift, hasControl, false}});
    RunFrame();
}
void Device::Type(const std::string& text) {
    Loop::Push({time_, Loop::TextEvent{text}});
    RunFrame();
}

std::span<const float> Device::Heard(double from, double to) const {
    if (SamplesUntil(from) < removedSamples_) throw Error("This sound was not kept: see KeepSound");
    return std::span(heard_).subspan(SamplesUntil(from) - removedSamples_, SamplesUntil(to) - SamplesUntil(from));
}

void ForEachVisible(const Scene::Object& part, const std::function<void(Scene::Graphic&)>& visit) {
    if (!part.IsActive() || (part.GetGroup() && part.GetGroup()->alpha <= 0)) return;
    Scene::Graphic* graphic = part.GetGraphic();
    Rect screen{0, 0, Display::Width(), Display::Height()};
    if (graphic && graphic->color.a > 0 && screen.Contains(part.Place().Bounds().Center())) visit(*graphic);
    for (const auto& child : part.Children()) ForEachVisible(*child, visit);
}
static void ForEachVisible(const std::function<void(Scene::Graphic&)>& visit) {
    if (Handle<Scene::Object> canvas = Scene::Object::Find("Canvas")) ForEachVisible(*canvas, visit);
}

static String TextOf(const Scene::Graphic& graphic) {
    auto* text = dynamic_cast<const Text::ShownText*>(&graphic);
    if (!text || !text->isShown) return nullptr;
    return text->editing ? text->editing->text : text->text;
}

std::vector<String> Device::Texts() const {
    std::vector<String> texts;
    ForEachVisible([&](Scene::Graphic& graphic) {
        if (String text = TextOf(graphic); !text.IsNullOrEmpty()) texts.push_back(text);
    });
    return texts;
}

bool Device::Shows(const String& text) const {
    auto texts = Texts();
    return std::ranges::find(texts, text) != texts.end();
}

static Scene::Object& FindLast(const std::function<bool(Scene::Graphic&)>& isWanted, const String& name) {
    Scene::Object* found = nullptr;
    ForEachVisible([&](Scene::Graphic& graphic) {
        if (isWanted(graphic)) found = &graphic.GetObject();
    });
    if (!found) throw Error("Not on the screen: " + name.ToStd());
    return *found;
}

Scene::Object& Device::Find(const String& text) const {
    return FindLast([&](Scene::Graphic& graphic) { return TextOf(graphic) == text; }, text);
}

static bool IsPicture(const Scene::Graphic& graphic, const Handle<Draw::Texture>& picture) {
    auto* image = dynamic_cast<const Scene::RawImage*>(&graphic);
    return image && image->texture == picture;
}
Scene::Object& Device::Find(const Handle<Draw::Texture>& picture) const {
    return FindLast([&](Scene::Graphic& graphic) { return IsPicture(graphic, picture); }, "a picture");
}
std::vector<Vector2> Device::FindAll(const Handle<Draw::Texture>& picture) const {
    std::vector<Vector2> middles;
    ForEachVisible([&](Scene::Graphic& graphic) {
        if (IsPicture(graphic, picture)) middles.push_back(graphic.GetObject().Place().Bounds().Center());
    });
    std::ranges::stable_sort(middles, std::greater(), &Vector2::y);
    return middles;
}

bool Device::CanTap(const String& text) const {
    if (!Shows(text)) return false;
    Scene::Object *button = &Find(text), *hit = Scene::FindTarget(*Scene::Object::Find("Canvas"), button->Place().Bounds().Center());
    auto takesPresses = [](const Scene::Object& object) {
        auto* receiver = object.Get<Input::Receiver>();
        return receiver && (receiver->Handles() & Input::Receiver::Pressing);
    };
    while (button && !takesPresses(*button)) button = button->Parent();
    while (hit && hit != button) hit = hit->Parent();
    return hit == button;
}

Draw::Picture Device::TakePicture() {
    if (!window_) window_ = std::make_unique<Loop::Window>(Loop::Window::Kind::Offscreen, width_, height_);
    Draw::DrawFrame();
    return Draw::ReadFrame();
}

Color Device::ColorAt(Vector2 pixel) {
    Draw::Picture picture = TakePicture();
    const uint8_t* at = &picture.pixels[(static_cast<size_t>(pixel.y) * picture.width + static_cast<size_t>(pixel.x)) * 4];
    return Color{at[0] * 1.0f, at[1] * 1.0f, at[2] * 1.0f, at[3] * 1.0f} / 255.0f;
}

void Device::SavePicture(const std::string& path) { Files::Write(path, Draw::EncodePng(TakePicture())); }

}  // namespace Vantrel
