// Shows where the fingers of the recorded player were, if the user wants to see them.
#pragma once
#include "Core/ReplayData.h"
#include "Running/Runtime.h"
#include "Running/SpanIndex.h"
#include "UI/Developer/TouchDisplay.h"
#include "base/Geometry.h"

namespace Vantrel::Runtimes::Level::Watch {

class ReplayTouchesSystem : public System {
public:
    static constexpr size_t MostShown = 100;  // no screen reports more fingers at once

    // `replay` may be null. While `isHidden` is true, no touches are shown.
    ReplayTouchesSystem(const Runtime& runtime, Shared<Core::ReplayData> replay, const Rect& playArea, const bool& isHidden);

    void Prepare() override;
    void Update() override;
    void Stop() override { HideFrom(0); }
    void Dispose() override;

    struct Point {
        float time;
        Vector2 pixel;
    };
    using Track = std::vector<Point>;
    // Scaled to the current play area, whatever the size of the recorded one.
    static std::vector<Track> Read(const Core::ReplayData& replay, const Rect& playArea);

private:
    void Show(const Track& track, float time);
    void HideFrom(size_t count);

    const Runtime& runtime_;
    Shared<Core::ReplayData> replay_;
    Rect playArea_;
    const bool& isHidden_;
    std::vector<Track> tracks_;
    SpanIndex index_;
    std::vector<Handle<UI::Developer::TouchDisplay>> displays_;
    size_t shownCount_ = 0;
};

}  // namespace Vantrel::Runtimes::Level::Watch
