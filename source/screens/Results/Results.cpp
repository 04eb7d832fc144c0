#include "Results/Results.h"

#include "AppData/Collections.h"
#include "Clients/Collection/CollectionClient.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "Launchers/Launchers.h"
#include "Results/CreateReplay.h"
#include "Results/GradePopup.h"
#include "Results/GraphScreens.h"
#include "Results/ResultInfo.h"
#include "Results/ResultScreen.h"
#include "Results/Submission.h"
#include "Settings/Settings.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Notifications.h"
#include "UI/Common/Texts.h"
#include "UI/Popup/PopupExtensions.h"

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;
using Runtimes::Level::Play::Signal;

const auto& Texts = I18n::Runtimes.Level.Play.Routes;

// The result screen leaves the play alone, and only reports one signal. It cannot be refreshed, which would repeat the
// announcements.
struct ResultRoute : Routing::Form<ResultScreen<Signal>> {
    FinishedPlay play;
    Core::GameplayResult result;

    explicit ResultRoute(const FinishedPlay& finished)
        : Form(finished->Setup().level, finished->Setup().client), play(finished), result(play->GetScore()) {}

    Task<Routing::RouteContent> Setup() override {
        OnMounted([this] { return Announce(); });
        co_return Sections({MakeResult(), MakeControl(), MakePlaylist(), MakeReplay(), MakeGraphSection(router, *play)})
            .WithBackgrounds(ShowLevel());
    }

    // ---- Announcements ----

    Task<> Announce() {
        if (result.IsCompleted()) co_await GradePopup::Show(result.grade, token);
        else if (!play->Setup().multiplayer && play->DidAutoExit()) co_await ExplainAutoExit();
        if (Settings::Gameplay::TouchAbnormalityDetection.Value() && play->AbnormalityCount() > 0) {
            auto message = Texts.Result.TouchAbnormality.Description(ToText(play->AbnormalityCount()));
            co_await UI::Popup::ShowError(router, [message] { return message; }, {UI::Popup::MakeOk()}, token);
        }
        token.ThrowIfCancelled();
        layout->ShowPullTip("LevelPlayResult");
    }

    // At length only once after each start of the program.
    Task<> ExplainAutoExit() {
        static bool isExplained = false;
        const auto& texts = Texts.Result.AutoExit;
        if (isExplained) {
            Spawn(New<Notification>()->Title(texts.Title)->Show());
            co_return;
        }
        co_await UI::Popup::ShowInfo(router, I18n::Common.Tip.Title, texts.Message, {UI::Popup::MakeOk()}, token);
        isExplained = true;
    }

    // ---- What comes next ----

    Handle<ImgLblBtn> MakeSignalButton(const Handle<Draw::Texture>& icon, const Dep<String>& title, Signal signal) {
        return MakeButton(icon, title, [=, this] { onNext(signal); });
    }
    Handle<ImgLblBtn> MakeRestart() { return MakeSignalButton(Assets::Redo, I18n::Runtimes.Control.Restart, Signal::Restart); }
    Handle<ImgLblBtn> MakeNext() { return MakeSignalButton(Assets::AngleRight, Texts.Playlist.Next, Signal::PlaylistNext); }
    Handle<ImgLblBtn> MakeMainButton() {
        auto playlist = play->Setup().playlist;
        if (!play->Setup().multiplayer && !playlist) return MakeRestart();
        if (!play->Setup().multiplayer && playlist->hasNext) return MakeNext();
        return MakeSignalButton(Assets::XMark, I18n::Runtimes.Control.Exit, Signal::Exit);
    }

    Routing::RouteSection MakeResult() {
        auto options = play->Context().options.changes;
        const auto& texts = Texts.Result.Options;
        if (play->HasUsedSnapshot()) options.insert(options.begin(), texts.HasUsedSnapshot.Value());
        else if (play->HasUsedPause()) options.insert(options.begin(), texts.HasUsedPause.Value());
        return {Assets::Level.Get(), New<ResultInfo>()->Result(result)->Item(level)->Client(source)->Token(token)
            ->NonStandardOptionTexts(options)->Button(MakeMainButton())};
    }

