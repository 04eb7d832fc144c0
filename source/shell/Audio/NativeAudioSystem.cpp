#include "Audio/NativeAudioSystem.h"

#include "files/Files.h"

namespace Vantrel::Audio {

namespace {

struct State {
    explicit State(int sources) : player(sources) {}

    Sound::ClipPlayer player;
    int next = 0;
    std::set<int> looping;

    int FastCount() const {
        int all = player.SourceCount();
        return std::min(all, std::max(2, all - all / 2));
    }
};
[[clang::no_destroy]] std::unique_ptr<State> state;

}  // namespace

void NativeAudioSystem::Initialize(int sources) { state = std::make_unique<State>(sources); }

void NativeAudioSystem::Play(const Sound::Clip& clip, float volume) {
    if (volume <= 0) return;
    if (state->next >= state->FastCount()) state->next = 0;
    state->player.Play(clip, state->next++, volume);
}

std::optional<int> NativeAudioSystem::TryPlayLooped(const Sound::Clip& clip, float volume) {
    if (volume <= 0) return std::nullopt;
    for (int source = state->FastCount(); source < state->player.SourceCount(); ++source) {
        if (!state->looping.insert(source).second) continue;
        state->player.Play(clip, source, volume, true);
        return source;
    }
    return std::nullopt;
}

void NativeAudioSystem::StopLooped(int source) {
    state->looping.erase(source);
    state->player.Stop(source);
}

void NativeSfxPlayer::Load(float id, const std::string& path) {
    if (volume_ > 0) effects_[id].clip = Sound::ClipPlayer::Load(Files::Read(path), sampleRate_);
}

void NativeSfxPlayer::Play(float id) {
    if (auto found = effects_.find(id); found != effects_.end()) NativeAudioSystem::Play(found->second.clip, volume_);
}

void NativeSfxPlayer::PlayLooped(float loopId, float id) {
    auto found = effects_.find(id);
    if (found == effects_.end()) return;
    Effect& effect = found->second;
    if (effect.loopIds.empty()) {
        auto source = NativeAudioSystem::TryPlayLooped(effect.clip, volume_);
        if (!source) return;
        effect.source = *source;
    }
    effect.loopIds.insert(loopId);
}

void NativeSfxPlayer::StopLooped(float loopId) {
    for (auto& [id, effect] : effects_) {
        bool wasLast = effect.loopIds.erase(loopId) > 0 && effect.loopIds.empty();
        if (wasLast) NativeAudioSystem::StopLooped(effect.source);
    }
}

void NativeSfxPlayer::Clear() {
    for (auto& [id, effect] : effects_) {
        if (!effect.loopIds.empty()) NativeAudioSystem::StopLooped(effect.source);
        effect.loopIds.clear();
    }
}

}  // namespace Vantrel::Audio
