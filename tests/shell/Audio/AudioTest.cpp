#include <gtest/gtest.h>

#include "Audio/FFmpeg.h"
#include "Audio/NativeAudioSystem.h"
#include "Audio/Players.h"
#include "Lifecycle/LifecycleSystem.h"
#include "Reactivity/ReactivityUtils.h"
#include "files/Files.h"
#include "sound/Output.h"
#include "support/Device.h"
#include "support/Frames.h"
#include "support/Sounds.h"
#include "support/TestFolder.h"

using namespace Vantrel;
using namespace Vantrel::Audio;

namespace {

constexpr int Rate = 48000;

class AudioTest : public testing::Test {
protected:
    AudioTest() {
        Lifecycle::LifecycleSystem::Initialize();
        NativeAudioSystem::Initialize();
    }

    // A long sound of equal samples. Their level is the number, so a sum tells which tones are playing.
    static Sound::Clip Tone(int number) {
        return Sound::ClipPlayer::Load(std::string(Rate * 4, static_cast<char>(number)), Rate);
    }
    // Returns the sum of the numbers of all tones that are playing.
    int Heard() {
        device.Advance(0.1);
        return static_cast<int>(std::lround(device.Heard(0, device.Time()).back() * 32768 / 0x101));
    }

    TestFolder folder;
    Device device;
};

}  // namespace

TEST_F(AudioTest, SingleSoundsTakeSourcesInTurnAndLoopsHoldTheirs) {
    NativeSfxPlayer player(1);
    for (int id : {1, 2, 4, 8, 16, 32}) player.Load(static_cast<float>(id), Tone(id));
    for (float id : {1, 2, 4}) player.Play(id);
    EXPECT_EQ(Heard(), 2 + 4) << "the third takes the first one's source";

    for (float id : {8, 16, 32}) player.PlayLooped(id * 100, id);
    player.PlayLooped(NAN, 8);
    player.PlayLooped(7, 99);
    player.Play(99);
    device.Advance(2);
    EXPECT_EQ(Heard(), 8 + 16) << "there are sources for two loops";
    player.StopLooped(800);
    EXPECT_EQ(Heard(), 8 + 16) << "somebody else still wants it";
    player.StopLooped(NAN);
    player.PlayLooped(5, 32);
    EXPECT_EQ(Heard(), 16 + 32);
    player.Clear();
    EXPECT_EQ(Heard(), 0);

    player.Play(std::vector<float>(1'000'000, 1));
    EXPECT_LE(Sound::GetMixer().CountPending(), 4) << "only the last of so many would be heard";
    EXPECT_EQ(Heard(), 1 + 1);
    {
        NativeSfxPlayer left(1);
        left.Load(1, Tone(4));
        left.Play(1);
        EXPECT_EQ(Heard(), 1 + 4);
    }
    EXPECT_EQ(Heard(), 1) << "a long sound is not heard behind the screen that has played it";

    player.Clear();
    device.Advance(2);
    NativeSfxPlayer quiet(0.5f);
    quiet.Load(1, Tone(8));
    quiet.Play(1);
    quiet.PlayLooped(1, 1);
    EXPECT_EQ(Heard(), 4 + 4);
    quiet.Clear();
    device.Advance(4);
    NativeSfxPlayer silent(0);
    silent.Load(1, Tone(1));
    silent.PlayLooped(1, 1);
    EXPECT_EQ(Heard(), 0);
}

TEST_F(AudioTest, FewSourcesServeSingleSoundsFirst) {
    auto clip = Sound::ClipPlayer::Load(std::string(400, '\1'), Rate);
    for (auto [sources, loops] : {std::pair{1, 0}, {2, 0}, {3, 1}, {4, 2}, {5, 2}}) {
        NativeAudioSystem::Initialize(sources);
        int started = 0;
        while (NativeAudioSystem::TryPlayLooped(clip, 1)) ++started;
        EXPECT_EQ(started, loops) << sources;
    }
}

TEST_F(AudioTest, MusicIsHeardWhenTheAppsClockSaysSo) {
    Files::Write(folder / "music.wav", Wav(KnownSamples(Rate * 16)));
    device.Advance(0.25);
    auto now = AudioUtils::GetSyncPoint();
    auto music = BgmPlayer::Create(folder / "music.wav",
        {.at = now.GetNativeTime(now.time + 0.5f), .loop = true, .loopPosition = 15.36f, .precise = true});
    music->Start();
    device.Advance(18);
    auto heard = [&](int64_t frame) {
        return std::lround(device.Heard(0, device.Time())[static_cast<size_t>(frame) * 2] * 32768);
    };
    constexpr int64_t Begin = Rate * 3 / 4;
    EXPECT_EQ(heard(Begin - 1), 0);
    for (int64_t frame : {0, 1, Rate * 16 - 1}) EXPECT_EQ(heard(Begin + frame), Known(frame).left);
    EXPECT_EQ(heard(Begin + Rate * 16 + 5), Known(Rate * 1536 / 100 + 5).left);

    EXPECT_EQ(BgmPlayer::Create(folder / "none", {}), nullptr);
    EXPECT_EQ(AudioUtils::GetSampleRate(), Rate);
    EXPECT_EQ((SyncPoint{2, 100}).GetNativeTime(1.5f), 100 - 500'000'000);
}

TEST_F(AudioTest, FilesAreConvertedWithProgressUntilSomebodyCancels) {
    Files::Write(folder / "tone.wav", Wav(KnownSamples(Rate)));
    Files::Write(folder / "text", "no sound at all, only words");
    Ref progress(0.5f);
    float most = 0;
    Watch(progress, [&](float done) { most = std::max(most, done); });
    EXPECT_FALSE(Await(FFmpeg::Execute({{folder / "text", folder / "none"}}, FFmpeg::ToPcm{Rate}, progress)));
    EXPECT_LT(most, 1);
    EXPECT_TRUE(Await(FFmpeg::Execute({{folder / "tone.wav", folder / "tone.pcm"}}, FFmpeg::ToPcm{Rate}, progress)));
    EXPECT_EQ(progress.Value(), 1);
    EXPECT_EQ(Files::Read(folder / "tone.pcm").size(), 192000u);

    CancellationSource source;
    auto run = FFmpeg::Execute({{folder / "tone.wav", folder / "late.mp3"}}, FFmpeg::ToMp3{128}, {}, source.Token());
    source.Cancel();
    device.WaitUntil([&] { return run.IsDone(); });
    EXPECT_TRUE(run.IsCancelled());
    EXPECT_FALSE(Files::Exists(folder / "late.mp3"));
}
