#include <ZXing/BitMatrix.h>
#include <ZXing/MultiFormatWriter.h>
#include <gtest/gtest.h>

#include "Assets/Assets.h"
#include "Clients/CustomServerClient.h"
#include "DeepLink/DeepLinkUtils.h"
#include "Details/Details.h"
#include "I18n/Common.h"
#include "Links/Links.h"
#include "Routing/MainRouter.h"
#include "draw/Picture.h"
#include "files/Files.h"
#include "loop/FrameLoop.h"
#include "support/ScriptedPicker.h"
#include "support/StartedApp.h"
#include "video/LiveCamera.h"

using namespace Vantrel;

namespace {

struct FirstRoute : Routing::Route {
    Handle<Draw::Texture> MenuIcon() override { return Assets::Play; }
    Task<Routing::RouteContent> Setup() override { co_return Widgets({}); }
};

struct LinksTest : testing::Test {
    StartedApp app{800, 1422};
    Device& device = app.device;
    Testing::ContentServer& server = app.hosts.server;
    Handle<Routing::Router> router = New<Routing::MainRouter>()->Main(true)->Activate()->Push([] { return New<FirstRoute>(); });
    std::string linkPrefix = "vantrel" + server.Address().substr(4);

    ~LinksTest() override {
        router->RemoveAll();
        device.Advance(1);
    }

