// Whether the time for the sounds of a stranger's engine grows only linearly with their number.
#include "Audio/NativeAudioSystem.h"
#include "Benchmark.h"
#include "sound/Output.h"
#include "sound/Players.h"

namespace Vantrel::Benchmarks {
namespace {

Sound::Clip MakeClip() { return Sound::ClipPlayer::Load(std::string(4000, '\1'), 48000); }

// Renders one block, as for a sound card. A sound that has been ended is gone after two blocks.
void Listen() {
    std::vector<float> heard(1024);
    Sound::GetMixer().Render(heard);
}

const Benchmark atOnce("growth/sounds-at-once", [](Race& race) {
    Sound::OpenByHand();
    Audio::NativeAudioSystem::Initialize();
    auto player = std::make_shared<Audio::NativeSfxPlayer>(1.0f);
    player->Load(0, MakeClip());
    race.Grow(10'000, [=](int count) {
        return [player, ids = std::vector<float>(count)] {
            player->Play(ids);
            Listen();
        };
    });
});

const Benchmark ahead("growth/sounds-placed-ahead", [](Race& race) {
    Sound::OpenByHand();
    auto player = std::make_shared<Sound::ScheduledPlayer>(1.0f);
    player->Load(0, MakeClip());
    race.Grow(300, [=](int count) {
        return [player, count] {
            player->Start();
            int64_t begin = Sound::Now() + 1'000'000'000;
            for (int i = 0; i < count; ++i) player->Add(0, begin + i, 0);
            player->CountKept();
            Listen();
            player->Stop();
            Listen();
        };
    });
});

const Benchmark loops("growth/loops-that-stop", [](Race& race) {
    Sound::OpenByHand();
    Audio::NativeAudioSystem::Initialize();
    race.Grow(2'000, [=](int count) {
        auto player = std::make_shared<Audio::NativeSfxPlayer>(1.0f);
        auto clip = MakeClip();
        for (int id = 0; id < count; ++id) player->Load(static_cast<float>(id), clip);
        return [player, count] {
            player->PlayLooped(0, 0);
            for (int id = 0; id < count; ++id) player->StopLooped(static_cast<float>(id));
            Listen();
        };
    });
});

}  // namespace
}  // namespace Vantrel::Benchmarks
