#include "Level/Watch/Systems/ReplayTouchesSystem.h"

#include "Settings/Settings.h"
#include "base/Numbers.h"

namespace Vantrel::Runtimes::Level::Watch {

ReplayTouchesSystem::ReplayTouchesSystem(
    const Runtime& runtime, Shared<Core::ReplayData> replay, const Rect& playArea, const bool& isHidden)
    : runtime_(runtime), replay_(Settings::Gameplay::ShowReplayTouches.Value() ? std::move(replay) : nullptr),
      playArea_(playArea), isHidden_(isHidden) {}

// The columns come from outside: the first touch that does not fit into them ends the reading.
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
    constexpr float Longest = 300;  // seconds that a touch may be listed under
    if (!replay_) return;
    tracks_ = Read(*replay_, playArea_);
    for (int i = 0; i < std::ssize(tracks_); ++i) {
        float from = std::floor(tracks_[i].front().time), to = std::ceil(tracks_[i].back().time);
        if (to - from > Longest) long_.push_back(i);
        else for (int second = ToInt(from); second <= ToInt(to); ++second) bySecond_[second].push_back(i);
    }
}

void ReplayTouchesSystem::Update() {
    if (tracks_.empty()) return;
    float time = runtime_.Time();
    size_t before = std::exchange(shown_, 0);
    if (!isHidden_) {
        if (auto all = bySecond_.find(ToInt(std::floor(time))); all != bySecond_.end()) {
            for (int track : all->second) Show(tracks_[track], time);
        }
        for (int track : long_) Show(tracks_[track], time);
    }
    if (shown_ < before) HideFrom(shown_);
}

// At the end of the way that it is on.
void ReplayTouchesSystem::Show(const Track& track, float time) {
    auto next = std::ranges::upper_bound(track, time, {}, &Point::time);
    if (next == track.begin() || next == track.end()) return;
    if (shown_ == displays_.size()) displays_.emplace_back(New<Vantrel::UI::Developer::TouchDisplay>())->Render();
    Vector2 to = next->pixel, way = to - (next - 1)->pixel;
    displays_[shown_++]->Update({.x = to.x, .y = to.y, .dX = way.x, .dY = way.y});
}

void ReplayTouchesSystem::HideFrom(size_t count) {
    for (auto& display : std::span(displays_).subspan(count)) display->Hide();
}

void ReplayTouchesSystem::Dispose() {
    for (auto& display : std::exchange(displays_, {})) display->Destroy();
}

}  // namespace Vantrel::Runtimes::Level::Watch
