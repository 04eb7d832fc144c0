// Asks the maker's content host: for its info document, and for the pictures of its themes.
#pragma once
#include "Core/Content/ContentInfo.h"
#include "Web/PopupHost.h"
#include "draw/Texture.h"

namespace Vantrel::Clients::ContentClient {

// Whether the info document with this mark is still the newest.
Task<bool> IsInfoCacheValid(String eTag, Web::RequestConfig config);

struct InfoAnswer {
    Shared<Core::Content::ContentInfo> info;
    String eTag;  // null when the host gives none
};
Task<InfoAnswer> GetInfo(Web::RequestConfig config);

enum class ThemeImage { Thumbnail, Background, Avatar, AvatarBackground, Banner, MultiplayerBanner };
// A texture of the caller's own. The theme's title is for the message when it fails.
Task<Handle<Draw::Texture>> GetThemeImage(
    ThemeImage image, String title, Shared<Core::Vrl> vrl, Web::RequestConfig config);
// Leaves the background's file in the repository.
Task<String> GetThemeBackgroundHash(String title, Shared<Core::Vrl> vrl, Web::RequestConfig config);

// While a room is open, the avatars and banners that it shows again and again stay in memory.
void SetCacheEnabled(bool enabled);

}  // namespace Vantrel::Clients::ContentClient
