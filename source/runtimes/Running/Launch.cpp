#include "Running/Launch.h"

#include "Audio/FFmpeg.h"
#include "Extensions/StreamExtensions.h"
#include "Reactivity/ReactivityUtils.h"
#include "Settings/Settings.h"
#include "base/Geometry.h"
#include "base/Workers.h"

namespace Vantrel::Runtimes {

using Audio::AudioUtils::Probe, Audio::AudioUtils::GetSampleRate;

// A part of the whole progress, from one end to the other.
static Ref<float> GetPart(const Ref<float>& whole, float from, float to) {
    Ref part(0.0f);
    WatchAndTrigger(part, [=](float done) { whole.Set(Lerp(from, to, std::clamp(done, 0.0f, 1.0f))); });
    return part;
}

Task<> LoadEffectClips(Core::EngineDataImportEntries imports, Shared<Core::EffectData> data,
    std::shared_ptr<const Files::ZipReader> archive, const TempContainer* folder, Audio::SfxPlayer* player,
    Audio::NativeSfxPlayer* nativePlayer, Ref<float> progress, CancellationToken token) {
    int rate = GetSampleRate(), count = imports.Size();
    for (int i = 0; i < count; ++i) {
        Ref<float> part = GetPart(progress, static_cast<float>(i) / count, static_cast<float>(i + 1) / count);
        Shared<Core::EffectData::Clip> clip = FindImport(*imports[i], data->clips);
        if (!clip) continue;
        float id = imports[i]->id;
        std::string name = "sfx-" + ToFileText(id), source = folder->GetPath(name + ".src"), pcm = folder->GetPath(name + ".pcm");
        co_await RunOnWorker([archive, source, entry = clip->filename] {
            Extensions::ExtractFile(*archive, entry.ToStd(), source);
        });
        token.ThrowIfCancelled();
        if (!co_await Audio::FFmpeg::Execute(source, pcm, Audio::FFmpeg::ToPcm{rate}, part, token)) {
            throw Error(Format("Failed to convert: srcPath={0} sampleRate={1} pcmPath={2}", source, rate, pcm).ToStd());
        }
        if (!player->Load(id, pcm)) throw Error(Format("Failed to load: id={0} pcmPath={1}", id, pcm).ToStd());
        if (nativePlayer) nativePlayer->Load(id, pcm);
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
        if (!co_await Audio::FFmpeg::Execute(path, mp3, Audio::FFmpeg::ToMp3{GetKilobits(quality)}, progress, token)) {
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
