#include "Audio/UISfxSystem.h"

#include "Assets/Assets.h"
#include "Audio/AudioUtils.h"
#include "Audio/NativeAudioSystem.h"
#include "Lifecycle/LifecycleSystem.h"
#include "Reactivity/ReactivityUtils.h"
#include "Settings/Settings.h"
#include "base/Frame.h"

namespace Vantrel::Audio::UISfxSystem {

namespace {

constexpr double Never = std::numeric_limits<double>::infinity();
struct State {
    std::map<UISfxType, Sound::Clip> clips;
    double lastPlayTime = 0, scheduledTime = Never;
    UISfxType scheduledType = UISfxType::Start;
};
[[clang::no_destroy]] State state;

struct PackagedSound {
    UISfxType type;
    const LazyAsset& at44100;
    const LazyAsset& at48000;
};
const PackagedSound Sounds[] = {
    {UISfxType::Start, Assets::UISfxStart44100, Assets::UISfxStart48000},
    {UISfxType::HeadNormal, Assets::UISfxHeadNormal44100, Assets::UISfxHeadNormal48000},
    {UISfxType::TailNormal, Assets::UISfxTailNormal44100, Assets::UISfxTailNormal48000},
    {UISfxType::HeadSuccess, Assets::UISfxHeadSuccess44100, Assets::UISfxHeadSuccess48000},
    {UISfxType::TailSuccess, Assets::UISfxTailSuccess44100, Assets::UISfxTailSuccess48000},
    {UISfxType::HeadWarning, Assets::UISfxHeadWarning44100, Assets::UISfxHeadWarning48000},
    {UISfxType::TailWarning, Assets::UISfxTailWarning44100, Assets::UISfxTailWarning48000},
};

Task<> LoadUISfx() {
    int rate = AudioUtils::GetSampleRate();
    for (const PackagedSound& sound : Sounds) {
        auto bytes = co_await (rate == 48000 ? sound.at48000 : sound.at44100).Load();
        state.clips[sound.type] = Sound::ClipPlayer::Load(*bytes, rate);
    }
}

}  // namespace

void Initialize() {
    state = {};
    Spawn(LoadUISfx());
    Watch(Lifecycle::LifecycleSystem::Time(), [](double time) {
        if (time < state.scheduledTime) return;
        state.scheduledTime = Never;
        Play(state.scheduledType);
    });
}

void Play(UISfxType type) {
    auto clip = state.clips.find(type);
    if (clip != state.clips.end()) NativeAudioSystem::Play(clip->second, Settings::Audio::UISfxVolume.Value());
    state.lastPlayTime = Frame::RealTime();
}

void Schedule(UISfxType type) {
    state.scheduledType = type;
    state.scheduledTime = state.lastPlayTime + 0.05;
}

}  // namespace Vantrel::Audio::UISfxSystem
