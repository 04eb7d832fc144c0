#include <gtest/gtest.h>

#include "files/Files.h"
#include "sound/Output.h"
#include "sound/Players.h"
#include "support/SoundServer.h"
#include "support/Sounds.h"
#include "support/TestFolder.h"

using namespace Vantrel;
using namespace Vantrel::Sound;
using namespace std::chrono_literals;

constexpr int Rate = 48000;

TEST(SoundServerTest, OneThatHangsOrEndsTheSoundIsAskedAgainAndMusicIsThenWhereItWouldBe) {
    TestFolder folder;
    SoundServer server(folder / "server");
    Files::Write(folder / "music.wav", Wav(KnownSamples(Rate * 20)));
    // A busy machine can be slow itself, so one fast try is enough.
    auto opensAtOnce = [](int) {
        Close();
        auto start = std::chrono::steady_clock::now();
        Sound::Now();
        return std::chrono::steady_clock::now() - start < 900ms;
    };
    EXPECT_TRUE(std::ranges::any_of(std::views::iota(0, 20), opensAtOnce)) << "nobody waits for the server";
    auto track = OpenTrack(folder / "music.wav");
    while (!track->GetSamples()->IsWhole()) std::this_thread::sleep_for(1ms);  // it may take seconds to be decoded
    int64_t begin = Sound::Now();
    MusicPlayer music(folder / "music.wav", {.at = begin, .precise = true});
    music.Start();
    auto isInStep = [&](int) {
        auto [left, right] = server.ListenAnew(0.1);
        double place = (-1000 - std::round(right)) * 10007 + left - 1000;
        return std::abs(static_cast<double>(Sound::Now() - begin) / 1e9 - place / Rate) < 0.02;
    };
    auto comesInStep = [&] {
        server.Answer();
        return std::ranges::any_of(std::views::iota(0, 20), isInStep);
    };
    std::this_thread::sleep_for(1200ms);  // by then, the program has given up the server
    EXPECT_TRUE(comesInStep());
    server.EndStream();
    EXPECT_TRUE(comesInStep());
    server.HangUp();
    EXPECT_TRUE(comesInStep());
    EXPECT_TRUE(comesInStep()) << "one that asks for nothing any more";
    Close();
}

TEST(SoundServerTest, OneThatTakesLongBlocksHearsNoHoles) {
    TestFolder folder;
    SoundServer server(folder / "server");
    server.block = 1024;
    // A busy machine causes gaps of its own, so one try without gaps is enough.
    auto isWhole = [&](int) {
        server.ListenAnew(0.5);
        return server.quietest > 0.2f && server.quietest < 1;
    };
    for (int delay : {2048, 1000}) {  // some servers report a block too little, so a call may come late
        server.delay = delay;
        ClipPlayer player(1);
        player.Play(ClipPlayer::Load(std::string(Rate * 4, '\x20'), Rate), 0, 1, true);
        server.Answer();
        EXPECT_TRUE(std::ranges::any_of(std::views::iota(0, 60), isWhole)) << delay;
        Close();
    }
}

TEST(SoundServerTest, OneThatStillPlaysSilenceIsWaitedFor) {
    TestFolder folder;
    SoundServer server(folder / "server");
    server.delay = Rate * 3;
    Sound::Now();
    server.Answer();
    server.Listen(0.1);
    server.AnswerQuestions(2500ms);
    server.quietest = 1;
    server.Listen(0.1);
    EXPECT_LT(server.quietest, 1) << "the caller has left";
    Close();
}
