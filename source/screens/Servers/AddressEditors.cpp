// Screens to type the address of a server: a new one, or one that has moved.
#include "Assets/Assets.h"
#include "Core/Product.h"
#include "Core/Server/ServerItems.h"
#include "Core/ServerAddress.h"
#include "Fields/TextFields.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "Routing/Layout.h"
#include "Servers/Servers.h"

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;
using namespace UI::Common::Fields;

Handle<TxtInputField> MakeAddressField(const Ref<String>& typed) {
    const auto& texts = I18n::Routes.AddCustomServerAddress.Address;
    return New<TxtInputField>()->Title(texts.Title)->Description(texts.Description)->Value(typed)->DefaultValue(typed.Value())
        ->Icon(Assets::Link.Get())->Placeholder(texts.Placeholder)->CharacterLimit(256)->InputType(Text::InputType::Standard)
        ->KeyboardType(Text::KeyboardType::Url);
}

struct AddServerAddressRoute : Routing::Form<Routing::StepRoute<String>> {
    Handle<Draw::Texture> MenuIcon() override { return Assets::Plus; }
    Dep<String> MenuTitle() override { return I18n::Routes.AddCustomServerAddress.Title; }

    Task<Routing::RouteContent> Setup() override {
        Ref<String> typed(String(""));
        auto address = Computed(typed, Core::SanitizeInputAddress);
        auto hasAddress = Computed(address, [](const String& now) { return !now.IsNullOrEmpty(); });
        auto serverListLink = Core::Server::ServerItemDetails::GetShareLink(
            Core::ItemType::Post, Product::Current().newsServer, Product::Current().serverListPost);
        auto description = Computed(Dep<String>(I18n::Routes.AddCustomServerAddress.Address.Description),
            [serverListLink](const String& words) { return Join(words, "\n", serverListLink); });
        co_return Widgets({
            MakeAddressField(typed)->Description(description)->Expanded(true)->Router(router),
            MakeButtonRow({
                New<ImgLblBtn>()->Icon(Assets::AngleRight.Get())->Title(I18n::Common.Next)->Enabled(hasAddress)
                    ->OnClick([=, this] { onNext(address.Value()); }),
            }),
        });
    }
};

// Reports the address when it is left, unless the field is empty.
struct EditServerAddressRoute : Routing::Form<Routing::StepRoute<String>> {
    Ref<String> typed;
    explicit EditServerAddressRoute(String address) : typed(std::move(address)) {}

    Handle<Draw::Texture> MenuIcon() override { return Assets::Edit; }
    Dep<String> MenuTitle() override { return I18n::Routes.EditCustomServer.Title; }

    Task<Routing::RouteContent> Setup() override {
        OnLeft([this] {
            String address = Core::SanitizeInputAddress(typed.Value());
            if (!address.IsNullOrEmpty()) onNext(address);
        });
        co_return Widgets({MakeAddressField(typed)});
    }
};

}  // namespace

Handle<Routing::StepRoute<String>> AddServerAddress() { return New<AddServerAddressRoute>(); }
Handle<Routing::StepRoute<String>> EditServerAddress(String address) { return New<EditServerAddressRoute>(std::move(address)); }

}  // namespace Vantrel::Routes
