#include "loop/FrameLoop.h"

#include "base/Frame.h"
#include "base/Try.h"
#include "base/Workers.h"
#include "draw/Stage.h"
#include "files/BackgroundWrites.h"
#include "jobs/Jobs.h"
#include "loop/Display.h"
#include "loop/Window.h"
#include "sound/Output.h"

namespace Vantrel::Loop {

[[clang::no_destroy]] static std::vector<Event> events;
[[clang::no_destroy]] static InputSteps input;
[[clang::no_destroy]] static std::string launchLink;
static int targetRate = 60;
static bool isOver = false, isUrgent = false;

void SetInput(InputSteps steps) { input = std::move(steps); }
void Push(Event event) {
    auto* pointer = std::get_if<PointerEvent>(&event.what);
    isUrgent |= pointer && (pointer->phase == PointerEvent::Phase::Down || pointer->phase == PointerEvent::Phase::Up);
    events.push_back(std::move(event));
}
void AskForExtraFrame() { isUrgent = true; }
void Quit() { isOver = true; }
void SetTargetRate(int framesPerSecond) { targetRate = framesPerSecond; }
static double FrameLength() {
    if (OpenWindow()->IsHidden()) return 0.1;
    return 1.0 / (targetRate > 0 ? static_cast<float>(targetRate) : Display::RefreshRate());
}

void SetLaunchLink(std::string link) { launchLink = std::move(link); }
const std::string& LaunchLink() { return launchLink; }

static void CallReceiver(auto&& call) {
    Handle<Scene::Object> object = Scene::Object::Find("Lifecycle");
    if (auto* receiver = object ? object->Get<Receiver>() : nullptr) call(*receiver);
}

void SendMessage(std::string_view name, std::string_view text) {
    CallReceiver([&](Receiver& receiver) { receiver.OnMessage(name, text); });
}

static void TakeWindowEvent(const Event& event) {
    if (std::holds_alternative<CloseEvent>(event.what)) Quit();
    if (auto* focus = std::get_if<FocusEvent>(&event.what)) {
        CallReceiver([&](Receiver& receiver) { receiver.OnFocusChanged(focus->hasFocus); });
    }
    auto* key = std::get_if<KeyEvent>(&event.what);
    if (key && key->key == Key::Escape && !(input.isEditing && input.isEditing())) SendMessage("BackButtonPressed", "");
}

// Frees what the step has released before the next one runs.
static void RunStep(auto&& step) {
    Try(step);
    Counted::EmptyBin();
}

bool RunFrame(double time) {
    static std::vector<Event> frameEvents;
    isUrgent = false;
    frameEvents.clear();
    frameEvents.swap(events);
    for (const Event& event : frameEvents) RunStep([&] { TakeWindowEvent(event); });
    Frame::Begin(time);
    if (input.touches) RunStep([&] { input.touches(frameEvents); });
    if (input.pointer) RunStep(input.pointer);
    // Before OnFrame, so that a screen which opens when a wait ends is laid out before it is first drawn.
    Frame::RunDue();
    RunStep([] { CallReceiver([](Receiver& receiver) { receiver.OnFrame(); }); });
    if (input.fields) RunStep(input.fields);
    bool hasDrawn = false;
    if (Window* window = OpenWindow(); !window || !window->IsHidden()) RunStep([&] { hasDrawn = Draw::DrawFrame(); });
    return hasDrawn;
}

// Runs one frame and returns its length. Fetches events again before the picture is shown, so that none is dated after it.
static double RunFrameIn(Window& window) {
    double start = Frame::RealTime();
    window.TakeEvents(0);
    bool hasDrawn = RunFrame(Frame::RealTime());
    window.TakeEvents(0);
    if (hasDrawn) window.Present();
    return Frame::RealTime() - start;
}

void Run() {
    isOver = false;
    Window& window = *OpenWindow();
    double length = RunFrameIn(window), nextStart = Frame::RealTime();
    window.Show();
    while (!isOver) {
        // Waiting is no more exact than half a millisecond.
        double secondsLeft = nextStart - Frame::RealTime();
        bool isDue = secondsLeft < 0.0005, isWanted = isUrgent && secondsLeft > length;  // there is time for an extra frame
        if (!isDue && !isWanted) {
            window.TakeEvents(secondsLeft);
            Frame::RunPosted();  // so that a chain of short tasks does not take a frame for each
            continue;
        }
        // Missed frames are not made up for.
        if (isDue) nextStart = std::max(nextStart + FrameLength(), Frame::RealTime());
        length = RunFrameIn(window);
    }
}

void TearDown() {
    if (OpenWindow()) OpenWindow()->Hide();  // the rest may take a while
    Frame::CancelAll();
    Lifetime::EndApp();
    Scene::Object::DestroyAll();
    Sound::Close();
    input = {};
    events.clear();
    for (int round = 0; round < 2; ++round) {  // cancelled code may start new work
        Workers::Stop();
        Frame::CancelAll();
    }
    Files::FinishWrites();  // also retries those that have failed
    Jobs::Stop();
    Counted::EmptyBin();
}

}  // namespace Vantrel::Loop
