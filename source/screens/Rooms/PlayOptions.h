// The engine options with which the room plays its level. The lead can change them while the level is being chosen.
#pragma once
#include "Core/EngineConfiguration.h"
#include "Reactivity/Loader.h"
#include "Rooms/TabScreen.h"
#include "UI/CompositeWidget.h"

namespace Vantrel::Routes {

class PlayOptions : public UI::CompositeWidget {
public:
    PlayOptions() { height = UI::Size::Preferred; }
    PROPERTY(Routes::Room, room, Room)
    PROPERTY(Dep<Shared<Core::LevelItem>>, level, Level)  // null until it is fetched
    PROPERTY(Handle<Routing::Router>, router, Router)
    PROPERTY(CancellationToken, token, Token)

    // Fetches the options again if that has failed.
    void LoadMissing();

protected:
    Handle<UI::Widget> Setup() override;

private:
    Task<> Fetch(CancellationToken run);
    UI::Widgets MakeFields();

    std::optional<Loader> loader_;
    Ref<bool> isLoading_{false};
    Ref<Shared<Core::EngineConfiguration>> configuration_;
};

// Whether this player is the lead, and the room is choosing a level.
Dep<bool> MayChangeLevel(const Room& room);

}  // namespace Vantrel::Routes
