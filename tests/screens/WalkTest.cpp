// Random walks through the program, like those of a child with the device in its hands. Whatever happens, there is no
// unexpected error in the log, all positions on the screen are finite, taps and the back key lead out again, one screen at a
// time, and no objects leak.
//
//     WALK=7 build/release/vantrel-tests --gtest_filter='WalkTest.*'
//
// takes another walk, and WALK="7 12 15 90" takes only these steps of it, to find the cause of a failure: each step has a
// random seed of its own, so any others may be left out. For many walks, with a file for each that failed:
//
//     seq 2 9999 | xargs -P8 -I% sh -c "WALK=% build/release/vantrel-tests --gtest_filter='WalkTest.*' > %.txt 2>&1 && rm %.txt"
#include <gtest/gtest.h>

#include <numeric>
#include <random>

#include "Animation/EasingTexture.h"
#include "Assets/Assets.h"
#include "Internationalization/Catalogue.h"
#include "Internationalization/InternationalizationSystem.h"
#include "Settings/Settings.h"
#include "base/Workers.h"
#include "gallery/Gallery.h"
#include "input/Receiver.h"
#include "loop/Display.h"
#include "loop/FrameLoop.h"
#include "support/StartedApp.h"
#include "support/WalkScreens.h"

using namespace Vantrel;
using namespace Vantrel::Routing;
using namespace Vantrel::Walk;
using Phase = Loop::PointerEvent::Phase;

namespace {

class WalkTest : public testing::Test {
protected:
    WalkTest() {
        previousSink = SetLogSink({});
        SetLogSink([this](LogLevel level, std::string_view text) {
            previousSink(level, text);
            if (level != LogLevel::Log && !IsExpected(text)) Complain(text);
        });
        GetScreens().account = [] { return New<Screen>("inputs-controls"); };
        WarmUp();
    }

    ~WalkTest() override { SetLogSink(previousSink); }

    // Errors of plays without sounds, hosts without documents, no network, a desktop without dialogues, no camera, and
    // nobody signed in, or only at the gallery's account service, whose users are unknown to that of the walk.
    static bool IsExpected(std::string_view text) {
        constexpr std::string_view Expected[] = {"Cannot open ", ": Not found", "Could not resolve host", "Failed to pick: ",
            "Invalid path: null", " D-Bus ", "There is no camera", "Not logged in", ": Sign in", ": No such user"};
        return std::ranges::any_of(Expected, [text](std::string_view words) { return text.contains(words); });
    }
    void Complain(std::string_view text) {
        std::lock_guard lock(mutex);
        complaints.emplace_back(text);
    }
    // Creates everything that stays once it has been needed: pictures, templates, and the rings that show touches.
    void WarmUp() {
        Gallery::Open();
        for (auto& [name, page] : Gallery::Pages()) {
            if (!IsRepeatable(name)) continue;
            Gallery::Show(name);
            device.Advance(0.1);
        }
        Gallery::Close();
        Assets::Transparent.Get();
        Animation::Easing::Texture();
        Settings::Developer::ShowTouches.Set(true);
        while (lastFinger < 12) SendPointer(Phase::Down, ++lastFinger, {});
        device.RunFrame();
        LiftFingers();
    }

    // ---- Input ----

    int Pick(int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); }
    template <class List> auto& PickFrom(List& list) {
        return *std::next(std::begin(list), Pick(static_cast<int>(std::size(list))));
    }
    Vector2 PickPlace() { return {Display::Width() * Pick(1000) / 1000.0f, Display::Height() * Pick(1000) / 1000.0f}; }

    // A frame may bring several events.
    void Send(auto event) {
        Loop::Push({device.Time(), event});
        if (Pick(3)) device.RunFrame();
    }
    void SendPointer(Phase phase, int finger, Vector2 at) {
        if (phase == Phase::Up || phase == Phase::Cancel) fingers.erase(finger);
        else fingers[finger] = at;
        Send(Loop::PointerEvent{phase, finger, at});
    }
    void MoveFinger(Phase phase, Vector2 at) {
        if (!fingers.empty()) SendPointer(phase, PickFrom(fingers).first, at);
    }
    void LiftFingers() {
        while (!fingers.empty()) SendPointer(Phase::Up, fingers.begin()->first, {});
    }
    void Tap(Vector2 at) {
        SendPointer(Phase::Down, ++lastFinger, at);
        SendPointer(Phase::Up, lastFinger, at);
    }
    // Taps a random button that is on the screen and not covered.
    void TapOnSomething() {
        auto& canvas = *Scene::Object::Find("Canvas");
        std::vector<Vector2> places;
        canvas.ForEach<Input::Receiver>([&](Input::Receiver& receiver) {
            if (!(receiver.Handles() & Input::Receiver::Pressing)) return;
            Vector2 at = receiver.GetObject().Place().Bounds().Center();
            if (!Rect{0, 0, Display::Width(), Display::Height()}.Contains(at)) return;
            Scene::Object* target = Scene::FindTarget(canvas, at);
            while (target && target != &receiver.GetObject()) target = target->Parent();
            if (target) places.push_back(at);
        });
        if (!places.empty()) Tap(PickFrom(places));
    }
    void WaitForLoading() {
        device.WaitUntil([] { return !isLoading; });
        device.Advance(1);
    }

