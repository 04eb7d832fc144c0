#include "Running/Launch.h"

#include "Audio/FFmpeg.h"
#include "Extensions/StreamExtensions.h"
#include "Reactivity/ReactivityUtils.h"
#include "Settings/Settings.h"
#include "base/Geometry.h"
#include "base/Limits.h"
#include "base/Workers.h"

namespace Vantrel::Runtimes {

using Audio::AudioUtils::Probe, Audio::AudioUtils::GetSampleRate;

namespace {

// A sound file in the archive, with all ids under which the engine plays it.
struct Entry {
    std::string name;
    Audio::FFmpeg::Conversion file;
    std::vector<float> ids;
    Sound::Clip clip;
};

std::vector<Entry> ListSounds(const IdMap<Shared<Core::EffectData::Clip>>& imports, const TempContainer& folder) {
    std::vector<Entry> sounds;
    std::unordered_map<String, size_t> indices;
    for (auto& [id, clip] : imports) {
        auto [found, isNew] = indices.try_emplace(clip->filename, sounds.size());
        if (isNew) {
            std::string path = folder.GetPath("sfx-" + ToFileText(id));
            sounds.push_back({clip->filename.ToStd(), {path + ".src", path + ".pcm"}});
        }
        sounds[found->second].ids.push_back(id);
    }
    return sounds;
}

void Unpack(const std::vector<Entry>& sounds, const Files::ZipReader& archive, const CancellationToken& token) {
    int64_t bytes = 0;
    for (auto& sound : sounds) {
        Limits::EffectBytes.Check(bytes += archive.Open(sound.name)->Length());
        Extensions::ExtractFile(archive, sound.name, sound.file.from, token);
    }
}

// Converts all files in one call, which takes a fifth of the work of single calls. If that fails, converts them one by one
// to find the broken one.
Task<> Convert(std::vector<Entry> sounds, Ref<float> progress, CancellationToken token) {
    Audio::FFmpeg::ToPcm format{GetSampleRate()};
    std::vector<Audio::FFmpeg::Conversion> files;
    for (auto& sound : sounds) files.push_back(sound.file);
    if (co_await Audio::FFmpeg::Execute(files, format, progress, token)) co_return;
    for (auto& [name, file, ids, clip] : sounds) {
        if (co_await Audio::FFmpeg::Execute({file}, format, {}, token)) continue;
        constexpr const char* Message = "Failed to convert: srcPath={0} sampleRate={1} pcmPath={2}";
        throw Sound::BrokenSound(Format(Message, file.from, format.rate, file.to).ToStd(), name);
    }
}

std::vector<Entry> Load(std::vector<Entry> sounds, int rate) {
    for (auto& [name, file, ids, clip] : sounds) {
        clip = Sound::LoadClip(file.to, rate);
        try {
            Limits::ClipSeconds.Check(clip->Ready() / rate);
        } catch (const Excess& excess) {
            std::throw_with_nested(Sound::BrokenSound(excess.what(), name));
        }
    }
    return sounds;
}

}  // namespace

Task<> LoadEffectClips(Core::EngineDataImportEntries imports, Shared<Core::EffectData> data,
    std::shared_ptr<const Files::ZipReader> archive, const TempContainer* folder, Audio::SfxPlayer* player,
    Audio::NativeSfxPlayer* nativePlayer, Ref<float> progress, CancellationToken token) {
    const auto sounds = ListSounds(FindImports(imports, data->clips), *folder);
    co_await RunOnWorker([=](const CancellationToken& workerToken) { Unpack(sounds, *archive, workerToken); }, token);
    constexpr size_t MostAtOnce = 100;  // a program can open only so many files
    int64_t frames = 0;
    for (size_t done = 0; done < sounds.size(); done += MostAtOnce) {
        auto nextSounds = std::span(sounds).subspan(done, std::min(MostAtOnce, sounds.size() - done));
        const std::vector<Entry> batch(nextSounds.begin(), nextSounds.end());
        Ref batchProgress(0.0f);
        float begin = static_cast<float>(done) / static_cast<float>(sounds.size());
        float share = static_cast<float>(batch.size()) / static_cast<float>(sounds.size());
        Watch(batchProgress, [=](float converted) { progress.Set(begin + converted * share); });
        co_await Convert(batch, batchProgress, token);
        int rate = GetSampleRate();
        for (auto& [name, file, ids, clip] : co_await RunOnWorker([=] { return Load(batch, rate); })) {
            Limits::EffectSeconds.Check((frames += clip->Ready()) / rate);
            for (float id : ids) {
                if (player) player->Load(id, clip);
                if (nativePlayer) nativePlayer->Load(id, clip);
            }
        }
        token.ThrowIfCancelled();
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
    // Music with a duration of 0 is silence: there is nothing to convert.
    if (duration < 0 || (duration > 0 && Settings::Audio::AlwaysDecodeLevelBgm.Value())) {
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
