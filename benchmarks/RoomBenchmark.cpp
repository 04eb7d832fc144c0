// Whether a busy room leaves enough time for a frame: a hundred players, and a thousand events per second.
#include "Benchmark.h"
#include "Clients/Multiplayer/RoomReplica.h"
#include "support/StartedApp.h"

namespace Vantrel::Benchmarks {

static const Benchmark room("rooms/100-players", [](Race& race) {
    constexpr int Players = 100, EventsPerFrame = 1000 / 60 + 1;
    StartedApp app;
    auto& server = app.hosts.server;
    server.rooms.Create();
    Testing::Json snapshot = server.rooms.Snapshot("r1"), scores = Testing::Json::array();
    for (int i = 0; i < Players; ++i) {
        Testing::Json profile = server.account.Profile();
        std::string id = profile["id"] = std::to_string(i);
        snapshot["users"].push_back(server.account.SignStatement({{"type", "authenticateMultiplayer"}, {"address", server.Address()},
            {"room", "r1"}, {"time", Testing::Now()}, {"userProfile", profile}}));
        snapshot["userStatuses"].push_back({{"userId", id}, {"status", "waiting"}});
        scores.push_back({{"userId", id}, {"value", "0"}});
    }
    snapshot["scoreboardSections"] = {{{"title", "S"}, {"scores", scores}}};
    auto replica = New<Clients::Multiplayer::RoomReplica>("0", server.Address(), "r1", "Room");
    replica->Receive(snapshot.dump());

    const std::string events[] = {
        R"({"type":"updateUserStatus","userStatus":{"userId":"99","status":"waiting"}})",
        R"({"type":"addChatMessage","nonce":1,"message":{"type":"text","userId":"99","value":"Hello"}})",
        R"({"type":"mergeScoreboardSectionScores","index":0,"scores":[{"userId":"99","value":"1"}]})",
    };
    race.Run([&] {
        for (int i = 0; i < EventsPerFrame; ++i) replica->Receive(events[i % std::size(events)]);
    }, {{"limit", 2e-3}});
});

}  // namespace Vantrel::Benchmarks
