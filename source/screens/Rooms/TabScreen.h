// What the first screens of a room's five tabs have in common: they have the room's title, show the state of the connection,
// and ask before the player leaves. They watch the room's values, and change the room only by its Send methods.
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

    // The card of a level, which opens it when tapped. A ring until the level is fetched, a cross if that has failed.
    using FetchedLevel = std::optional<Shared<Core::LevelItem>>;
    Handle<UI::Widget> MakeLevelCard(const FetchedLevel& level, const Core::Vil& name) const;
    // False if the level is from another server and the room allows none of those; then it also tells the player.
    bool CanUse(const Core::Vil& level) const;

protected:
    // To be called at the beginning of each Setup.
    void ShowConnection();
    // A tip that points at the buttons of the other tabs. Opening one of them removes it for good (ForgetTip).
    UI::Widgets MakeTip();
    void ForgetTip();
    // Closes a question as soon as `isAsked` is false. A late answer could otherwise, for example, end the next round.
    CancellationToken While(const Dep<bool>& isAsked) const;
    // Lets the player choose a level of any source, and comes back with it. Refuses levels that the room cannot use.
    void PickLevel(std::function<void(Core::Vil level)> onPick) const;

    // A level that the room names, which the first call fetches. Call it only for levels that are shown: a server may name
    // thousands, from anywhere. Levels are kept until ForgetLevelsBut drops them.
    Ref<FetchedLevel> GetLevel(const Core::Vil& name);
    void ForgetLevelsBut(const std::unordered_set<Core::Vil>& named);
    // Tries again: their server may have been busy, or the player may have signed in there meanwhile.
    void FetchMissingLevels();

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

// A copy of a room's value for the player to edit. A change is sent after half a second without another one; or earlier, if
// the screen is refreshed, or right before a step that ends mayChange. At all other times the copy follows the room's value.
template <class T> Ref<T> MakeEditableCopy(Dep<T> actual, Dep<bool> mayChange, std::function<void(T value)> send) {
    const auto& time = Lifecycle::LifecycleSystem::Time();
    Ref<T> value(actual.Value());
    auto changeTime = std::make_shared<std::optional<double>>();
    Watch(value, [=](const T& now) {
        if (!(now == actual.Get())) *changeTime = time.Get();
    });
    Watch({time, mayChange}, [=] {
        if (!*changeTime) return value.Set(actual.Value());
        if (mayChange.Get() && time.Get() < **changeTime + 0.5) return;
        changeTime->reset();
        send(value.Value());
    });
    Lifetime::Current()->Enter([=] {
        if (*changeTime && mayChange.Get()) send(value.Value());
    });
    return value;
}

}  // namespace Vantrel::Routes
