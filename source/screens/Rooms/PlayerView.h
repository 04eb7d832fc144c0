// How the room's lists show a player: the banner, the avatar and the name. For blocked players there is only a "-".
#pragma once
#include "Rooms/TabScreen.h"

namespace Vantrel::Routes {

struct PlayerView {
    RoomPlayer profile;  // null for somebody who is not in the room
    bool isHidden = false;
    bool operator==(const PlayerView&) const = default;

    PlayerView() = default;
    PlayerView(const Room& room, const RoomPlayer& player) : profile(player), isHidden(player && room->IsHidden(player)) {}

    String Name() const { return isHidden ? String("-") : profile ? profile->FullName() : String(""); }
    // The badges follow the name. `right` is the width to leave free at the right.
    std::vector<Handle<UI::Widget>> MakeParts(std::vector<Handle<UI::Widget>> badges, float right, const CancellationToken& token) const;
};

// Whether rows are so narrow that whatever is at their right has to leave more room for the name.
Dep<bool> HasNarrowRows();

// A small icon after a name.
Handle<UI::Widget> MakeBadge(const Dep<Handle<Draw::Texture>>& icon);

}  // namespace Vantrel::Routes
