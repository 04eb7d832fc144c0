// Previews of single items: an effect's sounds, and a background.
#include "Background/BackgroundPreview.h"
#include "Core/EngineItem.h"
#include "Effect/EffectPreview.h"
#include "I18n/Routes.h"
#include "Internationalization/TextKeys.h"
#include "Launchers/Launcher.h"
#include "Web/WebUtils.h"

namespace Vantrel::Routes {
namespace {

using ItemPreviewRoute = PlainLauncher<Runtimes::ScreenRuntime>;

struct EffectPreviewRoute final : ItemPreviewRoute {
    Shared<Core::EffectItem> effect = target.item.As<Core::EffectItem>();

    using PlainLauncher::PlainLauncher;

    Task<bool> Load() override {
        MakePlayers();
        resources.sfxPlayer = nullptr;  // tapped sounds go to the native player, which plays at once
        co_await CheckCompatibility(target.source, effect);
        resources.effectData = co_await Get(Resources::EffectData, effect);
        auto archive = co_await Get(Resources::EffectAudio, effect);
        auto failed = [title = I18n::Text(effect->title)] { return I18n::Routes.Server.Details.Effect.Preview.Audio.Error(title); };
        co_await Web::WebUtils::Once<bool>([=, this] { return LoadClips(archive); }, failed, MakeConfig());
        co_return co_await Boot();
    }

    // Names the clips by their index, because two may have the same name.
    Task<bool> LoadClips(std::shared_ptr<const Files::ZipReader> archive) {
        std::vector<Shared<Core::EngineDataImportEntry>> numbers;
        std::vector<Shared<Core::EffectData::Clip>> clips;
        for (const auto& clip : resources.effectData->clips) {
            String clipName = ToText(static_cast<int>(clips.size()));
            numbers.push_back(Core::EngineDataImportEntry{clipName, static_cast<float>(clips.size())});
            clips.push_back(Core::EffectData::Clip{clipName, clip->filename});
        }
        co_await ConvertClips(numbers, Core::EffectData{clips}, archive, MakeConfig());
        co_return true;
    }

    Handle<Runtimes::Runtime> MakeRun() override {
        return run = Runtimes::EffectPreview(effect, resources.effectData, std::move(resources.nativeSfxPlayer));
    }
};

struct BackgroundPreviewRoute final : ItemPreviewRoute {
    Shared<Core::BackgroundItem> background = target.item.As<Core::BackgroundItem>();

    using PlainLauncher::PlainLauncher;

    Task<bool> Load() override {
        co_await CheckCompatibility(target.source, background);
        co_await UseBackground(target.source, background, MakeConfig());
        co_return co_await Boot();
    }

    Handle<Runtimes::Runtime> MakeRun() override {
        return run = Runtimes::BackgroundPreview(background, resources.backgroundData, resources.backgroundConfiguration,
            std::move(resources.backgroundImage));
    }
};

}  // namespace

Handle<LauncherRoute> LaunchEffectPreview(LaunchTarget target) {
    const auto& texts = I18n::Routes.Server.Details.Effect.Preview;
    return New<EffectPreviewRoute>(std::move(target), Launcher::Texts{texts.Boot, texts.Audio, {}});
}

Handle<LauncherRoute> LaunchBackgroundPreview(LaunchTarget target) {
    const auto& texts = I18n::Routes.Server.Details.Background.Preview;
    return New<BackgroundPreviewRoute>(std::move(target), Launcher::Texts{texts.Boot, {}, {}});
}

}  // namespace Vantrel::Routes
