#include "Browsing/ItemFields.h"

#include "Assets/Assets.h"
#include "Browsing/ItemViews.h"
#include "Clients/Collection/CollectionClient.h"
#include "Clients/CustomServerClient.h"
#include "Clients/MakeClient.h"
#include "Core/ServerAddress.h"
#include "Details/Details.h"
#include "Extensions/ArrayExtensions.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "Internationalization/ForKind.h"
#include "Internationalization/TextKeys.h"
#include "Json/Json.h"
#include "Json/Validator.h"
#include "Servers/Servers.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Common/ListV.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"

namespace Vantrel::Routes {

using namespace UI::Common;
using Core::Vil;

void ItemField::Pick(const Source& firstSource, const String& infoType, bool onlyCollections, const OnPick& onPick) {
    auto makeOnItem = [onPick, kind = kind_](const Source& source) -> OnItem {
        return [=](const Shared<Core::IItem>& item) { return item->GetType() == kind && onPick(source, item); };
    };
    auto& keptKinds = Core::CollectionData::Kinds;
    Sources sources = std::ranges::find(keptKinds, kind_) == std::end(keptKinds) ? Sources::Servers : Sources::All;
    if (onlyCollections) sources = Sources::Collections;
    auto select = [kind = kind_, sources] {
        return SelectSource(sources, Assets::GetTexture(kind), I18n::ForKind(kind, I18n::Routes.Selects.ToUse));
    };
    Routing::StepResult<Source> chosen;
    Routing::StepChain(router).Step(select, chosen).Complete([=, router = router, kind = kind_] {
        Source source = chosen.Value();
        router->Push([=] { return ServerHome(source, makeOnItem(source)); });
        router->Push([=] { return ItemInfo(kind, source, nullptr, makeOnItem(source)); });
    });
    if (firstSource) {
        router->Push([=, kind = kind_] { return ItemInfo(kind, firstSource, infoType, makeOnItem(firstSource)); });
    }
}

Handle<UI::Widget> ItemField::MakePickButton(Dep<String> title, const Dep<bool>& canPick, Action pick) {
    return New<ImgLblBtn>()->Icon(Assets::GetTexture(kind_))->Title(std::move(title))->Enabled(canPick)->Maskable(true)
        ->OnClick(std::move(pick));
}

Handle<UI::Widget> ItemField::MakeClearButton(Action clear) {
    return New<ImgBtn>()->Icon(Assets::XMark.Get())->Type(BtnType::Warning)->Enabled(enabled)->Maskable(true)->Margin(20, 0, 0, 0)
        ->OnClick(std::move(clear));
}

Handle<UI::Widget> ItemField::MakeCard(const Source& source, const String& name) {
    return New<SourceItemCard>(kind_, source, name)->Token(token)->Maskable(true)->OnClick([=, router = router](const Item& item) {
        OpenItem(router, source, item);
    });
}

Handle<UI::Widget> ItemField::MakeEmptyCard() {
    return MakeCardPlaceholder(kind_, New<Lbl>()->Text(I18n::ForKind(kind_, I18n::Common.ItemFields.NoSelected))
        ->Color(Theme::Text::Disabled)->Maskable(true));
}

// ---- Items on servers ----

OnItem MakeServerItemPicker(ServerItemChoice choice) {
    return [choice = std::move(choice)](const Shared<Core::IItem>& item) {
        if (item->GetType() != choice.kind) return false;
        String source = item->Source();
        auto refuse = [&](const auto& group) {
            Spawn(choice.router->ShowErrorCancel([text = I18n::ForKind(choice.kind, group)] { return text; }));
            return true;
        };
        if (source.IsNullOrEmpty()) return refuse(I18n::Common.ItemFields.NoSource);
        bool isAllowedServer = choice.address.IsNull() || Core::IsSameServer(source, choice.address);
        if (!isAllowedServer) return refuse(I18n::Common.ItemFields.NoOtherServers);
        choice.router->BackTo(choice.screen);
        choice.onPick({source, item->Name()});
        return true;
    };
}

void ServerItemFieldBase::PickServerItem(std::function<void(Vil item)> onPick) {
    auto onItem = MakeServerItemPicker({router, id, kind_, address, std::move(onPick)});
    Pick(client.As<Clients::ServerClient>(), infoType, false, [onItem](const Source&, const Item& item) { return onItem(item); });
}

UI::Common::Fields::Field::Parts ServerItemField::SetupField() {
    auto title = Computed({value, I18n::Common.None}, [value = value] {
        auto& item = value.Get();
        return item && !item->name.IsNull() ? item->name : I18n::Common.None.Value();
    });
    auto isChanged = Computed(value, [initial = defaultValue](const Shared<Vil>& now) { return now != initial; });
    auto card = Computed(value, [this](const Shared<Vil>& now) {
        return UI::Widgets{
            now ? MakeCard(New<Clients::CustomServerClient>(nullptr, now->address), now->name) : MakeEmptyCard()};
    });
    auto controls = Controls({
        MakePickButton(I18n::Common.Select, enabled, [this] {
            PickServerItem([value = value](const Vil& item) { value.Set(item); });
        }),
        MakeClearButton([this] { value.Set(nullptr); }),
        Fields::MakeResetButton(enabled, isChanged, [this] { value.Set(defaultValue); }),
    });
    return {isChanged, Summary(title), Column({controls, New<Rows>()->PreferredHeight()->ChildrenReactive(card)})};
}

bool AreSameItems(const ServerItemsField::Items& a, const ServerItemsField::Items& b) { return a.Items() == b.Items(); }

UI::Common::Fields::Field::Parts ServerItemsField::SetupField() {
    auto count = Computed(value, [](const Items& now) { return now.Size(); });
    auto isChanged = Computed(value, [initial = defaultValue](const Items& now) { return !AreSameItems(now, initial); });
    auto canAdd = Computed({enabled, count}, [=, enabled = enabled, limit = limit] {
        return enabled.Get() && (limit == 0 || count.Get() < limit);
    });
    auto controls = Controls({
        MakePickButton(I18n::Common.Add, canAdd, [this] {
            PickServerItem([value = value](const Vil& item) { value.Set(Extensions::Push(value.Get(), Shared<Vil>(item))); });
        }),
        MakeClearButton([this] { value.Set(std::vector<Shared<Vil>>()); }),
        Fields::MakeResetButton(enabled, isChanged, [this] { value.Set(defaultValue); }),
    });
    auto list = New<ListV>()->ItemHeight(ItemCard::GetHeight(kind_))->Count(count)->CreateItem([this](int index) { return MakeRow(index); });
    auto title = I18n::Common.ItemFields.Selected(Computed(count, [](int now) { return ToText(now); }));
    return {isChanged, Summary(title), Column({controls, list})};
}

// A row belongs to an index, not to an item: it shows the item that is there now.
Handle<UI::Widget> ServerItemsField::MakeRow(int index) {
    auto item = Computed(value, [index](const Items& now) { return Extensions::At(now, index); });
    auto button = [](const Handle<Draw::Texture>& icon, const Dep<bool>& canPress, Action press) {
        return New<ImgBtn>()->Icon(icon)->Enabled(canPress)->Maskable(true)->OnClick(std::move(press));
    };
    auto enabledIf = [enabled = enabled, value = value](auto test) {
        return Computed({enabled, value}, [=] { return enabled.Get() && test(value.Get().Size()); });
    };
    auto swap = [this, index](int other) { value.Set(Extensions::Swap(value.Get(), index, other)); };
    auto makeCells = [=, this](const Shared<Vil>& now) {
        if (!now) return UI::Widgets(std::vector<Handle<UI::Widget>>());
        auto card = MakeCard(New<Clients::CustomServerClient>(nullptr, now->address), now->name);
        auto up = button(Assets::AngleUp, enabledIf([=](int) { return index > 0; }), [=] { swap(index - 1); });
        auto down = button(
            Assets::AngleDown, enabledIf([=](int size) { return index < size - 1; }), [=] { swap(index + 1); });
        auto remove = button(Assets::XMark, enabled, [=, this] { value.Set(Extensions::Remove(value.Get(), index)); });
        return ArrangeRow(kind_, card, {up, down, remove});
    };
    return New<Cols>()->ChildrenReactive(Computed(item, makeCells));
}

// ---- Items that replace default ones ----

UI::Common::Fields::Field::Parts SavedItemField::SetupField() {
    auto item = Computed(value, [](const Core::SavedItem& now) { return now.item; });
    auto title = Computed({I18n::Update(), item}, [item] { return I18n::TextValue(item.Get()->Title()); });
    auto isChanged = Computed(value, [initial = defaultValue](const Core::SavedItem& now) { return !(now == initial); });
    // Items of a package have no VL to make a client from: their source is the form's own.
    auto getSource = [formSource = client.As<Clients::ServerClient>()](const Core::SavedItem& saved) {
        return saved.vl ? Clients::MakeClient(*saved.vl) : formSource;
    };
    auto card = Computed(value, [=, this](const Core::SavedItem& now) {
        Source source = getSource(now);
        return UI::Widgets{New<ItemCard>(kind_)->Item(now.item)->Client(source)->Token(token)->Maskable(true)
            ->OnClick([=, router = router] { OpenItem(router, source, now.item); })};
    });
    auto pick = [this] {
        Pick(client.As<Clients::ServerClient>(), nullptr, false,
            [value = value, router = router, id = id](const Source& source, const Shared<Core::IItem>& chosen) {
                router->BackTo(id);
                value.Set({source->GetVL(), chosen});
                return true;
            });
    };
    auto controls = Controls({
        MakePickButton(I18n::Common.Select, enabled, pick),
        Fields::MakeResetButton(enabled, isChanged, [this] { value.Set(defaultValue); }),
    });
    return {isChanged, Summary(title), Column({controls, New<Rows>()->PreferredHeight()->ChildrenReactive(card)})};
}

// ---- Items of collections ----

UI::Common::Fields::Field::Parts CollectionItemField::SetupField() {
    auto name = Computed(value, [](const CollectionItemChoice& now) -> String {
        if (now.json.IsNull()) return nullptr;
        auto named = Json::DeserializeOrDefault<Core::ItemName>(now.json);
        return named ? named->name : String();
    });
    auto title = Computed({name, I18n::Common.None}, [name] { return name.Get().IsNull() ? I18n::Common.None.Value() : name.Value(); });
    auto isChanged = Computed(value, [](const CollectionItemChoice& now) { return !now.json.IsNull(); });
    auto card = Computed({value, name}, [=, this]() -> UI::Widgets {
        if (value.Get().json.IsNull()) return {MakeEmptyCard()};
        if (!name.Get().IsNull() && value.Get().source) return {MakeCard(value.Get().source, name.Get())};
        float half = ItemCard::GetIndicatorSize(kind_);
        return {MakeCardPlaceholder(kind_, New<Img>()->Texture(Assets::XMark.Get())->Color(Theme::Text::Disabled)->Maskable(true)
            ->Transform({0.5f, 0.5f}, {0.5f, 0.5f}, {-half, -half}, {half, half}))};
    });
    auto pick = [this] {
        Pick(client.As<Clients::CollectionClient>(), nullptr, true,
            [value = value, router = router, id = id](const Source& source, const Shared<Core::IItem>& item) {
                router->BackTo(id);
                value.Set({Json::SerializeToString(item), source, item->GetHashes()});
                return true;
            });
    };
    auto controls = Controls({
        MakePickButton(I18n::Common.Select, enabled, pick),
        Fields::MakeResetButton(enabled, isChanged, [this] { value.Set({}); }),
    });
    return {isChanged, Summary(title), Column({controls, New<Rows>()->PreferredHeight()->ChildrenReactive(card)})};
}

}  // namespace Vantrel::Routes