    Routing::RouteSection MakeControl() {
        if (!play->Setup().playlist) return {};
        return {Assets::Control.Get(), I18n::Runtimes.Control.Title, {New<Grd>()->Children({MakeRestart()})}};
    }

    Routing::RouteSection MakePlaylist() {
        auto playlist = play->Setup().playlist;
        if (!playlist) return {};
        auto previous = MakeSignalButton(Assets::AngleLeft, Texts.Playlist.Previous, Signal::PlaylistPrevious);
        return {Assets::Playlist.Get(), Texts.Playlist.Title, {New<Grd>()->Children({
            previous->Enabled(playlist->hasPrevious),
            MakeNext()->Enabled(playlist->hasNext),
        })}};
    }

    // ---- The replay ----

    Routing::RouteSection MakeReplay() {
        const auto& texts = Texts.Result.Replay;
        bool isRecorded = !play->HasUsedSnapshot() && !play->HasUsedPause();
        auto description = isRecorded ? texts.Description.Normal
            : play->HasUsedSnapshot() ? texts.Description.HasUsedSnapshot : texts.Description.HasUsedPause;
        auto makeButtons = [this] {
            return New<Grd>()->Children({
                MakeButton(Assets::Watch, I18n::Routes.Server.Details.Actions.Watch, [this] { WatchReplay(); }),
                MakeButton(Assets::Plus, I18n::Common.Create, [this] { Create(); }),
            });
        };
        return {Assets::Replay.Get(), texts.Title, {New<TxtV>()->Text(description), isRecorded ? makeButtons() : nullptr}};
    }

    // If the replay cannot be created, the user returns here at once. Otherwise the screen that has created it is removed
    // when the next one opens, since there is nothing to go back to.
    void WatchReplay() {
        using AppData::Collections::TempCollectionId;
        Routing::StepResult<Shared<Core::ReplayItem>> replay;
        ReplayInfo info{level->Title(), level->Subtitle(), ""};
        auto watch = [=, router = router, id = id] {
            if (!replay.Value()) return void(router->BackTo(id));
            LaunchTarget target{RunKind::ReplayWatch, replay.Value(), New<Clients::CollectionClient>(TempCollectionId)};
            Routing::StepChain(router).Step([target] { return Launch(target); }).CompleteAndBackTo(id);
            router->Remove(replay.Id());
        };
        Routing::StepChain(router).Step([=, play = play] { return CreateReplay(info, play, TempCollectionId); }, replay).Complete(watch);
    }

    // While the player names the replay, fetches the forms that the level's server has for results.
    void Create() {
        bool hasServer = !level->Source().IsNullOrEmpty();
        std::optional<SubmissionInfo> submission;
        if (hasServer) submission = AskForSubmission(level->Source(), token);
        Routing::StepResult<ReplayInfo> info;
        Routing::StepResult<Shared<Core::ReplayItem>> replay;
        Routing::StepChain(router)
            .Step([play = play] { return CreateReplayInfo(play); }, info)
            .Step([=, play = play] { return CreateReplay(info.Value(), play, AppData::Collections::GetReplayCollection()); }, replay)
            .Complete([=, this] {
                if (!replay.Value()) return void(router->Remove(replay.Id()));  // back to the filled-in form
                if (submission) Spawn(SubmitReplay(Handle<Routing::Route>(this), replay.Value(), level->Source(), *submission));
                router->BackTo(id);
            });
    }
};

}  // namespace

Handle<Routing::StepRoute<Signal>> PlayResult(FinishedPlay play) { return New<ResultRoute>(play); }

Handle<Runtimes::RunScreens> MakePlayScreens(Runtimes::Level::Play::LevelPlayRuntime& play) {
    return New<Runtimes::Level::Play::PlayDisplay>(play, [&play] { return PlayResult(Handle(&play)); });
}

}  // namespace Vantrel::Routes
