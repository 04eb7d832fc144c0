#include "Details/Saving.h"

#include "AppData/Collections.h"
#include "Assets/Assets.h"
#include "Browsing/ItemViews.h"
#include "Clients/Collection/CollectionClient.h"
#include "Core/Items.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "Internationalization/ForKind.h"
#include "Internationalization/TextKeys.h"
#include "Servers/CollectionField.h"
#include "Settings/Settings.h"
#include "Storage/CollectionDataStore.h"
#include "Transformers/CollectionTransformers.h"
#include "UI/Common/Stacks.h"
#include "Web/NetworkErrors.h"
#include "Web/PopupsOfWork.h"
#include "files/DiskError.h"
#include "web/SilentHosts.h"

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;

struct ChooseCollectionRoute : Routing::StepRoute<> {
    ItemType kind;
    explicit ChooseCollectionRoute(ItemType saved) : kind(saved) {}

    Handle<Draw::Texture> MenuIcon() override { return Assets::Save; }
    Dep<String> MenuTitle() override {
        return I18n::ForKind(kind, I18n::Routes.Server.SaveInfos, [](auto& texts) { return texts.Title; });
    }
    Task<Routing::RouteContent> Setup() override {
        const auto& texts = I18n::Routes.Settings.Gameplay.FavoriteCollection;
        co_return Widgets({
            New<CollectionField>()->Title(texts.Title)->Description(texts.Description)->Value(Settings::Gameplay::FavoriteCollection)
                ->Texts(I18n::Routes.Selects.ToSave)->Id(id)->Token(token)->Router(router),
            MakeButtonRow({
                MakeButton(Assets::AngleRight, I18n::Common.Next, [this] { onNext(); }),
            }),
        });
    }
};

// Shows the item that is being copied. Leaving the screen cancels all that remain.
struct CopyingRoute : SavingRoute {
    Ref<Items> items;
    Source source;
    Ref<Item> current;
    const int count;
    int missingFiles = 0;
    CopyingRoute(Ref<Items> copied, Source from)
        : items(std::move(copied)), source(std::move(from)), current(items.Value()[0]), count(items.Value().Size()) {}

    UI::Widgets GetContent() override {
        return {New<Rows>()->PreferredHeight()->Gap(60)->ChildrenReactive(
            Computed(current, [this](const Item& now) { return MakeLoadingHead(now, source, token); }))};
    }
    Task<bool> Load() override {
        auto popups = New<Web::PopupsOfWork>(router);
        auto all = items.Get();
        try {
            auto work = CopyAll({.loading = loading, .progress = progress, .token = token, .router = popups});
            co_await popups->RunAll(KeepIfDiskFull(all, work), Message());
        } catch (const Cancelled&) {
            Spawn(popups->RunAll(KeepIfDiskFull(all, Finish()), Message()));  // also tells users who leave of a full disk
            throw;
        }
        ShowSuccess(current.Value()->GetType());
        co_return true;
    }
    MakeText Message() const {
        return [current = current] { return I18n::Routes.Server.SaveError.Description(I18n::Text(current.Value()->Title())); };
    }

    // If the disk is full, none of the copies is sure to be saved, so all items go back into the list for another attempt.
    Task<> KeepIfDiskFull(Items all, Task<> work) {
        try {
            co_await work;
        } catch (const Files::DiskError&) {
            items.Set(all);
            throw;
        }
    }
    Task<> CopyAll(Web::RequestConfig config) {
        std::exception_ptr failure;
        try {
            co_await (count == 1 ? CopyOne(items.Get()[0], config) : CopyMany(config));
        } catch (const std::exception&) {
            failure = std::current_exception();
        }
        co_await Finish();
        if (failure) std::rethrow_exception(failure);
    }

