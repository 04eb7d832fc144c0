// What players have written about an item and how well they have done, on its screen.
#include "AppData/Blacklist.h"
#include "Assets/Assets.h"
#include "Details/Sections.h"
#include "Logging/LoggingSystem.h"
#include "Settings/SettingsSystem.h"
#include "loop/Display.h"
#include "loop/Window.h"
#include "screens/DetailsFixture.h"

using namespace Vantrel;
using namespace Vantrel::Routes;

namespace {

// A post with 45 comments and a skin with as many records, which make three pages each. Ann#0042 has written the first
// comment and Bob#77 all others; the first record is that of Bob#77.
struct DetailsCommunityTest : DetailsFixture {
    DetailsCommunityTest() : DetailsFixture(MakeContent()) {
        Display::SetSize(800, 6000);  // so that a page is seen as a whole
        Settings::SettingsSystem::RemoveTip("ServerPostDetails");
    }
    static Testing::Content MakeContent() {
        auto content = Testing::Content::Sample();
        Testing::Json comments, records;
        for (int i = 1; i <= 45; ++i) {
            std::string number = std::to_string(i), author = i == 1 ? "Ann#0042" : "Bob#77";
            comments.push_back({{"name", "c" + number}, {"author", author}, {"time", 0}, {"content", "##:Comment " + number},
                {"actions", Testing::Json::array()}});
            records.push_back({{"name", "r" + number}, {"rank", "No. " + number},
                {"player", i == 1 ? "Bob#77" : "Player " + number}, {"value", std::to_string(1000 - i)}});
        }
        std::string post = "vantrel/posts/test-post", skin = "vantrel/skins/test-skin";
        content.documents[post]["description"] = "##:A description";  // the code in front is not shown, as in the comments
        content.documents[post]["leaderboards"].clear();
        content.documents[skin]["hasCommunity"] = false;
        content.documents[post + "/community/comments/list"] = {{"pageCount", 1}, {"comments", comments}};
        content.documents[skin]["leaderboards"] = Testing::Json::parse(R"([
            {"name":"score","title":"Best score","description":"Without mistakes"},{"name":"combo","title":"Best combo"}])");
        std::string all = skin + "/leaderboards/score/records/";
        content.documents[all + "list"] = {{"pageCount", 1}, {"records", records}};
        auto replay = content.documents["vantrel/replays/test-replay"]["item"];
        content.documents[all + "r45"]["replays"] = Testing::Json::array({replay});
        return content;
    }

    // Taps the last such icon that is in view.
    void TapOn(const Handle<Draw::Texture>& icon) {
        device.Advance(1);
        device.TapOn(icon);
    }
    // The numbers of the comments or records in view: "Comment 21" and so on.
    std::vector<int> Numbers(const std::string& word) {
        std::vector<int> numbers;
        for (auto& text : device.Texts()) {
            if (text.View().starts_with(word)) numbers.push_back(std::stoi(text.ToStd().substr(word.size())));
        }
        return numbers;
    }
};

std::vector<int> Range(int first, int last) {
    std::vector<int> numbers;
    while (first <= last) numbers.push_back(first++);
    return numbers;
}

TEST_F(DetailsCommunityTest, CommentsAreReadPageByPage) {
    OpenItem(router->Activate(), source, {ItemType::Post, "test-post", ""});
    device.WaitFor("Comment 1");
    EXPECT_EQ(Numbers("Comment "), Range(1, 3));
    device.WaitAndTap("Copy");
    device.WaitFor("Copied");
    EXPECT_EQ(Loop::GetClipboard(), "A description");
    TapOn(Assets::Copy.Get());  // of the last comment
    EXPECT_EQ(Loop::GetClipboard(), "Comment 3");

    auto expectPage = [&](int page, int first, int last) {
        device.WaitFor(Format("{0} / 3", page));
        device.Advance(1);
        EXPECT_EQ(Numbers("Comment "), Range(first, last));
    };
    device.TapOn("More");  // of the comments
    expectPage(1, 1, 20);
    TapOn(Assets::AnglesRight.Get());
    expectPage(3, 41, 45);
    device.Tap(device.Find(Assets::AnglesLeft.Get()).Place().Bounds().Center() + Vector2{70, 0});  // the arrow beside it
    expectPage(2, 21, 40);
    server.TakeLines();
    TapOn(Assets::AngleRight.Get());
    expectPage(3, 41, 45);
    TapOn(Assets::AnglesLeft.Get());
    expectPage(1, 1, 20);
    EXPECT_TRUE(server.TakeLines().empty()) << "those pages are at hand";
    device.WaitAndTap("1 / 3");
    device.WaitAndTap("1");
    device.PressKey(Loop::Key::End);
    device.PressKey(Loop::Key::Backspace);
    device.Type("3");
    device.WaitAndTap("Jump");
    expectPage(3, 41, 45);

    AppData::Blacklist::Add("77");
    device.Advance(1);
    EXPECT_THAT(Numbers("Comment "), testing::IsEmpty());
    EXPECT_FALSE(device.Shows("Bob#77"));
}

