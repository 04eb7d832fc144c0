#include <gtest/gtest.h>

#include "Core/Service/ServiceAccount.h"
#include "Core/Service/ServiceAuthenticate.h"
#include "Json/Json.h"
#include "Json/Validator.h"
#include "base/WallClock.h"
#include "support/Errors.h"

using namespace Vantrel;
using namespace Vantrel::Core::Service;

namespace {

const std::string Profile =
    R"({"id":"7","handle":"0042","name":"Ann","avatarType":"default","avatarForegroundType":"hat","avatarForegroundColor":"#ff0000",)"
    R"("avatarBackgroundType":"default","avatarBackgroundColor":"","bannerType":"none","aboutMe":"","favorites":["a","b"]})";

std::string With(std::string json, const std::string& old, const std::string& now) { return json.replace(json.find(old), old.size(), now); }

template <class T> std::string FaultOf(const std::string& json) {
    return ErrorOf([&] { Validator::Validate(Json::Deserialize<T>(json)); });
}

}  // namespace

TEST(ServiceRecords, AProfileIsReadWholeOrNotAtAll) {
    auto profile = Json::Deserialize<ServiceUserProfile>(With(Profile, "{", R"({"fullName":"x",)"));
    EXPECT_EQ(profile->FullName(), "Ann#0042");
    EXPECT_EQ(profile->ParsedAvatarForegroundColor(), (Color{1, 0, 0, 1}));
    EXPECT_EQ(profile->ParsedAvatarBackgroundColor(), (Color{1, 1, 1, 1}));
    EXPECT_EQ(ServiceUserProfile{}.ParsedAvatarForegroundColor(), (Color{0, 0, 0.125f, 1}));
    EXPECT_EQ(Json::Serialize(profile), Profile);

    EXPECT_NE(FaultOf<ServiceUserProfile>(With(Profile, R"("aboutMe":"",)", "")), "");
    std::string info = "{\"profile\":" + Profile + "}";
    EXPECT_EQ(FaultOf<ServiceUserInfo>(info), "");
    EXPECT_EQ(FaultOf<ServiceUserInfo>(With(info, R"("b")", "null")), "$.Profile.Favorites[1] is null");
    EXPECT_EQ(FaultOf<ServiceUserInfo>(With(info, R"("0042")", "null")), "$.Profile.Handle is null");
}

TEST(ServiceRecords, TheAnswerToASignInIsOfThreeKinds) {
    std::string success = R"({"userInfo":{"profile":)" + Profile + R"(},"token":"t","created":true,"type":"success"})";
    auto answer = Json::Deserialize<ServiceLogin::Response>(success).As<ServiceLogin::SuccessResponse>();
    EXPECT_TRUE(answer->created);
    EXPECT_EQ(answer->userInfo->profile->name, "Ann");
    EXPECT_TRUE(Json::Deserialize<ServiceLogin::Response>(R"({"type":"banned","until":3})").As<ServiceLogin::BannedResponse>());

    EXPECT_EQ(FaultOf<ServiceLogin::Response>(With(success, R"("t")", "null")), "$.Token is null");
    for (auto& [old, now] : {std::pair(R"(,"type":"success")", ""), {"success", "other"}, {R"(,"created":true)", ""}}) {
        EXPECT_NE(FaultOf<ServiceLogin::Response>(With(success, old, now)), "") << old;
    }
}

TEST(ServiceRecords, StatementsAreHeldAgainstTheClock) {
    int64_t now = 1'700'000'000'000;
    WallClock::Set([=] { return WallClock::FileTimeFromUnix(now); });
    const char* late = "$.Time is out of range";
    for (auto [time, fault] : std::initializer_list<std::pair<int64_t, const char*>>{{now - 599'000, ""}, {now + 599'000, ""},
             {now - 600'000, late}, {now + 600'000, late}, {INT64_MAX, late}, {INT64_MIN, late}}) {
        EXPECT_EQ(FaultOf<ServiceAuthenticate::Response>("{\"time\":" + std::to_string(time) + "}"), fault) << time;
    }
    WallClock::Set(nullptr);

    std::string statement = R"({"type":"authenticateMultiplayer","address":"a","room":"r","time":0,"userProfile":)" + Profile + "}";
    EXPECT_EQ(FaultOf<ServiceAuthenticateMultiplayer::Response>(statement), "");
    EXPECT_EQ(FaultOf<ServiceAuthenticateMultiplayer::Response>(With(statement, "authenticateM", "AuthenticateM")), "$.Type is invalid");
}
