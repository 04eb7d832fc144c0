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

TitleTheme MakeFromContent(const ContentTheme& content) {
    auto theme = Theme::Theme::From(*content);
    auto image = GetThemeImage(ThemeImage::Background, content->title, content->background, {});
    return {image, theme.text.normal, theme.main.surface, theme.main.background};
}

bool HasBackgroundFile(const ContentTheme& theme) {
    String hash = Core::Vrl::GetHash(theme->background);
    return Assets::PackagedResourceHashes().contains(hash) || AppData::Repository::Has(hash);
}

}  // namespace

TitleTheme TitleTheme::Pick() {
    Storage::ListStore<String> store(Files::DataFolder::Path("Misc", "Title"));
    store.Load();
    auto& shownNames = store.data.Items();

    auto themes = Content::ContentSystem::Themes().Value();
    std::vector<ContentTheme> available, missing;
    for (auto& theme : themes) (HasBackgroundFile(theme) ? available : missing).push_back(theme);
    if (!missing.empty()) Spawn(GetThemeBackgroundHash(missing[0]->title, missing[0]->background, {}));

    if (themes.Size() < 3 || available.empty()) {  // the two that are packaged take turns
        bool isSecond = !shownNames.empty();
        if (isSecond) shownNames.clear();
        else shownNames.push_back("000001");
        store.Save();
        return isSecond ? MakePackaged(Assets::Theme000002BackgroundHash, "#3d3431", "#e7aac1", "#f3e1e0")
                        : MakePackaged(Assets::Theme000001BackgroundHash, "#ffffff", "#302a65", "#1f2535");
    }

    auto wasShown = [&](const ContentTheme& theme) {
        return std::ranges::find(shownNames, theme->name) != shownNames.end();
    };
    if (std::ranges::all_of(available, wasShown)) shownNames.clear();
    std::erase_if(available, wasShown);
    auto& theme = available[Random::Below(static_cast<int>(available.size()))];
    shownNames.push_back(theme->name);
    store.Save();
    return MakeFromContent(theme);
}

}  // namespace Vantrel::Routes
