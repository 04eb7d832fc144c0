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

// The clips of one effect on their way to the players. As many are converted at once as there are lanes.
struct ClipLoader {
    static constexpr int Lanes = 8;

    Core::EngineDataImportEntries imports;
    Shared<Core::EffectData> data;
    std::shared_ptr<const Files::ZipReader> archive;
    const TempContainer* folder;
    Audio::SfxPlayer* player;
    Audio::NativeSfxPlayer* nativePlayer;
    Ref<float> progress;
    CancellationToken token;

    int next = 0;
    float done = 0;
    std::map<float, float, FloatOrder> parts = {};  // of those under way

    static Task<> RunLane(std::shared_ptr<ClipLoader> self) {
        while (self->next < self->imports.Size()) {
            int index = self->next++;
            float id = self->imports[index]->id;
            if (auto clip = self->FindClip(index)) co_await Convert(self, id, clip->filename);
            self->parts.erase(id);
            self->done += 1;
            self->Report();
        }
    }
    // Null also for one whose number a later one takes.
    Shared<Core::EffectData::Clip> FindClip(int index) const {
        auto later = std::span(imports.Items()).subspan(index + 1);
        bool isReplaced = std::ranges::any_of(later, [&](auto& import) {
            return import->id == imports[index]->id && FindImport(*import, data->clips);
        });
        return isReplaced ? nullptr : FindImport(*imports[index], data->clips);
    }

    static Task<> Convert(std::shared_ptr<ClipLoader> self, float id, String entry) {
        int rate = GetSampleRate();
        std::string name = "sfx-" + ToFileText(id), source = self->folder->GetPath(name + ".src"), pcm = self->folder->GetPath(name + ".pcm");
        co_await RunOnWorker([archive = self->archive, source, entry] { Extensions::ExtractFile(*archive, entry.ToStd(), source); });
        self->token.ThrowIfCancelled();
        Ref part(0.0f);
        Watch(part, [=](float converted) {
            self->parts[id] = converted;
            self->Report();
        });
        if (!co_await Audio::FFmpeg::Execute(source, pcm, Audio::FFmpeg::ToPcm{rate}, part, self->token)) {
            throw Error(Format("Failed to convert: srcPath={0} sampleRate={1} pcmPath={2}", source, rate, pcm).ToStd());
        }
        if (self->player && !self->player->Load(id, pcm)) throw Error(Format("Failed to load: id={0} pcmPath={1}", id, pcm).ToStd());
        if (self->nativePlayer) self->nativePlayer->Load(id, pcm);
    }

    void Report() {
        float sum = done;
        for (auto& [id, part] : parts) sum += part;
        progress.Set(std::min(sum / static_cast<float>(imports.Size()), 1.0f));
    }
};

}  // namespace

Task<> LoadEffectClips(Core::EngineDataImportEntries imports, Shared<Core::EffectData> data,
    std::shared_ptr<const Files::ZipReader> archive, const TempContainer* folder, Audio::SfxPlayer* player,
    Audio::NativeSfxPlayer* nativePlayer, Ref<float> progress, CancellationToken token) {
    auto loader = std::make_shared<ClipLoader>(ClipLoader{imports, data, archive, folder, player, nativePlayer, progress, token});
    std::vector<Task<>> lanes;
    for (int i = 0; i < ClipLoader::Lanes; ++i) lanes.push_back(ClipLoader::RunLane(loader));
    std::exception_ptr failure;
    for (auto& lane : lanes) {
        try {
            co_await lane;
        } catch (...) {
            if (!failure) failure = std::current_exception();
            loader->next = imports.Size();
        }
    }
    if (failure) std::rethrow_exception(failure);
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
