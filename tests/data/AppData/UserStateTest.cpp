#include "AppData/UserState.h"

#include <gtest/gtest.h>

#include "AppData/LoginState.h"
#include "Reactivity/ReactivityUtils.h"
#include "crypto/Crypto.h"
#include "files/Files.h"
#include "support/StoppedClock.h"
#include "support/TestFolder.h"

using namespace Vantrel;
using namespace Vantrel::AppData;

namespace {

class UserStateTest : public testing::Test {
protected:
    TestFolder folder;
    StoppedClock clock;
    ~UserStateTest() override { Lifetime::EndApp(); }

    static Shared<Core::Service::ServiceUserInfo> User(const char* name) {
        return {{Core::Service::ServiceUserProfile{"7", "0042", name, "", "", "", "", "", "", "", Array<String>{"a"}}}};
    }
};

}  // namespace

TEST_F(UserStateTest, APendingSignInIsFinishedOnceWithinFiveMinutes) {
    LoginState::Initialize();
    Crypto::SetRandomSource([](size_t count) {
        std::string bytes;
        while (bytes.size() < count) bytes += static_cast<char>(bytes.size());
        return bytes;
    });
    auto started = LoginState::Start();
    Crypto::SetRandomSource(nullptr);
    EXPECT_EQ(started.challenge, "Rx-5Q6ojxRH29y-NFlLZyIDPo5KtgFAxIFR3A-VqK-U") << "the digest of the bytes, not of their text";

    clock.Pass(5 * 60);
    LoginState::Initialize();  // the program was closed meanwhile
    std::string verifier = LoginState::TryContinue(started.state).ToStd();
    EXPECT_EQ(verifier.size(), 171u);
    EXPECT_TRUE(verifier.starts_with("AAECAwQFBgcICQoL") && verifier.ends_with("6e3x9fn8")) << verifier;
    EXPECT_FALSE(Files::ReadLatest(folder / "AppData/Login"));
    EXPECT_TRUE(LoginState::TryContinue(started.state).IsNull()) << "used up";

    for (bool isLate : {false, true}) {
        String state = LoginState::Start().state;
        if (isLate) clock.Pass(5 * 60 + 0.1);
        EXPECT_TRUE(LoginState::TryContinue(isLate ? state : String("another")).IsNull());
        EXPECT_TRUE(LoginState::TryContinue(state).IsNull()) << "a wrong answer uses it up too";
    }
}

TEST_F(UserStateTest, TheUserStaysSignedInUntilSigningOut) {
    UserState::Initialize();
    UserState::Update(User("Ann"));
    EXPECT_TRUE(UserState::Info().Get().IsNull()) << "nobody is signed in";
    std::string order;
    Watch(UserState::Token(), [&](String token) { order += "token " + ToText(token).ToStd() + " "; });
    Watch(UserState::Profile(), [&](auto profile) { order += "profile " + (profile ? profile->name.ToStd() : "") + " "; });
    UserState::Login("t", User("Ann"));
    UserState::Update(User("Anna"));

    UserState::Initialize();
    EXPECT_EQ(UserState::Token().Get(), "t");
    EXPECT_EQ(UserState::Profile().Get()->FullName(), "Anna#0042");
    UserState::Logout();
    EXPECT_TRUE(UserState::Token().Get().IsNull() && UserState::Profile().Get().IsNull());
    EXPECT_FALSE(Files::ReadLatest(folder / "AppData/User"));
    EXPECT_EQ(order, "token t profile Ann profile Anna ");
}
