#include "Servers/CollectionEditors.h"

#include "Assets/Assets.h"
#include "Fields/FileField.h"
#include "Fields/TextFields.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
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

// What the user writes and picks.
struct Draft {
    Ref<String> name, description;
    Ref<ChosenFile> banner;

    Draft(const String& shownName, const String& words, const String& bannerHash)
        : name(shownName), description(words.IsNull() ? "" : words), banner(ChosenFile{bannerHash.IsNull() ? "" : bannerHash, nullptr}),
          given_(Content()) {}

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
    bool IsChanged() const { return Content() != given_; }

private:
    std::tuple<String, String, ChosenFile> Content() const { return {name.Get(), description.Get(), banner.Get()}; }
    std::tuple<String, String, ChosenFile> given_;
};

struct CreateCollectionRoute : Routing::Form<Routing::StepRoute<Collection>> {
    Draft draft{"", "", ""};

    Handle<Draw::Texture> MenuIcon() override { return Assets::Plus; }
    Dep<String> MenuTitle() override { return I18n::Routes.CreateCollection.Title; }

    Task<Routing::RouteContent> Setup() override {
        auto hasName = Computed(draft.name, [](const String& now) { return !now.IsNullOrEmpty(); });
        co_return Widgets({
            draft.MakeFields(true, router, token),
            New<Cols>()->Main(UI::Alignment::End)->Height(60)->Children({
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
        }
        onNext({Crypto::NewGuid(), draft.name.Value(), draft.Description(), banner});
    }
};

// The list may have changed meanwhile, and the collection be gone.
void Replace(const Collection& edited) {
    auto& all = AppData::Collections::Value().Get();
    for (int i = 0; i < all.Size(); ++i) {
        if (all[i]->id == edited.id) return AppData::Collections::Replace(i, edited);
    }
}

Task<> Save(Collection edited, ChosenFile banner) {
    if (banner.bytes) {
        String hash = co_await AppData::Repository::Save(banner.bytes);
        if (!hash.IsNull()) edited.bannerHash = hash;  // without room on the disk, the old one stays
    } else {
        edited.bannerHash = banner.name;
    }
    Replace(edited);
}

struct EditCollectionRoute : Routing::Form<Routing::Route> {
    Shared<Collection> collection;
    String shownName;  // a name may be the key of a text, which stays when the user leaves its words alone
    Draft draft;
    explicit EditCollectionRoute(Shared<Collection> edited)
        : collection(std::move(edited)), shownName(I18n::TextValue(collection->name)),
          draft(shownName, collection->description, collection->bannerHash) {}

    Handle<Draw::Texture> MenuIcon() override { return Assets::Edit; }
    Dep<String> MenuTitle() override { return I18n::Routes.EditCollection.Title; }

    Task<Routing::RouteContent> Setup() override {
        OnUnmount([this] {
            if (!draft.IsChanged() || draft.name.Get().IsNullOrEmpty()) return;
            Collection edited = *collection;
            if (draft.name.Get() != shownName) edited.name = draft.name.Value();
            edited.description = draft.Description();
            Spawn(Save(edited, draft.banner.Value()));
        });
        co_return Widgets({draft.MakeFields(false, router, token)});
    }
};

}  // namespace

Handle<Routing::StepRoute<Collection>> CreateCollection() { return New<CreateCollectionRoute>(); }
Handle<Routing::Route> EditCollection(Shared<Collection> collection) { return New<EditCollectionRoute>(std::move(collection)); }

}  // namespace Vantrel::Routes
