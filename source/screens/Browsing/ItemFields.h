// Fields whose value is an item, which the user chooses by browsing. The page of its kind on the form's own source opens
// first; going back from it leads to a choice of all sources. A tap on an item of that kind, on any source, chooses it.
#pragma once
#include "Browsing/Browsing.h"
#include "Fields/Field.h"

namespace Vantrel::Routes {

class ItemField : public UI::Common::Fields::Field {
public:
    explicit ItemField(ItemType kind) : kind_(kind) {}
    PROPERTY(Routing::RouteId, id, Id)          // of the screen that the field is on
    PROPERTY(CancellationToken, token, Token)   // of the same screen
    PROPERTY(Dep<bool>, enabled, Enabled, true)

protected:
    using OnPick = std::function<bool(const Source& source, const Shared<Core::IItem>& item)>;
    // Opens the page on `firstSource`, or the choice of sources if that is null.
    void Pick(const Source& firstSource, const String& infoType, bool onlyCollections, const OnPick& onPick);

    Handle<UI::Widget> MakePickButton(Dep<String> title, const Dep<bool>& canPick, Action pick);
    Handle<UI::Widget> MakeClearButton(Action clear);
    Handle<UI::Widget> MakeCard(const Source& source, const String& name);
    Handle<UI::Widget> MakeEmptyCard();

    ItemType kind_;
};

// Makes a callback that accepts items of this kind if they are on a server, and goes back to the screen. For other items of
// the kind it tells the user why they cannot be chosen.
struct ServerItemChoice {
    Handle<Routing::Router> router;
    Routing::RouteId screen;
    ItemType kind;
    String address;  // of the only server that it may be from; null for any
    std::function<void(Core::Vil item)> onPick;
};
OnItem MakeServerItemPicker(ServerItemChoice choice);

// An item on a server, known by the server's address and its name there.
class ServerItemFieldBase : public ItemField {
public:
    using ItemField::ItemField;
    PROPERTY(String, infoType, InfoType)  // which page of the form's own source to begin at
    PROPERTY(String, address, Address)    // only items of this server; null for any

protected:
    void PickServerItem(std::function<void(Core::Vil item)> onPick);
};

class ServerItemField : public ServerItemFieldBase {
public:
    using ServerItemFieldBase::ServerItemFieldBase;
    PROPERTY(Ref<Shared<Core::Vil>>, value, Value)
    PROPERTY(Shared<Core::Vil>, defaultValue, DefaultValue)

protected:
    Parts SetupField() override;
};

// Several items on servers, which the user can reorder.
class ServerItemsField : public ServerItemFieldBase {
public:
    using Items = Array<Shared<Core::Vil>>;
    using ServerItemFieldBase::ServerItemFieldBase;
    PROPERTY(Ref<Items>, value, Value)
    PROPERTY(Items, defaultValue, DefaultValue)
    PROPERTY(int, limit, Limit)  // 0: none

protected:
    Parts SetupField() override;

private:
    Handle<UI::Widget> MakeRow(int index);
};
bool AreSameItems(const ServerItemsField::Items& a, const ServerItemsField::Items& b);

// The item that is used instead of a default one, such as an engine's skin, and its source. Items of any source are allowed.
class SavedItemField : public ItemField {
public:
    using ItemField::ItemField;
    PROPERTY(Ref<Core::SavedItem>, value, Value)
    PROPERTY(Core::SavedItem, defaultValue, DefaultValue)

protected:
    Parts SetupField() override;
};

// An item of a collection, as its whole JSON record, so that it can be sent to a server with its files.
struct CollectionItemChoice {
    String json;  // null for none
    Source source;
    std::vector<String> hashes;
    bool operator==(const CollectionItemChoice&) const = default;
};
class CollectionItemField : public ItemField {
public:
    using ItemField::ItemField;
    PROPERTY(Ref<CollectionItemChoice>, value, Value)

protected:
    Parts SetupField() override;
};

}  // namespace Vantrel::Routes
