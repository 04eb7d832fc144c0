#include <gtest/gtest.h>

#include "AppData/Collections.h"
#include "Assets/Assets.h"
#include "Browsing/Forms.h"
#include "Details/Details.h"
#include "I18n/Routes.h"
#include "Json/Json.h"
#include "Routing/MainRouter.h"
#include "Servers/Servers.h"
#include "Settings/Settings.h"
#include "Storage/CollectionDataStore.h"
#include "support/ScriptedPicker.h"
#include "support/StartedApp.h"

using namespace Vantrel;
using namespace Vantrel::Routes;

namespace {

class ServersTest : public testing::Test {
protected:
    StartedApp app{800, 1422};
    Device& device = app.device;
    Testing::ContentServer server{Testing::Content::SampleServer()};
    Handle<Clients::CustomServerClient> source = New<Clients::CustomServerClient>(nullptr, String(server.Address()));
    Handle<Routing::Router> router = New<Routing::MainRouter>()->Activate();

    void WaitAndTap(const String& text) {
        device.WaitFor(text);
        device.Advance(1);
        device.TapOn(text);
        device.Advance(1);
    }
    bool WasAskedFor(const std::string& part) {
        for (auto& line : server.TakeLines()) {
            if (line.contains(part)) return true;
        }
        return false;
    }
};

}  // namespace

TEST_F(ServersTest, ALevelIsFoundByItsWordsAndKeptInACollection) {
    AppData::Collections::Add(AppData::Collection{.id = "mine", .name = "Mine"});
    Settings::Gameplay::FavoriteCollection.Set("mine");
    router->Push([&] { return ServerHome(source); });
    WaitAndTap("Levels");
    WaitAndTap("Enter keywords...");
    device.Type("comet chase");
    device.PressKey(Loop::Key::Return);
    device.WaitUntil([&] { return WasAskedFor("type=quick&keywords=comet%20chase&sort=newest&page=0"); });
    WaitAndTap("Comet Chase");
    WaitAndTap("Save");
    WaitAndTap("Next");
    Storage::CollectionDataStore store("mine");
    device.WaitUntil([&] { return store.GetData().levels.Size() == 1; });
    EXPECT_EQ(store.GetData().levels[0]->item->Title(), "Comet Chase");
}

TEST_F(ServersTest, ALeaderboardBeginsWithItsBestAndShowsTheRestPageByPage) {
    router->Push([&] { return ServerHome(source); });
    auto people = source->GetList(Core::ItemType::User, {}, {}, {});
    device.WaitUntil([&] { return people.IsDone(); });
    OpenItem(router, source, people.Result()->items[0]);
    device.WaitUntil([&] { return WasAskedFor("/leaderboards/l?"); });
    EXPECT_FALSE(WasAskedFor("/records/list"));
    device.WaitFor("1000000");
    device.Advance(1);
    device.TapOn("More");  // the last one
    device.WaitUntil([&] { return WasAskedFor("/leaderboards/l/records/list"); });
    device.WaitFor("1 / 1");
}

TEST_F(ServersTest, AFormSendsWhatDiffersFromItsDefaultsOnceAllIsThatMust) {
    auto form = Json::Deserialize<Core::Server::ServerForm>(R"({"type":"advanced","title":"T","requireConfirmation":false,"options":[
        {"type":"text","query":"q","name":"Query","required":true,"def":"","placeholder":"Words","limit":0,"shortcuts":[]},
        {"type":"slider","query":"r","name":"Rating","required":false,"def":10,"min":0,"max":40,"step":0.5},
        {"type":"toggle","query":"t","name":"Flag","required":false,"def":true},
        {"type":"multi","query":"m","name":"Tags","required":false,"def":[true,true,true],
         "values":[{"name":"a","title":"A"},{"name":"b","title":"B"},{"name":"c","title":"C"}]}]})");
    String sent;
    router->Push([&] {
        FormsRoute::Purpose purpose{Assets::Plus, "Purpose", Assets::Plus, Assets::Plus, {}, Assets::Check, "Send"};
        FormsContent content{{form}, {{"type", "advanced"}, {"r", "19"}, {"t", "0"}}, source};
        return New<FormsRoute>(purpose, content)->OnNext([&](const ServerFormData& data) {
            sent = "";
            for (auto& [query, value] : data.values) sent = Join(sent, query, "=", value, ";");
        });
    });
    WaitAndTap("Send");
    WaitAndTap("Cancel");
    EXPECT_TRUE(sent.IsNull());
    WaitAndTap("Query");
    WaitAndTap("Words");
    device.Type("a b&c");
    WaitAndTap("Tags");
    WaitAndTap("B");
    WaitAndTap("Send");
    EXPECT_EQ(sent, "type=advanced;r=19;t=0;q=a b&c;m=a,c;");
}

TEST_F(ServersTest, CollectionsAreMadeWhereSourcesAreChosen) {
    Handle<Clients::ServerClient> chosen;
    router->Push([&] {
        return SelectSource(Sources::Collections, Assets::Save, I18n::Routes.Selects.ToSave)->OnNext([&](Handle<Clients::ServerClient> now) {
            chosen = now;
        });
    });
    WaitAndTap("Cancel");  // the offer of more servers
    WaitAndTap("Create");
    WaitAndTap("Enter collection name...");
    device.Type("Evening songs");
    WaitAndTap("Next");
    ASSERT_EQ(AppData::Collections::Value().Get().Size(), 1);
    WaitAndTap("Evening songs");
    ASSERT_TRUE(chosen);
    EXPECT_EQ(chosen->Title(), "Evening songs");
}

TEST_F(ServersTest, CollectionsAreEditedByLeavingTheirEditor) {
    AppData::Collections::Add(AppData::Collection{"mine", "#NEWEST", "Old words", "hash"});
    router->Push([] { return SelectSource(Sources::Collections, Assets::Save, I18n::Routes.Selects.ToSave); });
    WaitAndTap("Cancel");
    auto edit = [&](const String& field, const String& content, const std::string& typed) {
        device.Advance(1);
        device.TapOn(Assets::Edit.Get());
        WaitAndTap(field);
        WaitAndTap(content);
        device.PressKey(Loop::Key::A, true);
        device.PressKey(Loop::Key::Delete);
        device.Type(typed);
        device.PressKey(Loop::Key::Escape);  // leaves the text, and then the screen
        device.PressKey(Loop::Key::Escape);
        device.Advance(1);
        return *AppData::Collections::Value().Get()[0];
    };
    EXPECT_EQ(edit("Description", "Old words", " "), (AppData::Collection{"mine", "#NEWEST", nullptr, "hash"}))
        << "a name that is the key of a text stays one";
    EXPECT_EQ(edit("Name", "Newest", "").name, "#NEWEST") << "there is none without a name";
    EXPECT_EQ(edit("Name", "Newest", "Latest").name, "Latest");
}

TEST_F(ServersTest, PackagesBecomeCollections) {
    auto& picker = ScriptedPicker::Use();
    picker.choice = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "samples.kvx";
    router->Push([] { return SelectSource(Sources::Collections, Assets::Save, I18n::Routes.Selects.ToSave); });
    WaitAndTap("Cancel");
    WaitAndTap("Import");
    device.WaitFor("Package Imported");
    auto& collections = AppData::Collections::Value().Get();
    ASSERT_EQ(collections.Size(), 1);
    EXPECT_GT(Storage::CollectionDataStore(collections[0]->id).GetData().levels.Size(), 0);
}
