#include "Rooms/TabScreen.h"

#include "Assets/Assets.h"
#include "Browsing/ItemFields.h"
#include "Browsing/ItemViews.h"
#include "Core/ServerAddress.h"
#include "Details/Details.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "Routing/Layout.h"
#include "Servers/Servers.h"
#include "Settings/SettingsSystem.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Common/Texts.h"
#include "base/Frame.h"

namespace Vantrel::Routes {

using namespace UI::Common;
using Clients::Multiplayer::MultiplayerClientState;
using Settings::SettingsSystem::NeedTip;

constexpr const char* TabsTip = "ServerMultiplayer";

Handle<Clients::ServerClient> MakeServerOf(const Core::Vil& level) {
    return New<Clients::CustomServerClient>(nullptr, level.address);
}

Task<bool> TabScreen::OnBack() {
    return router->ShowConfirmation(I18n::Routes.Server.Multiplayer.ExitConfirmation.Description, token);
}

void TabScreen::ShowConnection() {
    WatchAndTrigger(room->State(), [this](MultiplayerClientState state) {
        const auto& texts = I18n::Routes.Server.Multiplayer;
        auto show = [this](const I18n::PlainText& text) {
            loading.Set(text.Value());
            layout->isLoading.Set(true);
        };
        switch (state) {
            case MultiplayerClientState::Connecting: return show(texts.Connecting);
            case MultiplayerClientState::Reconnecting: return show(texts.Reconnecting);
            case MultiplayerClientState::Loading:
            case MultiplayerClientState::Suspended: return show(I18n::Common.Loading);
            default: return layout->isLoading.Set(false);
        }
    });
}

UI::Widgets TabScreen::MakeTip() {
    if (!NeedTip(TabsTip)) return std::vector<Handle<UI::Widget>>();
    Ref<bool> isShown(true);
    OnReactivated([isShown] { isShown.Set(NeedTip(TabsTip)); });
    return {New<Div>()->ShownWhile(isShown)->Children({
        New<Bg>()->Color(Theme::Main::BlockBackground)->Transform({-0.5f, -0.5f}, {1.5f, 1.5f}),
        New<Img>()->Texture(Assets::ArrowLeft.Get())->Transform({0, 0.5f}, {0, 0.5f}, {20, -20}, {60, 20}),
        New<Lbl>()->Text(I18n::Routes.Server.Multiplayer.Tip.Message)->Alignment(Text::Anchor::MiddleLeft)
            ->Transform({0, 0.5f}, {1, 0.5f}, {80, -20}, {0, 20}),
    })};
}

void TabScreen::ForgetTip() {
    if (NeedTip(TabsTip)) Settings::SettingsSystem::RemoveTip(TabsTip);
}

CancellationToken TabScreen::While(const Dep<bool>& isAsked) const {
    auto end = CancellationSource::Linked(token, {});
    Watch(isAsked, [end](bool now) {
        if (!now) end.Cancel();
    });
    return end.Token();
}

// ---- Levels ----

Handle<UI::Widget> TabScreen::MakeLevelCard(const FetchedLevel& level, const Core::Vil& name) const {
    if (!level || !*level) return MakeMissingCard(ItemType::Level, !level);
    auto server = MakeServerOf(name);
    return New<ItemCard>(ItemType::Level)->Item(Item(*level))->Client(server)->Token(token)->Maskable(true)
        ->OnClick([router = router, server, level = *level] { OpenItem(router, server, level); });
}

bool TabScreen::CanUse(const Core::Vil& level) const {
    if (room->AllowOtherServers() || Core::IsSameServer(level.address, room->address)) return true;
    Spawn(router->ShowErrorCancel(I18n::Common.ItemFields.NoOtherServers.Level));
    return false;
}

void TabScreen::PickLevel(std::function<void(Core::Vil level)> onPick) const {
    String address = room->AllowOtherServers() ? String() : room->address;
    auto onItem = MakeServerItemPicker({router, id, ItemType::Level, address, std::move(onPick)});
    Routing::StepResult<Source> source;
    auto select = [] { return SelectSource(Sources::All, Assets::Level, I18n::Routes.Selects.ToUse.Level); };
    Routing::StepChain(router).Step(select, source).Complete([=, router = router] {
        router->Push([=] { return ServerHome(source.Value(), onItem); });
    });
}

Ref<TabScreen::FetchedLevel> TabScreen::GetLevel(const Core::Vil& name) {
    auto [entry, isNew] = levels_.try_emplace(name, FetchedLevel());
    Ref<FetchedLevel> level = entry->second;
    if (isNew) Spawn(FetchLevel(name, level));
    return level;
}

Task<> TabScreen::FetchLevel(Core::Vil name, Ref<FetchedLevel> level) {
    co_await Frame::Next(token);  // a Computed may be calling, which must not depend on what the request reads
    level.Set((co_await room->levels->Get(name, token)).As<Core::LevelItem>());
}

void TabScreen::ForgetLevelsBut(const std::unordered_set<Core::Vil>& named) {
    std::erase_if(levels_, [&](auto& entry) { return !named.contains(entry.first); });
}

void TabScreen::FetchMissingLevels() {
    for (auto& [name, level] : auto(levels_)) {  // a copy, since an effect may ask for another level
        bool hasFailed = level.Value() && !*level.Value();
        if (!hasFailed) continue;
        level.Set(FetchedLevel());
        Spawn(FetchLevel(name, level));
    }
}

}  // namespace Vantrel::Routes
