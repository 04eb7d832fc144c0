#include "AppData/UserState.h"

#include "Reactivity/ReactivityUtils.h"
#include "Storage/StoreKinds.h"
#include "files/DataFolder.h"

namespace Vantrel::AppData::UserState {

struct SignedInUser {
    RECORD(SignedInUser,
        (String, token, Needed),
        (Shared<ServiceUserInfo>, userInfo, Needed))
};
RECORDS(SignedInUser)

namespace {

struct State {
    Storage::JsonStore<SignedInUser> store{Files::DataFolder::Path("AppData", "User")};
    Ref<String> token{String()};
    Ref<Shared<ServiceUserInfo>> info{Shared<ServiceUserInfo>()};
    Dep<Shared<ServiceUserProfile>> profile = Computed(info, [](Shared<ServiceUserInfo> now) {
        return now ? now->profile : nullptr;
    });
};
[[clang::no_destroy]] std::unique_ptr<State> state;

void ApplyStored() {
    auto& stored = state->store.data;
    state->token.Set(stored ? stored->token : nullptr);
    state->info.Set(stored ? stored->userInfo : nullptr);
}

void SetData(Shared<SignedInUser> user) {
    state->store.data = std::move(user);
    state->store.Save();
    ApplyStored();
}

}  // namespace

void Initialize() {
    Within app(&Lifetime::App());
    state = std::make_unique<State>();
    state->store.Load();
    ApplyStored();
}

Dep<String> Token() { return state->token; }
Dep<Shared<ServiceUserInfo>> Info() { return state->info; }
Dep<Shared<ServiceUserProfile>> Profile() { return state->profile; }

void Login(const String& token, Shared<ServiceUserInfo> userInfo) { SetData(SignedInUser{token, std::move(userInfo)}); }
void Update(Shared<ServiceUserInfo> userInfo) {
    if (auto& stored = state->store.data) SetData(SignedInUser{stored->token, std::move(userInfo)});
}
void Logout() { SetData(nullptr); }

}  // namespace Vantrel::AppData::UserState
