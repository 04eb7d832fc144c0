// Widgets for an item of any kind: its picture, the lines that name it, and a card of both. They update with the item, the
// language and the user's block list. Items of blocked users show only placeholders.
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
    // One of the item's texts in the current language, or "-" if its author is blocked.
    Dep<String> TextUnless(const Dep<bool>& isBlacklisted, String (*get)(const Core::IItem& item)) const;
    // For items that are users: their handle. Null if they are blocked or have none.
    Dep<String> UserHandle(const Dep<bool>& isBlacklisted) const;

    ItemType kind_;
};

// A square picture, with a badge if this program cannot use the item. Levels also show their rating and engine.
class ItemThumbnail : public ItemView {
public:
    using ItemView::ItemView;
    PROPERTY(Dep<bool>, isFullSize, IsFullSize, false)  // with large labels, which would cover a small picture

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
    PROPERTY(Handle<Routing::Router>, router, Router)  // opens the author when tapped; if null, the author is plain text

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
    // Half the side of the icon in the middle of a placeholder.
    static float GetIndicatorSize(ItemType kind) { return kind == ItemType::User ? 15 : 50; }

protected:
    Handle<UI::Widget> Setup() override;

private:
    Handle<UI::Widget> MakeUserCard(const Dep<bool>& isBlacklisted, const Handle<UI::Widget>& tags);
};

// Players choose a theme's banner for their profile. Each theme has a large one and one for rows. Null if the player has
// none, or if the theme or the player is unknown.
using Clients::ContentClient::ThemeImage;
Task<Handle<Draw::Texture>> GetThemeBanner(ThemeImage image, String look, CancellationToken run);
Task<Handle<Draw::Texture>> GetUserBanner(ThemeImage image, Dep<String> handle, CancellationToken run);
// A faint banner behind the name in a row. It is fetched again whenever one of `deps` changes.
Handle<UI::Widget> MakeRowBanner(UI::Common::GetPicture get, Deps deps, const CancellationToken& token);

// An invisible button on an author's name. It opens the source's page about the user, if the item names one, or the player's
// profile if the name contains a handle.
Handle<UI::Widget> MakeAuthorButton(std::function<const Core::IHasAuthor&()> get, const Deps& deps,
    const Handle<Clients::ServerClient>& source, const Handle<Routing::Router>& router);
template <class Entry> Handle<UI::Widget> MakeAuthorButton(
    const Shared<Entry>& entry, const Handle<Clients::ServerClient>& source, const Handle<Routing::Router>& router) {
    return MakeAuthorButton([entry]() -> const Core::IHasAuthor& { return *entry; }, {}, source, router);
}

// A pill with an icon, a title, or both.
Handle<UI::Widget> MakeTag(const Core::Tag& tag, bool isLarge = false);
// All tags in one line.
Handle<UI::Widget> MakeTags(const Dep<Array<Shared<Core::Tag>>>& tags, UI::Alignment main);

// Shows the item on a loading screen, above its text and progress bar.
UI::Widgets MakeLoadingHead(const Item& item, const Handle<Clients::ServerClient>& client, const CancellationToken& token);

// Takes the place and the height of a card, with a loading ring, a cross or a text as its content.
Handle<UI::Widget> MakeCardPlaceholder(ItemType kind, Handle<UI::Widget> content);
// A placeholder with a ring while the item loads, or with a cross if that has failed.
Handle<UI::Widget> MakeMissingCard(ItemType kind, bool isLoading, bool maskable = true);

// A card with buttons that move it in a list or remove it. They stand below one another if the card is high enough.
struct PlaceButtons {
    Handle<UI::Widget> up, down, remove;
};
UI::Widgets ArrangeRow(ItemType kind, const Handle<UI::Widget>& card, const PlaceButtons& buttons);

// The card of an item of which only the name is known. It fetches the item itself.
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
    Task<> Fetch(CancellationToken run);
    Handle<UI::Widget> MakeContent();

    ItemType kind_;
    Handle<Clients::ServerClient> client_;
    String name_;
    std::optional<Loader> loader_;
    Ref<bool> isLoading_;
    Ref<Item> found_;
};

}  // namespace Vantrel::Routes
