#include "Settings/Maintenance.h"

#include "Assets/Assets.h"
#include "I18n/Routes.h"
#include "Resources/Cache.h"
#include "Resources/Repository.h"
#include "Resources/RepositoryWhitelist.h"
#include "Routing/Layout.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Loading.h"
#include "UI/Common/Texts.h"
#include "Values/Formatting.h"
#include "base/Workers.h"

namespace Vantrel::Routes {
namespace {

using namespace AppData;
using namespace UI::Common;

struct ManageCacheRoute : Routing::Route {
    Handle<Draw::Texture> MenuIcon() override { return Assets::Cache; }
    Dep<String> MenuTitle() override { return I18n::Routes.ManageCache.Title; }

    Task<Routing::RouteContent> Setup() override {
        const auto& texts = I18n::Routes.ManageCache;
        auto count = Computed(Cache::Count(), [](int now) { return ToText(now); });
        co_return Sections({
            {Assets::Cache.Get(), texts.Cache.Title, {
                New<TxtV>()->Text(texts.Cache.Description),
                New<TxtV>()->Text(texts.Cache.Count(count)),
            }},
            {Assets::Expire.Get(), texts.ExpireCache.Title, {
                New<TxtV>()->Text(texts.ExpireCache.Description),
                MakeButton(Assets::Expire, texts.ExpireCache.Expire, [this] {
                    const auto& words = I18n::Routes.ManageCache.ExpireCache;
                    return Confirm(words.ExpireConfirmation.Description, Cache::Expire, words.Success.Title);
                }),
            }},
            {Assets::Delete.Get(), texts.DeleteCache.Title, {
                New<TxtV>()->Text(texts.DeleteCache.Description),
                MakeButton(Assets::Delete, texts.DeleteCache.Delete, [this] {
                    const auto& words = I18n::Routes.ManageCache.DeleteCache;
                    return Confirm(words.DeleteConfirmation.Description, Cache::Delete, words.Success.Title);
                }),
            }},
        });
    }

    Task<> Confirm(I18n::PlainText question, void (*act)(), I18n::PlainText success) {
        if (!co_await router->ShowConfirmation([=] { return question; }, token)) co_return;
        act();
        router->ShowSuccess([=] { return success; });
    }
};

// A worker's progress through the repository's files.
struct Walk {
    std::atomic<int> done = 0, total = 0, failed = 0;
    std::atomic<int64_t> size = 0;
};
using Visit = std::function<void(const Files::Entry& file, Walk& walk)>;

// Failures are counted and logged, and the walk goes on.
void Attempt(Walk& walk, const std::function<void()>& step) {
    try {
        step();
    } catch (const std::exception& error) {
        ++walk.failed;
        Log(LogLevel::Warning, error.what());
    }
}

Task<> StartWalk(std::shared_ptr<Walk> walk, Visit visit, CancellationToken token) {
    return RunOnWorker([=](const CancellationToken& workerToken) {
        Attempt(*walk, [&] {
            for (auto& file : Files::List(Repository::GetPath().ToStd())) {
                if (workerToken.IsCancelled()) return;
                ++walk->total;
                Attempt(*walk, [&] { visit(file, *walk); });
            }
        });
    }, token);
}

// Logs the end even if the user has left the screen, which cancels the walk.
Task<> LogEnd(Task<> work, const char* format, std::shared_ptr<Walk> walk, CancellationToken token) {
    co_await work;
    const char* status = token.IsCancelled() ? "cancelled" : walk->failed > 0 ? "faulted" : "succeeded";
    Log(LogLevel::Log, Format(format, status, walk->done.load(), walk->total.load()));
}

struct ManageRepositoryRoute : Routing::Route {
    Ref<int64_t> size{0};
    Ref<bool> isMeasuring{true};

    Handle<Draw::Texture> MenuIcon() override { return Assets::Repository; }
    Dep<String> MenuTitle() override { return I18n::Routes.ManageRepository.Title; }

