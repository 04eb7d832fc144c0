#include "Running/Launch.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "Reactivity/ReactivityUtils.h"
#include "Settings/Settings.h"
#include "Web/WebUtils.h"
#include "files/Files.h"
#include "support/Errors.h"
#include "support/Frames.h"
#include "support/Shell.h"
#include "support/Sounds.h"

using namespace Vantrel;
using namespace Vantrel::Runtimes;

namespace {

struct LaunchTest : testing::Test {
    Shell shell{320, 200};
    TempContainer folder;
    Ref<float> progress{0.0f};

    template <class T> T Wait(const Task<T>& task) {
        shell.device.WaitUntil([&] { return task.IsDone(); });
        return task.Result();
    }
};

}  // namespace

TEST_F(LaunchTest, TheEnginesClipsAreConvertedTogetherForBothPlayers) {
    std::string path = folder.GetPath("effect.zip");
    Files::ZipWriter writer(path);
    writer.Add("tap.wav", Wav(KnownSamples(480)));
    writer.Add("hold.wav", Wav(KnownSamples(960)));
    writer.Add("words", "no sound");
    writer.Add("silence", Wav(""));
    writer.Add("endless", Wav(std::string(48000 * 4 * 301, '\0')));
    writer.Close();
    auto archive = std::make_shared<const Files::ZipReader>(path);
    Core::EffectData data{{Core::EffectData::Clip{"Tap", "tap.wav"}, Core::EffectData::Clip{"Tap", "words"},
        Core::EffectData::Clip{"Hold", "hold.wav"}, Core::EffectData::Clip{"Words", "words"},
        Core::EffectData::Clip{"Silence", "silence"}, Core::EffectData::Clip{"Endless", "endless"}}};
    Audio::SfxPlayer player(1);
    Audio::NativeSfxPlayer nativePlayer(1);
    auto load = [&](Core::EngineDataImportEntries imports) {
        return LoadEffectClips(imports, data, archive, &folder, &player, &nativePlayer, progress, {});
    };

    // Replaces the converter by a script that records each start.
    std::string search = std::getenv("PATH"), converter = folder.GetPath("ffmpeg");
    std::string note = "echo >>" + folder.GetPath("starts");
    Files::Write(converter, "#!/bin/sh\n" + note + "\nPATH='" + search + "' exec ffmpeg \"$@\"\n");
    std::filesystem::permissions(converter, std::filesystem::perms::owner_all);
    setenv("PATH", (std::filesystem::path(converter).parent_path().string() + ":" + search).c_str(), 1);

    Core::EngineDataImportEntry tap{"Tap", 2.5f}, hold{"Hold", 3}, missing{"Missing", 1}, words{"Words", 4};
    Wait(load({tap, missing, hold}));
    EXPECT_EQ(Files::Read(folder.GetPath("starts")), "\n");
    EXPECT_EQ(Files::Read(folder.GetPath("sfx-2.5.pcm")), KnownSamples(480));
    EXPECT_EQ(Files::Read(folder.GetPath("sfx-3.pcm")), KnownSamples(960));
    EXPECT_EQ(progress.Value(), 1);

    int live = Sound::Samples::Live();
    std::vector<Shared<Core::EngineDataImportEntry>> many;
    for (int id = 0; id < 100; ++id) many.push_back(Core::EngineDataImportEntry{"Hold", static_cast<float>(id)});
    Wait(load(many));
    EXPECT_EQ(Sound::Samples::Live(), live) << "one sound under many numbers is there once";

    auto broken = load({tap, words, hold});
    EXPECT_TRUE(ErrorOf([&] { Wait(broken); }).starts_with("Failed to convert: "));
    auto refused = load({Core::EngineDataImportEntry{"Silence", 1}, Core::EngineDataImportEntry{"Endless", 2}});
    EXPECT_TRUE(ErrorOf([&] { Wait(refused); }).starts_with("Too many seconds in a sound: 301"));
    auto explain = [](auto& task) {
        return Web::WebUtils::FormatMessage(task.GetState()->Failure(), [] { return Dep<String>("Failed"); })().Get();
    };
    EXPECT_EQ(explain(broken), "Failed\n\nThe broken sound is \"words\".");
    EXPECT_EQ(explain(refused),
        "Failed\n\nThe broken sound is \"endless\".\n\nToo many seconds in a sound: at most 300 are allowed.");
}

TEST_F(LaunchTest, MusicIsConvertedWhenItMustOrShallBe) {
    std::string path = folder.GetPath("music"), words = folder.GetPath("words");
    Files::Write(path, Wav(KnownSamples(48000)));
    Files::Write(words, "no music");
    auto prepare = [&](const std::string& file) { return Wait(PrepareLevelBgm(file, &folder, progress, {})); };
    EXPECT_EQ(prepare(path).path, path);
    EXPECT_NEAR(prepare(path).duration, 1, 0.01);
    Settings::Audio::AlwaysDecodeLevelBgm.Set(true);
    EXPECT_EQ(prepare(path).path, folder.GetPath("bgm.mp3"));
    EXPECT_NEAR(prepare(path).duration, 1, 0.1);
    auto size = std::filesystem::file_size(folder.GetPath("bgm.mp3"));
    Settings::Audio::LevelBgmQuality.Set(Settings::LevelBgmQuality::Low);
    prepare(path);
    EXPECT_NEAR(std::filesystem::file_size(folder.GetPath("bgm.mp3")), size / 2.0, size / 10.0);
    EXPECT_TRUE(ErrorOf([&] { prepare(words); }).starts_with("Failed to convert: "));
}
