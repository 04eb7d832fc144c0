#include "Servers/CollectionEditors.h"

#include "Assets/Assets.h"
#include "Fields/FileField.h"
#include "Fields/TextFields.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "I18n/Web.h"
#include "Internationalization/TextKeys.h"
#include "Resources/Repository.h"
#include "Routing/Layout.h"
#include "UI/Common/Stacks.h"
#include "crypto/Crypto.h"

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;
using namespace UI::Common::Fields;
using AppData::Collection;

// The values that the user is editing.
struct Draft {
    Ref<String> name, description;
    Ref<ChosenFile> banner;

    Draft(const String& shownName, const String& descriptionText, const String& bannerHash)
        : name(shownName), description(descriptionText.IsNull() ? "" : descriptionText),
          banner(ChosenFile{bannerHash.IsNull() ? "" : bannerHash, nullptr}), initial_(Content()) {}

    Handle<UI::Widget> MakeFields(bool isNew, const Handle<Routing::Router>& router, const CancellationToken& token) const {
        const auto& texts = I18n::Routes.CreateCollection;
        return New<Rows>()->PreferredHeight()->Gap(20)->Children({
            New<TxtInputField>()->Title(texts.Name.Title)->Description(texts.Name.Description)->Expanded(isNew)->Value(name)
                ->DefaultValue(name.Value())->Icon(Assets::Collection.Get())->Placeholder(texts.Name.Placeholder)->CharacterLimit(64),
            New<TxtAreaField>()->Title(texts.Description.Title)->Description(texts.Description.Description)->Value(description)
                ->DefaultValue(description.Value())->Placeholder(texts.Description.Placeholder)->CharacterLimit(1024),
            New<FileField>()->Title(texts.Banner.Title)->Description(texts.Banner.Description)->Value(banner)
                ->DefaultValue(banner.Get().name)->Validation(ServerBanner())->Token(token)->Router(router),
        });
    }
    static Shared<Core::Server::ServerFileOptionValidation> ServerBanner() {
        Core::Server::ServerFileOptionValidationImage image;
        image.type = "serverBanner";
        return image;
    }
    String Description() const { return description.Get().IsBlank() ? String() : description.Value(); }
    bool IsChanged() const { return Content() != initial_; }
    // Copies only what the user has changed: another screen may have changed the rest meanwhile. A new banner is left out,
    // since its file has to be stored first.
    void CopyChangesTo(Collection& collection) const {
        auto& [initialName, initialDescription, initialBanner] = initial_;
        if (name.Get() != initialName) collection.name = name.Value();
        if (description.Get() != initialDescription) collection.description = Description();
        if (banner.Get() != initialBanner && !banner.Get().bytes) collection.bannerHash = banner.Get().name;
    }

private:
    std::tuple<String, String, ChosenFile> Content() const { return {name.Get(), description.Get(), banner.Get()}; }
    std::tuple<String, String, ChosenFile> initial_;
};

Task<> TellOfFullDisk(Handle<Routing::Router> router) {
    return router->ShowErrorCancel([]() -> Dep<String> { return I18n::Web.DiskError; });
}

struct CreateCollectionRoute : Routing::Form<Routing::StepRoute<Collection>> {
    Draft draft{"", "", ""};

    Handle<Draw::Texture> MenuIcon() override { return Assets::Plus; }
    Dep<String> MenuTitle() override { return I18n::Routes.CreateCollection.Title; }

    Task<Routing::RouteContent> Setup() override {
        auto hasName = Computed(draft.name, [](const String& now) { return !now.IsNullOrEmpty(); });
        co_return Widgets({
            draft.MakeFields(true, router, token),
            MakeButtonRow({
                New<ImgLblBtn>()->Icon(Assets::AngleRight.Get())->Title(I18n::Common.Next)->Enabled(hasName)
                    ->OnClick([this] { return Finish(); }),
            }),
        });
    }
    Task<> Finish() {
        String banner;
        if (auto bytes = draft.banner.Get().bytes) {
            banner = co_await Load([bytes] { return AppData::Repository::Save(bytes); });
            token.ThrowIfCancelled();
            if (banner.IsNull()) co_return co_await TellOfFullDisk(router);  // the form stays
        }
        onNext({Crypto::NewGuid(), draft.name.Value(), draft.Description(), banner});
    }
};

// Looks for the id, because the list may have changed meanwhile. Does nothing if the collection is gone.
void Edit(const String& id, const std::function<void(Collection& collection)>& change) {
    auto& all = AppData::Collections::Value().Get();
    for (int i = 0; i < all.Size(); ++i) {
        if (all[i]->id != id) continue;
        Collection edited = *all[i];
        change(edited);
        return AppData::Collections::Replace(i, edited);
    }
}

Task<> SaveBanner(String id, Bytes bytes, Handle<Routing::Router> router) {
    String hash = co_await AppData::Repository::Save(bytes);
    if (hash.IsNull()) co_return co_await TellOfFullDisk(router);  // the old one stays
    Edit(id, [&](Collection& now) { now.bannerHash = hash; });
}

struct EditCollectionRoute : Routing::Form<Routing::Route> {
    String collection;  // its id
    Draft draft;
    // A name may be the key of a text. The user sees the text; the key is kept unless the user changes the name.
    explicit EditCollectionRoute(const Collection& edited)
        : collection(edited.id), draft(I18n::TextValue(edited.name), edited.description, edited.bannerHash) {}

    Handle<Draw::Texture> MenuIcon() override { return Assets::Edit; }
    Dep<String> MenuTitle() override { return I18n::Routes.EditCollection.Title; }

    Task<Routing::RouteContent> Setup() override {
        OnLeft([this] {
            if (!draft.IsChanged() || draft.name.Get().IsNullOrEmpty()) return;
            Edit(collection, [this](Collection& now) { draft.CopyChangesTo(now); });
            if (auto bytes = draft.banner.Get().bytes) Spawn(SaveBanner(collection, bytes, router));
        });
        co_return Widgets({draft.MakeFields(false, router, token)});
    }
};

}  // namespace

Handle<Routing::StepRoute<Collection>> CreateCollection() { return New<CreateCollectionRoute>(); }
Handle<Routing::Route> EditCollection(Shared<Collection> collection) { return New<EditCollectionRoute>(*collection); }

}  // namespace Vantrel::Routes
