#include "Logging/AnalyticsSystem.h"

#include <gtest/gtest.h>

#include "AppData/UserState.h"
#include "Settings/Settings.h"
#include "Settings/SettingsSystem.h"
#include "Theme/ContentSystem.h"
#include "support/MakersHosts.h"

using namespace Vantrel;
using namespace Vantrel::Analytics;

namespace {

struct Source : Clients::ServerClient {
    explicit Source(Shared<Core::VL> place) : ServerClient("", ""), vl(place) {}
    Shared<Core::VL> vl;
    Shared<Core::VL> GetVL() const override { return vl; }
};

}  // namespace

TEST(Analytics, WhoUsesTheProgramAndWhatIsOpened) {
    MakersHosts hosts;
    AppData::UserState::Initialize();
    Content::ContentSystem::Initialize();
    Settings::SettingsSystem::Initialize();
    AnalyticsSystem::Initialize();
    auto& recorded = AnalyticsSystem::GetRecorded();
    EXPECT_TRUE(recorded.userId.IsNull());
    using Core::Service::ServiceUserInfo, Core::Service::ServiceUserProfile;
    AppData::UserState::Login("t", ServiceUserInfo{ServiceUserProfile{.id = "7"}});
    EXPECT_EQ(recorded.userId, "7");
    AppData::UserState::Logout();
    EXPECT_TRUE(recorded.userId.IsNull());
    Settings::UI::Theme.Set("Light");
    EXPECT_EQ(recorded.properties, (OrderedMap<String, String>{{"localization_str", "en"}, {"theme_str", "Light"}}));

    using Core::VL, Core::ServerType;
    for (auto& [place, text] : {std::pair(Shared<VL>(VL{ServerType::CustomServer, "http://h"}), String("CustomServer")),
             {VL{ServerType::Collection, "id"}, "Collection"}, {nullptr, nullptr}}) {
        AnalyticsSystem::LogViewServerItemRouteEvent("ServerItemList", New<Source>(place), Core::ItemType::Level);
        auto& event = recorded.events.back();
        EXPECT_EQ(event.name, "view_route");
        std::vector<std::pair<String, String>> parameters{
            {"route_str", "ServerItemList"}, {"server_type_str", text}, {"item_type_str", "Level"}};
        EXPECT_EQ(event.parameters, parameters);
    }
}
