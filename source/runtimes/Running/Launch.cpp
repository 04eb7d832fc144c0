#include "Running/Launch.h"

#include "Audio/FFmpeg.h"
#include "Extensions/StreamExtensions.h"
#include "Reactivity/ReactivityUtils.h"
#include "Settings/Settings.h"
#include "base/Geometry.h"
#include "base/Workers.h"

namespace Vantrel::Runtimes {

using Audio::AudioUtils::Probe, Audio::AudioUtils::GetSampleRate;

namespace {

struct Clip {
    float id;
    std::string name;  // in the archive
    Audio::FFmpeg::Conversion file;
};

std::vector<Clip> Place(const IdMap<Shared<Core::EffectData::Clip>>& imports, const TempContainer& folder) {
    std::vector<Clip> clips;
    for (auto& [id, clip] : imports) {
        std::string path = folder.GetPath("sfx-" + ToFileText(id));
        clips.push_back({id, clip->filename.ToStd(), {path + ".src", path + ".pcm"}});
    }
    return clips;
}

// All of them together, which takes a fifth of the work; one by one only to find out which of them is broken.
Task<> Convert(std::vector<Clip> clips, Ref<float> progress, CancellationToken token) {
    Audio::FFmpeg::ToPcm format{GetSampleRate()};
    std::vector<Audio::FFmpeg::Conversion> files;
    for (auto& clip : clips) files.push_back(clip.file);
    if (co_await Audio::FFmpeg::Execute(files, format, progress, token)) co_return;
    for (auto& [id, name, file] : clips) {
        if (co_await Audio::FFmpeg::Execute({file}, format, {}, token)) continue;
        constexpr const char* Message = "Failed to convert: srcPath={0} sampleRate={1} pcmPath={2}";
        throw Sound::BrokenSound(Format(Message, file.from, format.rate, file.to).ToStd(), name);
    }
}

}  // namespace

Task<> LoadEffectClips(Core::EngineDataImportEntries imports, Shared<Core::EffectData> data,
    std::shared_ptr<const Files::ZipReader> archive, const TempContainer* folder, Audio::SfxPlayer* player,
    Audio::NativeSfxPlayer* nativePlayer, Ref<float> progress, CancellationToken token) {
    const auto clips = Place(FindImports(imports, data->clips), *folder);
    co_await RunOnWorker([=] {
        for (auto& clip : clips) Extensions::ExtractFile(*archive, clip.name, clip.file.from);
    });
    token.ThrowIfCancelled();
    constexpr size_t MostAtOnce = 100;  // a program can open only so many files
    for (size_t done = 0; done < clips.size(); done += MostAtOnce) {
        auto some = std::span(clips).subspan(done, std::min(MostAtOnce, clips.size() - done));
        Ref part(0.0f);
        float begin = static_cast<float>(done) / static_cast<float>(clips.size());
        float share = static_cast<float>(some.size()) / static_cast<float>(clips.size());
        Watch(part, [=](float converted) { progress.Set(begin + converted * share); });
        co_await Convert({some.begin(), some.end()}, part, token);
        for (auto& [id, name, file] : some) {
            bool isLoaded = !player || player->Load(id, file.to);
            if (!isLoaded) throw Error(Format("Failed to load: id={0} pcmPath={1}", id, file.to).ToStd());
            if (nativePlayer) nativePlayer->Load(id, file.to);
        }
    }
    progress.Set(1);
}

static int GetKilobits(Settings::LevelBgmQuality quality) {
    switch (quality) {
        case Settings::LevelBgmQuality::Low: return 128;
        case Settings::LevelBgmQuality::Mid: return 192;
        case Settings::LevelBgmQuality::High: return 256;
    }
    throw Error("Invalid level bgm quality: levelBgmQuality=" + ToText(quality).ToStd());
}

Task<LevelBgm> PrepareLevelBgm(std::string path, const TempContainer* folder, Ref<float> progress, CancellationToken token) {
    float duration = co_await Probe(path, token);
    if (duration < 0 || Settings::Audio::AlwaysDecodeLevelBgm.Value()) {
        auto quality = Settings::Audio::LevelBgmQuality.Value();
        std::string mp3 = folder->GetPath("bgm.mp3");
        if (!co_await Audio::FFmpeg::Execute({{path, mp3}}, Audio::FFmpeg::ToMp3{GetKilobits(quality)}, progress, token)) {
            throw Error(Format("Failed to convert: levelBgmPath={0} quality={1} mp3Path={2}", path, quality, mp3).ToStd());
        }
        path = mp3;
        duration = co_await Probe(path, token);
        if (duration < 0) {
            throw Error(Format("Negative duration: levelBgmDuration={0} levelBgmPath={1}", duration, path).ToStd());
        }
    }
    progress.Set(1);
    co_return LevelBgm{path, duration};
}

}  // namespace Vantrel::Runtimes
