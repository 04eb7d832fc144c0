// The music of an item, where the user wants to hear it: of a level, of a playlist's first one, of a replay's, or of a room.
#pragma once
#include "Browsing/Browsing.h"

namespace Vantrel::Routes {

enum class PreviewPlace { List, Details, Result, Room };  // as the setting's flags are ordered
void PlayPreview(const Shared<Core::IItem>& item, const Source& source, PreviewPlace place);
void StopPreview(const Shared<Core::IItem>& item, PreviewPlace place);
// For a screen's Setup. An item that comes while another screen covers this one leaves the music to that.
void FollowWithPreview(Routing::Route& screen, const Ref<Shared<Core::IItem>>& item, const Source& source, PreviewPlace place);

}  // namespace Vantrel::Routes
