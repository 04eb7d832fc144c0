// The scores as the room's server orders and words them. Tapping a player opens their result of the last round.
#include "AppData/Blacklist.h"
#include "Assets/Assets.h"
#include "Canvas/CanvasSystem.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "Internationalization/TextKeys.h"
#include "Results/ResultInfo.h"
#include "Rooms/PlayerView.h"
#include "Routing/Layout.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/ListV.h"
#include "UI/Common/RichTxtV.h"
#include "UI/Common/Stacks.h"

namespace Vantrel::Routes {
namespace {

using namespace Clients::Multiplayer;
using namespace UI::Common;

const auto& Texts = I18n::Routes.Server.Multiplayer.Scoreboard;

struct ResultRoute final : Routing::Route {
    Room room;
    RoomPlayer player;
    Shared<GameplayResult> result;
    ResultRoute(Room joined, RoomPlayer shown, Shared<GameplayResult> reached)
        : room(std::move(joined)), player(std::move(shown)), result(std::move(reached)) {}

    Handle<Draw::Texture> MenuIcon() override { return Assets::Level; }
    Dep<String> MenuTitle() override { return Texts.Result.Title; }

    Task<Routing::RouteContent> Setup() override {
        auto name = Computed(AppData::Blacklist::Value(), [room = room, player = player] { return room->ToFullName(player); });
        constexpr float SideWidth = 260;  // the width that a room's screen needs beside its content
        auto width = Computed(
            Canvas::CanvasSystem::Size(), [](Vector2 canvas) { return std::min(600.0f, canvas.x - SideWidth); });
        auto table = Computed(width, [result = result](float now) {
            return UI::Widgets{New<Rows>()->PreferredHeight()->Width(now)->Children(MakeResultRows(*result, {40, 32, 25}))};
        });
        co_return Sections({{MenuIcon(), name, {New<Rows>()->PreferredHeight()->ChildrenReactive(table)}}});
    }
};

// The icon for a player's status in the round.
Handle<Draw::Texture> GetStatusIcon(RoomStatus round, UserStatus player) {
    if (round == RoomStatus::Preparing) {
        if (player == UserStatus::Waiting) return Assets::Loading;
        if (player == UserStatus::Ready) return Assets::Check;
        if (player == UserStatus::Skipped) return Assets::Skip;
    }
    if (round == RoomStatus::Playing) {
        if (player == UserStatus::Ready) return Assets::Loading;
        if (player == UserStatus::Playing) return Assets::Play;
    }
    return Assets::Transparent;
}

struct ScoreboardRoute final : TabScreen {
    explicit ScoreboardRoute(Room joined) : TabScreen(std::move(joined)) {}

    Handle<Draw::Texture> MenuIcon() override { return Assets::Scoreboard; }

    Task<Routing::RouteContent> Setup() override {
        ShowConnection();
        ForgetTip();
        // Scores change all the time; the sections are only rebuilt if a title or an icon changes, or the master.
        auto headings = Computed(room->ScoreboardSections(), [](const Array<Shared<ScoreboardSection>>& all) {
            std::vector<std::pair<String, String>> titles;
            for (auto& section : all) titles.emplace_back(section->title, section->icon);
            return titles;
        });
        auto isMaster = Computed(room->Master(), [room = room](const RoomPlayer& master) { return room->IsOwn(master); });
        Watch({headings, isMaster}, [this] { layout->UpdateSections(MakeSections(), token); });
        co_return Sections(MakeSections());
    }

