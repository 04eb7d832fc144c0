#include "Servers/SourceCard.h"

#include "Clients/Collection/CollectionClient.h"
#include "Internationalization/TextKeys.h"
#include "Resources/ResourceClient.h"
#include "UI/Common/Banners.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Containers.h"
#include "UI/Common/PictureLoader.h"
#include "UI/Common/Texts.h"

namespace Vantrel::Routes {

using namespace UI::Common;
using Text::Anchor;
static constexpr float CardHeight = 240;

static Task<Handle<Draw::Texture>> GetNoPicture() { co_return nullptr; }

Handle<UI::Widget> SourceCard::Setup() {
    auto firstLine = Computed(I18n::MultilineText(description.IsNull() ? "" : description), [](const String& now) -> String {
        return now.View().substr(0, now.View().find('\n'));
    });
    return New<Btn>()->Maskable(maskable)->OnClick(onClick)->Children({
        MakeBanner(),
        New<Div>()->Margin(20)->ChildrenReactive(Computed(firstLine, [this](const String& now) { return MakeTexts(now); })),
    });
}

Handle<UI::Widget> SourceCard::MakeBanner() {
    auto get = [hash = bannerHash](CancellationToken run) {
        return hash.IsNullOrEmpty() ? GetNoPicture() : Clients::ResourceClient::GetTexture2D({hash, nullptr}, {}, run);
    };
    auto loader = New<PictureLoader>(get, token);
    OnMounted([loader] { loader->Load(); });
    OnUnmount([loader] { loader->Drop(); });
    auto place = Computed(loader->Picture(), [](const Handle<Draw::Texture>& picture) {
        float width = picture ? CardHeight * static_cast<float>(picture->Width()) / static_cast<float>(picture->Height()) : 0;
        return UI::WidgetTransform{{0.5f, 0.5f}, {0.5f, 0.5f}, {-width / 2, -CardHeight / 2}, {width / 2, CardHeight / 2}};
    });
    auto hasPicture = Computed(loader->Picture(), [](const Handle<Draw::Texture>& picture) { return bool(picture); });
    return New<Mask>()->Group(0.4f, false, false)->Children({
        New<BannerImg>()->Texture(loader->Picture())->UV(Rect{0, 0, 1, 1})->Maskable(true)->Transform(place)
            ->ShownWhile(hasPicture),
    });
}

UI::Widgets SourceCard::MakeTexts(const String& firstLine) {
    auto title = New<Lbl>()->Text(I18n::Text(name))->FontSize(48)->FontStyle(Text::FontStyle::Bold)->Maskable(maskable);
    if (firstLine.IsBlank()) return {title};
    return {
        title->Alignment(Anchor::LowerCenter)->Transform({0, 0.5f}, {1, 1}),
        New<Lbl>()->Text(firstLine)->Alignment(Anchor::UpperCenter)->Maskable(maskable)->Transform({0, 0}, {1, 0.5f}, {0, 0}, {0, -20}),
    };
}

Handle<Clients::ServerClient> OpenCollection(const AppData::Collection& collection) {
    return New<Clients::CollectionClient>(collection.id, collection.name, collection.description, collection.bannerHash);
}

}  // namespace Vantrel::Routes
