#include "Level/Play/Routes/PauseRoute.h"

#include "Assets/Assets.h"
#include "Canvas/CanvasSystem.h"
#include "Display/Progress.h"
#include "I18n/Runtimes.h"
#include "Lifecycle/LifecycleSystem.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Containers.h"

namespace Vantrel::Runtimes::Level::Play {

using namespace UI::Common;
using Routing::RouteSection;

PauseRoute::PauseRoute(Runtime& runtime, const IBgmRuntime& bgm, Ref<bool> showsLevel, std::optional<PlaylistPlace> playlist)
    : runtime_(&runtime), bgm_(bgm), showsLevel_(std::move(showsLevel)), playlist_(playlist) {}

Handle<Draw::Texture> PauseRoute::MenuIcon() { return Assets::Level; }
Dep<String> PauseRoute::MenuTitle() { return I18n::Runtimes.Pause.Title; }

Task<Routing::RouteContent> PauseRoute::Setup() {
    co_return Sections({MakeControl(), playlist_ ? MakePlaylist() : RouteSection(), MakeSnapshot(),
        makeDebug ? makeDebug(*this) : RouteSection()});
}

RouteSection PauseRoute::MakeControl() {
    const auto& texts = I18n::Runtimes.Control;
    bool isNarrow = Canvas::CanvasSystem::Size().Value().x < 1100;  // checked once: the window keeps its size during a run
    float lastTime = std::max(bgm_.BgmDuration(), runtime_->Time());  // a level may outlast its music
    return {Assets::Control.Get(), texts.Title, {
        New<Grd>()->Children({
            MakeButton(Assets::XMark, texts.Exit, [this] { onNext(Signal::Exit); }),
            MakeButton(Assets::Redo, texts.Restart, [this] { onNext(Signal::Restart); }),
        }),
        New<Progress>(*runtime_, lastTime)->GoTo([this](float time) { GoTo(time); })
            ->IsSeeking(showsLevel_)->Narrow(isNarrow),
    }};
}

// To seek backwards, starts over from the beginning of the level and skips from there.
void PauseRoute::GoTo(float time) {
    if (time < runtime_->Time()) runtime_->Skip(Progress::FirstTime);
    runtime_->Skip(time);
}

RouteSection PauseRoute::MakePlaylist() {
    const auto& texts = I18n::Runtimes.Level.Play.Routes.Playlist;
    return {Assets::Playlist.Get(), texts.Title, {
        New<Grd>()->Children({
            MakeButton(Assets::AngleLeft, texts.Previous, [this] { onNext(Signal::PlaylistPrevious); })
                ->Enabled(playlist_->hasPrevious),
            MakeButton(Assets::AngleRight, texts.Next, [this] { onNext(Signal::PlaylistNext); })->Enabled(playlist_->hasNext),
        }),
    }};
}

RouteSection PauseRoute::MakeSnapshot() {
    const auto& texts = I18n::Runtimes.Level.Play.Routes.Pause.Snapshot;
    auto hasSnapshot = Computed(Lifecycle::LifecycleSystem::Time(), [this](double) { return runtime_->HasSnapshot(); });
    return {Assets::Snapshot.Get(), texts.Title, {
        New<Grd>()->Children({
            MakeButton(Assets::Mark, texts.Mark, [this] { runtime_->Record(); }),
            MakeButton(Assets::Redo, texts.Jump, [this] {
                runtime_->Replay();
                onNext(Signal::Resume);
            })->Enabled(hasSnapshot),
        }),
    }};
}

}  // namespace Vantrel::Runtimes::Level::Play
