#include "Home/TitleTheme.h"

#include "Assets/Assets.h"
#include "Clients/ContentClient.h"
#include "Resources/Repository.h"
#include "Resources/ResourceClient.h"
#include "Storage/StoreKinds.h"
#include "Theme/ContentSystem.h"
#include "Theme/Theme.h"
#include "Values/HtmlColor.h"
#include "base/Random.h"
#include "files/DataFolder.h"

namespace Vantrel::Routes {
namespace {

using namespace Clients::ContentClient;
using ContentTheme = Shared<Core::Content::ContentTheme>;

TitleTheme MakePackaged(const char* imageHash, const char* text, const char* surface, const char* background) {
    auto image = Clients::ResourceClient::GetTexture2D({.hash = imageHash}, {}, {});
    return {image, HtmlColor::FromOrDefault(text), HtmlColor::FromOrDefault(surface), HtmlColor::FromOrDefault(background)};
}

TitleTheme Make(const ContentTheme& content) {
    auto theme = Theme::Theme::From(*content);
    auto image = GetThemeImage(ThemeImage::Background, content->title, content->background, {});
    return {image, theme.text.normal, theme.main.surface, theme.main.background};
}

bool IsOnHand(const ContentTheme& theme) {
    String hash = Core::Vrl::GetHash(theme->background);
    return Assets::PackagedResourceHashes().contains(hash) || AppData::Repository::Has(hash);
}

}  // namespace

TitleTheme TitleTheme::Pick() {
    Storage::ListStore<String> store(Files::DataFolder::Path("Misc", "Title"));
    store.Load();
    auto& shown = store.data.Items();

    auto themes = Content::ContentSystem::Themes().Value();
    std::vector<ContentTheme> choice, missing;
    for (auto& theme : themes) (IsOnHand(theme) ? choice : missing).push_back(theme);
    if (!missing.empty()) Spawn(GetThemeBackgroundHash(missing[0]->title, missing[0]->background, {}));

    if (themes.Size() < 3 || choice.empty()) {  // the two that are packaged take turns
        bool isSecond = !shown.empty();
        if (isSecond) shown.clear();
        else shown.push_back("000001");
        store.Save();
        return isSecond ? MakePackaged(Assets::Theme000002BackgroundHash, "#3d3431", "#e7aac1", "#f3e1e0")
                        : MakePackaged(Assets::Theme000001BackgroundHash, "#ffffff", "#302a65", "#1f2535");
    }

    auto wasShown = [&](const ContentTheme& theme) { return std::ranges::find(shown, theme->name) != shown.end(); };
    if (std::ranges::all_of(choice, wasShown)) shown.clear();
    std::erase_if(choice, wasShown);
    auto& theme = choice[Random::Below(static_cast<int>(choice.size()))];
    shown.push_back(theme->name);
    store.Save();
    return Make(theme);
}

}  // namespace Vantrel::Routes
