#include "Resources/HrqManager.h"

#include "Resources/PackagedResources.h"
#include "Resources/Repository.h"
#include "Settings/Settings.h"
#include "web/Uri.h"

namespace Vantrel::Web {

namespace Repository = AppData::Repository;

static std::string Describe(const char* what, const Core::RL& rl) {
    return Join(what, ": rl.Hash=", rl.hash, " rl.Url=", ForLog(rl.url.ViewOrEmpty())).ToStd();
}

static Task<> StorePackaged(Core::RL rl, String hash) {
    Bytes bytes = co_await AppData::PackagedResources::Get().load(hash);
    String saved = co_await Repository::Save(bytes, Files::Flush::Later);
    if (saved.IsNull()) throw Error(Describe("Failed to save", rl));
}

Task<Delivery> HrqManager::Get(Core::RL rl, Ref<float> progress, CancellationToken token) {
    token.ThrowIfCancelled();
    auto waiter = New<Waiter>();
    waiter->progress = progress;
    auto task = waiter->completion.GetTask();
    Handle<Download>& running = downloads_[rl];
    bool isNew = !running;
    if (isNew) running = New<Download>();
    auto download = running;
    download->waiters.push_back(waiter);
    if (isNew) Spawn(Run(rl, download));
    auto registration = token.Register([=, this] { Leave(rl, download, waiter); });
    co_return co_await task;
}

void HrqManager::Leave(const Core::RL& rl, const Handle<Download>& download, const Handle<Waiter>& waiter) {
    std::erase(download->waiters, waiter);
    if (download->waiters.empty()) {
        Forget(rl, download);
        download->cancellation.Cancel();
    }
    waiter->completion.TryCancel();
}

// A new download of the same locator may have begun since.
void HrqManager::Forget(const Core::RL& rl, const Handle<Download>& download) {
    auto found = downloads_.find(rl);
    if (found != downloads_.end() && found->second == download) downloads_.erase(found);
}

void HrqManager::Download::Report(float progress) {
    if (std::exchange(reported, progress) == progress) return;
    for (auto& waiter : std::vector(waiters)) {  // a copy, since an effect may make a waiter leave
        if (!waiter->progress.IsAbsent()) waiter->progress.Set(progress);
    }
}

Task<> HrqManager::Run(Core::RL rl, Handle<Download> download) {
    std::function<void(Waiter&)> finish = [](Waiter& waiter) { waiter.completion.TryCancel(); };
    try {
        Delivery delivery = co_await Resolve(rl, download);
        finish = [delivery](Waiter& waiter) { waiter.completion.TryComplete(delivery); };
    } catch (const std::exception&) {
        finish = [error = std::current_exception()](Waiter& waiter) { waiter.completion.TryFail(error); };
    } catch (const Cancelled&) {
    }
    Forget(rl, download);
    for (auto& waiter : std::exchange(download->waiters, {})) finish(*waiter);
}

// Tries one way after another: a step that fails leads to the next. Only a cancellation ends them all.
Task<Delivery> HrqManager::Resolve(Core::RL rl, Handle<Download> download) {
    bool hasUrl = !rl.url.IsNullOrEmpty();
    String hash = Repository::IsHash(rl.hash) ? rl.hash : nullptr, fallback;
    std::exception_ptr failure;

    if (hash.IsNull() && hasUrl) {
        auto known = AppData::Cache::TryGet(rl.url);
        if (known && Repository::IsHash(known->hash)) {
            fallback = known->hash;
            bool isFresh = rl.hash.IsNullOrEmpty() && !known->isExpired && !Settings::Cache::AlwaysRevalidate.Get();
            if (isFresh || co_await IsUnchanged(rl.url, *known, download)) hash = known->hash;
        }
    }
    if (!hash.IsNull() && AppData::PackagedResources::Get().hashes.contains(hash) && !Repository::Has(hash)) {
        try {
            co_await StorePackaged(rl, hash);
        } catch (const std::exception&) {
            failure = std::current_exception();
        }
    }
    if (!hash.IsNull()) {
        try {
            co_return co_await OpenFile(hash, download);
        } catch (const std::exception&) {
            failure = std::current_exception();
        }
    }
    if (hasUrl) {
        try {
            co_return co_await Fetch(rl, download);
        } catch (const std::exception&) {
            failure = std::current_exception();
        }
    }
    if (!fallback.IsNull()) {
        try {
            co_return co_await OpenFile(fallback, download);
        } catch (const std::exception&) {  // the earlier failure says more
        }
    }
    if (failure) std::rethrow_exception(failure);
    throw Error(Describe("Request failed", rl));
}

// Asks the server whether the address still delivers the known file. If so, the entry is good for another day.
Task<bool> HrqManager::IsUnchanged(String url, AppData::Cache::Found known, Handle<Download> download) {
    try {
        auto hrq = Hrq::WithHeader(Hrq::Head(url), "If-None-Match", known.eTag);
        hrq = Hrq::WithHeader(hrq, "If-Modified-Since", known.lastModified);
        co_await Send(hrq, download);
        if (hrq.Status() != 304) co_return false;
        AppData::Cache::Set(url, known.hash, known.eTag, known.lastModified);
        co_return true;
    } catch (const std::exception&) {
        co_return false;
    }
}

Task<Delivery> HrqManager::OpenFile(String hash, Handle<Download> download) {
    std::any content = co_await open_(hash, download->cancellation.Token());
    download->cancellation.Token().ThrowIfCancelled();
    download->Report(1);
    co_return Delivery{hash, content};
}

Task<Delivery> HrqManager::Fetch(Core::RL rl, Handle<Download> download) {
    auto file = std::make_shared<Repository::NewResource>(Files::Flush::Later);
    auto hrq = HttpRequest::GetInto(rl.url, file);
    try {
        co_await Send(hrq, download);
    } catch (const std::exception&) {
        if (hrq.Failure() && !Files::IsDiskError(std::current_exception())) throw Error(Describe("Failed to save", rl));
        throw;
    }
    // What cannot be opened, such as a sign-in page in place of a picture, does not replace what is known.
    Delivery delivery = co_await OpenFile(file->Hash(), download);
    AppData::Cache::Set(rl.url, delivery.hash, hrq.Header("ETag"), hrq.Header("Last-Modified"));
    co_return delivery;
}

Task<> HrqManager::Send(HttpRequest hrq, Handle<Download> download) {
    return Hrq::Send(hrq, [download](float progress) { download->Report(progress); }, download->cancellation.Token());
}

}  // namespace Vantrel::Web