    // ---- Gestures ----

    struct Gesture {
        int weight;
        const char* name;
        std::function<void()> make;
    };
    std::vector<Gesture> MakeGestures() {
        return {
            {4, "type", [this] { Send(Loop::TextEvent{PickFrom(Words)}); }},
            {2, "compose", [this] { Send(Loop::CompositionEvent{PickFrom(Words), Pick(4), Pick(3)}); }},
            {4, "key", [this] { Send(Loop::KeyEvent{static_cast<Loop::Key>(2 + Pick(16)), Pick(3) == 0, Pick(3) == 0}); }},
            {40, "tap", [this] { TapOnSomething(); }},
            {5, "tap anywhere", [this] { Tap(PickPlace()); }},
            {6, "drag", [this] { device.Drag(PickPlace(), PickPlace(), 1 + Pick(9)); }},
            {3, "pull", [this] { device.Drag(Display::SafeArea().Center(), {Display::Width() / 2, 0}); }},
            {4, "finger down", [this] { if (fingers.size() < 10) SendPointer(Phase::Down, ++lastFinger, PickPlace()); }},
            {6, "finger moves", [this] { MoveFinger(Phase::Move, PickPlace()); }},
            {4, "finger up", [this] { MoveFinger(Phase::Up, PickPlace()); }},
            {1, "cancel", [this] { MoveFinger(Phase::Cancel, {}); }},
            {2, "mouse", [this] { Send(Loop::PointerEvent{Pick(4) ? Phase::Move : Phase::Cancel, 0, PickPlace()}); }},
            {4, "wheel", [this] { Send(Loop::WheelEvent{PickPlace(), {0, static_cast<float>(Pick(21) - 10)}}); }},
            {2, "back", [this] { Send(Loop::KeyEvent{Loop::Key::Escape}); }},
            {1, "link", [] { Loop::SendMessage("ReceiveDeepLink", "nonsense"); }},
            {10, "wait", [this] { WaitForLoading(); }},
            {1, "long wait", [this] { device.Advance(Pick(50)); }},
            {3, "late frame", [this] { device.Stall(Pick(300) / 100.0); }},
            {2, "focus", [this] { Send(Loop::FocusEvent{Pick(2) == 0}); }},
            {2, "window", [this] { std::apply(Display::SetSize, PickFrom(Sizes)); }},
            {1, "language", [this] { Translate(PickFrom(Words)); }},
            {3, "settings", [this] { ChangeSettings(); }},
        };
    }
    const Gesture& Choose(const std::vector<Gesture>& gestures) {
        if (Input::FocusedObject() && Pick(2)) return gestures[Pick(3)];  // while a text is edited, typing is more likely
        std::vector<int> weights;
        for (auto& gesture : gestures) weights.push_back(gesture.weight);
        return gestures[std::discrete_distribution<size_t>(weights.begin(), weights.end())(random)];
    }
    static constexpr const char* Words[] = {
        "a", "Some words ", "\n", "1", "-", "é", "e\u0301", "👨‍👩‍👧", "שלום", "مرحبا ", "日本語", "\t", "\xff", ""};
    static constexpr std::pair<int, int> Sizes[] = {{1422, 800}, {1920, 1080}, {800, 1422}, {2560, 600}, {480, 270}};

    void ChangeSettings() {
        using namespace Settings;
        for (auto* flag : {&Developer::DebugMode, &Developer::ShowFps, &Developer::ShowTouches, &Graphics::GpuParticleSystem}) {
            flag->Set(Pick(2));
        }
        Gameplay::UnpauseDelay.Set(static_cast<float>(Pick(3)));
        Gameplay::AutoExit.Set(static_cast<Core::AutoExit>(Pick(4)));
        Settings::UI::Theme.Set(Pick(2) ? "Light" : "Dark");
        Settings::UI::Scale.Set(0.5f + Pick(11) / 10.0f);
    }
    void Translate(const std::string& word) {
        std::vector<Shared<Core::LocalizationEntry>> entries;
        for (auto& row : I18n::Rows) entries.push_back({{row.path, Join(word, row.path)}});
        Settings::UI::Localization.Set({word == "日本語" ? "ja" : "en", "Language"});
        Internationalization::InternationalizationSystem::Load(entries, false);
    }

    // ---- Checks ----

