#include <gtest/gtest.h>

#include "Clients/ContentClient.h"
#include "Clients/I18nClient.h"
#include "Resources/Cache.h"
#include "Settings/Settings.h"
#include "Theme/ContentSystem.h"
#include "draw/Picture.h"
#include "files/Files.h"
#include "support/MakersHosts.h"
#include "support/ScriptedPopups.h"

using namespace Vantrel;
using Content::ContentSystem::CheckVersion;
using Lines = std::vector<std::string>;

namespace {
class ContentTest : public testing::Test {
protected:
    MakersHosts hosts;
    String Version() {
        auto version = Content::ContentSystem::Version().Get();
        return version ? version->ToString() : nullptr;
    }
};
}  // namespace

TEST_F(ContentTest, TheInfoIsFetchedOnceAndThenOnlyAskedAbout) {
    hosts.ServeInfo("1.2.3", {"Red"}, "1");
    hosts.server.Hold("/info.json");
    Content::ContentSystem::Initialize();
    EXPECT_EQ(Content::ContentSystem::Themes().Get().Size(), 0);
    EXPECT_EQ(Version(), nullptr);
    hosts.server.Release("/info.json");
    Await(CheckVersion({}));
    EXPECT_EQ(Version(), "1.2.3");
    EXPECT_EQ(hosts.server.TakeLines(), (Lines{"GET /info.json"}));

    Content::ContentSystem::Initialize();
    EXPECT_EQ(Content::ContentSystem::Themes().Get()[0]->name, "Red") << "known from the last run at once";
    Await(CheckVersion({}));
    EXPECT_EQ(hosts.server.TakeLines(), (Lines{"HEAD /info.json"}));
    Await(CheckVersion({}));
    EXPECT_EQ(hosts.server.TakeLines(), (Lines{"HEAD /info.json"}));

    hosts.ServeInfo("1.3", {}, "2");
    Await(CheckVersion({}));
    EXPECT_EQ(hosts.server.TakeLines(), (Lines{"HEAD /info.json", "GET /info.json"}));
    EXPECT_EQ(Version(), nullptr) << "no version at all";
    hosts.server.ServeNext("/info.json", {500});
    EXPECT_THROW(Await(CheckVersion({})), Error);
    EXPECT_EQ(hosts.server.TakeLines(), (Lines{"HEAD /info.json"})) << "a failed question ends the update";
}

TEST_F(ContentTest, AFailedStartIsNoFailureOfTheFirstCheck) {
    hosts.server.Serve("/info.json", {200, R"({"version":"1.0.0"})"});
    Files::Write(hosts.folder / "Content/Cache", "damaged");
    Content::ContentSystem::Initialize();
    EXPECT_NO_THROW(Await(CheckVersion({})));
    auto popups = New<ScriptedPopups>();
    EXPECT_THROW(Await(Content::ContentSystem::UpdateContent({.router = popups})), Error);
    EXPECT_EQ(popups->messages.at(0).Get(),
        "Failed to load Vantrel info.\n\nPlease check your internet connection and try again.");
}

TEST_F(ContentTest, TranslationsAreReadAsTheyCome) {
    Ref<String> loading("");
    Web::RequestConfig config{.loading = loading};
    hosts.server.Serve("/list.json", {200, R"([{"name":"en","title":null}])"});
    hosts.server.Serve("/zh-Hans%20x.json", {200, R"([{"key":"Common.Ok","value":"OK"}])"});
    hosts.server.Serve("/contributors.json", {200, "null"});
    EXPECT_TRUE(Await(Clients::I18nClient::GetAvailableLocalizations(config))[0]->title.IsNull());
    EXPECT_EQ(Await(Clients::I18nClient::GetLocalization("zh-Hans x", "Chinese", config))[0]->value, "OK");
    EXPECT_EQ(loading.Get(), "Loading language...");
    EXPECT_THROW(Await(Clients::I18nClient::GetContributors(config)), ValidationException);
}

TEST_F(ContentTest, ThemePicturesStayInMemoryWhileARoomIsOpen) {
    using Clients::ContentClient::ThemeImage;
    AppData::Cache::Initialize();
    static_cast<Ref<bool>&>(Settings::Cache::AlwaysRevalidate) = Ref(false);
    hosts.server.Serve("/avatar", {200, Draw::EncodePng({1, 1, {1, 2, 3, 255}})});
    Shared<Core::Vrl> vrl = Core::Vrl{.url = "/avatar"};
    auto get = [&](ThemeImage image) {
        return Await(Clients::ContentClient::GetThemeImage(image, "Red", Core::Vrl(*vrl), {}));
    };
    int before = Draw::Texture::Live();
    for (bool isOpen : {false, true}) {
        Clients::ContentClient::SetCacheEnabled(isOpen);
        auto a = get(ThemeImage::Avatar);
        a->Destroy();
        auto b = get(ThemeImage::Avatar);
        EXPECT_EQ(b->Pixels()[0], 1);
        get(ThemeImage::Banner);
        EXPECT_EQ(hosts.server.TakeLines().size(), isOpen ? 2u : 3u);
    }
    Clients::ContentClient::SetCacheEnabled(false);
    Counted::EmptyBin();
    EXPECT_EQ(Draw::Texture::Live(), before);
    auto popups = New<ScriptedPopups>();
    EXPECT_THROW(Await(Clients::ContentClient::GetThemeImage(
                     ThemeImage::Banner, "Red", Core::Vrl{.url = "/none"}, {.router = popups})),
        Error);
    EXPECT_EQ(popups->messages.at(0).Get(),
        "Failed to load theme banner of \"Red\".\n\nPlease check your internet connection and try again.\n\nServer response: Not found");
}