    LinksTest() { WaitForScreens(0); }
    // Opens a link as if it stood in a text from this source.
    void OpenFromText(const std::string& path, const Handle<Counted>& from) {
        auto link = DeepLink::DeepLinkUtils::Parse(linkPrefix + path, false);
        Routing::GetScreens().openServerLink(link, server.Address() + path, router, from);
    }
    // Writes a picture with the text as a QR code, or an empty picture if there is no text. Returns its path.
    std::string WriteCode(const char* name, const std::string& text) {
        Draw::Picture picture{320, 240, std::vector<uint8_t>(320 * 240 * 4, 255)};
        auto code = ZXing::MultiFormatWriter(ZXing::BarcodeFormat::QRCode).encode(text.empty() ? " " : text, 240, 240);
        for (int i = 0; i < 240 * 240 && !text.empty(); ++i) {
            int x = i % 240, y = i / 240;
            if (code.get(x, y)) std::fill_n(&picture.pixels[static_cast<size_t>(4 * (320 * (239 - y) + x + 40))], 3, 0);
        }
        Files::Write(app.hosts.folder / name, Draw::EncodePng(picture));
        return app.hosts.folder / name;
    }
    // Waits until there are this many screens above the first one.
    void WaitForScreens(int count) {
        device.WaitUntil([&] { return router->Routes().Value().Size() == count + 1 && !router->IsInTransition(); });
    }
};

TEST_F(LinksTest, LeadToScreensOverTheirServersPage) {
    for (auto [path, screens, document, queries] : {
             std::tuple{"", 1, "/info", ""},
             {"/levels/info?type=new", 2, "/levels/info", "&type=new"},
             {"/levels/list?page=0&keywords=a%20b", 2, "/levels/list", "&keywords=a%20b&page=0"},
             {"/levels/list?page=3", 2, "/levels/list", "&page=3"},
             {"/levels/list?page=2147483647", 2, "/levels/list", "&page=0"},
             {"/levels/some%20level", 2, "/levels/some%20level", ""},
         }) {
        Loop::SendMessage("ReceiveDeepLink", linkPrefix + path);
        WaitForScreens(screens);
        std::string asked = Format("GET /vantrel{0}?localization=en&fallbackLocalization=en{1}", document, queries).ToStd();
        device.WaitUntil([&] {
            auto lines = server.TakeLines();
            return std::ranges::find(lines, asked) != lines.end();
        });
        router->BackToHome();
        WaitForScreens(0);
    }
}

TEST_F(LinksTest, ToAPlayerLeadOnToTheirFavorites) {
    auto ben = app.hosts.account.Profile("0043");
    ben["favorites"] = {linkPrefix + "/levels/test-level"};
    server.Serve("/users/handle/0043", {200, ben.dump()});
    Loop::SendMessage("ReceiveDeepLink", "vantrel://players/id/0043");
    device.WaitFor("Ben");
    WaitForScreens(1);
    device.WaitAndTap("Title of test-level");
    WaitForScreens(3);  // the level over its server's page
}

TEST_F(LinksTest, ToARoomAskBeforeItsServerKnowsWhoTheUserIs) {
    app.hosts.SignIn();
    String question = Join("You are signing in to external service:\n", server.Address(), "\n\nSign in as \"Ann#0042\"?");
    auto hasEntered = [&] {
        auto lines = server.TakeLines();
        return std::ranges::any_of(lines, [](auto& line) { return line.starts_with("POST /vantrel/rooms/r1"); });
    };
    Loop::SendMessage("ReceiveDeepLink", linkPrefix + "/rooms/r1");
    device.WaitFor(question);
    device.WaitAndTap("Cancel");
    WaitForScreens(1);  // the server's page
    EXPECT_FALSE(hasEntered());

    OpenFromText("/rooms/r1", New<Clients::CustomServerClient>(nullptr, String(server.Address())));
    device.WaitFor(question);
    device.WaitAndTap("Confirm");
    device.WaitUntil(hasEntered);
}

TEST_F(LinksTest, ToARoomTellWhoseServerItIs) {
    app.hosts.SignIn();
    Loop::SendMessage("ReceiveDeepLink", "vantrel://g\u043e\u043ed.example/rooms/r1");  // with Russian letters
    device.WaitFor("You are signing in to external service:\nhttps://xn--gd-fmca.example/\n\nSign in as \"Ann#0042\"?");
}

TEST_F(LinksTest, ToARoomCountOnceHoweverOftenTheyAreOpened) {
    app.hosts.SignIn();
    auto arrive = [&] { Loop::SendMessage("ReceiveDeepLink", linkPrefix + "/rooms/r1"); };
    server.Hold("/vantrel/rooms/r1");
    Handle<Clients::ServerClient> source = New<Clients::CustomServerClient>(nullptr, Join("HTTP", server.Address().substr(4)));
    Routes::OpenItem(router, source, {Core::ItemType::Room, "r1", "Ours"});
    device.WaitUntil([&] { return server.Held() == 1; });
    arrive();  // the same room, although its server's address is spelled differently
    device.Advance(1);
    EXPECT_EQ(server.Held(), 1);
    WaitForScreens(1);
    router->BackToHome();
    WaitForScreens(0);
    server.Release("/vantrel/rooms/r1");

    arrive();
    device.Advance(0.1);
    arrive();
    device.WaitFor("Confirm");
    device.Advance(1);
    arrive();
    device.TapOn("Confirm");  // the question has stayed in its place
    device.WaitFor("Connected.");
    arrive();
    device.Advance(1);
    device.PressKey(Loop::Key::Escape);
    device.WaitAndTap("Confirm");
    device.Advance(0.1);
    arrive();
    WaitForScreens(1);  // the server's page
    device.Advance(0.5);
    arrive();
    device.Advance(2);
    EXPECT_FALSE(device.Shows("Confirm"));
    WaitForScreens(1);

    arrive();  // late enough to be meant as a new visit
    device.WaitAndTap("Confirm");
    device.WaitFor("Connected.");
}

TEST_F(LinksTest, ToARoomTakeOverFromOneThatCannotBeEntered) {
    app.hosts.SignIn();
    for (std::string next : {"r1", "r2"}) {
        SCOPED_TRACE(next);
        server.ServeNext("/vantrel/rooms/r1", {500, "{}"});
        Loop::SendMessage("ReceiveDeepLink", linkPrefix + "/rooms/r1");
        device.WaitAndTap("Confirm");
        device.WaitFor("Retry");
        device.Advance(1);
        Loop::SendMessage("ReceiveDeepLink", linkPrefix + "/rooms/" + next);
        device.WaitAndTap("Confirm");
        device.WaitFor("You are selecting...");
        device.Advance(1);
        EXPECT_FALSE(device.Shows("Retry"));
        EXPECT_EQ(server.rooms.Snapshot(next)["users"].size(), 1u);
        device.PressKey(Loop::Key::Escape);
        device.WaitAndTap("Confirm");
        device.WaitUntil([] { return !Clients::IsInRoom(); });
        device.Advance(3);  // a link that comes sooner would count as the same visit
    }
}

TEST_F(LinksTest, ToARoomOpenItOverNothingElse) {
    app.hosts.SignIn();
    server.Hold("/vantrel/rooms/r1");
    Loop::SendMessage("ReceiveDeepLink", linkPrefix + "/rooms/r1");
    device.WaitAndTap("Confirm");
    device.WaitUntil([&] { return server.Held() == 1; });
    router->Deactivate();  // as when a level begins meanwhile
    server.Release("/vantrel/rooms/r1");
    WaitForScreens(1);  // the server's page
    EXPECT_FALSE(Clients::IsInRoom());
    router->Activate();

    Loop::SendMessage("ReceiveDeepLink", "vantrel://127.0.0.1:9/rooms/r1");  // nobody listens there
    device.WaitAndTap("Confirm");
    device.WaitFor("Retry");
    device.Advance(1);
    Loop::SendMessage("ReceiveDeepLink", linkPrefix + "/rooms/r2");
    device.WaitAndTap("Confirm");
    device.WaitFor("You are selecting...");
    device.Advance(1);
    EXPECT_FALSE(device.Shows("Retry")) << "of the first server's page";
}

TEST_F(LinksTest, ThatSignInElsewhereTellTheEndOfTheLongestHost) {
    app.hosts.SignIn();
    std::string host = "good.example";
    while (host.size() < 240) host += ".login";
    host += ".bad.example";
    Loop::SendMessage("ReceiveDeepLink", "vantrel://external-login/" + host + "/" + std::string(10'000, 'x'));
    device.WaitFor("Confirm");
    EXPECT_TRUE(std::ranges::any_of(device.Texts(), [&](auto& text) { return text.View().contains(host); }));
    device.WaitAndTap("Cancel");
}

TEST_F(LinksTest, ThatAreInvalidAreToldOfInAFewWords) {
    Loop::SendMessage("ReceiveDeepLink", "https://bad.example/" + std::string(10'000, 'x'));
    device.WaitFor("Cancel");
    device.Advance(1);
    for (auto& text : device.Texts()) EXPECT_LT(text.View().size(), 200u);
    device.Tap({400, 711});  // on the address
    EXPECT_EQ(Loop::OpenedOutside(), "");
    device.WaitAndTap("Cancel");

    ScriptedPicker::Use().choice = WriteCode("long.png", "https://bad.example/" + std::string(500, 'x'));
    router->Push(Routes::Link);
    device.WaitAndTap("Gallery");
    device.WaitFor("Confirm");  // asks whether it is a server
    device.Advance(1);
    for (auto& text : device.Texts()) EXPECT_LT(text.View().size(), 450u);
    for (float y = 600; y < 850; y += 20) device.Tap({400, y});
    EXPECT_EQ(Loop::OpenedOutside(), "");
    device.WaitAndTap("Cancel");
}

TEST_F(LinksTest, InTextsOpenHereOnlyWhereThereIsAServer) {
    auto same = New<Clients::CustomServerClient>(nullptr, String(server.Address()));
    OpenFromText("/levels/info", same);
    WaitForScreens(1);

    // A link does not tell whether its server speaks http or https, but the source of the text knows that.
    std::string local = "://localhost" + server.Address().substr(server.Address().rfind(':'));
    auto link = DeepLink::DeepLinkUtils::Parse(Join("vantrel", local, "/skins/info"), false);
    Routing::GetScreens().openServerLink(link, "", router, New<Clients::CustomServerClient>(nullptr, Join("http", local)));
    WaitForScreens(2);
    auto isAsked = [](auto& request) { return request.path == "/vantrel/skins/info"; };
    device.WaitUntil([&] { return std::ranges::any_of(server.Requests(), isAsked); });
    router->BackToHome();
    WaitForScreens(0);
    OpenFromText("/levels/info", same);
    WaitForScreens(1);

    OpenFromText("/levels/info", nullptr);
    WaitForScreens(3);

    server.SetVersion("");
    server.Serve("/vantrel/info", {404});
    OpenFromText("", nullptr);
    device.WaitUntil([&] { return Loop::OpenedOutside() == server.Address() + "/"; });
    WaitForScreens(3);

    server.Serve("/vantrel/levels/info", {404});
    server.Hold("/vantrel/levels/info");
    OpenFromText("/levels/info", nullptr);
    device.WaitUntil([&] { return server.Held() == 1; });
    router->Deactivate();  // as when a level begins meanwhile
    device.Advance(1);
    server.Release("/vantrel/levels/info");
    WaitForScreens(3);
    EXPECT_EQ(Loop::OpenedOutside(), server.Address() + "/");
    router->Activate();
}

TEST_F(LinksTest, AreTypedAndReadFromCodes) {
    auto& picker = ScriptedPicker::Use();
    auto returnToLink = [&](int screens = 3) {
        WaitForScreens(screens);
        router->BackTo(router->Routes().Value()[1].id);
        WaitForScreens(1);
    };
    router->Push(Routes::Link);
    picker.choice = WriteCode("empty.png", "");
    device.WaitAndTap("Gallery");
    device.WaitFor("No valid link was found.");
    device.WaitAndTap("Cancel");
    picker.choice = WriteCode("1.png", linkPrefix + "/levels/test-level");
    device.WaitAndTap("Gallery");
    returnToLink();
    picker.choice = WriteCode("player.png", "vantrel://players/id/0043");
    device.WaitAndTap("Gallery");
    device.WaitFor("Ben");
    returnToLink(2);

    auto camera = std::exchange(Video::openCamera, [] -> std::unique_ptr<Video::LiveCamera> { throw Video::NoCamera(); });
    device.WaitAndTap("Camera");
    device.WaitFor("There is no camera.");
    device.WaitAndTap("Cancel");
    WaitForScreens(1);
    Video::openCamera = [] -> std::unique_ptr<Video::LiveCamera> { throw Error("It may not be used"); };
    device.WaitAndTap("Camera");
    device.WaitFor(I18n::Common.PermissionError.Description.Value());
    device.WaitAndTap("Cancel");
    WaitForScreens(1);
    Video::openCamera = [this] { return std::make_unique<Video::LiveCamera>(app.hosts.folder / "%d.png"); };
    device.WaitAndTap("Camera");
    returnToLink();
    Video::openCamera = camera;

    device.WaitAndTap("Enter text link...");
    std::string search = "type=quick&keywords=" + std::string(300, 'x');  // must not be cut off
    std::string local = "http://localhost" + server.Address().substr(server.Address().rfind(':'));
    device.Type(" " + local + "/levels/list?" + search + " ");
    device.WaitAndTap("Open");
    device.WaitAndTap("Confirm");  // asks first, since it is an ordinary web address
    device.WaitUntil([&] {
        return std::ranges::any_of(server.TakeLines(), [&](auto& line) { return line.contains(search + "&"); });
    });
    returnToLink();
}

TEST_F(LinksTest, TheCameraIsOffBehindAnotherScreen) {
    WriteCode("1.png", "");
    Handle<Draw::Texture> picture;
    auto camera = std::exchange(Video::openCamera, [&] {
        auto opened = std::make_unique<Video::LiveCamera>(app.hosts.folder / "%d.png");
        picture = opened->Picture();
        return opened;
    });
    router->Push(Routes::ScanCode);
    WaitForScreens(1);
    router->Push(Routes::Link);
    WaitForScreens(2);
    EXPECT_FALSE(picture->Exists());
    router->BackTo(router->Routes().Value()[1].id);
    device.WaitUntil([&] { return picture->Exists(); });
    Video::openCamera = camera;
}

}  // namespace
