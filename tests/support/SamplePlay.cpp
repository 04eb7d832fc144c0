#include "support/SamplePlay.h"

#include "Running/ContextUtils.h"
#include "loop/FrameLoop.h"

namespace Vantrel::Tests {

using namespace Core;

SamplePlay::SamplePlay(Device& device, const SampleGame& game, int level)
    : play(New<LevelPlayRuntime>(game.MakeSetup(game.Levels()[level]))), device_(device) {
    play->Prepare();
    FindGestures(*play->Setup().resources.levelData);
    play->Start(device.Time() + LevelPlayRuntime::StartDelay);
}

SamplePlay::SamplePlay(Device& device, Handle<LevelPlayRuntime> started) : play(std::move(started)), device_(device) {
    FindGestures(*play->Setup().resources.levelData);
}

void SamplePlay::FindGestures(const LevelData& chart) {
    std::map<std::string, size_t> gestureEndingIn;  // the gesture that ends in a note, by the note's name
    auto& context = play->Context();
    for (int i = 0; i < std::ssize(context.entities); ++i) {
        auto& entity = *chart.entities[context.entities[i].index];
        if (entity.archetype == "Slide") {
            // The two notes of a slide come before it. The second note joins the gesture of the first.
            auto name = [&](const char* end) { return Runtimes::ContextUtils::FindEntityData(entity, end)->ref.ToStd(); };
            size_t gesture = gestureEndingIn.at(name("from"));
            gestures_[gesture].points.push_back(gestures_.back().points.front());
            gestures_[gesture].endsInFlick = gestures_.back().endsInFlick;
            gestures_.pop_back();
            gestureEndingIn[name("to")] = gesture;
        } else if (!entity.name.IsNull()) {
            // Where the scripts of the sample games keep a note's time and place (Notes.script).
            enum { Time = 3, X = 5, Y = 6 };
            auto data = context.script.OfEntity(Runtimes::Script::Block::EntityData, i);
            gestureEndingIn[entity.name.ToStd()] = gestures_.size();
            gestures_.push_back({{{data[Time], {data[X], data[Y]}}}, entity.archetype == "Flick"});
        }
    }
    std::ranges::stable_sort(gestures_, {}, [](const Gesture& gesture) { return gesture.points.front().time; });
}

Vector2 SamplePlay::Gesture::PlaceAt(double time) const {
    size_t next = 1;
    while (next < points.size() && points[next].time < time) ++next;
    const Point& from = points[next - 1];
    if (next == points.size()) {
        return from.place + Vector2{endsInFlick ? static_cast<float>(time - from.time) * 8 : 0, 0};
    }
    // The finger moves at a constant speed up and down, but eases in and out sideways.
    double part = std::clamp((time - from.time) / (points[next].time - from.time), 0.0, 1.0);
    Vector2 way = points[next].place - from.place;
    return from.place + Vector2{way.x * static_cast<float>((1 - std::cos(part * std::numbers::pi)) / 2),
        way.y * static_cast<float>(part)};
}

Vector2 SamplePlay::ToPixel(Vector2 place) const {
    const Rect& area = play->PlayArea();
    return area.Center() + place * (area.height / 2);
}

void SamplePlay::Play(float until, double late, int framesPerSecond) {
    // A touch screen reports its fingers more often than there are frames.
    constexpr double Step = 1 / 256.0;
    using Phase = Loop::PointerEvent::Phase;
    std::map<int, const Gesture*> fingers;
    int next = 0;
    while (next < std::ssize(gestures_) && gestures_[next].points.back().time < play->Time()) ++next;
    auto sendTouch = [&](double time, Phase phase, int finger, Vector2 place) {
        Loop::Push({time, Loop::PointerEvent{phase, 1'000'000 + finger, ToPixel(place)}});
    };
    while (play->IsPlaying() && play->Time() < until) {
        double begin = device_.Time(), end = begin + 1.0 / framesPerSecond;
        for (double time = begin + Step; time <= end; time += Step) {
            double now = time - play->StartTime() - late;
            std::erase_if(fingers, [&](auto& finger) {
                bool isOver = now > finger.second->points.back().time + 0.05;
                sendTouch(time, isOver ? Phase::Up : Phase::Move, finger.first, finger.second->PlaceAt(now));
                return isOver;
            });
            for (; next < std::ssize(gestures_) && gestures_[next].points.front().time <= now; ++next) {
                fingers[next] = &gestures_[next];
                sendTouch(time, Phase::Down, next, gestures_[next].PlaceAt(now));
            }
        }
        device_.Stall(end - begin);
    }
    for (auto& [finger, gesture] : fingers) sendTouch(device_.Time(), Phase::Up, finger, {});
    device_.RunFrame();
}

}  // namespace Vantrel::Tests
