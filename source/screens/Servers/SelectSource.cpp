// The list of the user's servers and collections, to choose one of them, and to add, edit, move and remove them.
#include "AppData/Collections.h"
#include "AppData/CustomServers.h"
#include "Assets/Assets.h"
#include "Clients/Collection/CollectionClient.h"
#include "Clients/CustomServerClient.h"
#include "Core/Product.h"
#include "Core/ServerAddress.h"
#include "Details/Details.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "Internationalization/TextKeys.h"
#include "Packages/Packages.h"
#include "Servers/CollectionEditors.h"
#include "Servers/Servers.h"
#include "Servers/SourceCard.h"
#include "Settings/SettingsSystem.h"
#include "Storage/CollectionDataStore.h"
#include "UI/Common/Containers.h"
#include "UI/Common/ListV.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"
#include "UI/Popup/PopupExtensions.h"

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;
using namespace AppData;
using Source = Handle<Clients::ServerClient>;

// What both lists can do with an entry.
struct RowActions {
    Action open;
    std::function<Task<>()> remove;
    std::function<void(int direction)> move;
    Action edit;
};

struct SelectSourceRoute : Routing::StepRoute<Source> {
    Sources allowed;
    Handle<Draw::Texture> icon;
    I18n::DescribedI18n texts;
    SelectSourceRoute(Sources which, Handle<Draw::Texture> menuIcon, I18n::DescribedI18n words)
        : allowed(which), icon(std::move(menuIcon)), texts(words) {}

    Handle<Draw::Texture> MenuIcon() override { return icon; }
    Dep<String> MenuTitle() override { return texts.Title; }

    Task<Routing::RouteContent> Setup() override {
        OnMounted([this] { return ShowFirstHelp(); });
        co_return Sections({
            {icon, New<TxtV>()->Text(texts.Description)},
            allowed != Sources::Collections ? MakeServers() : Routing::RouteSection(),
            allowed != Sources::Servers ? MakeCollections() : Routing::RouteSection(),
        });
    }

    struct SectionButton {
        const Asset<Handle<Draw::Texture>>& icon;
        I18n::PlainText title;
        Action act;
    };
    static Routing::RouteSection MakeSection(const Handle<Draw::Texture>& icon, I18n::PlainText title, Dep<UI::Widgets> rows,
        const SectionButton& first, const SectionButton& second) {
        auto titleButtons = [first, second] {
            return UI::Widgets{New<ImgBtn>()->Icon(first.icon.Get())->OnClick(first.act),
                New<ImgBtn>()->Icon(second.icon.Get())->OnClick(second.act)};
        };
        auto makeLarge = [](const SectionButton& button) { return MakeButton(button.icon, button.title, button.act); };
        return {icon, title, titleButtons, {
            New<Rows>()->Gap(20)->PreferredHeight()->ChildrenReactive(std::move(rows)),
            New<Grd>()->Children({makeLarge(first), makeLarge(second)}),
        }};
    }

    template <class Record> Handle<UI::Widget> MakeRow(const Record& record, int index, int count, const RowActions& actions) {
        auto button = [](const Handle<Draw::Texture>& icon, bool canPress, Action press) {
            return New<ImgBtn>()->Icon(icon)->Enabled(canPress)->OnClick(std::move(press));
        };
        return New<Cols>()->Children({
            New<SourceCard>()->Name(record.name)->Description(record.description)->BannerHash(record.bannerHash)->Token(token)
                ->OnClick(actions.open),
            New<Rows>()->Width(60)->Children({
                button(Assets::XMark, true, actions.remove),
                button(Assets::AngleUp, index > 0, [actions] { actions.move(-1); }),
                button(Assets::AngleDown, index < count - 1, [actions] { actions.move(1); }),
                button(Assets::Edit, true, actions.edit),
            }),
        });
    }
    // Rebuilds the rows after each change of the list. The list may be long, so only visible rows are made.
    template <class Record, class Make> static Dep<UI::Widgets> MakeRows(const Dep<Array<Shared<Record>>>& records, Make make) {
        return Computed(records, [make](const Array<Shared<Record>>& now) {
            return UI::Widgets{New<ListV>()->ItemHeight(240)->Count(now.Size())->CreateItem([=](int index) {
                return make(now[index], index, now.Size());
            })};
        });
    }
    Task<bool> ConfirmRemoval(I18n::FormatText<1> question, String name) {
        return router->ShowConfirmation([=] { return question(I18n::Text(name)); }, token);
    }

    // ---- Servers ----