    Task<Routing::RouteContent> Setup() override {
        const auto& texts = I18n::Routes.ManageRepository;
        OnMounted([this] { return MeasureSize(); });
        co_return Sections({
            {Assets::Repository.Get(), texts.Repository.Title, {
                New<TxtV>()->Text(texts.Repository.Description),
                New<Cols>()->Main(UI::Alignment::Start)->Height(40)->Children({
                    New<TxtH>()->Text(texts.Repository.Size(Computed(size, Formatting::ToSize)))->Alignment(Text::Anchor::MiddleLeft),
                    New<Loading>()->Width(40)->Height(40)->Margin(20, 0, 0, 0)->ShownWhile(isMeasuring),
                }),
            }},
            {Assets::Repair.Get(), texts.RepairRepository.Title, {
                New<TxtV>()->Text(texts.RepairRepository.Description),
                MakeButton(Assets::Repair, texts.RepairRepository.Repair, [this] { return Repair(); }),
            }},
            {Assets::Delete.Get(), texts.DeleteRepository.Title, {
                New<TxtV>()->Text(texts.DeleteRepository.Description),
                MakeButton(Assets::Delete, texts.DeleteRepository.Delete, [this] { return Delete(); }),
            }},
        });
    }

    Task<> MeasureSize() {
        auto walk = std::make_shared<Walk>();
        auto work = StartWalk(walk, [](const Files::Entry& file, Walk& counts) { counts.size += file.size; }, token);
        while (!work.IsDone()) {
            size.Set(walk->size);
            co_await Frame::Next(token);
        }
        size.Set(walk->size);
        isMeasuring.Set(false);
    }

    Task<> Repair() {
        const auto& texts = I18n::Routes.ManageRepository.RepairRepository;
        auto repair = [](const Files::Entry& file, Walk& walk) { walk.done += Repository::Repair(file.name); };
        return Run(texts.Loading, "Repaired repository: status={0} repaired={1} total={2}", repair, texts.Success.Title);
    }

    Task<> Delete() {
        const auto& texts = I18n::Routes.ManageRepository.DeleteRepository;
        const auto& question = I18n::Routes.ManageRepository.DeleteRepository.Confirmation.Description;
        if (!co_await router->ShowConfirmation(question, token)) co_return;
        ShowCounts(texts.Loading, Walk());
        auto kept = co_await Load(RepositoryWhitelist::GetWhitelist);
        auto deleteFile = [kept](const Files::Entry& file, Walk& walk) {
            if (kept.contains(file.name)) return;
            Files::Delete(Repository::GetPath().ToStd() + "/" + file.name);
            ++walk.done;
        };
        co_await Run(texts.Loading, "Deleted repository: status={0} deleted={1} total={2}", deleteFile, texts.Success.Title);
    }

    // Visits all files while the loading text shows how many are done.
    Task<> Run(I18n::FormatText<1> text, const char* log, Visit visit, I18n::PlainText success) {
        auto walk = std::make_shared<Walk>();
        co_await Load([=, this] {
            return ShowProgress(text, walk, LogEnd(StartWalk(walk, visit, token), log, walk, token));
        });
        if (token.IsCancelled()) co_return;
        if (walk->failed == 0) router->ShowSuccess([=] { return success; });
        layout->Refresh();
    }
    Task<> ShowProgress(I18n::FormatText<1> text, std::shared_ptr<Walk> walk, Task<> work) {
        while (!work.IsDone()) {
            ShowCounts(text, *walk);
            co_await Frame::Next(token);
        }
        co_await work;
    }
    void ShowCounts(const I18n::FormatText<1>& text, const Walk& walk) {
        loading.Set(Format(text.Value(), Format("{0}/{1}", walk.done.load(), walk.total.load())));
    }
};

}  // namespace

Handle<Routing::Route> ManageCache() { return New<ManageCacheRoute>(); }
Handle<Routing::Route> ManageRepository() { return New<ManageRepositoryRoute>(); }

}  // namespace Vantrel::Routes
