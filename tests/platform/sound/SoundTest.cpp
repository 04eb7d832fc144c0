#include <gtest/gtest.h>
#include <sys/resource.h>

#include <fstream>

#include "files/Files.h"
#include "sound/Media.h"
#include "sound/Output.h"
#include "sound/Players.h"
#include "sound/Speaker.h"
#include "support/Device.h"
#include "support/Frames.h"
#include "support/FullDisk.h"
#include "support/Sounds.h"
#include "support/TestFolder.h"

using namespace Vantrel;
using namespace Vantrel::Sound;

namespace {

constexpr int Rate = 48000;
constexpr int64_t Second = 1'000'000'000;

class SoundTest : public testing::Test {
protected:
    SoundTest() { OpenByHand(Rate); }
    ~SoundTest() override { Close(); }

    // Renders and records this many frames, in the portions that a certain frame rate of the picture would cause.
    void Render(int64_t frames, int atATime = 800) {
        for (; frames > 0; frames -= atATime) {
            std::vector<float> part(static_cast<size_t>(std::min<int64_t>(frames, atATime)) * 2);
            GetMixer().Render(part);
            auto sample = [&](size_t i) { return static_cast<int16_t>(std::lround(part[i] * 32768)); };
            for (size_t i = 0; i < part.size(); i += 2) heard.push_back({sample(i), sample(i + 1)});
        }
    }
    int64_t FirstHeard(int64_t from = 0) const {
        while (from < static_cast<int64_t>(heard.size()) && heard[static_cast<size_t>(from)] == Sample()) ++from;
        return from;
    }
    Sample Heard(int64_t index) const { return heard.at(static_cast<size_t>(index)); }

    TestFolder folder;
    std::vector<Sample> heard;
};

}  // namespace

TEST_F(SoundTest, MusicBeginsAtItsSampleAndLoopsAtItsSampleAtEveryFrameRate) {
    std::string path = folder / "music.wav";
    Files::Write(path, Wav(KnownSamples(Rate)));
    for (int atATime : {800, 4801, 37}) {
        OpenByHand(Rate);
        heard.clear();
        Render(1234, atATime);
        MusicPlayer music(path, {.at = Second / 2, .loop = true, .loopPosition = 0.75f, .precise = true});
        music.Start();
        Render(Rate * 2, atATime);
        EXPECT_EQ(FirstHeard(), Rate / 2);
        for (int i : {0, 1, Rate / 3, Rate - 1}) EXPECT_EQ(Heard(Rate / 2 + i), Known(i)) << i;
        for (int i : {0, 1, Rate / 4 - 1, Rate / 4}) {
            EXPECT_EQ(Heard(Rate * 3 / 2 + i), Known(Rate * 3 / 4 + i % (Rate / 4))) << i;
        }
    }
}

TEST_F(SoundTest, MusicJoinsInWhereItWouldBeAndKeepsItsSpeed) {
    std::string path = folder / "music.wav";
    Files::Write(path, Wav(KnownSamples(Rate)));
    Render(Rate / 2);
    MusicPlayer late(path, {.at = Second / 4, .position = 0.125f, .speed = 2, .precise = true});
    late.Start();
    Render(Rate);
    EXPECT_EQ(Heard(Rate / 2 + 1000), Known(Rate / 8 + Rate / 2 + 2000));
    EXPECT_EQ(Heard(Rate), Sample()) << "it has come to its end";

    MusicPlayer relaxed(path, {.at = Second / 4});
    relaxed.Start();
    Render(Rate / 2);
    EXPECT_EQ(Heard(Rate * 3 / 2), Known(0));
    relaxed.Fade(Second / 10);
    Render(Rate / 10 + 10);
    EXPECT_NEAR(Heard(Rate * 2 + Rate / 20).left, Known(Rate / 2 + Rate / 20).left / 2, 2);
    EXPECT_EQ(Heard(Rate * 2 + Rate / 10 + 1), Sample());

    EXPECT_THROW(MusicPlayer(folder / "none", {}), Error);
}

