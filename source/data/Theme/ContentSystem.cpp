#include "Theme/ContentSystem.h"

#include "Clients/ContentClient.h"
#include "Reactivity/ReactivityUtils.h"
#include "Storage/StoreKinds.h"
#include "base/Frame.h"
#include "files/DataFolder.h"

namespace Vantrel::Content::ContentSystem {

using Core::Content::ContentInfo, Core::Content::ContentTheme;

struct ContentCache {
    RECORD(ContentCache,
        (Shared<ContentInfo>, info, Optional),
        (String, eTag, Optional))
};
RECORDS(ContentCache)

namespace {

struct State {
    Storage::JsonStore<ContentCache> store{Files::DataFolder::Path("Content", "Cache")};
    Ref<Shared<ContentInfo>> info{Shared<ContentInfo>()};
    Dep<std::optional<SemVer>> version;
    Dep<Array<Shared<ContentTheme>>> themes;
    std::optional<Task<>> firstUpdate;
    bool isFirstUpdateUsed = false;
};
[[clang::no_destroy]] std::unique_ptr<State> state;

void ApplyStored() {
    auto& stored = state->store.data;
    state->info.Set(stored ? stored->info : nullptr);
}

void SetData(Shared<ContentCache> data) {
    state->store.data = std::move(data);
    state->store.Save();
    ApplyStored();
}

}  // namespace

void Initialize() {
    Within app(&Lifetime::App());
    state = std::make_unique<State>();
    state->store.Load();
    ApplyStored();
    state->version = Computed(state->info, [](Shared<ContentInfo> info) {
        return info ? SemVer::TryParse(info->version) : std::nullopt;
    });
    state->themes = Computed(state->info, [](Shared<ContentInfo> info) {
        return info ? info->themes : Array<Shared<ContentTheme>>(std::vector<Shared<ContentTheme>>());
    });
    state->firstUpdate = UpdateContent({});
}

Dep<Shared<ContentInfo>> Info() { return state->info; }
Dep<std::optional<SemVer>> Version() { return state->version; }
Dep<Array<Shared<ContentTheme>>> Themes() { return state->themes; }
Shared<ContentTheme> FindTheme(const String& look) {
    for (auto& theme : Themes().Get()) {
        if (Join("theme-", theme->name) == look) return theme;
    }
    return nullptr;
}

Task<> UpdateContent(Web::RequestConfig config) {
    String eTag = state->store.data ? state->store.data->eTag : nullptr;
    if (!eTag.IsNullOrEmpty() && co_await Clients::ContentClient::IsInfoCacheValid(eTag, config)) co_return;
    auto [info, newETag] = co_await Clients::ContentClient::GetInfo(config);
    SetData(ContentCache{info, newETag});
}

Task<> CheckVersion(CancellationToken token) {
    if (state->isFirstUpdateUsed) co_return co_await UpdateContent({.token = token});
    co_await Frame::Until([] { return state->firstUpdate->IsDone(); }, token);
    state->isFirstUpdateUsed = true;
}

}  // namespace Vantrel::Content::ContentSystem
