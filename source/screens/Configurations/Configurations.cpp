#include "Configurations/Configurations.h"

#include "Assets/Assets.h"
#include "Configurations/EngineFields.h"
#include "Configurations/OptionFields.h"
#include "Core/BackgroundData.h"
#include "Core/ReplayData.h"
#include "Fields/ChoiceFields.h"
#include "Fields/NumberFields.h"
#include "Fields/StyleFields.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "Internationalization/ForKind.h"
#include "Level/LevelContext.h"
#include "Settings/Configurations.h"
#include "Settings/Settings.h"

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;
using Routing::RouteSection;
namespace Resources = Clients::Resources;

// Every change is saved at once: there is nothing to confirm.
struct ConfigurationRoute : Routing::Route {
    Shared<Core::IItem> item;
    Source source;
    std::optional<RoomOptions> room;
    ConfigurationRoute(Shared<Core::IItem> configured, Source from, std::optional<RoomOptions> played)
        : item(std::move(configured)), source(std::move(from)), room(std::move(played)) {}

    Handle<Draw::Texture> MenuIcon() override { return Assets::Configuration; }
    Dep<String> MenuTitle() override {
        return I18n::ForKind(item->GetType(), I18n::Routes.Server.Configurations, [](auto& texts) { return texts.Title; });
    }

    Task<Routing::RouteContent> Setup() override {
        switch (item->GetType()) {
            case ItemType::Level: return SetupLevel(item.As<Core::LevelItem>());
            case ItemType::Replay: return SetupReplay(item.As<Core::ReplayItem>());
            case ItemType::Engine: return SetupEngine(item.As<Core::EngineItem>());
            case ItemType::Background: return SetupBackground(item.As<Core::BackgroundItem>());
            default: throw Error("Cannot create: T=" + Core::ItemTypeUtils::GetName(item->GetType()).ToStd());
        }
    }

    // ---- The kinds of items ----

    Task<Routing::RouteContent> SetupLevel(Shared<Core::LevelItem> level) {
        auto configuration = co_await source->Get(Resources::EngineConfiguration, level->engine, MakeConfig());
        auto options = New<OptionFields>(configuration)->Level(level)->Room(room);
        auto exit = New<Fields::SelectField<Core::AutoExit>>()->Title(I18n::Common.AutoExit.Title)
            ->Description(I18n::Common.AutoExit.Description)->Setting(Settings::Gameplay::AutoExit)->Options(Core::AutoExitUtils::Options());
        co_return Sections(MakeSections({level->engine, level, source, this}, *configuration, options, {exit}));
    }

    Task<Routing::RouteContent> SetupReplay(Shared<Core::ReplayItem> replay) {
        auto replayConfiguration = co_await source->Get(Resources::ReplayConfiguration, replay, MakeConfig());
        auto& level = replay->level;
        auto configuration = co_await source->Get(Resources::EngineConfiguration, level->engine, MakeConfig());
        auto options = New<OptionFields>(configuration)->Level(level)->Replay(
            Runtimes::Level::LevelContext::ReadReplayOptions(*replayConfiguration, *configuration));
        const auto& texts = I18n::Routes.Settings.Gameplay;
        auto toggle = [](const I18n::DescribedI18n& words, const Settings::Setting<bool>& setting) {
            return New<Fields::ToggleField>()->Title(words.Title)->Description(words.Description)->Setting(setting);
        };
        co_return Sections(MakeSections({level->engine, level, source, this}, *configuration, options, {
            toggle(texts.ShowReplayTouches, Settings::Gameplay::ShowReplayTouches),
            toggle(texts.OverwriteReplayOptions, Settings::Gameplay::OverwriteReplayOptions),
        }));
    }

    Task<Routing::RouteContent> SetupEngine(Shared<Core::EngineItem> engine) {
        auto configuration = co_await source->Get(Resources::EngineConfiguration, engine, MakeConfig());
        co_return Sections(MakeSections({engine, nullptr, source, this}, *configuration, New<OptionFields>(configuration), {}));
    }

    Task<Routing::RouteContent> SetupBackground(Shared<Core::BackgroundItem> background) {
        auto configuration = co_await source->Get(Resources::BackgroundConfiguration, background, MakeConfig());
        auto& [scope, blur, mask] = *configuration;
        const auto& texts = I18n::Routes.Server.Configurations.Background.Image;
        co_return Sections({{Assets::Background.Get(), texts.Title, {
            New<Fields::SliderField>()->Title(texts.Blur.Title)->Description(texts.Blur.Description)->Max(1)->Step(0.05f)->Percentage()
                ->Value(Configurations::Background::Blur(scope, background->name, blur))->DefaultValue(blur),
            New<Fields::ColorField>()->Title(texts.Mask.Title)->Description(texts.Mask.Description)
                ->Value(Configurations::Background::Mask(scope, background->name, mask))->DefaultValue(mask),
        }}});
    }

    // ---- What levels, replays and engines have in common ----

    std::vector<RouteSection> MakeSections(const ConfiguredItem& configured, const Core::EngineConfiguration& configuration,
        const Handle<OptionFields>& options, const UI::Widgets& gameplay) {
        const auto& texts = I18n::Routes.Server.Configurations.Engine;
        const auto& settings = I18n::Routes.Settings;
        std::vector<RouteSection> sections{
            {Assets::Engine.Get(), texts.Items.Title, MakeItemFields(configured)},
            {Assets::Options.Get(), texts.Options.Title, {options->Client(source)->Router(router)}},
        };
        if (configured.level) {
            sections.push_back({Assets::Audio.Get(), settings.Audio.Title, {
                MakeVolume(settings.Audio.BgmVolume, Settings::Audio::BgmVolume),
                MakeVolume(settings.Audio.SfxVolume, Settings::Audio::SfxVolume),
            }});
            sections.push_back({Assets::Play.Get(), settings.Gameplay.Title, gameplay});
        }
        sections.push_back({Assets::UI.Get(), settings.UI.Title, MakeInterfaceFields(configured, *configuration.ui)});
        sections.push_back({Assets::Offsets.Get(), settings.Offsets.Title, MakeOffsetFields(configured)});
        return sections;
    }
    static Handle<UI::Widget> MakeVolume(const I18n::DescribedI18n& texts, const Settings::Setting<float>& volume) {
        return New<Fields::SliderField>()->Title(texts.Title)->Description(texts.Description)->Setting(volume)->Max(1)->Step(0.05f)
            ->Percentage();
    }
};

}  // namespace

Handle<Routing::Route> ItemConfiguration(Shared<Core::IItem> item, Source source, std::optional<RoomOptions> room) {
    return New<ConfigurationRoute>(std::move(item), std::move(source), std::move(room));
}

}  // namespace Vantrel::Routes