TEST_F(DetailsCommunityTest, ACommentIsAnsweredAndOnesOwnDeleted) {
    server.hasMembers = true;
    server.accounts = &app.hosts.account;
    app.hosts.SignIn();
    Wait(source->Login({}));
    OpenItem(router->Activate(), source, {ItemType::Post, "test-post", ""});
    std::string comments = "/vantrel/posts/test-post/community/comments/";
    device.WaitFor("Comment 1");
    server.TakeLines();

    server.ServeNext(comments + "c1/submit",
        {200, R"({"key":"","hashes":[],"shouldUpdateCommunity":true,"shouldNavigateCommentsToPage":2})"});
    const char* question = "Are you sure to submit \"Delete\"?";
    TapOn(Assets::GetIcon("delete"));
    device.WaitFor(question);
    device.WaitAndTap("Cancel");
    TapOn(Assets::GetIcon("delete"));
    device.WaitFor(question);
    EXPECT_THAT(TakePosts(), testing::IsEmpty());
    device.WaitAndTap("Confirm");
    device.WaitFor("3 / 3");  // where the server leads
    device.WaitFor("Comment 45");
    EXPECT_THAT(server.TakeLines(), testing::IsSupersetOf({testing::StartsWith("POST " + comments + "c1/submit"),
                                        testing::StartsWith("GET /vantrel/posts/test-post/community/info")}));

    TapOn(Assets::AnglesLeft.Get());
    device.WaitFor("1 / 3");
    TapOn(Assets::AnglesRight.Get());
    device.WaitFor("3 / 3");
    TapOn(Assets::GetIcon("reply"));  // to the last one
    device.WaitAndTap("Content");
    device.WaitAndTap("Enter reply...");
    device.Type("So true!");
    device.WaitAndTap("Confirm");
    device.WaitFor("Comment 40");  // the new comment comes first and has moved the others
    EXPECT_THAT(TakePosts(), testing::ElementsAre(comments + "c45/submit"));
    TapOn(Assets::AnglesLeft.Get());
    device.WaitFor("@Bob#77 So true!");
}

TEST_F(DetailsCommunityTest, ARecordLeadsToItsReplay) {
    server.endless = {"records"};
    OpenItem(router->Activate(), source, {ItemType::Skin, "test-skin", ""});
    device.WaitFor("No. 1");
    EXPECT_EQ(Numbers("No. "), Range(1, 5));
    AppData::Blacklist::Add("77");
    device.Advance(1);
    EXPECT_EQ(Numbers("No. "), Range(2, 5));
    EXPECT_FALSE(device.Shows("Bob#77") || device.Shows("999"));
    AppData::Blacklist::Remove("77");

    auto expectPage = [&](const char* page, int first, int last) {
        device.WaitFor(page);
        device.WaitFor(Format("No. {0}", first));
        device.Advance(1);
        EXPECT_EQ(Numbers("No. "), Range(first, last));
    };
    device.WaitAndTap("More");  // of the records
    expectPage("1", 1, 20);
    TapOn(Assets::AnglesRight.Get());  // goes only one page beyond those that are known
    expectPage("2", 21, 40);
    TapOn(Assets::AngleRight.Get());
    expectPage("3", 41, 45);
    TapOn(Assets::AngleRight.Get());
    expectPage("3", 41, 45);
    auto placeBelow = [&] { return device.Find("Player 45").Place().Bounds().y; };
    float closed = placeBelow();
    device.TapOn("Player 44");
    device.WaitFor("No replays");
    device.WaitAndTap("Player 44");
    device.WaitUntil([&] { return placeBelow() == closed; });
    device.WaitAndTap("Player 45");
    device.WaitAndTap("Title of test-replay");
    WaitForRequest("/replays/test-replay?");
    device.WaitUntil([&] { return !router->IsInTransition(); });
    device.PressKey(Loop::Key::Escape);

    device.WaitFor("Without mistakes");
    device.WaitAndTap("Best score");
    device.WaitAndTap("Best combo");
    device.WaitFor("1000000");  // the best of the other board
    EXPECT_FALSE(device.Shows("Without mistakes"));
    device.WaitAndTap("More");
    WaitForRequest("/leaderboards/combo/records/list");

    // During a play, a result is handed in, and the server is busy for a moment.
    router->Deactivate();
    device.Advance(1);
    server.ServeNext("/vantrel/skins/test-skin/leaderboards/combo", {503});
    SubmittedResults().Set(SubmittedResults().Value() + 1);
    device.WaitUntil([] {
        return std::ranges::any_of(Logging::LoggingSystem::Logs(), [](auto& line) { return line.View().contains("/leaderboards/combo"); });
    });
    router->Activate();
    device.WaitFor("1000000");
}

}  // namespace
