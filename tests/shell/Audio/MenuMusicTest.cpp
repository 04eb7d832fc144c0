#include <gmock/gmock.h>

#include "Audio/MenuMusic.h"
#include "Resources/Repository.h"
#include "Settings/Settings.h"
#include "loop/FrameLoop.h"
#include "support/Sounds.h"
#include "support/StartedApp.h"

using namespace Vantrel;
using namespace Vantrel::Audio;
using testing::Contains, testing::Not;

namespace {

// Files with a hash are in the repository already. Any other path, such as "/music", leads to the server's only file.
struct Source : Clients::ServerClient {
    Shared<Core::VL> server;
    Shared<Core::Vrl> file;

    Source() : ServerClient("", "") {}
    Shared<Core::VL> GetVL() const override { return server; }
    Task<Shared<Core::Vrl>> GetVrl(Shared<Core::Vrl> vrl, Ref<float>, CancellationToken token) override {
        co_await Frame::Next(token);
        co_return vrl->hash.IsNull() ? file : vrl;
    }
};

struct MenuMusicTest : testing::Test {
    StartedApp app;
    Device& device = app.device;
    Handle<Source> source = New<Source>();

    Shared<Core::Vrl> Save(std::string file) {
        auto saved = AppData::Repository::Save(std::move(file));
        device.WaitUntil([&] { return saved.IsDone(); });
        return Core::Vrl{saved.Result(), nullptr};
    }
    // Saves a sound of equal samples. Their level is the number.
    Shared<Core::Vrl> SaveTone(int number) {
        return Save(Wav(std::string(48000 * 4 * 5, static_cast<char>(number))));
    }
    void Queue(Shared<Core::Vrl> bgm, Shared<Core::Vrl> preview = nullptr) { MenuMusic::Queue(bgm, preview, source); }

    // The tone that is heard now, 0 for silence, and -1 for anything else.
    int Heard() {
        device.RunFrame();
        auto sound = device.Heard(device.Time() - 1 / 64.0, device.Time());
        auto [least, most] = std::ranges::minmax(sound);
        return most - least > 1e-4f ? -1 : static_cast<int>(std::lround(most * 32768 / 0x101));
    }
    // Listens until the tone is heard. Returns all tones on the way, without repetitions.
    std::vector<int> ListenUntil(int tone) {
        std::vector<int> heard;
        device.WaitUntil([&] {
            if (int now = Heard(); heard.empty() || heard.back() != now) heard.push_back(now);
            return heard.back() == tone;
        });
        return heard;
    }
};

}  // namespace

TEST_F(MenuMusicTest, TheFirstTitleBeginsWithASoundOutOfWhichTheMusicGrows) {
    Queue(SaveTone(9));
    double start = device.Time() + 1;
    EXPECT_TRUE(MenuMusic::Start(start));
    EXPECT_FALSE(MenuMusic::Start(0));
    device.Advance(4);
    auto isSilent = [&](double from, double to) { return std::ranges::max(device.Heard(start + from, start + to)) == 0; };
    EXPECT_TRUE(isSilent(-1, -0.01));
    EXPECT_FALSE(isSilent(0, 0.2));
    EXPECT_FALSE(isSilent(2.2, 3)) << "the music";
    EXPECT_EQ(Heard(), -1) << "nothing can be queued before the start";
}

TEST_F(MenuMusicTest, WhoSwitchesTheMenusMusicOffHearsNothingAtTheStart) {
    Settings::Audio::UIBgmVolume.Set(0);
    double start = device.Time();
    MenuMusic::Start(start + 1);
    device.Advance(5);
    EXPECT_EQ(std::ranges::max(device.Heard(start, device.Time())), 0);
    Settings::Audio::UIBgmVolume.Set(1);
    ListenUntil(-1);
}

TEST_F(MenuMusicTest, OneMusicFadesOutBeforeTheNextBegins) {
    auto a = SaveTone(10), b = SaveTone(20), c = SaveTone(30), broken = Save("no sound");
    MenuMusic::Enable();
    Queue(a);
    Queue(b);
    std::vector<int> heard = ListenUntil(20);
    EXPECT_THAT(heard, Not(Contains(10))) << "it was no longer wanted";

    Queue(b, c);
    Queue(nullptr, nullptr);
    device.Advance(2);
    EXPECT_EQ(Heard(), 20) << "it has that music already";
    Settings::Audio::UIBgmVolume.Set(0.1f);
    Settings::Audio::BgmVolume.Set(0.5f);
    device.Advance(0.1);
    EXPECT_EQ(Heard(), 10);
    Settings::Audio::BgmVolume.Set(1);

    MenuMusic::Clear();
    device.Advance(0.25);
    Queue(c, broken);
    heard = ListenUntil(30);
    EXPECT_THAT(heard, Contains(0));
    device.Advance(1);
    EXPECT_EQ(Heard(), 30) << "the other item came before the menu's music would have";

    Queue(broken, broken);
    device.Advance(1);
    EXPECT_EQ(Heard(), 30);
    Loop::Push({device.Time(), Loop::FocusEvent{false}});
    device.Advance(1);
    EXPECT_EQ(Heard(), 0);
    Loop::Push({device.Time(), Loop::FocusEvent{true}});
    ListenUntil(30);

    Settings::Audio::PreviewBgm.Set({{false, false, false, false}});
    ListenUntil(-1);
    Queue(a, c);
    ListenUntil(30);
    device.Advance(6);
    EXPECT_EQ(Heard(), 30) << "the preview, and once more after its end";
    MenuMusic::Clear();
    ListenUntil(-1);
    MenuMusic::Disable();
    device.Advance(1);
    EXPECT_EQ(Heard(), 0);
}

TEST_F(MenuMusicTest, ThePathOfAFileMeansAnotherOneOnEachServer) {
    MenuMusic::Enable();
    for (int tone : {10, 20}) {
        source = New<Source>();
        source->server = Core::VL{Core::ServerType::CustomServer, ToText(tone)};
        source->file = SaveTone(tone);
        Queue(Core::Vrl{nullptr, "/music"});
        ListenUntil(tone);
    }
}

TEST_F(MenuMusicTest, WhatThePlayerCannotReadIsConverted) {
    std::string au{'.', 's', 'n', 'd', 0, 0, 0, 24, -1, -1, -1, -1, 0, 0, 0, 3, 0, 0, '\xbb', '\x80', 0, 0, 0, 2};
    for (int i = 0; i < 48000 * 5; ++i) au += std::string(4, static_cast<char>(i % 100));
    auto vrl = Save(au);
    MenuMusic::Enable();
    device.Advance(2);
    Settings::Audio::UIBgmVolume.Set(0);
    device.Advance(0.1);
    EXPECT_EQ(Heard(), 0);
    Queue(vrl);
    ListenUntil(-1);
}