    std::vector<Routing::RouteSection> MakeSections() {
        auto description = Computed({I18n::Update(), room->ScoreboardDescription()}, [room = room] {
            return I18n::MultilineTextValue(room->ScoreboardDescription().ToString());
        });
        Handle<UI::Widget> reset;
        if (room->IsOwn(room->Master().Get())) {
            reset = MakeButton(Assets::Undo, Texts.Actions.Reset.Title, [this] { return Reset(); });
        }
        std::vector<Routing::RouteSection> sections{{MenuIcon(), Texts.Title, {New<Rows>()->PreferredHeight()->Gap(60)->Children({
            New<RichTxtV>()->Text(description)->Alignment(Text::Anchor::UpperCenter), reset,
        })}}};
        for (int i = 0; i < room->ScoreboardSections().Get().Size(); ++i) sections.push_back(MakeSection(i));
        return sections;
    }
    Task<> Reset() {
        const auto& question = Texts.Actions.Reset.Confirmation.Description;
        auto isMaster = Computed(room->Master(), [room = room](const RoomPlayer& master) { return room->IsOwn(master); });
        if (co_await router->ShowConfirmation(question, While(isMaster))) room->SendResetScoreboard();
    }

    Routing::RouteSection MakeSection(int index) {
        auto section = room->ScoreboardSections().Get()[index];
        auto icon = Assets::GetIcon(section->icon);
        auto count = Computed(room->ScoreboardSections(), [index](const Array<Shared<ScoreboardSection>>& all) {
            return index < all.Size() ? all[index]->scores.Size() : 0;
        });
        auto list = New<ListV>()->ItemHeight(60)->Count(count)->CreateItem(
            [=, this](int scoreIndex) { return MakeScore(index, scoreIndex); });
        return {icon ? icon : MenuIcon(), I18n::Text(section->title), {list}};
    }

    // Shows whichever score is at this place.
    Handle<UI::Widget> MakeScore(int sectionIndex, int scoreIndex) {
        auto score = Computed(room->ScoreboardSections(), [=](const Array<Shared<ScoreboardSection>>& all) {
            bool isThere = sectionIndex < all.Size() && scoreIndex < all[sectionIndex]->scores.Size();
            return isThere ? all[sectionIndex]->scores[scoreIndex] : Shared<ScoreEntry>();
        });
        auto player = Computed({AppData::Blacklist::Value(), score, room->Users()}, [=, room = room] {
            for (auto& member : room->Users().Get()) {
                if (score.Get() && member.profile->id == score.Get()->userId) return PlayerView(room, member.profile);
            }
            return PlayerView();
        });
        auto result = Computed({player, room->Results()}, [=, room = room] {
            auto* found = player.Get().profile ? room->Results().Get()->Find(player.Get().profile->id) : nullptr;
            return found ? *found : Shared<GameplayResult>();
        });
        auto icon = Computed({score, room->Status(), room->UserStatuses()}, [=, room = room] {
            auto* status = score.Get() ? room->UserStatuses().Get()->Find(score.Get()->userId) : nullptr;
            return GetStatusIcon(room->Status().Get(), status ? *status : UserStatus::Waiting);
        });
        auto value = Computed({I18n::Update(), score}, [=] { return score.Get() ? I18n::TextValue(score.Get()->value) : String(""); });
        auto isNarrow = HasNarrowRows();
        auto parts = Computed({player, isNarrow}, [=, this] {
            float valueStart = isNarrow.Get() ? 135 : 195;
            auto all = player.Get().MakeParts({MakeBadge(icon)}, valueStart + (isNarrow.Get() ? 10.0f : 40.0f), token);
            all.push_back(New<Lbl>()->Text(value)->Alignment(Text::Anchor::MiddleRight)->Maskable(true)
                ->Transform({1, 0}, {1, 1}, {-valueStart, 10}, {-15, -10}));
            return UI::Widgets(std::move(all));
        });
        auto hasResult = Computed(result, [](const Shared<GameplayResult>& now) { return bool(now); });
        return New<Btn>()->Enabled(hasResult)->Maskable(true)->ChildrenReactive(parts)->OnClick([=, room = room, router = router] {
            router->Push([=, shown = player.Value().profile, reached = result.Value()] { return New<ResultRoute>(room, shown, reached); });
        });
    }
};

}  // namespace

Handle<Routing::Route> ScoreboardTab(const Room& room) { return New<ScoreboardRoute>(room); }

}  // namespace Vantrel::Routes
