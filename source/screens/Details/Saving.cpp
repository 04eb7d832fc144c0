#include "Details/Saving.h"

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

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;

struct SaveInfoRoute : Routing::StepRoute<> {
    ItemType kind;
    explicit SaveInfoRoute(ItemType saved) : kind(saved) {}

    Handle<Draw::Texture> MenuIcon() override { return Assets::Save; }
    Dep<String> MenuTitle() override {
        return I18n::ForKind(kind, I18n::Routes.Server.SaveInfos, [](auto& texts) { return texts.Title; });
    }
    Task<Routing::RouteContent> Setup() override {
        const auto& texts = I18n::Routes.Settings.Gameplay.FavoriteCollection;
        co_return Widgets({
            New<CollectionField>()->Title(texts.Title)->Description(texts.Description)->Value(Settings::Gameplay::FavoriteCollection)
                ->Texts(I18n::Routes.Selects.ToSave)->Id(id)->Token(token)->Router(router),
            New<Cols>()->Main(UI::Alignment::End)->Height(60)->Children({
                MakeButton(Assets::AngleRight, I18n::Common.Next, [this] { onNext(); }),
            }),
        });
    }
};

// Shows the item while it is copied.
struct CopyingRoute : SavingRoute {
    Shared<Core::IItem> item;
    Source source;
    Handle<Web::PopupsOfWork> popups;
    CopyingRoute(Shared<Core::IItem> copied, Source from, Handle<Web::PopupsOfWork> ofAll)
        : item(std::move(copied)), source(std::move(from)), popups(std::move(ofAll)) {}

    UI::Widgets GetContent() override { return ShowAtWork(item, source, token); }
    // The collection is written only when the whole item is there.
    Task<bool> Load() override {
        if (!popups) popups = New<Web::PopupsOfWork>(router);
        auto failure = [title = item->Title()] { return I18n::Routes.Server.SaveError.Description(I18n::Text(title)); };
        co_await popups->RunPart(Copy({.loading = loading, .progress = progress, .token = token, .router = popups}), failure);
        router->ShowSuccess(Success());
        co_return true;
    }
    virtual Task<> Copy(Web::RequestConfig config) = 0;
    virtual I18n::PlainText Success() const = 0;
};

struct SaverRoute final : CopyingRoute {
    Storage::CollectionDataStore store;
    SaverRoute(const String& collection, Shared<Core::IItem> saved, Source from, Handle<Web::PopupsOfWork> ofAll)
        : CopyingRoute(std::move(saved), std::move(from), std::move(ofAll)), store(collection) {}

    Task<> Copy(Web::RequestConfig config) override {
        co_await Transformers::SaveItem(item, source, store, config);
        co_await store.Finish();
    }
    I18n::PlainText Success() const override {
        return I18n::ForKind(item->GetType(), I18n::Routes.Server.Savers, [](auto& texts) { return texts.Success.Title; });
    }
};

struct UpdaterRoute final : CopyingRoute {
    using CopyingRoute::CopyingRoute;
    Task<> Copy(Web::RequestConfig config) override {
        auto collection = source.As<Clients::CollectionClient>();
        co_await Transformers::UpdateItem(item, collection, config);
        co_await collection->store.Finish();
    }
    I18n::PlainText Success() const override {
        return I18n::ForKind(item->GetType(), I18n::Routes.Server.Updaters, [](auto& texts) { return texts.Success.Title; });
    }
};

}  // namespace

Handle<Routing::StepRoute<>> SaveInfo(ItemType kind) { return New<SaveInfoRoute>(kind); }
Handle<SavingRoute> SaveItem(String collectionId, Shared<Core::IItem> item, Source source, Handle<Web::PopupsOfWork> popups) {
    return New<SaverRoute>(std::move(collectionId), std::move(item), std::move(source), std::move(popups));
}
Handle<SavingRoute> UpdateItem(Shared<Core::IItem> item, Source collection, Handle<Web::PopupsOfWork> popups) {
    return New<UpdaterRoute>(std::move(item), std::move(collection), std::move(popups));
}

}  // namespace Vantrel::Routes
