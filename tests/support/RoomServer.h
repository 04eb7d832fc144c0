// Rooms in which players meet to play together. They follow the rules of real ones: the server decides who may do what, and
// silently ignores commands that are not allowed. The first player in a room is master and lead, until a player enters with
// the key that Create has returned.
//
//     server.rooms.isQuiet = true;                                  // from now on, only the test sends events
//     server.rooms.Say({{"type", "updateTitle"}, {"title", "Ours"}});
//     server.rooms.TakeCommands();                                  // what players have sent
#pragma once
#include <atomic>
#include <condition_variable>

#include "support/AccountService.h"
#include "support/SocketLine.h"

namespace Vantrel::Testing {

class RoomServer {
public:
    ~RoomServer() { Stop(); }

    Answer Create();
    // Lets a player in. The caller has verified the request's body: the account service's statement about the player for
    // this room.
    Answer Join(const std::string& room, const Request& request, const std::string& address);
    // Opens the web socket of a player who has a session from Join.
    Answer Open(const Request& request);
    Json List() const;  // the open rooms, as items

    // Lets in a player who has no program: the test sends their commands with Do. `user` is what the account service has
    // signed about them.
    void Admit(const std::string& room, const Json& profile, const Json& user);
    void Do(const std::string& playerId, const Json& command);

    void Stop();

    std::atomic<bool> isQuiet = false;  // sends no events of its own, not even to newcomers
    void Send(const std::string& bytes) const;  // to all players, unchanged
    void Say(const Json& event) const { Send(SocketLine::Frame(SocketLine::Text, event.dump())); }
    void Break() const;                         // ends all connections, as when a network fails
    std::vector<Json> TakeCommands();
    Json TakeCommand(const std::string& type);  // the latest of this type, or null; removes all of them
    Json Snapshot(const std::string& room) const;  // the event that newcomers receive first

private:
    struct Player {
        std::string room, id, name;
        int64_t time = 0;  // when the statement about the player was signed
        bool claimsMaster = false, claimsLead = false;  // has brought the room's key, and not passed the role on
        Json user;  // as sent to the other players
        SocketLine* line = nullptr;
        bool isComing = false;  // has been accepted, and may know it before `line` is set
        bool isPlayedByTest = false;
        bool IsHere() const { return line || isPlayedByTest; }
        bool IsOutdated() const;  // clients refuse a room if a statement in it is a day old
    };
    struct Room {
        Json state;  // the snapshot
        std::string key, round;
        int rounds = 0;
    };
    void Serve(const std::string& session, SocketLine& line);
    void Enter(Player& player);
    void SendState(const Player& player) const;
    void Leave(Player& player);
    void Dismiss(const std::string& room, const std::function<bool(const Player&)>& isMeant);
    void Appoint(Room& room, const std::string& role, const Json& id, const Player* except = nullptr);
    void Take(Player& player, const Json& command);
    bool TakeFromLead(Room& room, const Json& command);
    bool TakeFromMaster(Room& room, Player& player, const Json& command);
    bool TakeSuggestion(Room& room, const Player& player, const Json& command);
    void TakeStatus(Room& room, const std::string& status);
    void TakeUserStatus(Room& room, const Player& player, const std::string& status);
    void Finish(Room& room, Player& player, const Json& command);
    void AddScore(Room& room, const Player& player, int score);
    void Tell(const Room& room, const Json& event, const Player* except = nullptr) const;

    mutable std::mutex mutex_;
    mutable std::condition_variable arrival_;
    std::map<std::string, Room> rooms_;
    std::map<std::string, Player> players_;  // by session
    std::vector<Json> commands_;
    int lastNumber_ = 0, sessionCount_ = 0;
    bool isStopping_ = false;
};

}  // namespace Vantrel::Testing