TEST_F(SoundTest, MusicWithOneChannelIsAsLoudAsInItsFile) {
    std::string path = folder / "music.wav", file = Wav(KnownSamples(Rate / 2));
    constexpr size_t Channels = 22, Align = 32;  // places in the header
    file[Channels] = 1, file[Align] = 2;
    Files::Write(path, file);
    MusicPlayer music(path, {.precise = true});
    music.Start();
    Render(Rate);
    int16_t value = Known(5000).left;
    EXPECT_EQ(Heard(10000), (Sample{value, value}));

    // Some programs call the only channel the left one, in a longer header.
    constexpr size_t HeaderSize = 16, Format = 20, HeaderEnd = 36;
    file[HeaderSize] = 40, file[Format] = '\xFE', file[Format + 1] = '\xFF';
    file.insert(HeaderEnd, "\x16\0\x10\0\1\0\0\0\1\0\0\0\0\0\x10\0\x80\0\0\xAA\0\x38\x9B\x71", 24);
    Files::Write(path, file);
    MusicPlayer left(path, {.at = Second, .precise = true});
    left.Start();
    Render(Rate);
    EXPECT_GT(Heard(Rate + 10000).left, value / 2);
    EXPECT_EQ(Heard(Rate + 10000).left, Heard(Rate + 10000).right) << "it is heard on both sides";
}

TEST_F(SoundTest, AClipTakesTheSourceOfTheOneBefore) {
    ClipPlayer player(4);
    auto low = ClipPlayer::Load(std::string(40000, '\x01'), Rate), high = ClipPlayer::Load(std::string(4000, '\x02'), Rate);
    player.Play(low, 0, 1, true);
    Render(15000);
    EXPECT_EQ(Heard(0).left, 0x101);
    EXPECT_EQ(Heard(14999).left, 0x101) << "it loops";
    player.Play(high, 0, 0.5f);
    Render(2000);
    EXPECT_EQ(Heard(15000 + 900).left, 0x101);
    EXPECT_EQ(Heard(15000 + 1001).left, 0);
    player.Play(low, 0, 1, true);
    player.Play(low, 3, 1, true);
    Render(800);
    EXPECT_EQ(heard.back().left, 0x202) << "sources add up";
    player.Stop(0);
    Render(800);
    EXPECT_EQ(heard.back().left, 0x101);
}

TEST_F(SoundTest, ScheduledClipsAreHeardAtTheirMomentsWithTheSpacingAskedFor) {
    Files::Write(folder / "clip.pcm", KnownSamples(100));
    ScheduledPlayer player(1);
    player.Load(7, LoadClip(folder / "clip.pcm", Rate));
    player.Add(7, Second / 10, 0);
    player.Start();
    Render(Rate / 2);
    EXPECT_EQ(FirstHeard(), Rate / 2) << "it had not been started";

    constexpr int64_t Spacing = Second / 100;
    for (int64_t at : {60, 62, 59, 55}) player.Add(7, at * Second / 100, Spacing * 2);  // the second and third are too close
    player.Add(7, Second * 45 / 100, 0);  // a little late
    player.Add(7, Second / 10, 0);        // far too late
    player.Add(7, std::numeric_limits<int64_t>::min(), Spacing);
    player.LoopStart(1, 7, Second * 65 / 100);
    player.LoopEnd(1, Second * 70 / 100);
    player.Add(9, Second, 0);
    Render(Rate / 2);
    std::vector<int64_t> starts;
    for (int64_t i = Rate / 2; (i = FirstHeard(i)) < static_cast<int64_t>(heard.size());) {
        starts.push_back(i);
        while (i < static_cast<int64_t>(heard.size()) && Heard(i) != Sample()) ++i;
    }
    EXPECT_EQ(starts, (std::vector<int64_t>{Rate / 2, Rate * 55 / 100, Rate * 60 / 100, Rate * 62 / 100, Rate * 65 / 100}));
    EXPECT_EQ(Heard(Rate * 65 / 100 + 250), Known(50));

    player.Add(7, Second * 11 / 10, 0);
    player.LoopStart(NAN, 7, 0);
    player.LoopStart(NAN, 7, Second * 2);
    for (int i = 0; i < 100; ++i) player.LoopEnd(NAN, Second * (200 - i));
    EXPECT_GT(GetMixer().CountPending(), 100) << "each of these goes through all voices";
    player.Stop();
    Render(Rate);
    EXPECT_EQ(FirstHeard(Rate), Rate * 2) << "nothing is left to come";
    EXPECT_EQ(GetMixer().CountPending(), 0);

    ScheduledPlayer quiet(0.5f);
    quiet.Load(7, LoadClip(folder / "clip.pcm", Rate));
    quiet.Start();
    quiet.Add(7, Second * 2, 0);
    Render(Rate / 10);
    EXPECT_EQ(Heard(Rate * 2).left, Known(0).left / 2);

    for (int i = 2; i < 6; ++i) quiet.Add(7, Second * 2 + Second / 10 * i, 0);
    GetMixer().Skip(Rate);
    Render(Rate / 10);
    EXPECT_EQ(FirstHeard(Rate * 21 / 10), Rate * 22 / 10) << "what fell into a gap of the device is not made up for";
}

