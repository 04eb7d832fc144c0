#include "Debugging/DebugRouteUtils.h"

#include "Assets/Assets.h"
#include "Devices/FileUtils.h"
#include "I18n/Common.h"
#include "Json/Json.h"
#include "Storage/TempContainer.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"
#include "base/WallClock.h"
#include "base/Workers.h"
#include "files/Files.h"
#include "files/Gzip.h"

namespace Vantrel::Runtimes {

using namespace UI::Common;

static Task<> Export(Handle<Routing::Router> router, CancellationToken token, std::vector<Shared<PerformanceData>> tables) {
    TempContainer folder;
    String name = Join("PerformanceData-", WallClock::ToFileName(WallClock::UnixMilliseconds()), ".json.gz");
    std::string path = folder.GetPath(name);
    Array document(std::move(tables));
    co_await RunOnWorker([path, document] { Files::Write(path, Files::Gzip(Json::Serialize(document))); });
    bool isSaved = co_await FileUtils::PickFileForExport(path, router, token);
    if (!isSaved) throw Error("Failed to pick: path=" + path);
}

Handle<UI::Widget> DebugRouteUtils::CreatePerformanceDataRow(
    Handle<Routing::Router> router, CancellationToken token, const DebugSystem& debug) {
    return New<Cols>()->Height(60)->Children({
        New<Lbl>()->Text("Performance Data")->Alignment(Text::Anchor::MiddleLeft),
        New<ImgLblBtn>()->Icon(Assets::Export.Get())->Title(I18n::Common.Export)->Enabled(debug.RecordsPerformance())
            ->OnClick([=, &debug] { return Export(router, token, debug.CreatePerformanceData()); }),
    });
}

}  // namespace Vantrel::Runtimes
