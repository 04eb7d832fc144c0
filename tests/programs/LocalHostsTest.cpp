#include "LocalHosts.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include "App.h"
#include "AppData/CustomServers.h"
#include "Assets/Assets.h"
#include "Home/Home.h"
#include "Routing/Screens.h"
#include "Settings/Settings.h"
#include "files/DataFolder.h"
#include "loop/FrameLoop.h"
#include "support/ContentServer.h"
#include "support/Device.h"
#include "support/TestFolder.h"
#include "web/HttpRequest.h"

using namespace Vantrel;

namespace {

class LocalHostsTest : public testing::Test {
protected:
    TestFolder folder;
    // Below the ports that the system gives to connections: other tests could take one of those between two starts. The
    // server also tries the next three.
    int port = 10'000 + getpid() % 5000 * 4;

    LocalHostsTest() { ForgetServer(); }
    ~LocalHostsTest() override {
        WaitForEnd();  // before its folder goes
        Product::Replace({});
    }
    void ForgetServer() const {
        Product product;
        product.samplePort = port;
        Product::Replace(product);
    }
    // Opens the hosts as a window of the program does.
    std::unique_ptr<LocalHosts> Open() const {
        ForgetServer();
        auto hosts = std::make_unique<LocalHosts>(folder / "server");
        hosts->Await();
        return hosts;
    }
    bool IsServerThere() const {
        Files::Descriptor running(folder / "server/running", O_RDWR);
        return running.IsOpen() && flock(running.Number(), LOCK_EX | LOCK_NB) != 0;
    }
    void WaitForEnd() const {
        while (IsServerThere()) usleep(1000);  // ends with the test's time limit at the latest
    }
};

}  // namespace

TEST_F(LocalHostsTest, WindowsShareOneServerThatEndsWithTheLast) {
    auto first = Open();
    Product product = Product::Current();
    EXPECT_EQ(product.sampleServer, "http://127.0.0.1:" + std::to_string(port));
    auto second = Open();
    EXPECT_EQ(Product::Current().signatureKeyX, product.signatureKeyX);
    first.reset();
    usleep(100'000);
    EXPECT_TRUE(IsServerThere());
    second.reset();
    WaitForEnd();

    struct stat accounts {};
    stat((folder / "server/accounts").c_str(), &accounts);
    EXPECT_EQ(accounts.st_mode & 0777, 0600u) << "the key is in it";
    auto next = Open();
    EXPECT_EQ(Product::Current().signatureKeyX, product.signatureKeyX);
    EXPECT_NE(product.signatureKeyX, Product().signatureKeyX);
}

TEST_F(LocalHostsTest, AnotherProgramMayHaveThePortAndTheNewAddressStays) {
    Files::DataFolder::Set(folder / "player");
    auto readServers = [] {
        AppData::CustomServers::Initialize();
        std::vector<String> addresses;
        for (auto& server : AppData::CustomServers::Value().Get()) addresses.push_back(server->address);
        return addresses;
    };
    auto window = Open();
    String before = Product::Current().sampleServer;
    readServers();
    AppData::CustomServers::Add(AppData::CustomServer{.address = "http://mine", .name = "Mine"});
    AppData::CustomServers::Move(0, 1);
    window.reset();
    WaitForEnd();

    std::optional<Testing::LocalServer> other(port);
    window = Open();
    String address = Product::Current().sampleServer;
    EXPECT_NE(address, before);
    EXPECT_EQ(readServers(), (std::vector<String>{"http://mine", address})) << "no dead one stays";
    window.reset();
    WaitForEnd();
    other.reset();
    window = Open();
    EXPECT_EQ(Product::Current().sampleServer, address);
    AppData::CustomServers::Add(AppData::CustomServer{.address = before, .name = "Another, at the old address"});
    EXPECT_EQ(readServers(), (std::vector<String>{"http://mine", address, before}));
}

TEST_F(LocalHostsTest, ANewcomerFindsTheSampleAndEverythingAgainAtTheNextStart) {
    for (bool isFirst : {true, false}) {
        SCOPED_TRACE(isFirst);
        auto hosts = Open();
        Device device(800, 3000);  // so high that nothing has to be scrolled
        Routing::GetScreens().startTitle = Routes::StartTitle;
        auto start = App::Main();
        auto tap = [&](const auto&... buttons) {
            ([&] {
                if constexpr (std::convertible_to<decltype(buttons), String>) device.WaitFor(buttons);
                device.Advance(1);
                device.TapOn(buttons);
            }(), ...);
        };
        tap("Tap to Start");
        if (isFirst) {
            tap("English (English)", "Next", "Harbour");
            device.WaitUntil([] { return Settings::UI::Theme.Get() != "Dark"; });  // its background has to come first
            tap("Next");
        }
        tap("Play");
        if (isFirst) tap("Cancel");  // declines the offer of more servers
        tap("Lantern Street", "Levels", "Paper Lanterns");
        device.WaitFor("Watch");
        for (int i = 0; i < 4; ++i) {
            device.Advance(1);
            device.PressKey(Loop::Key::Escape);
        }
        tap("Account");
        if (isFirst) {
            tap("Sign in with Google");
            auto page = Web::HttpRequest::Get(Loop::OpenedOutside() + "&name=Mia");
            page.Send();
            device.WaitUntil([&] { return page.IsDone(); });
            Loop::SendMessage("ReceiveDeepLink", Testing::AccountService::LinkOn(*page.Body()));
            device.WaitFor("Edit Name");
        }
        device.WaitFor("Mia");
    }
}
