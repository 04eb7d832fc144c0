// How the room's lists show a player: the banner, the avatar and the name. Of one whom the user has blocked nothing is seen.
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
    // The badges stand behind the name, which leaves so much free at the right.
    std::vector<Handle<UI::Widget>> MakeParts(std::vector<Handle<UI::Widget>> badges, float right, const CancellationToken& token) const;
};

// Whether what stands at the right of a row has to leave more of it to the name.
Dep<bool> HasNarrowRows();

// A small picture behind a name.
Handle<UI::Widget> MakeBadge(const Dep<Handle<Draw::Texture>>& icon);

}  // namespace Vantrel::Routes
