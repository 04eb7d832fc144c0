// The player's side of a round: the lead chooses the level, everybody gets ready or skips the round, the master starts it,
// and all play at the same time.
#include "AppData/Blacklist.h"
#include "Assets/Assets.h"
#include "Browsing/ItemMusic.h"
#include "Browsing/ItemViews.h"
#include "Configurations/Configurations.h"
#include "Fields/ChoiceFields.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "Launchers/Launchers.h"
#include "Level/Play/LevelPlayContext.h"
#include "Reactivity/Loader.h"
#include "Rooms/PlayOptions.h"
#include "Rooms/TabScreen.h"
#include "Settings/Settings.h"
#include "UI/Common/Block.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"
#include "UI/Popup/PopupExtensions.h"

namespace Vantrel::Routes {
namespace {

using namespace Clients::Multiplayer;
using namespace UI::Common;
using Level = Shared<Core::LevelItem>;
using Settings::Gameplay::MultiplayerPreload;

const auto& Texts = I18n::Routes.Server.Multiplayer.Play;

// How many players have each status.
struct Counts {
    int waiting = 0, ready = 0, skipped = 0, playing = 0;
    bool operator==(const Counts&) const = default;
};
Counts Count(const SharedMap<String, UserStatus>& statuses) {
    Counts counts;
    for (auto& [user, status] : *statuses) {
        counts.waiting += status == UserStatus::Waiting;
        counts.ready += status == UserStatus::Ready;
        counts.skipped += status == UserStatus::Skipped;
        counts.playing += status == UserStatus::Playing;
    }
    return counts;
}

Task<> BringToFront(Room room, Handle<Routing::Router> tab) {
    co_await room->TryFocus();
    co_await tab->CurrentTransition();
}

void EndPlay(const Room& room, const String& round, const Core::GameplayResult& result) {
    room->Resume();
    room->SendFinishGameplay(round, result);
    Spawn(room->Open(Routing::RoomTab::Scoreboard));
}

struct PlayRoute final : TabScreen {
    Ref<Level> level{Level()};  // null until it has been fetched
    Level previewedLevel;       // the last one fetched: its music goes on until that of the next begins
    Ref<bool> isLoading{true};
    Dep<UserStatus> ownStatus;
    Dep<Counts> counts;
    std::optional<Loader> details, preload;

    explicit PlayRoute(Room joined) : TabScreen(std::move(joined)) {}

    Handle<Draw::Texture> MenuIcon() override { return Assets::Play; }

    Task<Routing::RouteContent> Setup() override {
        ShowConnection();
        ownStatus = Computed(room->UserStatuses(), [room = room](const SharedMap<String, UserStatus>& now) {
            auto* own = now->Find(room->userId);
            return own ? *own : UserStatus::Waiting;
        });
        counts = Computed(room->UserStatuses(), Count);
        FollowLevel();
        FollowWithMusic();
        Watch({room->CurrentRound(), room->UserStatuses(), level, isLoading}, [this] { return BeginRound(); });
        Watch(room->State(), [this](MultiplayerClientState state) { return LeaveMissedRound(state); });
        auto options = New<PlayOptions>()->Room(room)->Level(level)->Router(router)->Token(token);
        OnReactivated([options] { options->LoadMissing(); });
        co_return Sections({
            {MenuIcon(), New<Rows>()->PreferredHeight()->Gap(60)->Children({
                New<Lbl>()->Text(MakeStatusTitle())->Height(60)->FontSize(48)->FontStyle(Text::FontStyle::Bold),
                New<Div>()->Height(ItemCard::GetHeight(ItemType::Level))->ChildrenReactive(MakeCard()),
                New<Rows>()->PreferredHeight()->Gap(20)->ChildrenReactive(MakeActions()),
            })},
            {Assets::Options.Get(), Texts.Options.Title, {options}},
            {MenuIcon(), I18n::Routes.Settings.Gameplay.Title, {MakeAutoExit()}},
        }).WithBackgrounds(MakeBanner()).WithOverlays(MakeTip());
    }

    // ---- The room's level ----

    const Core::Vil& LevelName() const { return *room->Level().Get(); }
    Source Server() const { return MakeServerOf(LevelName()); }

