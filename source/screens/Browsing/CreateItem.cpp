// Creating an item on a source: the user fills in one of its forms, the source takes the answers and asks for the files it wants.
// A room is created first, so that it can be shared before its form is sent off; the form then goes along when the user joins.
#include "Assets/Assets.h"
#include "Browsing/Forms.h"
#include "Clients/CustomServerClient.h"
#include "Details/Details.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "Internationalization/ForKind.h"
#include "Routing/Layout.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"
#include "loop/Window.h"

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;

FormsRoute::Purpose ForCreating(ItemType kind) {
    auto title = I18n::ForKind(kind, I18n::Routes.Server.Infos, [](auto& texts) { return texts.Create.Title; });
    return {Assets::Plus, title, Assets::GetTexture(kind), Assets::Keyboard, Text::KeyboardType::Default, Assets::Plus,
        I18n::Common.Create};
}

struct CreateRoomRoute : FormsRoute {
    String address, name;
    CreateRoomRoute(FormsContent content, String server, String room)
        : FormsRoute(ForCreating(ItemType::Room), std::move(content)), address(std::move(server)), name(std::move(room)) {}

    std::vector<Routing::RouteSection> MakeSections() override {
        const auto& texts = I18n::Routes.Server.Infos.Room.Create;
        auto share = [this] {
            Loop::SetClipboard(Core::Server::ServerItemDetails::GetShareLink(ItemType::Room, address, name).ToStd());
            router->ShowSuccess(I18n::Routes.Server.Infos.Room.Create.ShareSuccess.Title);
        };
        auto sections = FormsRoute::MakeSections();
        sections.insert(sections.begin(), {Assets::Plus.Get(), New<Rows>()->PreferredHeight()->Gap(20)->Children({
            New<TxtV>()->Text(texts.Description(name)),
            MakeButton(Assets::Share, I18n::Common.Share, share),
        })});
        return sections;
    }
};

// What the source wants to happen next, from its answers to the form and to the uploaded files.
struct Outcome : Counted {
    bool shouldUpdate = false;
    String item;
};

Task<> UploadFiles(ItemType kind, Source source, ServerFormData data, Clients::WantedFiles wanted, Handle<Outcome> outcome,
    Web::RequestConfig config) {
    auto answer = co_await source->Upload(kind, data, wanted, config);
    outcome->shouldUpdate |= answer->shouldUpdateInfo;
    if (!answer->shouldNavigateToItem.IsNullOrEmpty()) outcome->item = answer->shouldNavigateToItem;
}

// The form stays open until the source has accepted everything, including the files.
Task<> Send(ItemType kind, Handle<Routing::Route> form, ServerFormData data, Handle<Routing::Route> page, Source source,
    OnItem onItem) {
    auto answer = co_await form->Load([=] { return source->Create(kind, data, form->MakeConfig()); });
    auto outcome = New<Outcome>();
    outcome->shouldUpdate = answer->shouldUpdateInfo;
    outcome->item = answer->shouldNavigateToItem;
    if (!answer->hashes.IsEmpty()) {
        co_await Upload(page->router, [=](Web::RequestConfig config) {
            return UploadFiles(kind, source, data, {answer->key, answer->hashes}, outcome, config);
        });
    }
    auto success = I18n::ForKind(kind, I18n::Routes.Server.Infos, [](auto& texts) { return texts.Create.Success.Title; });
    page->router->Remove(form->id)->ShowSuccess([success] { return success; });
    if (!outcome->item.IsNullOrEmpty()) co_await OpenItemLater(page, source, {kind, outcome->item, outcome->item}, onItem);
    if (outcome->shouldUpdate) page->layout->Refresh();
}

Task<> CreateRoom(Array<Shared<ServerForm>> forms, Handle<Routing::Route> page, Handle<Clients::CustomServerClient> server) {
    auto room = co_await page->Load([=] { return server->CreateRoom(page->MakeConfig()); });
    Routing::StepResult<ServerFormData> result;
    Routing::StepChain(page->router)
        .Step([=] { return New<CreateRoomRoute>(FormsContent{forms, {}, server}, server->address, room->name); }, result)
        .Step([=] { return GetDestinations().joinRoom({server, room->name, room->name, room->key, result.Value().values}); })
        .CompleteAndBackTo(page->id);
}

}  // namespace

Task<> CreateItem(ItemType kind, Array<Shared<ServerForm>> forms, Handle<Routing::Route> page, Source source, OnItem onItem) {
    if (kind == ItemType::Room) co_return co_await CreateRoom(forms, page, source.As<Clients::CustomServerClient>());
    page->router->Push([=] {
        auto form = New<FormsRoute>(ForCreating(kind), FormsContent{forms, {}, source});
        return form->OnNext([=, form = form.Get()](const ServerFormData& data) {
            return Send(kind, form, data, page, source, onItem);
        });
    });
}

}  // namespace Vantrel::Routes
