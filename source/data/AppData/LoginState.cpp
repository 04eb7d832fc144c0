#include "AppData/LoginState.h"

#include "Storage/StoreKinds.h"
#include "Values/Base64Url.h"
#include "base/WallClock.h"
#include "crypto/Crypto.h"
#include "files/DataFolder.h"

namespace Vantrel::AppData::LoginState {

struct PendingLogin {
    RECORD(PendingLogin,
        (int64_t, time, Needed),  // when it was begun, as a file time
        (String, state, Needed),
        (String, verifier, Needed))
    bool IsExpired() const { return WallClock::FileTime() - time > 5 * 60 * WallClock::FileTimePerSecond; }
};
RECORDS(PendingLogin)

[[clang::no_destroy]] static std::unique_ptr<Storage::JsonStore<PendingLogin>> store;

static void Set(Shared<PendingLogin> pending) {
    store->data = std::move(pending);
    store->Save();
}

void Initialize() {
    store = std::make_unique<Storage::JsonStore<PendingLogin>>(Files::DataFolder::Path("AppData", "Login"));
    store->Load();
}

// The service decodes the verifier and hashes its bytes; the usual standard would hash its text.
Started Start() {
    String state = Crypto::NewGuid();
    std::string secret = Crypto::RandomBytes(128);
    Set(PendingLogin{WallClock::FileTime(), state, Base64Url::Escape(Crypto::ToBase64(secret))});
    return {state, Base64Url::Escape(Crypto::ToBase64(Crypto::Sha256(secret)))};
}

String TryContinue(const String& state) {
    auto pending = store->data;
    Set(nullptr);
    return pending && !pending->IsExpired() && pending->state == state ? pending->verifier : nullptr;
}

}  // namespace Vantrel::AppData::LoginState
