#include "Core/Server/ServerInfo.h"

#include "Json/RecordTable.h"

namespace Vantrel::Core::Server {

RECORDS(ServerInfoAuthenticationButton, ServerInfoConfigurationButton, ServerInfoItemButton, ServerConfiguration, ServerInfo)

// The type of a button for items is their kind. All of these are read as one record, which keeps the kind as a member.
const Json::RecordTable& ServerInfoButton::Table() {
    static const Json::RecordTable& table = [] -> auto& {
        std::vector<Json::RecordTable::KindOfRecord> kinds{
            {"authentication", ServerInfoAuthenticationButton::Table}, {"configuration", ServerInfoConfigurationButton::Table}};
        for (auto type : ItemTypeUtils::Values()) {
            kinds.push_back({ItemTypeUtils::ToString(type).ToStd(), ServerInfoItemButton::Table});
        }
        return Json::TableOfKinds<ServerInfoButton>("type", std::move(kinds));
    }();
    return table;
}

}  // namespace Vantrel::Core::Server