TEST_F(SoundTest, LoudSumsAreTurnedDownNotCutOff) {
    ClipPlayer player(2);
    std::string wave;
    for (int i = 0; i < Rate; ++i) {
        auto value = static_cast<int16_t>(30000 * std::sin(i * 0.05));
        for (int channel = 0; channel < 2; ++channel) wave.append(reinterpret_cast<const char*>(&value), 2);
    }
    for (int source : {0, 1}) player.Play(ClipPlayer::Load(wave, Rate), source, 1);
    std::vector<float> sound(Rate);
    GetMixer().Render(sound);
    EXPECT_LE(std::ranges::max(sound), 1);
    auto countAtTheTop = [&](size_t from, size_t to) {
        return std::ranges::count_if(std::span(sound).subspan(from, to - from), [](float sample) { return sample > 0.999f; });
    };
    EXPECT_LT(countAtTheTop(0, 1000), 20) << "already the first crest keeps its shape";
    EXPECT_LT(countAtTheTop(10000, sound.size()), 1200);

    player.Stop(1);
    GetMixer().Render(sound);
    auto soon = std::span(sound).subspan(Rate * 6 / 100, Rate * 4 / 100);  // after 0.03 seconds
    EXPECT_NEAR(std::ranges::max(soon), 30000 / 32768.0, 0.001) << "it is as loud as ever again";
}

TEST_F(SoundTest, FilesAreProbedAndConverted) {
    std::string wav = folder / "one second \"; $(x).wav", text = folder / "text.mp3", list = folder / "list.m3u8";
    Files::Write(wav, Wav(KnownSamples(Rate)));
    Files::Write(text, "no sound at all, only words");
    Files::Write(list, "#EXTM3U\n#EXTINF:1,\n" + wav + "\n");
    EXPECT_FLOAT_EQ(Await(Probe(wav)), 1);
    for (auto& path : {text, list, std::string(folder / "none")}) EXPECT_LT(Await(Probe(path)), 0) << path;

    struct Case {
        std::string from, to;
        std::variant<ToPcm, ToMp3> format;
        bool succeeds;
    };
    for (auto& [from, to, format, succeeds] : std::vector<Case>{{wav, folder / "a.pcm", ToPcm{Rate}, true},
             {wav, folder / "a.mp3", ToMp3{128}, true}, {text, folder / "b.pcm", ToPcm{Rate}, false},
             {list, folder / "c.pcm", ToPcm{Rate}, false}}) {
        Transcoding run({{from, to}}, format);
        while (!run.IsCompleted()) {}
        EXPECT_EQ(run.IsSuccess(), succeeds) << to;
        EXPECT_EQ(run.Progress() == 1, succeeds);
    }
    EXPECT_EQ(Files::Read(folder / "a.pcm"), KnownSamples(Rate));
    EXPECT_NEAR(Await(Probe(folder / "a.mp3")), 1, 0.1);

    FullDisk full;
    Transcoding run({{wav, folder / "d.pcm"}}, ToPcm{Rate});
    EXPECT_THROW(while (!run.IsCompleted()) {}, Files::DiskError);
}

TEST_F(SoundTest, ASmallFileTakesLittleMemory) {
    std::string file = Wav(KnownSamples(3000));
    file.replace(24, 4, std::string("\1\0\0\0", 4));  // one sample a second
    Files::Write(folder / "slow.wav", file);
    Transcoding run({{folder / "slow.wav", folder / "slow.pcm"}}, ToPcm{Rate});
    while (!run.IsCompleted()) {}
    rusage children;
    getrusage(RUSAGE_CHILDREN, &children);
    EXPECT_LT(children.ru_maxrss, 1'000'000) << "kB, while an older ffmpeg would take 1.2 GB";
}