    void FollowLevel() {
        details.emplace([this](CancellationToken run) { return FetchDetails(run); }, isLoading, token);
        preload.emplace([this](CancellationToken run) { return Preload(run); }, Ref<bool>(), token);
        OnMounted([this] { details->Load(); });
        Watch(room->Level(), [this] { details->Load(); });
        OnReactivated([this] {  // behind another screen, a failed request offers no retry
            if (room->Level().Get() && !level.Get() && !isLoading.Get()) details->Load();
        });
        // Preloads the level once the lead has confirmed it, and goes on if the room returns to choosing one.
        Ref<Level> levelToPreload{Level()};
        Watch({MultiplayerPreload, room->Status(), level}, [this, levelToPreload] {
            if (MultiplayerPreload.Get() && room->Status().Get() != RoomStatus::Selecting && level.Get())
                levelToPreload.Set(level.Value());
        });
        Watch(MultiplayerPreload, [this](bool isOn) {
            if (!isOn) preload->Cancel();
        });
        Watch(levelToPreload, [this] { preload->Load(); });
    }
    Task<> FetchDetails(CancellationToken run) {
        level.Set(nullptr);
        if (!room->Level().Get()) co_return;
        String name = LevelName().name;
        auto answer = co_await Server()->GetDetails({ItemType::Level, name, name}, {.token = run, .router = router});
        run.ThrowIfCancelled();
        level.Set(answer->item.As<Core::LevelItem>());
    }
    Task<> Preload(CancellationToken run) {
        Level wanted = level.Value();
        if (!wanted->IsCompatible()) co_return;
        Source server = Server();
        co_await server->GetVrl(Clients::Resources::LevelData, wanted, {.token = run});
        co_await server->GetVrl(Clients::Resources::LevelBgm, wanted, {.token = run});
    }

    void FollowWithMusic() {
        auto play = [this] {
            if (level.Get()) PlayPreview(previewedLevel = level.Value(), Server(), PreviewPlace::Room);
        };
        Watch(level, Action(play));
        OnReactivated(play);
        OnUnmount([this] { StopPreview(previewedLevel, PreviewPlace::Room); });
    }

    UI::Widgets MakeBanner() {
        auto picture = Computed(level, [](const Level& now) { return now ? now->cover : Shared<Core::Vrl>(); });
        return CreateBanner({.getTexture = [this](CancellationToken run) -> Task<Handle<Draw::Texture>> {
            if (!level.Get()) return GetNone();
            return Server()->GetThumbnail(level.Value(), {.token = run});
        }, .fullWidth = true, .scrollable = true, .deps = {room->Level(), picture}});
    }
    static Task<Handle<Draw::Texture>> GetNone() { co_return nullptr; }

    Dep<UI::Widgets> MakeCard() {
        return Computed({room->Level(), isLoading, level}, [this]() -> UI::Widgets {
            if (!room->Level().Get()) {
                return {MakeCardPlaceholder(ItemType::Level,
                    New<Lbl>()->Text(I18n::Common.ItemFields.NoSelected.Level)->Color(Theme::Text::Disabled)->Maskable(true))};
            }
            return {MakeLevelCard(isLoading.Get() ? FetchedLevel() : level.Value(), LevelName())};
        });
    }

    // ---- The round's status, and the player's buttons ----

    Dep<String> MakeStatusTitle() {
        return Computed({room->Status(), ownStatus}, [this]() -> Dep<String> {
            if (room->Status().Get() == RoomStatus::Selecting) return Texts.Selecting.Title;
            if (room->Status().Get() == RoomStatus::Playing || ownStatus.Get() == UserStatus::Playing) return Texts.Playing.Title;
            if (ownStatus.Get() == UserStatus::Ready) return Texts.Preparing.Title.Ready;
            if (ownStatus.Get() == UserStatus::Skipped) return Texts.Preparing.Title.Skipped;
            return Texts.Preparing.Title.Preparing;
        });
    }

    Dep<String> MakeDescription() {
        return Computed({AppData::Blacklist::Value(), room->Status(), room->Lead(), counts}, [this]() -> Dep<String> {
            auto [waiting, ready, skipped, playing] = counts.Get();
            if (room->Status().Get() == RoomStatus::Preparing) {
                return Texts.Preparing.Description(ToText(waiting), ToText(ready), ToText(skipped));
            }
            if (room->Status().Get() == RoomStatus::Playing) return Texts.Playing.Description(ToText(ready), ToText(playing));
            const auto& lead = room->Lead().Get();
            if (!lead) return Texts.Selecting.Description.Room;
            if (room->IsOwn(lead)) return Texts.Selecting.Description.Lead;
            return Texts.Selecting.Description.Other(room->ToFullName(lead));
        });
    }

