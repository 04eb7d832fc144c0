#include <gtest/gtest.h>

#include "I18n/Common.h"
#include "Internationalization/Catalogue.h"
#include "Internationalization/InternationalizationSystem.h"
#include "Internationalization/TextKeys.h"
#include "Reactivity/ReactivityUtils.h"
#include "Settings/Settings.h"
#include "Settings/SettingsSystem.h"
#include "Theme/ContentSystem.h"
#include "files/Files.h"
#include "support/MakersHosts.h"

using namespace Vantrel;
using namespace Vantrel::Internationalization;

namespace {

class Translations : public testing::Test {
protected:
    MakersHosts hosts;
    std::string logged;
    LogSink sink = SetLogSink([this](LogLevel, std::string_view text) { logged += text; });

    Translations() {
        hosts.ServeInfo("1.0.0", {}, "");
        Content::ContentSystem::Initialize();
        Settings::SettingsSystem::Initialize();
        logged.clear();
    }
    ~Translations() override { SetLogSink(sink); }

    std::string Stored() const { return Files::ReadLatest(hosts.folder / "I18n/Localization").value_or(""); }
    int Fetched(const char* line) const {
        return static_cast<int>(std::ranges::count(hosts.server.Requests(), line, &Testing::Request::Line));
    }
};

TEST_F(Translations, ReachEveryTextAndNoOther) {
    std::vector<Shared<Core::LocalizationEntry>> entries;
    for (auto& row : I18n::Rows) entries.push_back({{row.path, Join("<", row.path, ">")}});
    for (auto path : {"Common.Tip", "texts.#RANKING", "Texts.RANKING", "Texts.#UI_COMBO"}) entries.push_back({{path, "?"}});
    int changes = 0;
    Watch(I18n::Update(), [&] { ++changes; });
    InternationalizationSystem::Load(entries, false);
    for (auto& row : I18n::Rows) EXPECT_EQ(I18n::TextAt(row.path).Value(), Join("<", row.path, ">"));
    EXPECT_EQ(changes, 1);
}

TEST_F(Translations, AreThereBeforeTheNetworkIs) {
    std::string stored = R"({"value":[{"key":"Common.Ok","value":"Gut"},null,{"key":"Common.No","value":"Nein"}]})";
    Files::Write(hosts.folder / "I18n/Localization", stored);
    hosts.server.Serve("/en.json", {500, ""});
    InternationalizationSystem::Initialize();
    EXPECT_EQ(I18n::Common.Ok.Value(), "Gut");
    RunFramesUntil([&] { return !logged.empty(); });
    EXPECT_EQ(Fetched("GET /en.json"), 1);
    EXPECT_EQ(Stored(), stored);
}

TEST_F(Translations, AreFetchedAtEachStartAndKept) {
    std::string entries =
        R"([{"key":"Common.Ok","value":"A"},{"key":"Common.Ok","value":"B"},{"key":"Common.On","value":""}])";
    hosts.server.Serve("/en.json", {200, R"([{"key":"Common.No","value":null},)" + entries.substr(1)});
    InternationalizationSystem::Initialize();
    RunFramesUntil([&] { return I18n::Common.On.Value() == ""; });
    EXPECT_EQ(I18n::Common.Ok.Value(), "B");
    EXPECT_EQ(Stored(), "{\"value\":" + entries + "}");
    EXPECT_EQ(Fetched("GET /en.json"), 1);
    EXPECT_THROW(InternationalizationSystem::Load({{{"Common.Ok", "C"}}, nullptr}, true), Error);
    EXPECT_EQ(I18n::Common.Ok.Value(), "B");
    InternationalizationSystem::Load(std::vector<Shared<Core::LocalizationEntry>>(), true);
    EXPECT_EQ(Stored(), "");
}

TEST_F(Translations, ThatComeTooLateChangeNothing) {
    hosts.server.Serve("/en.json", {200, R"([{"key":"Common.Ok","value":"late"}])"});
    hosts.server.Hold("/en.json");
    InternationalizationSystem::Initialize();
    RunFramesUntil([&] { return hosts.server.Held() == 1; });
    Settings::UI::Localization.Set({"de", "Deutsch"});
    InternationalizationSystem::Load({{{"Common.Ok", "Gut"}}}, true);
    hosts.server.Release("/en.json");
    for (int i = 0; i < 100; ++i) RunFrame(), std::this_thread::sleep_for(std::chrono::milliseconds(1));
    EXPECT_EQ(I18n::Common.Ok.Value(), "Gut");
}

}  // namespace
