#include "Audio/NativeAudioSystem.h"

namespace Vantrel::Audio {

namespace {

struct State {
    explicit State(int sources) : player(sources) {}

    Sound::ClipPlayer player;
    int nextSource = 0;
    std::map<int, const Sound::Samples*> singleSounds;  // the latest single sound on each source
    std::set<int> loopingSources;

    int SingleSourceCount() const {
        int all = player.SourceCount();
        return std::min(all, std::max(2, all - all / 2));
    }
};
[[clang::no_destroy]] std::unique_ptr<State> state;

}  // namespace

void NativeAudioSystem::Initialize(int sources) { state = std::make_unique<State>(sources); }

void NativeAudioSystem::Play(const Sound::Clip& clip, float volume) {
    if (volume <= 0) return;
    if (state->nextSource >= state->SingleSourceCount()) state->nextSource = 0;
    state->singleSounds[state->nextSource] = clip.get();
    state->player.Play(clip, state->nextSource++, volume);
}

void NativeAudioSystem::Stop(const Sound::Clip& clip) {
    if (!state) return;  // never initialized, so nothing was ever played
    for (auto& [source, sounding] : state->singleSounds) {
        if (sounding == clip.get()) state->player.Stop(source);
    }
}

std::optional<int> NativeAudioSystem::TryPlayLooped(const Sound::Clip& clip, float volume) {
    if (volume <= 0) return std::nullopt;
    for (int source = state->SingleSourceCount(); source < state->player.SourceCount(); ++source) {
        if (!state->loopingSources.insert(source).second) continue;
        state->player.Play(clip, source, volume, true);
        return source;
    }
    return std::nullopt;
}

void NativeAudioSystem::StopLooped(int source) {
    state->loopingSources.erase(source);
    state->player.Stop(source);
}

NativeSfxPlayer::~NativeSfxPlayer() {
    Clear();
    for (auto& [id, clip] : clips_) NativeAudioSystem::Stop(clip);
}

void NativeSfxPlayer::Load(float id, Sound::Clip clip) {
    if (volume_ > 0) clips_[id] = std::move(clip);
}

void NativeSfxPlayer::Play(float id) {
    if (auto found = clips_.find(id); found != clips_.end()) NativeAudioSystem::Play(found->second, volume_);
}

void NativeSfxPlayer::Play(std::span<const float> ids) {
    for (float id : ids.last(std::min(ids.size(), static_cast<size_t>(state->SingleSourceCount())))) Play(id);
}

void NativeSfxPlayer::PlayLooped(float loopId, float id) {
    auto clip = clips_.find(id);
    if (clip == clips_.end()) return;
    auto loop = loops_.find(id);
    if (loop == loops_.end()) {
        auto source = NativeAudioSystem::TryPlayLooped(clip->second, volume_);
        if (!source) return;
        loop = loops_.emplace(id, Loop{*source}).first;
    }
    loop->second.loopIds.insert(loopId);
}

void NativeSfxPlayer::StopLooped(float loopId) {
    for (auto next = loops_.begin(); next != loops_.end();) {
        auto entry = next++;
        auto& [source, loopIds] = entry->second;
        if (loopIds.erase(loopId) == 0 || !loopIds.empty()) continue;
        NativeAudioSystem::StopLooped(source);
        loops_.erase(entry);
    }
}

int64_t NativeSfxPlayer::CountLoopIds() const {
    int64_t count = 0;
    for (auto& [id, loop] : loops_) count += std::ssize(loop.loopIds);
    return count;
}

void NativeSfxPlayer::Clear() {
    for (auto& [id, loop] : loops_) NativeAudioSystem::StopLooped(loop.source);
    loops_.clear();
}

}  // namespace Vantrel::Audio
