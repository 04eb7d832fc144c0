#include "DeepLink/DeepLinkUtils.h"

#include "Core/Product.h"
#include "Core/ServerAddress.h"
#include "base/Format.h"

namespace Vantrel::DeepLink::DeepLinkUtils {

namespace {

using Web::Uri;
using Queries = OrderedMap<String, String>;
using Link = Handle<IDeepLinkHandler>;

String Find(const Queries& queries, const char* key) {
    const String* value = queries.Find(key);
    return value ? *value : nullptr;
}

// The first segment of the path becomes the host.
std::string PathAsLink(const Uri& uri) { return "vantrel:/" + uri.path + (uri.query.empty() ? "" : "?" + uri.query); }

String GetServerAddress(Uri uri) {
    uri.query = uri.fragment = "";
    std::string address = uri.Text();
    while (address.ends_with('/')) address.pop_back();
    return address;
}

// A link that sends the user's identity to a server must not disguise the server's name: "good.example@bad.example".
Link RefuseUserInfo(Uri uri) {
    uri.scheme = "vantrel";
    return New<InvalidDeepLinkHandler>(uri.Text());
}

Link CreateUserLogin(const Uri& uri) {
    if (uri.host != "login" || uri.path != "/") return nullptr;
    auto queries = Web::ReadQuery(uri.query);
    auto link = New<UserLoginDeepLinkHandler>();
    link->provider = Find(queries, "provider");
    link->state = Find(queries, "state");
    link->code = Find(queries, "code");
    return link;
}

Link CreateExternalLogin(const Uri& uri) {
    if (uri.host != "external-login" || uri.path == "/") return nullptr;
    auto target = Uri::Parse(PathAsLink(uri));
    if (!target || target->host.empty()) return nullptr;
    if (!target->userInfo.empty()) return RefuseUserInfo(uri);
    auto link = New<ExternalLoginDeepLinkHandler>();
    link->url = Core::WithAutomaticScheme(*target).Text();
    link->host = target->host;
    return link;
}

Link CreatePlayerId(const Uri& uri) {
    auto segments = uri.Segments();
    if (uri.host != "players" || segments.size() != 3 || segments[1] != "id/") return nullptr;
    auto link = New<PlayerIdDeepLinkHandler>();
    link->handle = segments[2];
    return link;
}

// The path consists of a prefix, the kind of items, and "info", "list" or an item's name.
Link CreateItem(Uri uri) {
    while (uri.path.ends_with('/')) uri.path.pop_back();  // not part of a name, where "/" is escaped
    auto segments = uri.Segments();
    if (segments.size() < 3) return nullptr;
    std::string kind = segments[segments.size() - 2], last = segments.back();
    auto types = Core::ItemTypeUtils::Values();
    auto type = std::ranges::find(types, kind, [](auto value) { return Core::ItemTypeUtils::GetUrl(value).ToStd() + "/"; });
    if (type == types.end()) return nullptr;
    if (*type == Core::ItemType::Room && !uri.userInfo.empty()) return RefuseUserInfo(uri);

    auto queries = Web::ReadQuery(uri.query);
    uri.path.resize(uri.path.size() - kind.size() - last.size() - 1);
    auto make = [&](auto link) {
        link->itemType = *type;
        link->address = GetServerAddress(uri);
        return link;
    };
    if (last == "info") {
        auto info = make(New<ItemInfoDeepLinkHandler>());
        info->type = Find(queries, "type");
        return info;
    }
    if (last == "list") {
        auto list = make(New<ItemListDeepLinkHandler>());
        list->page = std::max(ParseInt(Find(queries, "page").ViewOrEmpty()).value_or(0), 0);
        queries.Remove("page");
        list->queries = queries;
        return list;
    }
    auto details = make(New<ItemDetailsDeepLinkHandler>());
    details->name = Web::Unescape(last);
    return details;
}

Link CreateServer(const Uri& uri) {
    auto link = New<ServerDeepLinkHandler>();
    link->address = GetServerAddress(uri);
    return link;
}

}  // namespace

Link Parse(const String& url, bool allowSystem) {
    if (url.IsNullOrEmpty()) return nullptr;
    auto uri = Uri::Parse(url);
    bool isWebLink = uri && (uri->scheme == "http" || uri->scheme == "https") && uri->host == Product::Current().linkHost;
    if (isWebLink) return Parse(PathAsLink(*uri), allowSystem);
    if (!uri || uri->scheme != "vantrel" || uri->host.empty()) return New<InvalidDeepLinkHandler>(url);

    uri = Core::WithAutomaticScheme(*uri);
    if (allowSystem) {
        for (auto create : {CreateUserLogin, CreateExternalLogin, CreatePlayerId}) {
            if (Link link = create(*uri)) return link;
        }
    }
    return ParseAddress(*uri);
}

Link ParseAddress(const Uri& address) {
    Link item = CreateItem(address);
    return item ? item : CreateServer(address);
}

}  // namespace Vantrel::DeepLink::DeepLinkUtils
