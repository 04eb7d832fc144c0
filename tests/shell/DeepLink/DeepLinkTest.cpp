#include <gtest/gtest.h>

#include "Core/Product.h"
#include "DeepLink/DeepLinkUtils.h"

using namespace Vantrel;
using namespace Vantrel::DeepLink;

namespace {

// The link's target in one line: "levels x on https://example.org".
std::string Describe(const Handle<IDeepLinkHandler>& link) {
    auto item = [](auto& target) {
        return Core::ItemTypeUtils::GetUrl(target->itemType).ToStd() + " on " + target->address.ToStd() + ": ";
    };
    auto text = [](const String& value) { return value.IsNull() ? std::string("none") : value.ToStd(); };
    if (!link) return "none";
    if (auto invalid = link.As<InvalidDeepLinkHandler>()) return "invalid: " + invalid->url.ToStd();
    if (auto login = link.As<UserLoginDeepLinkHandler>()) {
        return "login " + text(login->provider) + " " + text(login->state) + " " + text(login->code);
    }
    if (auto outside = link.As<ExternalLoginDeepLinkHandler>()) return "outside " + outside->host.ToStd() + " " + outside->url.ToStd();
    if (auto player = link.As<PlayerIdDeepLinkHandler>()) return "player " + player->handle.ToStd();
    if (auto server = link.As<ServerDeepLinkHandler>()) return "server " + server->address.ToStd();
    if (auto info = link.As<ItemInfoDeepLinkHandler>()) return item(info) + "info " + text(info->type);
    if (auto details = link.As<ItemDetailsDeepLinkHandler>()) return item(details) + details->name.ToStd();
    auto list = link.As<ItemListDeepLinkHandler>();
    std::string line = item(list) + "page " + std::to_string(list->page);
    for (auto& [key, value] : list->queries) line += " [" + key.ToStd() + "=" + value.ToStd() + "]";
    return line;
}

}  // namespace

TEST(DeepLink, EachKindOfLinkIsToldByItsForm) {
    Product product;
    product.linkHost = "go.example";
    Product::Replace(product);
    struct Case {
        const char *link, *target;
        const char* targetInTexts = nullptr;  // where system links are not allowed; null for the same
    };
    for (auto& [link, target, targetInTexts] : {
        Case{"", "none"},
        Case{"hello", "invalid: hello"},
        Case{"https://elsewhere.example/levels/x", "invalid: https://elsewhere.example/levels/x"},

        Case{"vantrel://example.org", "server https://example.org"},
        Case{"vantrel://Example.org/sub//?x=1#top", "server https://example.org/sub"},
        Case{"vantrel://example.org/levels", "server https://example.org/levels"},
        Case{"vantrel://[::1]:80/", "server https://[::1]:80"},

        Case{"vantrel://192.168.1.5:8080/sub/levels/x", "levels on http://192.168.1.5:8080/sub: x"},
        Case{"vantrel://example.org/levels/a%20b%2Fc?x=1#top", "levels on https://example.org: a b/c"},
        Case{"vantrel://example.org/levels/x/", "levels on https://example.org: x"},
        Case{"vantrel://example.org/levels/info?type=top", "levels on https://example.org: info top"},
        Case{"vantrel://example.org/rooms/info", "rooms on https://example.org: info none"},
        Case{"vantrel://example.org/levels/list?q=a+b&page=2&k=1&x&k=%32", "levels on https://example.org: page 2 [q=a b] [k=1,2]"},
        Case{"vantrel://example.org/posts/list?page=two", "posts on https://example.org: page 0"},
        Case{"vantrel://example.org/posts/list?page=-1", "posts on https://example.org: page 0"},
        Case{"vantrel://example.org/posts/levels/skins/x", "skins on https://example.org/posts/levels: x"},

        Case{"vantrel://login?provider=google&state=s%2B&code=c", "login google s+ c", "server https://login"},
        Case{"vantrel://login/x", "server https://login/x"},
        Case{"https://go.example/login?code=", "login none none ", "server https://login"},
        Case{"https://GO.example/players/id/0042#top", "player 0042", "server https://players/id/0042"},
        Case{"vantrel://players/id/0042/more", "server https://players/id/0042/more"},
        Case{"vantrel://external-login/site.example/cb?x=1", "outside site.example https://site.example/cb?x=1",
            "server https://external-login/site.example/cb"},
        Case{"vantrel://external-login/10.0.0.1:81", "outside 10.0.0.1 http://10.0.0.1:81/", "server https://external-login/10.0.0.1:81"},

        // A site that learns who the user is must not hide behind another name.
        Case{"vantrel://external-login/good.example@site.example/cb", "invalid: vantrel://external-login/good.example@site.example/cb",
            "server https://external-login/good.example@site.example/cb"},
        Case{"vantrel://good.example@site.example/rooms/x", "invalid: vantrel://good.example@site.example/rooms/x"},
        Case{"vantrel://ann@example.org/levels/x", "levels on https://ann@example.org: x"},

        // Links without a host lead nowhere.
        Case{"vantrel:///levels/x", "invalid: vantrel:///levels/x"},
        Case{"vantrel:levels", "invalid: vantrel:levels"},
        Case{"https://go.example//x", "invalid: vantrel:///x"},
        Case{"https://go.example", "invalid: vantrel://"},
        Case{"vantrel://external-login//x", "server https://external-login//x"},
    }) {
        EXPECT_EQ(Describe(DeepLinkUtils::Parse(link, true)), target);
        EXPECT_EQ(Describe(DeepLinkUtils::Parse(link, false)), targetInTexts ? targetInTexts : target);
    }
    Product::Replace({});
}
