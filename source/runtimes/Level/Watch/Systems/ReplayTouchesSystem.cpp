#include "Level/Watch/Systems/ReplayTouchesSystem.h"

#include "Settings/Settings.h"
#include "base/Numbers.h"

namespace Vantrel::Runtimes::Level::Watch {

ReplayTouchesSystem::ReplayTouchesSystem(
    const Runtime& runtime, Shared<Core::ReplayData> replay, const Rect& playArea, const bool& isHidden)
    : runtime_(runtime), replay_(Settings::Gameplay::ShowReplayTouches.Value() ? std::move(replay) : nullptr),
      playArea_(playArea), isHidden_(isHidden) {}

// The replay may be damaged: reading ends at the first touch that is longer than the rest of the columns.
std::vector<ReplayTouchesSystem::Track> ReplayTouchesSystem::Read(const Core::ReplayData& replay, const Rect& playArea) {
    const auto& touches = *replay.touches;
    Vector2 recorded{replay.playArea->width, replay.playArea->height};
    int size = std::min({touches.t.Size(), touches.x.Size(), touches.y.Size()}), next = 0;
    std::vector<Track> tracks;
    if (!(recorded.x > 0 && recorded.y > 0)) return tracks;
    for (int length : touches.l) {
        if (length < 0 || length > size - next) break;
        Track track;
        int64_t t = 0, x = 0, y = 0;
        for (int end = next + length; next < end; ++next) {
            t += touches.t[next], x += touches.x[next], y += touches.y[next];
            track.push_back({static_cast<float>(static_cast<double>(t) / 1000),
                {playArea.x + playArea.width * (static_cast<float>(x) / recorded.x + 0.5f),
                    playArea.y + playArea.height * (static_cast<float>(y) / recorded.y + 0.5f)}});
        }
        if (!track.empty()) tracks.push_back(std::move(track));
    }
    return tracks;
}

void ReplayTouchesSystem::Prepare() {
    if (!replay_) return;
    tracks_ = Read(*replay_, playArea_);
    std::vector<SpanIndex::Span> spans;
    for (const Track& track : tracks_) spans.push_back({track.front().time, track.back().time});
    index_ = SpanIndex(spans);
}

void ReplayTouchesSystem::Update() {
    float time = runtime_.Time();
    size_t shownBefore = std::exchange(shownCount_, 0);
    if (!isHidden_) index_.Find(time, time, [&](uint32_t track) { Show(tracks_[track], time); });
    if (shownCount_ < shownBefore) HideFrom(shownCount_);
}

// Draws the touch at its next recorded point. Shows only so many, since a hostile replay may have any number at once.
void ReplayTouchesSystem::Show(const Track& track, float time) {
    if (shownCount_ == MostShown) return;
    auto next = std::ranges::upper_bound(track, time, {}, &Point::time);
    if (next == track.begin() || next == track.end()) return;
    if (shownCount_ == displays_.size()) displays_.emplace_back(New<UI::Developer::TouchDisplay>())->Render();
    Vector2 to = next->pixel, movement = to - (next - 1)->pixel;
    displays_[shownCount_++]->Update({.x = to.x, .y = to.y, .dX = movement.x, .dY = movement.y});
}

void ReplayTouchesSystem::HideFrom(size_t count) {
    for (auto& display : std::span(displays_).subspan(count)) display->Hide();
}

void ReplayTouchesSystem::Dispose() {
    for (auto& display : std::exchange(displays_, {})) display->Destroy();
}

}  // namespace Vantrel::Runtimes::Level::Watch
