// Rooms in which players meet to play together, by the rules that real ones keep: who may do what is decided here, and a
// command that does not fit is dropped without a word. The first who comes is master and lead, until somebody brings the key
// that came with the room.
//
//     server.rooms.isQuiet = true;                                  // from now on the test does the talking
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
    // For whom the account service has vouched, with the request's body, for this very room.
    Answer Join(const std::string& room, const Request& request, const std::string& address);
    // The line for whom Join has given a session.
    Answer Open(const Request& request);
    Json List() const;  // the open rooms, as items
    void Stop();

    std::atomic<bool> isQuiet = false;  // says nothing of its own, neither to newcomers
    void Send(const std::string& bytes) const;  // to all players, as it stands
    void Say(const Json& event) const { Send(SocketLine::Frame(SocketLine::Text, event.dump())); }
    void Break() const;                         // their connections
    std::vector<Json> TakeCommands();
    Json TakeCommand(const std::string& type);  // the last of them, and none of this type stays; null when there is none
    Json Snapshot(const std::string& room) const;  // the event with which newcomers are greeted

private:
    struct Player {
        std::string room, id, name;
        int64_t time = 0;  // of the statement that vouches for the player
        bool claimsMaster = false, claimsLead = false;  // by the key that came with the room, until it is handed on
        Json user;  // as the others get to know them
        SocketLine* line = nullptr;
        bool isComing = false;  // has been let in, and may know so before there is a line
        bool IsOutdated() const;  // no player accepts a room with a statement that is a day old
    };
    struct Room {
        Json state;  // the snapshot
        std::string key, round;
        int rounds = 0;
    };
    void Serve(const std::string& session, SocketLine& line);
    void Enter(Player& player);
    void Greet(const Player& player) const;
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
    void Count(Room& room, const Player& player, int score);
    void Tell(const Room& room, const Json& event, const Player* except = nullptr) const;

    mutable std::mutex mutex_;
    mutable std::condition_variable arrival_;
    std::map<std::string, Room> rooms_;
    std::map<std::string, Player> players_;  // by session
    std::vector<Json> commands_;
    int names_ = 0, sessions_ = 0;
    bool isStopping_ = false;
};

}  // namespace Vantrel::Testing
