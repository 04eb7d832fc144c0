// The levels that players propose. The lead puts them in order, and chooses the next one among them.
#include "Assets/Assets.h"
#include "Browsing/ItemViews.h"
#include "Extensions/ArrayExtensions.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "Rooms/PlayOptions.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Containers.h"
#include "UI/Common/ListV.h"
#include "UI/Common/Stacks.h"

namespace Vantrel::Routes {
namespace {

using namespace Clients::Multiplayer;
using namespace UI::Common;
using Suggested = Shared<Suggestion>;

const auto& Texts = I18n::Routes.Server.Multiplayer.Suggestions;

struct SuggestionsRoute final : TabScreen {
    Dep<bool> isLead;
    Suggested moving;  // being moved up or down: its buttons work at once in the new place, for repeated taps

    explicit SuggestionsRoute(Room joined) : TabScreen(std::move(joined)) {}

    Handle<Draw::Texture> MenuIcon() override { return Assets::Suggestions; }
    Dep<String> MenuTitle() override { return Texts.Title; }

    Task<Routing::RouteContent> Setup() override {
        ShowConnection();
        ForgetTip();
        Watch(room->Suggestions(), [this](const Array<Suggested>& all) {
            std::unordered_set<Core::Vil> named;
            for (auto& suggestion : all) named.insert(*suggestion->level);
            ForgetLevelsBut(named);
        });
        OnReactivated([this] { FetchMissingLevels(); });
        auto count = Computed(room->Suggestions(), [](const Array<Suggested>& all) { return all.Size(); });
        isLead = Computed(room->Lead(), [room = room](const RoomPlayer& lead) { return room->IsOwn(lead); });
        co_return Sections({{MenuIcon(), Texts.Title, {New<Rows>()->PreferredHeight()->Gap(60)->Children({
            New<Grd>()->ChildrenReactive(Computed(isLead, [this](bool leads) { return MakeActions(leads); })),
            New<ListV>()->ItemHeight(ItemCard::GetHeight(ItemType::Level))->Count(count)->CreateItem([this](int index) {
                return MakeCard(index);
            }),
        })}}});
    }

    UI::Widgets MakeActions(bool leads) {
        auto canAdd = Computed(room->IsSuggestionsLocked(), [leads](bool isLocked) { return leads || !isLocked; });
        auto add = New<ImgLblBtn>()->Icon(Assets::Plus.Get())->Title(I18n::Common.Add)->Enabled(canAdd)->OnClick([this] {
            PickLevel([room = room](const Core::Vil& level) { room->SendAddSuggestion(level); });
        });
        if (!leads) return {add};
        auto lock = Computed(room->IsSuggestionsLocked(), [this](bool isLocked) { return UI::Widgets{MakeLock(isLocked)}; });
        return {
            add, New<Div>()->ChildrenReactive(lock),
            New<ImgLblBtn>()->Icon(Assets::XMark.Get())->Title(Texts.Actions.Clear)->Type(BtnType::Warning)
                ->OnClick(IgnoreDoubleTap([room = room] { room->SendClearSuggestions(); })),
        };
    }
    Handle<UI::Widget> MakeLock(bool isLocked) const {
        return New<ImgLblBtn>()->Icon((isLocked ? Assets::Locked : Assets::Unlocked).Get())
            ->Title(isLocked ? Texts.Actions.Unlock : Texts.Actions.Lock)
            ->OnClick(IgnoreDoubleTap([=, room = room] { room->SendUpdateIsSuggestionsLocked(!isLocked); }));
    }

    // ---- Rows, each for whichever suggestion is at its place ----

    Suggested Find(int index) const {
        auto& all = room->Suggestions().Get();
        return index >= 0 && index < all.Size() ? all[index] : Suggested();
    }

    Handle<UI::Widget> MakeCard(int index) {
        auto suggestion = Computed(room->Suggestions(), [=, this] { return Find(index); });
        auto card = Computed(suggestion, [this](const Suggested& shown) -> UI::Widgets {
            if (!shown) return {MakeLevelCard({}, {})};
            auto makeCard = [=, this](const FetchedLevel& now) { return UI::Widgets{MakeLevelCard(now, *shown->level)}; };
            return {New<Div>()->ChildrenReactive(Computed(GetLevel(*shown->level), makeCard))};
        });
        auto canRemove = Computed({suggestion, isLead, room->IsSuggestionsLocked()}, [=, this] {
            bool isOwn = suggestion.Get() && suggestion.Get()->userId == room->userId;
            return isLead.Get() || (isOwn && !room->IsSuggestionsLocked().Get());
        });
        auto canSwapWith = [=, this](int other) {
            return Computed({room->Suggestions(), isLead}, [=, this] { return isLead.Get() && Find(other); });
        };
        auto canGoUp = canSwapWith(index - 1), canGoDown = canSwapWith(index + 1), canPick = MayChangeLevel(room);
        auto buttons = Computed(suggestion, [=, this](const Suggested& shown) -> UI::Widgets {
            bool isBeingMoved = shown && shown == moving;
            auto makeButton = [=](int place, auto& icon, const Dep<bool>& enabled, const Action& act) {
                float top = -60.0f * static_cast<float>(place);
                return New<ImgBtn>()->Icon(icon.Get())->Enabled(enabled)->Maskable(true)
                    ->OnClick(isBeingMoved ? act : IgnoreDoubleTap(act))->Transform({1, 1}, {1, 1}, {-60, top - 60}, {0, top});
            };
            return {
                makeButton(0, Assets::XMark, canRemove, [=, this] {
                    if (shown) room->SendRemoveSuggestion(shown);
                }),
                makeButton(1, Assets::AngleUp, canGoUp, [=, this] { Move(index, index - 1); }),
                makeButton(2, Assets::AngleDown, canGoDown, [=, this] { Move(index, index + 1); }),
                makeButton(3, Assets::Check, canPick, [=, this] { Pick(shown); }),
            };
        });
        return New<Div>()->Children({
            New<Div>()->Margin(0, 0, 60, 0)->ChildrenReactive(card),
            New<Div>()->ChildrenReactive(buttons),
        });
    }
    void Move(int from, int to) {
        auto upper = Find(std::min(from, to)), lower = Find(std::max(from, to));
        if (!upper || !lower) return;
        moving = Find(from);
        room->SendSwapSuggestions(upper, lower);
        moving = Suggested();
    }
    void Pick(const Suggested& suggestion) {
        if (!suggestion || !CanUse(*suggestion->level)) return;
        room->SendUpdateLevel(suggestion->level);
        Spawn(room->Open(Routing::RoomTab::Play));
    }
};

}  // namespace

Handle<Routing::Route> SuggestionsTab(const Room& room) { return New<SuggestionsRoute>(room); }

}  // namespace Vantrel::Routes