    // Only what the buttons depend on, so that nothing else rebuilds them (see IgnoreDoubleTap).
    struct ActionState {
        RoomStatus round;
        bool isInCharge, isWaiting;
        bool operator==(const ActionState&) const = default;
    };
    ActionState GetActionState() const {
        RoomStatus round = room->Status().Get();
        const auto& inCharge = round == RoomStatus::Selecting ? room->Lead() : room->Master();
        return {round, room->IsOwn(inCharge.Get()), round == RoomStatus::Preparing && ownStatus.Get() == UserStatus::Waiting};
    }

    Dep<UI::Widgets> MakeActions() {
        auto actionState =
            Computed({room->Status(), room->Lead(), room->Master(), ownStatus}, [this] { return GetActionState(); });
        return Computed(actionState, [this](const ActionState& now) {
            std::vector<Handle<UI::Widget>> rows{New<Lbl>()->Text(MakeDescription())->Height(40)};
            auto add = [&](const UI::Widgets& buttons) { rows.push_back(New<Grd>()->Children(buttons)); };
            switch (now.round) {
                case RoomStatus::Selecting:
                    if (now.isInCharge) add(MakeSelectingButtons());
                    break;
                case RoomStatus::Preparing:
                    add(MakePreparingButtons(now.isWaiting));
                    if (now.isInCharge) add(MakeStartButtons(now.isWaiting));
                    break;
                case RoomStatus::Playing:
                    if (now.isInCharge) {
                        add({MakeButton(Assets::Check, Texts.Playing.Actions.Finish.Title, [this] { return Finish(); })
                                 ->Type(BtnType::Success)});
                    }
                    break;
            }
            return UI::Widgets(std::move(rows));
        });
    }

    static Handle<ImgLblBtn> MakeButton(const Handle<Draw::Texture>& icon, const Dep<String>& title, const Action& act) {
        return UI::Common::MakeButton(icon, title, IgnoreDoubleTap(act));
    }

    UI::Widgets MakeSelectingButtons() {
        auto hasLevel = Computed(room->Level(), [](const Shared<Core::Vil>& now) { return bool(now); });
        return {
            MakeButton(Assets::Level, Texts.Selecting.Actions.Select, [this] {
                PickLevel([room = room](const Core::Vil& chosen) {
                    if (MayChangeLevel(room).Get()) room->SendUpdateLevel(chosen);  // the lead may have changed
                });
            }),
            MakeButton(Assets::Check, I18n::Common.Confirm, [room = room] { room->SendConfirmLevel(); })->Type(BtnType::Success)
                ->Enabled(hasLevel),
        };
    }

    UI::Widgets MakePreparingButtons(bool isWaiting) {
        if (!isWaiting) {
            return {MakeButton(Assets::XMark, I18n::Common.Cancel, [room = room] { room->SendUserCancelReadyOrSkipped(); })
                        ->Type(BtnType::Warning)};
        }
        auto hasLevel = Computed(level, [](const Level& now) { return bool(now); });
        const auto& texts = Texts.Preparing.Actions;
        return {
            MakeButton(Assets::Configuration, texts.Configuration, [this] { Configure(); })->Enabled(hasLevel),
            MakeButton(Assets::Check, texts.Ready, [this] { return GetReady(); })->Type(BtnType::Success)->Enabled(hasLevel),
            MakeButton(Assets::Skip, texts.Skip, [room = room] { room->SendUserSkip(); })->Type(BtnType::Success),
        };
    }
    std::map<int, float> GetLevelOptions() const { return {room->LevelOptions().Get()->begin(), room->LevelOptions().Get()->end()}; }
    void Configure() {
        router->Push([options = GetLevelOptions(), level = level.Value(), server = Server()] {
            return ItemConfiguration(level, server, options);
        });
    }
    Task<> GetReady() {
        if (!level.Get()) co_return;
        String tip = Join("EngineConfiguration:", level.Get()->engine->name);
        const auto& question = Texts.Preparing.Actions.ConfigurationTip.Message;
        auto isAsked = Computed({room->Status(), ownStatus}, [this] {
            return room->Status().Get() == RoomStatus::Preparing && ownStatus.Get() == UserStatus::Waiting;
        });
        bool isNew = co_await UI::Popup::ShowOptionalTip(router, tip, question, While(isAsked));
        if (!isNew) room->SendUserReady();
        else if (level.Get()) Configure();
    }

