#include "support/SamplePlay.h"

#include "Running/ContextUtils.h"
#include "Timing/Tempo.h"

namespace Vantrel::Tests {

using namespace Core;

namespace {

// The engine's own numbers.
constexpr float LineY = -0.62f, PlaceWidth = 0.37f;

}  // namespace

SamplePlay::SamplePlay(Device& device, const SampleGame& game, int level)
    : play(New<LevelPlayRuntime>(game.MakeSetup(game.Levels()[level]))), device_(device) {
    FindGestures(*play->Setup().resources.levelData);
    play->Prepare();
    play->Start(device.Time() + LevelPlayRuntime::StartDelay);
}

void SamplePlay::FindGestures(const LevelData& chart) {
    auto tempo = Runtimes::ContextUtils::InitializeBPMChanges(chart, 1);
    auto value = [](const LevelData::Entity& entity, const char* name) {
        return Runtimes::ContextUtils::FindEntityDataValue(entity, name);
    };
    std::map<std::string, size_t> endingIn;  // the gesture whose last note it is
    for (auto& entity : chart.entities) {
        if (entity->archetype == "Slide") {
            // Its two notes stand before it; the second joins the gesture of the first.
            auto name = [&](const char* end) { return Runtimes::ContextUtils::FindEntityData(*entity, end)->ref.ToStd(); };
            size_t gesture = endingIn.at(name("from"));
            gestures_[gesture].points.push_back(gestures_.back().points.front());
            gestures_[gesture].endsInFlick = gestures_.back().endsInFlick;
            gestures_.pop_back();
            endingIn[name("to")] = gesture;
        } else if (!entity->name.IsNull()) {
            double time = Runtimes::BPMUtils::GetTime(tempo, value(*entity, "#BEAT"));
            endingIn[entity->name.ToStd()] = gestures_.size();
            gestures_.push_back({{{time, (value(*entity, "place") - 4) * PlaceWidth}}, entity->archetype == "Flick"});
        }
    }
    std::ranges::stable_sort(gestures_, {}, [](const Gesture& gesture) { return gesture.points.front().time; });
}

float SamplePlay::Gesture::PlaceAt(double time) const {
    size_t next = 1;
    while (next < points.size() && points[next].time < time) ++next;
    const Point& from = points[next - 1];
    if (next == points.size()) return from.x + (endsInFlick ? static_cast<float>(time - from.time) * 8 : 0);
    double part = std::clamp((time - from.time) / (points[next].time - from.time), 0.0, 1.0);
    return from.x + (points[next].x - from.x) * static_cast<float>((1 - std::cos(part * std::numbers::pi)) / 2);
}

Vector2 SamplePlay::ToPixel(float x) const {
    const Rect& area = play->PlayArea();
    return area.Center() + Vector2{x, LineY} * (area.height / 2);
}

void SamplePlay::Play(float until, double late) {
    struct Finger {
        int number;
        const Gesture* gesture;
    };
    std::deque<Finger> fingers;
    size_t next = 0;
    while (play->IsPlaying() && play->Time() < until) {
        double now = play->Time() - late;
        if (next < gestures_.size() && gestures_[next].points.front().time <= now) {
            const Gesture& gesture = gestures_[next++];
            fingers.push_back({static_cast<int>(next), &gesture});
            device_.Press(ToPixel(gesture.points.front().x), static_cast<int>(next));
        } else if (fingers.empty()) {
            device_.RunFrame();
        } else {
            Finger finger = fingers.front();
            fingers.pop_front();
            if (now > finger.gesture->points.back().time + 0.05) {
                device_.Release(finger.number);
            } else {
                device_.Move(ToPixel(finger.gesture->PlaceAt(now)), finger.number);
                fingers.push_back(finger);
            }
        }
    }
    for (auto& finger : fingers) device_.Release(finger.number);
}

}  // namespace Vantrel::Tests
