#include "Core/Server/ServerItems.h"

#include "Core/Package/PackageInfo.h"
#include "Core/Server/ServerAuthenticate.h"
#include "Core/Server/ServerItemActions.h"
#include "Core/Server/ServerItemCommunity.h"
#include "Core/Server/ServerLevelResult.h"
#include "Core/Server/ServerRoom.h"
#include "Json/RecordTable.h"

namespace Vantrel::Core {

namespace Server {
RECORDS(ServerItemSection, ServerItemInfo, ServerItemList, ServerItemDetails)
RECORDS(ServerCreateItem::Request, ServerCreateItem::Response, ServerUploadItem::Response, ServerSubmitItemAction::Response,
    ServerUploadItemAction::Response)
RECORDS(ServerItemCommunityComment, ServerItemCommunityInfo, ServerItemCommunityCommentList,
    ServerSubmitItemCommunityAction::Response, ServerUploadItemCommunityAction::Response)
RECORDS(ServerItemLeaderboard, ServerItemLeaderboardRecord, ServerItemLeaderboardDetails, ServerItemLeaderboardRecordList,
    ServerItemLeaderboardRecordDetails)
RECORDS(ServerLevelResultInfo::Response, ServerSubmitLevelResult::Request, ServerSubmitLevelResult::Response,
    ServerUploadLevelResult::Response)
RECORDS(ServerAuthenticate::Response)
RECORDS(ServerCreateRoom::Request, ServerCreateRoom::Response, ServerJoinRoom::Response)
}  // namespace Server

namespace Package {
RECORDS(PackageInfo)
}  // namespace Package

}  // namespace Vantrel::Core
