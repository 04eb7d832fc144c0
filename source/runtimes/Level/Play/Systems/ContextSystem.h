// Gives scripts the time and the touches, and restores an earlier state of the whole context: that of the first start, or of
// the moment that the player has marked.
#pragma once
#include "Level/Play/LevelPlayContext.h"
#include "Running/Runtime.h"

namespace Vantrel::Runtimes::Level::Play {

class ContextSystem : public System {
public:
    ContextSystem(const Runtime& runtime, LevelPlayContext& context, const Rect& playArea, float inputOffset)
        : runtime_(runtime), context_(context), playArea_(playArea), inputOffset_(inputOffset) {}

    // Frames in which the device took several touches away at once.
    int abnormalityCount = 0;

    void Start() override;
    void Record() override { marked_ = context_.Save(); }
    void Replay() override { context_.Restore(*marked_); }
    void Skip(float from, float to) override;
    void Update() override;

private:
    void Write(float deltaTime, size_t touchCount, bool isSkip);

    const Runtime& runtime_;
    LevelPlayContext& context_;
    Rect playArea_;
    float inputOffset_;
    std::optional<LevelPlayContext::Snapshot> initial_, marked_;
};

}  // namespace Vantrel::Runtimes::Level::Play
