#include "Settings/Configurations.h"

#include <gtest/gtest.h>

#include "files/Files.h"
#include "support/SampleItems.h"
#include "support/TestFolder.h"

using namespace Vantrel;
using namespace Vantrel::Configurations;
using Core::ItemType, Core::VL, Core::ServerType;

namespace {

class ConfigurationsTest : public testing::Test {
protected:
    TestFolder folder;
    std::string Stored(const std::string& place) {
        Files::FinishWrites();
        std::string path = folder / "Configurations/" + place;
        return Files::Exists(path) ? Files::Read(path) : "";
    }
};

Core::LevelItem LevelNamed(const String& name, const String& source = nullptr) {
    return Core::LevelItem({.name = name, .source = source});
}

struct Source : Clients::ServerClient {
    VL vl;
    explicit Source(VL place) : ServerClient("", ""), vl(std::move(place)) {}
    Shared<VL> GetVL() const override { return vl; }
};

}  // namespace

TEST_F(ConfigurationsTest, EachValueHasItsPlace) {
    VL server{ServerType::CustomServer, "http://a:1/b?"}, collection{ServerType::Collection, "id"};
    using Core::UI::Metric;
    struct Case {
        std::function<void()> set;
        const char *path, *bytes;
    };
    for (auto& [set, path, bytes] : std::vector<Case>{
             {[] { Engine::InputOffset("e/1").Set(5); }, "Engine/Engine/e%2F1/InputOffset", R"({"value":5})"},
             {[] { Engine::Option("s", "speed", 1.5f).Set(2); }, "Engine/Scope/s/Option/speed", R"({"value":2})"},
             {[] { Engine::Option("", LevelNamed("l"), "mirror", false).Set(true); }, "Engine/Level/l/Option/mirror",
                 R"({"value":true})"},
             {[] { Engine::Option("t", LevelNamed("l"), "mirror", 0).Set(1); }, "Engine/Scope/t/Option/mirror",
                 R"({"value":1})"},
             {[] { Engine::UI::PrimaryMetric("", "e", Metric::Life).Set(Metric::Arcade); },
                 "Engine/Engine/e/UI/PrimaryMetric", "arcade"},
             {[] { Engine::UI::MenuVisibility("s", "e", {1, 1}).Set({1, 0}); },
                 "Engine/Scope/s/UI/MenuVisibility", R"({"scale":1,"alpha":0})"},
             {[] { Level::AudioOffset(LevelNamed("..")).Set(-3); }, "Level/%2E%2E/AudioOffset", R"({"value":-3})"},
             {[&] { Server::Localization(server).Set(Core::AvailableLocalization{"ja", "J"}); },
                 "Server/CustomServer/http%3A%2F%2Fa%3A1%2Fb%3F/ContentLocalization", R"({"name":"ja","title":"J"})"},
             {[&] { Server::Options(collection).Set({{"k", "v"}}); },
                 "Server/Collection/id/Options", R"({"value":[{"key":"k","value":"v"}]})"},
             {[&] { Server::AudioOffset("http://x", collection).Set(1); },
                 "Server/CustomServer/http%3A%2F%2Fx/AudioOffset", R"({"value":1})"},
             {[] { Background::Mask("", "b", "#000000").Set("#FFFFFF"); }, "Background/Background/b/Mask",
                 R"({"value":"#FFFFFF"})"},
         }) {
        set();
        EXPECT_EQ(Stored(path), bytes) << path;
    }
    EXPECT_EQ(Engine::Option("s", LevelNamed("any"), "speed", 1.5f).Get(), 2) << "shared by all that name the scope";
    EXPECT_EQ(Engine::Option("", LevelNamed("other"), "mirror", false).Get(), false);
    Engine::Option("s", "speed", 1.5f).Set(1.5f);
    EXPECT_EQ(Stored("Engine/Scope/s/Option/speed"), "");
    EXPECT_THROW(Server::AutoLogin({ServerType(7), "x"}), Error);
}

TEST_F(ConfigurationsTest, NamesOfAnyLengthAreKeptApart) {
    std::string longName;
    for (int i = 0; i < 100; ++i) longName += "あ";
    Level::AudioOffset(LevelNamed(longName)).Set(1);
    Level::AudioOffset(LevelNamed(longName + "い")).Set(2);
    EXPECT_EQ(Level::AudioOffset(LevelNamed(longName)).Get(), 1);
    EXPECT_EQ(Level::AudioOffset(LevelNamed(longName + "い")).Get(), 2);
}

TEST_F(ConfigurationsTest, AChosenSkinLastsWhileItsDefaultDoes) {
    auto chosen = SampleItem(ItemType::Skin, "chosen");
    Shared<VL> home = VL{ServerType::Collection, "home"};
    for (auto type : {ServerType::CustomServer, ServerType::Collection}) {
        auto client = New<Source>(VL{type, "source"});
        auto level = *SampleItem(ItemType::Level, "level").As<Core::LevelItem>();
        auto choice = GetLevelSavedItem(level, ItemType::Skin, *client);
        EXPECT_EQ(choice.value.Get().item->Name(), "level-engine-skin");
        choice.value.Set({home, chosen});
        auto again = GetEngineSavedItem(*level.engine, ItemType::Skin, *client).value.Get();
        EXPECT_EQ(again.item->Name(), "chosen") << "the level uses its engine's own skin";
        EXPECT_EQ(again.vl->data, "home");

        Core::SkinItem otherSkin = *level.engine->skin;
        otherSkin.texture = Core::Vrl{.hash = "another"};
        Core::EngineItem otherEngine = *level.engine;
        otherEngine.skin = otherSkin;
        bool isServer = type == ServerType::CustomServer;
        EXPECT_EQ(GetEngineSavedItem(otherEngine, ItemType::Skin, *client).value.Get().item->Name(),
            isServer ? "level-engine-skin" : "chosen");
        choice.value.Set(choice.defaultValue);
        EXPECT_EQ(Stored("Engine/Engine/level-engine/Skin"), "");

        level.useSkin = Core::LevelItem::UseItem{.useDefault = false, .item = SampleItem(ItemType::Skin, "own")};
        GetLevelSavedItem(level, ItemType::Skin, *client).value.Set({home, chosen});
        EXPECT_NE(Stored("Level/level/Skin"), "");
        Files::DeleteFolder(folder / "Configurations");
    }
}

TEST_F(ConfigurationsTest, LevelsOfOneNameOnTwoServersAreKeptApart) {
    auto offset = [](const char* source) { return Level::AudioOffset(LevelNamed("12", source)); };
    offset("").Set(40);  // which all servers used to share
    offset("http://a").Set(0);
    EXPECT_EQ(offset("https://a/").Get(), 0) << "the same server, which has got a certificate";
    EXPECT_EQ(offset("http://b").Get(), 40);
    auto mirror = [](const char* source) { return Engine::Option("", LevelNamed("12", source), "Mirror", false); };
    mirror("http://a").Set(true);
    EXPECT_FALSE(mirror("http://b").Get());

    // Engines are not: several servers offer the same one.
    auto skin = [](const char* source) {
        auto engine = *SampleItem(ItemType::Engine, "engine").As<Core::EngineItem>();
        engine.source = source;
        return GetEngineSavedItem(engine, ItemType::Skin, *New<Source>(VL{ServerType::CustomServer, source})).value;
    };
    skin("http://a").Set({VL{ServerType::Collection, "home"}, SampleItem(ItemType::Skin, "chosen")});
    EXPECT_EQ(skin("http://b").Get().item->Name(), "chosen");
}
