// The target of a parsed link (DeepLinkUtils.h), which can be held until a router is ready to open it.
#pragma once
#include "Core/ItemType.h"
#include "Web/PopupHost.h"

namespace Vantrel::DeepLink {

using Router = Handle<Web::PopupHost>;

struct IDeepLinkHandler : Counted {
    virtual void Open(const Router& router) const = 0;  // returns at once
};

// Tells the user that the link is invalid.
struct InvalidDeepLinkHandler final : IDeepLinkHandler {
    explicit InvalidDeepLinkHandler(String text) : url(std::move(text)) {}
    String url;
    void Open(const Router& router) const override;
};

// All other links lead to screens. These belong to an upper layer of the code, which sets `open` when the program starts.
template <class Self> struct ScreenDeepLinkHandler : IDeepLinkHandler {
    [[clang::no_destroy]] static inline std::function<void(const Self&, const Router&)> open;
    void Open(const Router& router) const override { open(static_cast<const Self&>(*this), router); }
};

// ---- Links that the account service and its players give out ----

// The browser returns from a sign-in. Parts that the link lacks are null.
struct UserLoginDeepLinkHandler final : ScreenDeepLinkHandler<UserLoginDeepLinkHandler> {
    String provider, state, code;
};
// A web page asks who the user is.
struct ExternalLoginDeepLinkHandler final : ScreenDeepLinkHandler<ExternalLoginDeepLinkHandler> {
    String url, host;
};
struct PlayerIdDeepLinkHandler final : ScreenDeepLinkHandler<PlayerIdDeepLinkHandler> {
    String handle;
    void Open(const Router& router) const override;  // does nothing if no player can have this handle
};

// ---- Links to servers, and to items on them ----

struct ServerDeepLinkHandler final : ScreenDeepLinkHandler<ServerDeepLinkHandler> {
    String address;
};
// The first screen for one kind of a server's items.
struct ItemInfoDeepLinkHandler final : ScreenDeepLinkHandler<ItemInfoDeepLinkHandler> {
    Core::ItemType itemType;
    String address, type;  // the type may be null
};
struct ItemListDeepLinkHandler final : ScreenDeepLinkHandler<ItemListDeepLinkHandler> {
    Core::ItemType itemType;
    String address;
    int page;
    OrderedMap<String, String> queries;
};
struct ItemDetailsDeepLinkHandler final : ScreenDeepLinkHandler<ItemDetailsDeepLinkHandler> {
    Core::ItemType itemType;
    String address, name;
};

}  // namespace Vantrel::DeepLink
