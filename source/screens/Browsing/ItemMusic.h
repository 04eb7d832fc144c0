// Preview music for an item: that of a level, of a playlist's first level, of a replay's level, or of a room. It is only
// played in the places that the user has chosen in the settings.
#pragma once
#include "Browsing/Browsing.h"

namespace Vantrel::Routes {

enum class PreviewPlace { List, Details, Result, Room };  // in the order of the flags in Settings::Audio::PreviewBgm
void PlayPreview(const Shared<Core::IItem>& item, const Source& source, PreviewPlace place);
void StopPreview(const Shared<Core::IItem>& item, PreviewPlace place);
// To be called in a screen's Setup. Plays the music of each new item, but not while another screen covers this one.
void FollowWithPreview(Routing::Route& screen, const Ref<Shared<Core::IItem>>& item, const Source& source, PreviewPlace place);

}  // namespace Vantrel::Routes
