#include "Core/Server/Paths.h"

#include "base/Format.h"
#include "web/Uri.h"

namespace Vantrel::Core::Server {

String GetItemPath(ItemType kind, std::string_view path, std::initializer_list<String> names) {
    std::vector<FormatValue> escaped;
    for (auto& name : names) escaped.emplace_back(Web::Escape(name));
    return Join("/vantrel/", ItemTypeUtils::GetUrl(kind), Format(path, std::span<const FormatValue>(escaped)));
}

String GetShareLink(const String& address, const String& path) {
    std::string_view server = address;
    while (server.ends_with('/')) server.remove_suffix(1);
    return Join(server, path.View().substr(std::string_view("/vantrel").size()));
}

String GetDeepLink(const String& address, const String& path) {
    size_t schemeEnd = address.View().find(':');
    if (schemeEnd == std::string_view::npos) throw Error("No address: " + address.ToStd());
    return Join("vantrel", GetShareLink(address.View().substr(schemeEnd), path));
}

}  // namespace Vantrel::Core::Server
