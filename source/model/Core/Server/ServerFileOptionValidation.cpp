#include "Core/Server/ServerFileOptionValidation.h"

#include "Json/RecordTable.h"

namespace Vantrel::Core::Server {

RECORDS(ServerFileOptionValidationFile, ServerFileOptionValidationImage, ServerFileOptionValidationAudio,
    ServerFileOptionValidationZip, ServerFileOptionValidationJson)

// Several texts stand for one kind of record, which keeps its text as a member.
const Json::RecordTable& ServerFileOptionValidation::Table() {
    constexpr auto File = ServerFileOptionValidationFile::Table, Image = ServerFileOptionValidationImage::Table,
        Audio = ServerFileOptionValidationAudio::Table, Zip = ServerFileOptionValidationZip::Table,
        Json = ServerFileOptionValidationJson::Table;
    static const Json::RecordTable& table = Vantrel::Json::TableOfKinds<ServerFileOptionValidation>("type", {
        {"file", File},
        {"image", Image},
        {"audio", Audio},
        {"zip", Zip},
        {"serverBanner", Image},
        {"postThumbnail", Image},
        {"playlistThumbnail", Image},
        {"levelCover", Image},
        {"levelBgm", Audio},
        {"levelPreview", Audio},
        {"levelData", Json},
        {"skinThumbnail", Image},
        {"skinData", Json},
        {"skinTexture", Image},
        {"backgroundThumbnail", Image},
        {"backgroundImage", Image},
        {"backgroundData", Json},
        {"backgroundConfiguration", Json},
        {"effectThumbnail", Image},
        {"effectData", Json},
        {"effectAudio", Zip},
        {"particleThumbnail", Image},
        {"particleData", Json},
        {"particleTexture", Image},
        {"engineThumbnail", Image},
        {"enginePlayData", Json},
        {"engineWatchData", Json},
        {"enginePreviewData", Json},
        {"engineTutorialData", Json},
        {"engineRom", File},
        {"engineConfiguration", Json},
        {"replayData", Json},
        {"replayConfiguration", Json},
        {"roomCover", Image},
        {"roomBgm", Audio},
        {"roomPreview", Audio},
    });
    return table;
}

}  // namespace Vantrel::Core::Server
