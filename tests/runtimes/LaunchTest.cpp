#include "Running/Launch.h"

#include <gtest/gtest.h>

#include "Reactivity/ReactivityUtils.h"
#include "Settings/Settings.h"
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

TEST_F(LaunchTest, TheEnginesClipsAreConvertedForBothPlayers) {
    std::string path = folder.GetPath("effect.zip");
    Files::ZipWriter writer(path);
    writer.Add("tap.wav", Wav(KnownSamples(480)));
    writer.Add("words", "no sound");
    writer.Close();
    auto archive = std::make_shared<const Files::ZipReader>(path);
    Core::EffectData data{{Core::EffectData::Clip{"Tap", "tap.wav"}, Core::EffectData::Clip{"Tap", "words"},
        Core::EffectData::Clip{"Words", "words"}}};
    Audio::SfxPlayer player(1);
    Audio::NativeSfxPlayer nativePlayer(48000, 1);
    auto load = [&](Core::EngineDataImportEntries imports) {
        Wait(LoadEffectClips(imports, data, archive, &folder, &player, &nativePlayer, progress, {}));
    };
    bool wasHalfDone = false;
    Reactivity::Watch(progress, [&](float done) { wasHalfDone |= done == 0.5f; });
    load({Core::EngineDataImportEntry{"Missing", 1}, Core::EngineDataImportEntry{"Tap", 2.5f}});
    EXPECT_TRUE(wasHalfDone) << "what the effect lacks has its share too";
    EXPECT_EQ(Files::Read(folder.GetPath("sfx-2.5.pcm")), KnownSamples(480));
    EXPECT_EQ(progress.Value(), 1);
    EXPECT_TRUE(ErrorOf([&] { load({Core::EngineDataImportEntry{"Words", 3}}); }).starts_with("Failed to convert: "));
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
    EXPECT_TRUE(ErrorOf([&] { prepare(words); }).starts_with("Failed to convert: "));
}