    // Asks the user only after copying everything that is available, since Cancel ends the work.
    Task<> CopyMany(Web::RequestConfig config) {
        config.progress = {};  // the bar shows the progress of all items
        FailedItems failedItems = co_await TryAll(config);
        co_await Finish();  // reports a full disk before any other question
        for (auto& item : failedItems.refused) co_await CopyOne(item, config);
        if (failedItems.outOfReach.empty()) co_return;
        current.Set(failedItems.outOfReach[0]);
        bool wantsRetry = co_await Web::WebUtils::AskToRetry(failedItems.reason, Message(), config);
        if (!wantsRetry) std::rethrow_exception(failedItems.reason);
        for (auto& item : failedItems.outOfReach) co_await CopyOne(item, config);
    }
    struct FailedItems {
        std::vector<Item> refused;  // perhaps only because the user has to sign in
        std::vector<Item> outOfReach;
        std::exception_ptr reason;  // why outOfReach has failed
    };
    // When a file never arrives, its host is taken to be down, and no more is requested from it. The items that were skipped
    // for this reason get a second pass, and further ones for as long as a pass gets anywhere.
    Task<FailedItems> TryAll(Web::RequestConfig config) {
        config.router = nullptr;
        FailedItems failedItems;
        auto untried = items.Get().Items();
        for (size_t pass = 0, reachedItems = 0; !untried.empty() && (pass < 2 || reachedItems > 0); ++pass) {
            reachedItems = untried.size();
            auto skippedRequests = Web::RememberSilentHosts();
            for (auto& item : std::exchange(untried, {})) {
                int skippedBefore = *skippedRequests;
                try {
                    co_await CopyOne(item, config);
                } catch (const Files::DiskError&) {
                    throw;
                } catch (const Web::ConnectionException&) {
                    --reachedItems;
                    (*skippedRequests == skippedBefore ? failedItems.outOfReach : untried).push_back(item);
                    failedItems.reason = std::current_exception();
                } catch (const std::exception&) {
                    failedItems.refused.push_back(item);
                    LogException(std::current_exception());
                }
            }
        }
        failedItems.outOfReach.insert(failedItems.outOfReach.begin(), untried.begin(), untried.end());
        co_return failedItems;
    }
    Task<> CopyOne(Item item, Web::RequestConfig config) {
        current.Set(item);
        missingFiles += co_await Copy(item, config);
        auto remaining = items.Get().Items();
        std::erase(remaining, item);
        items.Set(remaining);
        if (config.progress.IsAbsent()) progress.Set(1 - static_cast<float>(remaining.size()) / static_cast<float>(count));
    }
    // Returns how many of the item's files are missing.
    virtual Task<int> Copy(Item item, Web::RequestConfig config) = 0;
    virtual Task<> Finish() = 0;
    virtual void ShowSuccess(ItemType kind) = 0;

protected:
    template <class Texts> void ShowSuccess(ItemType kind, const Texts& group) {
        auto whole = I18n::ForKind(kind, group, [](auto& texts) { return texts.Success.Title; });
        auto partial = I18n::ForKind(kind, group, [](auto& texts) { return texts.Partial.Title; });
        if (missingFiles == 0) router->ShowSuccess(whole);
        else router->ShowSuccess([partial, missing = ToText(missingFiles)] { return partial(missing); });
    }
};

struct SaverRoute final : CopyingRoute {
    Storage::CollectionDataStore store;
    SaverRoute(const String& collection, Ref<Items> saved, Source from)
        : CopyingRoute(std::move(saved), std::move(from)), store(collection) {}

    Task<int> Copy(Item item, Web::RequestConfig config) override {
        return Transformers::SaveItem(item, source, store, config);
    }
    Task<> Finish() override {
        co_await store.Finish();
        co_await AppData::Collections::Finish();  // the collection may be new
    }
    void ShowSuccess(ItemType kind) override { CopyingRoute::ShowSuccess(kind, I18n::Routes.Server.Savers); }
};

struct UpdaterRoute final : CopyingRoute {
    using CopyingRoute::CopyingRoute;
    Handle<Clients::CollectionClient> Collection() const { return source.As<Clients::CollectionClient>(); }

    Task<int> Copy(Item item, Web::RequestConfig config) override {
        return Transformers::UpdateItem(item, Collection(), config);
    }
    Task<> Finish() override { return Collection()->store.Finish(); }
    void ShowSuccess(ItemType kind) override { CopyingRoute::ShowSuccess(kind, I18n::Routes.Server.Updaters); }
};

}  // namespace

Handle<Routing::StepRoute<>> ChooseCollection(ItemType kind) { return New<ChooseCollectionRoute>(kind); }
Handle<SavingRoute> SaveItems(String collectionId, Ref<Items> items, Source source) {
    return New<SaverRoute>(std::move(collectionId), std::move(items), std::move(source));
}
Handle<SavingRoute> UpdateItems(Ref<Items> items, Source collection) {
    return New<UpdaterRoute>(std::move(items), std::move(collection));
}

}  // namespace Vantrel::Routes