// If such files state a length, it is an estimate from their beginning, which is silent here.
TEST_F(SoundTest, MusicThatStatesNoLengthIsMeasured) {
    std::string wav = folder / "music.wav";
    Files::Write(wav, Wav(std::string(Rate * 4 * 10, '\0') + KnownSamples(Rate * 10)));
    for (const std::vector<std::string>& format : std::vector<std::vector<std::string>>{{"-f", "adts"}, {"-f", "flac"},
             {"-f", "webm"}, {"-f", "mp3", "-q:a", "2", "-write_xing", "0"}}) {
        std::vector<std::string> command{"ffmpeg", "-nostdin", "-i", wav};
        command.insert(command.end(), format.begin(), format.end());
        command.push_back("pipe:1");
        Process writer(command);
        std::string file = folder / format[1], bytes;
        while (!writer.ExitCode()) bytes += writer.ReadArrived();
        Files::Write(file, bytes + writer.ReadArrived());
        EXPECT_NEAR(Await(Probe(file)), 20, 0.1) << format[1];
    }
    Files::Write(wav, Wav(""));
    EXPECT_EQ(Await(Probe(wav)), 0) << "silence";
}

TEST_F(SoundTest, LongMusicIsGivenBackToTheSystem) {
    auto countPages = [] {
        long all = 0, resident = 0;
        std::ifstream("/proc/self/statm") >> all >> resident;
        return resident;
    };
    std::vector<Sample> second(Rate);
    std::vector<std::unique_ptr<std::string>> others;  // other allocations during the decoding, which stay
    long before = countPages();
    auto music = std::make_unique<Samples>(Rate, Rate * 300);
    while (music->Append(second)) others.push_back(std::make_unique<std::string>(1000, 'x'));
    long during = countPages();
    music = nullptr;
    EXPECT_LT(countPages() - before, (during - before) / 10);
}

TEST_F(SoundTest, ACancelledRunWritesNoMore) {
    Files::Write(folder / "long.wav", Wav(std::string(Rate * 4 * 300, '\0')));
    Transcoding run({{folder / "long.wav", folder / "long.mp3"}}, ToMp3{256});
    while (run.Progress() == 0) {}
    run.Cancel();
    auto stamp = Files::GetStamp(folder / "long.mp3");
    EXPECT_TRUE(run.IsCompleted());
    EXPECT_FALSE(run.IsSuccess());
    EXPECT_EQ(Files::GetStamp(folder / "long.mp3"), stamp);
}

TEST(SoundClockTest, WithoutACardTheClockRunsAndSoundsEnd) {
    using std::chrono::steady_clock;
    Sound::Now();  // opens the output
    auto start = steady_clock::now();
    int64_t before = Sound::Now();
    while (GetMixer().Rendered() < 5000) std::this_thread::sleep_for(std::chrono::milliseconds(10));
    double passed = std::chrono::duration<double, std::nano>(steady_clock::now() - start).count();
    EXPECT_NEAR(static_cast<double>(Sound::Now() - before), passed, 0.3 * passed + 3e7);
    Close();
}

TEST(SoundClockTest, ACardThatRanDryIsGivenMoreAtATime) {
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    Reserve reserve;
    std::atomic<size_t> length = 0;
    std::atomic<bool> isLost = false;
    auto fillLate = [&](std::span<float> into, auto) {
        length = into.size();
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    };
    auto getLength = [&](const std::function<bool()>& isDone) {
        length = 0;
        auto card = OpenCard({Rate, fillLate, [&] { isLost = true; }, reserve});
        while (!isDone()) std::this_thread::sleep_for(std::chrono::milliseconds(10));
        return length.load();
    };
    size_t before = getLength([&] { return isLost.load(); });
    EXPECT_EQ(getLength([&] { return length > 0; }), 2 * before);
    unsetenv("SDL_AUDIODRIVER");
}

TEST(SoundClockTest, TheDeviceWithoutAScreenHearsWhatSounds) {
    Device device;
    device.Advance(0.1);
    ClipPlayer player(1);
    player.Play(ClipPlayer::Load(std::string(4000, '\x20'), Rate), 0, 1);
    device.Advance(0.1);
    EXPECT_EQ(std::ranges::max(device.Heard(0, 0.1)), 0);
    EXPECT_GT(device.Heard(0.1, 0.2)[0], 0.2f);
}