    // While the master is ready or has skipped, the button that cancels the preparation is hidden: there is already one that
    // takes back the player's own choice, and two Cancel buttons would be confusing.
    UI::Widgets MakeStartButtons(bool isWaiting) {
        Handle<UI::Widget> start =
            MakeButton(Assets::Play, Texts.Preparing.Actions.Start.Title, [this] { return Start(); })->Type(BtnType::Success);
        if (!isWaiting) return {start};
        return {
            MakeButton(Assets::XMark, I18n::Common.Cancel, [room = room] { room->SendCancelPreparation(); })->Type(BtnType::Warning),
            start,
        };
    }
    Task<> Start() {
        const auto& question = Texts.Preparing.Actions.Start.Confirmation.Description;
        if (counts.Get().waiting == 0 || co_await router->ShowConfirmation(question, WhileMasterOf(RoomStatus::Preparing))) {
            room->SendStartPlaying();
        }
    }
    Task<> Finish() {
        const auto& question = Texts.Playing.Actions.Finish.Confirmation.Description;
        bool isDone = counts.Get().ready + counts.Get().playing == 0;
        if (isDone || co_await router->ShowConfirmation(question, WhileMasterOf(RoomStatus::Playing))) room->SendFinishPlaying();
    }
    CancellationToken WhileMasterOf(RoomStatus status) const {
        return While(Computed({room->Status(), room->Master()}, [=, room = room] {
            return room->Status().Get() == status && room->IsOwn(room->Master().Get());
        }));
    }

    Handle<UI::Widget> MakeAutoExit() {
        auto send = [room = room](Core::AutoExit now) { room->SendUpdateAutoExit(now); };
        auto value = MakeEditableCopy<Core::AutoExit>(room->GetAutoExit(), MayChangeLevel(room), send);
        return New<Fields::SelectField<Core::AutoExit>>()->Title(I18n::Common.AutoExit.Title)
            ->Description(I18n::Common.AutoExit.Description)->Value(value)->DefaultValue(Core::AutoExit::Off)
            ->Options(Core::AutoExitUtils::Options())->Enabled(MayChangeLevel(room));
    }

    // ---- This player's play ----

    // The others wait for every player who is ready, so each path that does not lead to a play must tell the room.
    Task<> BeginRound() {
        if (ownStatus.Get() != UserStatus::Ready || (isLoading.Get() && !level.Get())) co_return;
        auto isOver = room->TryBegin();
        if (!isOver) co_return;
        if (!level.Get()) co_return room->SendUserCancelPlaying();
        RoundData round = *room->CurrentRound().Value();
        Runtimes::Level::Play::Multiplayer shared{round.seed, GetLevelOptions(), room->GetAutoExit().Get()};
        LaunchTarget target{.kind = RunKind::LevelPlay, .item = level.Value(), .source = Server(),
            .multiplayer = std::make_shared<const Runtimes::Level::Play::Multiplayer>(shared), .round = *isOver,
            .focus = [room = room, router = router] { return BringToFront(room, router); },
            .onFinish = [=, room = room](const Core::GameplayResult& result) { EndPlay(room, round.state, result); }};
        if (!co_await room->TryFocus()) co_return room->SendUserCancelPlaying();
        // Popups would lie over the play. Only the question whether to reconnect is left to the player.
        if (room->State().Get() != MultiplayerClientState::Reconnecting) co_await UI::Popup::CancelAll();
        isOver->ThrowIfCancelled();
        Spawn(UI::Common::BlockInput(1));
        // Opens above whatever the player has open, such as the settings.
        router->Push([=, room = room, router = router, id = id, played = level.Value()] {
            auto launcher = Launch(target)->OnCancel([room] { room->SendUserCancelPlaying(); });
            return launcher->OnNext([=, launcher = launcher.Get()](bool hasStarted) {
                if (!hasStarted) {
                    room->SendUserCancelPlaying();
                    router->Remove(launcher->id);
                    return;
                }
                room->SendStartGameplay(round.state, played);
                room->Suspend();
                router->BackTo(id);
            });
        });
    }

    // A round that began while this player was disconnected cannot be played, because its data is sent only once. Tells the
    // room not to wait for the player.
    Task<> LeaveMissedRound(MultiplayerClientState state) {
        constexpr double Patience = 3;
        auto isMissed = [this] {
            return room->Status().Get() == RoomStatus::Playing && ownStatus.Get() == UserStatus::Ready && !room->CurrentRound().Get();
        };
        if (state != MultiplayerClientState::Connected || !isMissed()) co_return;
        co_await Frame::Delay(Patience, token);
        if (isMissed()) room->SendUserCancelPlaying();
    }
};

}  // namespace

Handle<Routing::Route> PlayTab(const Room& room) { return New<PlayRoute>(room); }

}  // namespace Vantrel::Routes
