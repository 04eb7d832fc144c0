// Fetches the info document and the pictures of themes from the maker's content host.
#pragma once
#include "Core/Content/ContentInfo.h"
#include "Web/PopupHost.h"
#include "draw/Texture.h"

namespace Vantrel::Clients::ContentClient {

// Whether the info document with this ETag is still the newest.
Task<bool> IsInfoCacheValid(String eTag, Web::RequestConfig config);

struct InfoAnswer {
    Shared<Core::Content::ContentInfo> info;
    String eTag;  // null if the host sends none
};
Task<InfoAnswer> GetInfo(Web::RequestConfig config);

enum class ThemeImage { Thumbnail, Background, Avatar, AvatarBackground, Banner, MultiplayerBanner };
// Returns a copy of the picture, which the caller may change. `title` is the theme's, for the error message.
Task<Handle<Draw::Texture>> GetThemeImage(
    ThemeImage image, String title, Shared<Core::Vrl> vrl, Web::RequestConfig config);
// Puts the background's file into the repository, and returns its hash.
Task<String> GetThemeBackgroundHash(String title, Shared<Core::Vrl> vrl, Web::RequestConfig config);

// Rooms turn this on while they are open, to keep in memory the avatars and banners that they show again and again.
void SetCacheEnabled(bool enabled);

}  // namespace Vantrel::Clients::ContentClient
