// What the first screens of a room's five tabs have in common: they are called as the room is, show how the connection stands,
// and ask before the player leaves. They watch the room's values, and change it by its Send methods alone.
#pragma once
#include "Browsing/Browsing.h"
#include "Clients/Multiplayer/RoundMultiplayerClient.h"
#include "Core/LevelItem.h"

namespace Vantrel::Routes {

using Room = Handle<Clients::Multiplayer::RoundMultiplayerClient>;
using RoomPlayer = Clients::Multiplayer::Profile;

class TabScreen : public Routing::Route {
public:
    explicit TabScreen(Room joined) : room(std::move(joined)) {}

    Dep<String> MenuTitle() override { return room->Title(); }
    Task<bool> OnBack() override;

    const Room room;

    // The card of a level, which opens it at a tap: a ring while there is none yet, a cross when it could not be had.
    using FetchedLevel = std::optional<Shared<Core::LevelItem>>;
    Handle<UI::Widget> MakeLevelCard(const FetchedLevel& level, const Core::Vil& name) const;
    // Says so when the level is from another server and the room wants none.
    bool CanUse(const Core::Vil& level) const;

protected:
    // For the beginning of each Setup.
    void ShowConnection();
    // Points at the buttons of the other tabs. Whoever has opened one of them knows.
    UI::Widgets MakeTip();
    void ForgetTip();
    // For a question, which goes as soon as the answer would mean something else: to end the next round, say.
    CancellationToken While(const Dep<bool>& isAsked) const;
    // Lets the player choose a level of any source, and comes back with it. One that the room cannot take is refused in words.
    void PickLevel(std::function<void(Core::Vil level)> take) const;

    // A level that the room names. It is asked for once it is shown, since a server may name thousands, from anywhere; and known
    // for as long as the room names it.
    Ref<FetchedLevel> GetLevel(const Core::Vil& name);
    void ForgetLevelsBut(const std::unordered_set<Core::Vil>& named);

private:
    Task<> FetchLevel(Core::Vil name, Ref<FetchedLevel> level);
    std::unordered_map<Core::Vil, Ref<FetchedLevel>> levels_;
};

Handle<Clients::ServerClient> MakeServerOf(const Core::Vil& level);

Handle<Routing::Route> PlayTab(const Room& room);
Handle<Routing::Route> ChatTab(const Room& room);
Handle<Routing::Route> SuggestionsTab(const Room& room);
Handle<Routing::Route> ScoreboardTab(const Room& room);
Handle<Routing::Route> PlayersTab(const Room& room);

// For a button that comes where another one was: who taps twice means the first. It acts when there was time to see it, so one
// that does the same as before must not be made anew: a tap on it would be lost.
Action IfSeen(Action act);

// What the player changes here goes out once it has been left alone for half a second, or right before the step after which it
// may not be changed any more, or when its screen is loaded anew. At all other times the value is the room's.
template <class T> Ref<T> EditLater(Dep<T> actual, Dep<bool> mayChange, std::function<void(T value)> send) {
    const auto& time = Lifecycle::LifecycleSystem::Time();
    Ref<T> value(actual.Value());
    auto changed = std::make_shared<std::optional<double>>();
    Watch(value, [=](const T& now) {
        if (!(now == actual.Get())) *changed = time.Get();
    });
    Watch({time, mayChange}, [=] {
        if (!*changed) return value.Set(actual.Value());
        if (mayChange.Get() && time.Get() < **changed + 0.5) return;
        changed->reset();
        send(value.Value());
    });
    Lifetime::Current()->Enter([=] {
        if (*changed && mayChange.Get()) send(value.Value());
    });
    return value;
}

}  // namespace Vantrel::Routes
