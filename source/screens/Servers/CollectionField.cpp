#include "Servers/CollectionField.h"

#include "AppData/Collections.h"
#include "Assets/Assets.h"
#include "Browsing/Browsing.h"
#include "Clients/Collection/CollectionClient.h"
#include "I18n/Common.h"
#include "Internationalization/TextKeys.h"
#include "Servers/Servers.h"
#include "Servers/SourceCard.h"
#include "UI/Common/Stacks.h"

namespace Vantrel::Routes {

using namespace UI::Common;
using FoundCollection = Shared<AppData::Collection>;

UI::Common::Fields::Field::Parts CollectionField::SetupField() {
    auto collection = Computed({AppData::Collections::Value(), value}, [value = value]() -> FoundCollection {
        for (auto& each : AppData::Collections::Value().Get()) {
            if (each->id == value.Get()) return each;
        }
        return nullptr;
    });
    WatchAndTrigger(collection, [value = value](const FoundCollection& now) {
        if (!now) value.Set("");
    });
    auto title = Computed({I18n::Update(), collection}, [collection] {
        return collection.Get() ? I18n::TextValue(collection.Get()->name) : I18n::Common.None.Value();
    });
    auto isChosen = Computed(collection, [](const FoundCollection& now) { return bool(now); });
    auto card = Computed(collection, [this](const FoundCollection& now) {
        if (!now) return UI::Widgets(std::vector<Handle<UI::Widget>>());
        auto open = [now, router = router] { router->Push([now] { return ServerHome(OpenCollection(*now)); }); };
        return UI::Widgets{New<SourceCard>()->Name(now->name)->BannerHash(now->bannerHash)->Token(token)->Maskable(true)->Height(240)
            ->OnClick(open)};
    });
    auto controls = Controls({
        New<ImgLblBtn>()->Icon(Assets::Collection.Get())->Title(I18n::Common.Select)->Maskable(true)->OnClick([this] { Select(); }),
        New<ImgBtn>()->Icon(Assets::XMark.Get())->Type(BtnType::Warning)->Maskable(true)->Margin(20, 0, 0, 0)
            ->OnClick([value = value] { value.Set(""); }),
    });
    return {isChosen, Summary(title), Column({controls, New<Rows>()->PreferredHeight()->ChildrenReactive(card)})};
}

void CollectionField::Select() {
    Routing::StepResult<Handle<Clients::ServerClient>> chosen;
    auto select = [texts = *texts] { return SelectSource(Sources::Collections, Assets::Collection, texts); };
    Routing::StepChain(router).Step(select, chosen).CompleteAndBackTo(id, [value = value, chosen] {
        value.Set(chosen.Value().As<Clients::CollectionClient>()->id);
    });
}

}  // namespace Vantrel::Routes
