#include "Level/Play/Systems/ContextSystem.h"

#include "Devices/TouchSystem.h"

namespace Vantrel::Runtimes::Level::Play {

using Script::Block;
using Vantrel::Touch::TouchSystem::Touches;

void ContextSystem::Start() {
    if (initial_) context_.Restore(*initial_);
    else initial_ = context_.Save();
    abnormalityCount = 0;
}

void ContextSystem::Skip(float from, float to) {
    if (to < from && initial_) context_.Restore(*initial_);
    context_.script[Block::Touches].clear();
    Write(0, 0, true);
}

void ContextSystem::Update() {
    if (runtime_.IsPaused()) return;
    abnormalityCount += Vantrel::Touch::TouchSystem::IsAbnormal();
    std::vector<float>& values = context_.script[Block::Touches];
    values.clear();
    // The middle of the play area is (0, 0), and its upper edge lies at 1.
    Vector2 middle = playArea_.Center();
    float scale = 2 / playArea_.height;
    auto toTime = [&](double time) { return static_cast<float>(time - runtime_.StartTime()) - inputOffset_; };
    for (const auto& touch : Touches()) {
        values.insert(values.end(), {
            static_cast<float>(touch.touchId), touch.started ? 1.0f : 0.0f, touch.ended ? 1.0f : 0.0f,
            toTime(touch.t), toTime(touch.sT),
            (touch.x - middle.x) * scale, (touch.y - middle.y) * scale,
            (touch.sX - middle.x) * scale, (touch.sY - middle.y) * scale,
            touch.dX * scale, touch.dY * scale, touch.vX * scale, touch.vY * scale, touch.vR * scale, touch.vW,
        });
    }
    Write(runtime_.DeltaTime(), Touches().size(), false);
}

void ContextSystem::Write(float deltaTime, size_t touchCount, bool isSkip) {
    float time = runtime_.Time(), scaledTime = TimeScaleUtils::GetScaledTime(context_.script.timeScaleChanges, time);
    context_.script[Block::Update] = {time, deltaTime, scaledTime, static_cast<float>(touchCount), isSkip ? 1.0f : 0.0f};
}

}  // namespace Vantrel::Runtimes::Level::Play
