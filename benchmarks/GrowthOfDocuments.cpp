// Documents from strangers: the time may grow only linearly with the number of repetitions.
#include "Benchmark.h"
#include "Clients/Multiplayer/RoomReplica.h"
#include "base/Format.h"
#include "support/StartedApp.h"
#include "web/Uri.h"

namespace Vantrel::Benchmarks {

static std::string Repeat(std::string_view text, int times) {
    std::string all;
    while (--times >= 0) all += text;
    return all;
}

static const Benchmark gaps("growth/gaps-that-never-end", [](Race& race) {
    race.Grow(1'000, [](int count) {
        return [text = Repeat("{9:", count) + "}"] { Keep(Format(text, 1)); };
    });
});

static const Benchmark queries("growth/queries-of-one-name", [](Race& race) {
    race.Grow(1'000, [](int count) {
        return [text = Repeat("a=1&", count)] { Keep(Web::ReadQuery(text)); };
    });
});

// That a member repeats the previous one is seen at once, while verifying the account service's signature takes long.
static const Benchmark members("growth/one-member-again", [](Race& race) {
    StartedApp app;
    auto& server = app.hosts.server;
    Testing::Json profile = server.account.Profile();
    auto listAfter = [&](Testing::Json next) {
        Testing::Json member = server.account.SignStatement({{"type", "authenticateMultiplayer"}, {"address", server.Address()},
            {"room", "r1"}, {"time", Testing::Now()}, {"userProfile", profile}});
        Testing::Json users = Testing::Json::array({member});
        if (next.is_null()) next = member;
        for (int i = 0; i < 5'000; ++i) users.push_back(next);
        Testing::Json snapshot = server.rooms.Snapshot("r1");
        snapshot["users"] = users;
        return [server = server.Address(), message = snapshot.dump()] {
            try {
                New<Clients::Multiplayer::RoomReplica>("0", server, "r1", "Room")->Receive(message);
            } catch (const Error&) {
                return;
            }
            throw Error("A room took one member twice");
        };
    };
    server.rooms.Create();
    std::string padding(400, 'A');
    race.Run(listAfter(nullptr), {{"strangers", listAfter({{"authentication", padding}, {"signature", padding}})}});
});

}  // namespace Vantrel::Benchmarks
