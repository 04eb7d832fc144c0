// How an item of any kind is shown: as a picture, as the lines that name it, and as a card of both. They follow the item, the
// language, and whom the user has blocked, whose items show nothing of their own.
//
//     New<ItemCard>(ItemType::Level)->Item(level)->Client(client)->Token(token)->OnClick([=] { ... });
#pragma once
#include "Clients/ContentClient.h"
#include "Clients/ServerClient.h"
#include "Routing/Router.h"
#include "UI/Common/PictureLoader.h"
#include "UI/CompositeWidget.h"

namespace Vantrel::Routes {

using Core::ItemType;
using Item = Shared<Core::IItem>;

class ItemView : public UI::CompositeWidget {
public:
    explicit ItemView(ItemType kind) : kind_(kind) {}
    PROPERTY(Dep<Routes::Item>, item, Item)
    PROPERTY(Handle<Clients::ServerClient>, client, Client)  // where it comes from
    PROPERTY(CancellationToken, token, Token)                // for what is fetched
    PROPERTY(bool, maskable, Maskable)

protected:
    Dep<bool> IsBlacklisted() const;
    // What a server's text says now, "-" for the item of somebody who is blocked.
    Dep<String> Show(const Dep<bool>& isBlacklisted, String (*get)(const Core::IItem& item)) const;
    // Of the user that the item is; null for one who is blocked, or has none.
    Dep<String> UserHandle(const Dep<bool>& isBlacklisted) const;

    ItemType kind_;
};

// Square, with a badge when this program cannot use the item. A level shows its rating and its engine too, a user the avatar.
class ItemThumbnail : public ItemView {
public:
    using ItemView::ItemView;
    PROPERTY(Dep<bool>, isFullSize, IsFullSize, false)  // with large plates, which would cover a small picture

protected:
    Handle<UI::Widget> Setup() override;

private:
    Handle<UI::Widget> MakePicture(const Dep<bool>& isBlacklisted);
    Handle<UI::Widget> MakeBadge(bool isLarge);
    Handle<UI::Widget> MakeRating(const Dep<bool>& isBlacklisted, bool isLarge);
    Handle<UI::Widget> MakeEngine(const Dep<bool>& isBlacklisted, bool isLarge);
};

// Name, author, title and subtitle.
class ItemHeader : public ItemView {
public:
    explicit ItemHeader(ItemType kind) : ItemView(kind) { height = UI::Size::Preferred; }
    PROPERTY(bool, centered, Centered, true)
    PROPERTY(Handle<Routing::Router>, router, Router)  // where the author opens at a tap; without one it is plain text

protected:
    Handle<UI::Widget> Setup() override;

private:
    Handle<UI::Widget> MakeTopRow(const Dep<bool>& isBlacklisted);
};

class ItemCard : public ItemView {
public:
    explicit ItemCard(ItemType kind) : ItemView(kind) { height = GetHeight(kind); }
    PROPERTY(Action, onClick, OnClick)

    static float GetHeight(ItemType kind) { return kind == ItemType::User ? 60 : 240; }
    // Half the side of what stands in the middle of a card that is not there.
    static float GetIndicatorSize(ItemType kind) { return kind == ItemType::User ? 15 : 50; }

protected:
    Handle<UI::Widget> Setup() override;

private:
    Handle<UI::Widget> MakeUserCard(const Dep<bool>& isBlacklisted, const Handle<UI::Widget>& tags);
};

// Players choose the banner of a theme, which has a large one and one for rows. Null for a look that is no theme's, for a user
// without, and for no known handle.
using Clients::ContentClient::ThemeImage;
Task<Handle<Draw::Texture>> GetThemeBanner(ThemeImage image, String look, CancellationToken run);
Task<Handle<Draw::Texture>> GetUserBanner(ThemeImage image, Dep<String> handle, CancellationToken run);
// One in a row, faint behind the name. It is fetched anew whenever one of the values changes.
Handle<UI::Widget> MakeRowBanner(UI::Common::GetPicture get, Deps deps, const CancellationToken& token);

// An unseen button behind an author's name. A user that the source knows opens there; a name with a handle leads to the player's
// profile.
Handle<UI::Widget> MakeAuthorButton(std::function<const Core::IHasAuthor&()> get, const Deps& deps,
    const Handle<Clients::ServerClient>& source, const Handle<Routing::Router>& router);
template <class Entry> Handle<UI::Widget> MakeAuthorButton(
    const Shared<Entry>& entry, const Handle<Clients::ServerClient>& source, const Handle<Routing::Router>& router) {
    return MakeAuthorButton([entry]() -> const Core::IHasAuthor& { return *entry; }, {}, source, router);
}

// A pill with an icon, a title, or both.
Handle<UI::Widget> MakeTag(const Core::Tag& tag, bool isLarge = false);
// One for each, in one line.
Handle<UI::Widget> MakeTags(const Dep<Array<Shared<Core::Tag>>>& tags, UI::Alignment main);

// An item while something is done with it, above what a loading screen says of that.
UI::Widgets ShowAtWork(const Item& item, const Handle<Clients::ServerClient>& client, const CancellationToken& token);

// In place of a card, as high as it: a ring, a cross, or words.
Handle<UI::Widget> MakeCardPlaceholder(ItemType kind, Handle<UI::Widget> content);
// The ring of an item that is on its way, or the cross of one that could not be had.
Handle<UI::Widget> MakeMissingCard(ItemType kind, bool isLoading, bool maskable = true);

// A card with the buttons that give it its place in a list: below one another where the card is high enough.
struct PlaceButtons {
    Handle<UI::Widget> up, down, remove;
};
UI::Widgets ArrangeRow(ItemType kind, const Handle<UI::Widget>& card, const PlaceButtons& buttons);

// The card of an item that is known by name alone, which it fetches.
class SourceItemCard : public UI::CompositeWidget {
public:
    SourceItemCard(ItemType kind, Handle<Clients::ServerClient> client, String name)
        : kind_(kind), client_(std::move(client)), name_(std::move(name)) {
        height = ItemCard::GetHeight(kind);
    }
    PROPERTY(CancellationToken, token, Token)
    PROPERTY(bool, maskable, Maskable)
    PROPERTY(Handler<Item>, onClick, OnClick)

protected:
    Handle<UI::Widget> Setup() override;

private:
    Task<> Fetch();
    Handle<UI::Widget> MakeContent();

    ItemType kind_;
    Handle<Clients::ServerClient> client_;
    String name_;
    Ref<bool> isLoading_;
    Ref<Item> found_;
};

}  // namespace Vantrel::Routes