    Routing::RouteSection MakeServers() {
        auto rows = MakeRows(CustomServers::Value(), [this](const Shared<CustomServer>& server, int index, int count) {
            return MakeRow(*server, index, count, {
                [=, this] { onNext(New<Clients::CustomServerClient>(server->name, server->address)); },
                [=, this] { return RemoveServer(index, server->name); },
                [=](int direction) { CustomServers::Move(index, direction); },
                [=, this] { EditServer(index, server); },
            });
        });
        return MakeSection(Assets::CustomServer, I18n::Routes.SelectClient.CustomServers.Title, rows,
            {Assets::Plus, I18n::Common.Add, [this] { AddServer(); }}, {Assets::Question, I18n::Common.Help, [this] { return ShowHelp(); }});
    }
    Task<> RemoveServer(int index, String name) {
        const auto& question = I18n::Routes.SelectClient.CustomServers.RemoveConfirmation.Description;
        if (co_await ConfirmRemoval(question, name)) CustomServers::RemoveAt(index);
    }
    void EditServer(int index, const Shared<CustomServer>& server) {
        auto save = [=](const String& address) {
            auto& now = CustomServers::Value().Get();
            if (index >= now.Size() || now[index]->address != server->address) return;
            CustomServer edited = *now[index];  // the server may have reported its name meanwhile
            edited.address = address;
            CustomServers::Replace(index, edited);
        };
        router->Push([=] { return EditServerAddress(server->address)->OnNext(save); });
    }
    // A new server is chosen at once.
    void AddServer() {
        Routing::StepResult<String> result;
        Routing::StepChain(router).Step([] { return AddServerAddress(); }, result).Complete([=, this] {
            String address = result.Value();
            CustomServers::Add(CustomServer{address, Core::GetDefaultTitle(address), nullptr, nullptr});
            onNext(New<Clients::CustomServerClient>(nullptr, address));
            router->Remove(result.Id());
        });
    }

    Task<> ShowFirstHelp() {
        if (!Settings::SettingsSystem::NeedTip("CustomServerHelp")) co_return;
        co_await ShowHelp();
        Settings::SettingsSystem::RemoveTip("CustomServerHelp");
    }
    Task<> ShowHelp() {
        const auto& texts = I18n::Routes.SelectClient.CustomServers.Help;
        UI::Popup::Buttons buttons{
            New<ImgLblBtn>()->Icon(Assets::XMark.Get())->Title(I18n::Common.Cancel)->Type(BtnType::Warning),
            New<ImgLblBtn>()->Icon(Assets::Check.Get())->Title(I18n::Common.Confirm)->Type(BtnType::Success),
        };
        auto popup = New<UI::Popup::Popup>()->Icon(Assets::QuestionCircle)->Title(I18n::Common.Help)->Message(texts.Message);
        if (co_await popup->AsTask(buttons, token) != 1) co_return;
        auto news = New<Clients::CustomServerClient>(nullptr, Product::Current().newsServer);
        router->Push([news] { return ServerHome(news); });
        String post = Product::Current().serverListPost;
        OpenItem(router, news, {Core::ItemType::Post, post, post});
    }

    // ---- Collections ----

    Routing::RouteSection MakeCollections() {
        auto rows = MakeRows(Collections::Value(), [this](const Shared<Collection>& collection, int index, int count) {
            return MakeRow(*collection, index, count, {
                [=, this] { onNext(OpenCollection(*collection)); },
                [=, this] { return RemoveCollection(index, collection); },
                [=](int direction) { Collections::Move(index, direction); },
                [=, this] { router->Push([=] { return EditCollection(collection); }); },
            });
        });
        return MakeSection(Assets::Collection, I18n::Routes.SelectClient.Collections.Title, rows,
            {Assets::Plus, I18n::Common.Create, [this] { AddCollection(); }},
            {Assets::Import, I18n::Common.Import, [this] { ImportPackage(router, id); }});
    }
    Task<> RemoveCollection(int index, Shared<Collection> collection) {
        const auto& question = I18n::Routes.SelectClient.Collections.RemoveConfirmation.Description;
        if (!co_await ConfirmRemoval(question, collection->name)) co_return;
        Collections::RemoveAt(index);
        Storage::CollectionDataStore(collection->id).Delete();
    }
    void AddCollection() {
        Routing::StepResult<Collection> created;
        Routing::StepChain(router).Step([] { return CreateCollection(); }, created).CompleteAndBackTo(id, [created] {
            Collections::Add(created.Value());
        });
    }
};

}  // namespace

Handle<Routing::StepRoute<Source>> SelectSource(Sources allowed, Handle<Draw::Texture> icon, I18n::DescribedI18n texts) {
    return New<SelectSourceRoute>(allowed, std::move(icon), texts);
}

}  // namespace Vantrel::Routes
