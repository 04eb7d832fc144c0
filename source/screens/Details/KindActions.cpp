#include "Details/KindActions.h"

#include "Assets/Assets.h"
#include "Clients/CustomServerClient.h"
#include "Configurations/Configurations.h"
#include "Core/Items.h"
#include "Details/Resources.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "Launchers/Launchers.h"
#include "UI/Common/Buttons.h"
#include "UI/Popup/PopupExtensions.h"

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;
using Core::LevelItem, Core::PlaylistItem;
using Level = Shared<LevelItem>;

const auto& Texts = I18n::Routes.Server.Details;

void Run(
    const ActionPage& page, RunKind kind, const Shared<Core::IItem>& item, const Shared<PlaylistItem>& playlist = nullptr) {
    LaunchTarget target{.kind = kind, .item = item, .source = page.source, .playlist = playlist};
    Routing::StepChain(page.route->router).Step([target] { return Launch(target); }).CompleteAndBackTo(page.route->id);
}
void Configure(const ActionPage& page, const Shared<Core::IItem>& item) {
    page.route->router->Push([item, source = page.source] { return ItemConfiguration(item, source); });
}

// ---- Playing ----

Task<bool> ConfirmPlayingAlone(Handle<Routing::Route> page) {
    if (!Clients::IsInRoom()) co_return true;
    co_return co_await page->router->ShowConfirmation(Texts.Level.Play.MultiplayerConfirmation.Description, page->token);
}

// Before the first play with an engine, offers its tutorial, and then its configuration.
Task<> PlayLevel(ActionPage page) {
    Handle<Routing::Route> route(page.route);
    auto level = page.item.Value().As<LevelItem>();
    const auto& texts = Texts.Level.Play;
    if (!co_await ConfirmPlayingAlone(route)) co_return;
    auto ask = [&](const char* key, const I18n::PlainText& question) {
        return UI::Popup::ShowOptionalTip(route->router, Join(key, level->engine->name), question, route->token);
    };
    if (co_await ask("EngineTutorial:", texts.TutorialTip.Message)) {
        co_return Run(page, RunKind::EngineTutorial, level->engine);
    }
    if (co_await ask("EngineConfiguration:", texts.ConfigurationTip.Message)) co_return Configure(page, level);
    Run(page, RunKind::LevelPlay, level);
}

Task<> PlayPlaylist(ActionPage page) {
    Handle<Routing::Route> route(page.route);
    auto playlist = page.item.Value().As<PlaylistItem>();
    if (co_await ConfirmPlayingAlone(route)) Run(page, RunKind::LevelPlay, playlist->levels[0], playlist);
}

// ---- Other actions ----

using OnLevel = std::function<void(const Level&)>;

// For actions on a playlist's only level. If there are several, asks the user to open one first, and scrolls to them.
Task<> WithOnlyLevel(ActionPage page, I18n::PlainText title, I18n::PlainText message, OnLevel act) {
    Handle<Routing::Route> route(page.route);
    auto levels = page.item.Value().As<PlaylistItem>()->levels;
    if (levels.Size() == 1) co_return act(levels[0]);
    co_await UI::Popup::ShowInfo(route->router, title, message, {UI::Popup::MakeOk()}, route->token);
    page.showLevels();
}

struct Buttons {
    const ActionPage& page;
    Dep<bool> isEnabled = true;
    WidgetList all = {};

    void Add(const Asset<Handle<Draw::Texture>>& icon, const I18n::PlainText& title, Action act) {
        all.push_back(New<ImgLblBtn>()->Icon(icon.Get())->Title(title)->Enabled(isEnabled)->OnClick(std::move(act)));
    }
};

void AddForLevel(Buttons& buttons) {
    const ActionPage& page = buttons.page;
    const auto& texts = Texts.Actions;
    auto run = [page](RunKind kind) { return [page, kind] { Run(page, kind, page.item.Value()); }; };
    buttons.Add(Assets::Play, texts.Play, [page] { return PlayLevel(page); });
    buttons.Add(Assets::Watch, texts.Watch, run(RunKind::LevelWatch));
    buttons.Add(Assets::Preview, texts.Preview, run(RunKind::LevelPreview));
    buttons.Add(Assets::Tutorial, texts.Tutorial, [page] {
        Run(page, RunKind::EngineTutorial, page.item.Value().As<LevelItem>()->engine);
    });
}

void AddForPlaylist(Buttons& buttons) {
    const ActionPage& page = buttons.page;
    const auto& texts = Texts.Actions;
    const auto& messages = Texts.Playlist;
    auto withOnlyLevel = [page](const I18n::PlainText& title, const I18n::PlainText& message, const OnLevel& act) -> Action {
        return [=] { return WithOnlyLevel(page, title, message, act); };
    };
    auto run = [page](RunKind kind) -> OnLevel { return [page, kind](const Level& level) { Run(page, kind, level); }; };
    buttons.isEnabled = Computed(page.item, [](const Shared<Core::IItem>& now) {
        auto playlist = now.As<PlaylistItem>();
        return playlist && !playlist->levels.IsEmpty();
    });
    buttons.Add(Assets::Play, texts.Play, [page] { return PlayPlaylist(page); });
    buttons.Add(Assets::Watch, texts.Watch,
        withOnlyLevel(texts.Watch, messages.Watch.Multiple.Description, run(RunKind::LevelWatch)));
    buttons.Add(Assets::Preview, texts.Preview,
        withOnlyLevel(texts.Preview, messages.Preview.Multiple.Description, run(RunKind::LevelPreview)));
    buttons.Add(Assets::Tutorial, texts.Tutorial,
        withOnlyLevel(texts.Tutorial, messages.Tutorial.Multiple.Description,
            [page](const Level& level) { Run(page, RunKind::EngineTutorial, level->engine); }));
    buttons.Add(Assets::Configuration, texts.Configuration,
        withOnlyLevel(texts.Configuration, messages.Configuration.Multiple.Description,
            [page](const Level& level) { Configure(page, level); }));
}

}  // namespace

WidgetList MakeKindActions(const ActionPage& page) {
    Buttons buttons{page};
    const auto& texts = Texts.Actions;
    auto addRun = [&](RunKind kind, const Asset<Handle<Draw::Texture>>& icon, const I18n::PlainText& title) {
        buttons.Add(icon, title, [page, kind] { Run(page, kind, page.item.Value()); });
    };
    switch (page.kind) {
        case ItemType::Playlist: AddForPlaylist(buttons); break;
        case ItemType::Level: AddForLevel(buttons); break;
        case ItemType::Background: addRun(RunKind::BackgroundPreview, Assets::Preview, texts.Preview); break;
        case ItemType::Effect: addRun(RunKind::EffectPreview, Assets::Preview, texts.Preview); break;
        case ItemType::Engine: addRun(RunKind::EngineTutorial, Assets::Tutorial, texts.Tutorial); break;
        case ItemType::Replay: addRun(RunKind::ReplayWatch, Assets::Watch, texts.Watch); break;
        default: break;
    }
    constexpr ItemType Configurable[] = {ItemType::Level, ItemType::Background, ItemType::Engine, ItemType::Replay};
    if (std::ranges::find(Configurable, page.kind) != std::end(Configurable)) {
        buttons.Add(Assets::Configuration, texts.Configuration, [page] { Configure(page, page.item.Value()); });
    }
    buttons.isEnabled = true;
    buttons.Add(Assets::Resource, texts.Resources, [page] {
        page.route->router->Push([item = page.item.Value(), source = page.source] { return ItemResources(item, source); });
    });
    return std::move(buttons.all);
}

}  // namespace Vantrel::Routes