    void ExpectFinitePlaces(const Scene::Object& object) {
        Rect bounds = object.Place().Bounds();
        EXPECT_TRUE(std::isfinite(bounds.x + bounds.y + bounds.width + bounds.height)) << object.Name() << " lies nowhere";
        for (auto& child : object.Children()) ExpectFinitePlaces(*child);
    }
    void ExpectNoFaults(const String& step) {
        ExpectFinitePlaces(*Scene::Object::Find("Canvas"));
        std::lock_guard lock(mutex);
        for (auto& complaint : std::exchange(complaints, {})) ADD_FAILURE() << step.ToStd() << ": " << complaint;
    }
    static int CountAll(const Scene::Object& object) {
        return std::accumulate(object.Children().begin(), object.Children().end(), 1,
            [](int sum, const Handle<Scene::Object>& child) { return sum + CountAll(*child); });
    }
    // Leaves out the templates that each kind of widget creates when it is first shown, perhaps only in a later round.
    static std::map<std::string, int> Count() {
        int templates = CountAll(*Scene::Object::Find("UI Cache"));
        return {{"widgets", UI::Widget::Live()}, {"objects", Scene::Object::Live() - templates},
            {"values", Reactivity::CellBase::Live()}, {"textures", Draw::Texture::Live()}};
    }

    // Objects of unanswered requests disappear only after the answer.
    std::map<std::string, int> CountAtRest() {
        auto counts = Count();
        for (int frames = 0; frames < 20; ++frames) {
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
            device.RunFrame();
            if (auto now = Count(); std::exchange(counts, now) != now) frames = 0;
        }
        return counts;
    }

    // Opens the first screen, and does so again whenever the walk leaves the last one.
    void Begin() {
        isOut = false;
        auto router = New<MainRouter>()->Main(true)->OnExit([this] {
            isOut = true;
            if (isWalking) Begin();
        });
        router->Activate()->Push([] { return New<Screen>("home"); });
    }
    bool TapOn(const Handle<Draw::Texture>& icon) {
        try {
            device.TapOn(icon);
            return true;
        } catch (const Error&) {
            return false;
        }
    }
    void Leave() {
        isWalking = false;
        LiftFingers();
        Send(Loop::FocusEvent{true});
        Send(Loop::CompositionEvent{});  // until it ends, all keys belong to the input method
        Display::SetSize(1422, 800);
        Settings::UI::Scale.Set(1);
        auto layers = Scene::Object::Find("Canvas")->Children();
        auto &screens = layers[3]->Children(), &popups = layers[4]->Children();
        for (int tries = 0; !isOut || run || !popups.empty(); ++tries) {
            ASSERT_LT(tries, 100) << "There is no way out. Seen: " << testing::PrintToString(device.Texts());
            WaitForLoading();
            if (!run) device.WaitUntil([&] { return screens.size() <= 1; });  // the previous one may still be closing
            if (!popups.empty() && TapOn(Pick(2) ? Assets::XMark : Assets::Check)) continue;  // more may lie below it
            // A cross may also clear a text field, in a screen that only the back key leaves.
            if (run && Pick(2) && (TapOn(Assets::XMark) || TapOn(Assets::Menu) || TapOn(Assets::Skip))) continue;
            if (run && run->IsPlaying() && TapOn(Assets::Watch)) continue;  // shows the cross again
            device.PressKey(Loop::Key::Escape);
        }
        Workers::Stop();  // waits for their work
        device.Advance(3);
    }

    void TakeSteps(unsigned seed, const std::set<int>& only) {
        const std::vector<Gesture> gestures = MakeGestures();
        for (int step = 0; step < 300 && !HasFailure(); ++step) {
            if (!only.empty() && !only.contains(step)) continue;
            random.seed(seed * 100'003 + static_cast<unsigned>(step));
            const Gesture& gesture = Choose(gestures);
            gesture.make();
            if (Pick(3)) device.Advance(Pick(40) / 64.0);  // most animations end in this time
            ExpectNoFaults(Format("step {0}, {1}", step, String(gesture.name)));
        }
    }

    LogSink previousSink;
    std::mutex mutex;
    std::vector<std::string> complaints;
    StartedApp app;
    Device& device = app.device;
    std::mt19937 random;
    std::map<int, Vector2> fingers;
    int lastFinger = 0;
    bool isWalking = false, isOut = true;
};

}  // namespace

TEST_F(WalkTest, HoldsWhateverIsDone) {
    std::istringstream walk(std::getenv("WALK") ? std::getenv("WALK") : "1");
    unsigned seed = 0;
    walk >> seed;
    std::set<int> only{std::istream_iterator<int>(walk), {}};
    std::map<std::string, int> before;
    for (int round = 0; round < 2 && !HasFailure(); ++round) {
        isWalking = true;
        Begin();
        TakeSteps(seed, only);
        Leave();
        ExpectNoFaults("on the way out");
        auto left = CountAtRest();
        if (round > 0) EXPECT_EQ(left, before);
        before = left;
    }
}
