#include "Audio/MenuMusic.h"

#include "Assets/Assets.h"
#include "Audio/FFmpeg.h"
#include "Audio/Players.h"
#include "Lifecycle/LifecycleSystem.h"
#include "Reactivity/ReactivityUtils.h"
#include "Resources/Repository.h"
#include "Settings/Settings.h"
#include "Storage/TempContainer.h"
#include "base/Frame.h"
#include "sound/Output.h"

namespace Vantrel::Audio {

namespace {

using AudioUtils::GetSyncPoint, AudioUtils::Probe;
namespace LifecycleSystem = Lifecycle::LifecycleSystem;
namespace Volumes = Settings::Audio;

constexpr float Pause = 0.5f;  // seconds for fading out, and again before the next music begins

// Identifies a piece of music. Items that share a file share the music, but a path without a hash is another file on each
// server.
struct Music {
    Shared<Core::Vrl> bgm, preview;
    Shared<Core::VL> source;

    bool IsSameAs(const std::optional<Music>& other) const {
        auto isSame = [&](const Shared<Core::Vrl>& a, const Shared<Core::Vrl>& b) {
            if (Core::Vrl::IsNullOrEmpty(a) || a != b) return false;
            bool isPath = a->hash.IsNullOrEmpty() && a->url.View().starts_with('/');
            return !isPath || source == other->source;
        };
        return other && (isSame(bgm, other->bgm) || isSame(preview, other->preview));
    }
};

struct State {
    TempContainer folder;
    std::string mainPath = folder.GetPath("BgmMain.mp3"), startPath = folder.GetPath("BgmStart.mp3");

    bool isEnabled = false, isInTransition = false;
    double titleStart = 0;  // of the title's music; 0 once it has begun
    double lastQueueTime = 0;

    std::optional<Music> queued, current;
    CancellationSource preparing;  // cancels the preparation of the queued music
    std::string currentPath;

    std::unique_ptr<BgmPlayer> player;
    bool isOwnMusic = false;  // whether the player has the program's own music

    void ForgetQueued() {
        preparing.Cancel();
        queued.reset();
    }
    void ForgetItem() {
        ForgetQueued();
        current.reset();
    }
};
[[clang::no_destroy]] std::optional<State> state;

// The sound is cut off after two seconds; the music has begun by then.
Task<> PlayStartSound(double start, SyncPoint sync) {
    double length = start + 2 - LifecycleSystem::Time().Value();
    if (length <= 0) co_return;  // the program was in the background
    auto sound = BgmPlayer::Create(state->startPath,
        {.at = sync.GetNativeTime(start), .volume = Volumes::UIBgmVolume.Value(), .precise = true});
    if (!sound) co_return;
    sound->Start();
    co_await Frame::Delay(length);
}

void Play() {
    SyncPoint sync = GetSyncPoint();
    BgmPlayer::Options options{.at = sync.GetNativeTime(Frame::RealTime() + Pause), .loop = true};
    state->isOwnMusic = !state->current;
    if (state->isOwnMusic) {
        options.volume = Volumes::UIBgmVolume.Value();
        options.loopPosition = 15.36f;
        if (double start = std::exchange(state->titleStart, 0); start > 0) {
            Spawn(PlayStartSound(start, sync));
            options.at = sync.GetNativeTime(start + 1.6);
            options.precise = true;
        }
    } else {
        options.volume = Volumes::BgmVolume.Value();
    }
    state->player = BgmPlayer::Create(state->isOwnMusic ? state->mainPath : state->currentPath, options);
    if (state->player) state->player->Start();
}

// A transition reads the state only at its end, so it also serves requests that come while it runs.
Task<> Transition(bool shouldDelay) {
    if (std::exchange(state->isInTransition, true)) co_return;
    if (state->player) {
        state->player->Fade(Pause);
        co_await Frame::Delay(Pause);
        state->player = nullptr;
        Sound::ForgetStalls();  // the gap that this causes comes between two pieces
    } else {
        co_await Frame::Delay(shouldDelay ? Pause : 0);
    }
    state->isInTransition = false;
    if (LifecycleSystem::HasFocus().Value() && state->isEnabled) Play();
}

// Returns the path of a file that can be played, or an empty one.
Task<std::string> Prepare(Shared<Core::Vrl> vrl, Handle<Clients::ServerClient> client, CancellationToken token) {
    if (Core::Vrl::IsNullOrEmpty(vrl)) co_return "";
    try {
        auto fetched = co_await client->GetVrl(vrl, {}, token);
        if (Core::Vrl::GetHash(fetched).IsNullOrEmpty()) co_return "";
        std::string path = AppData::Repository::GetPath(fetched->hash).ToStd();
        if (co_await Probe(path, token) >= 0) co_return path;

        std::string converted = state->folder.GetPath(fetched->hash.ToStd() + ".mp3");
        int kilobits = 128 + 64 * static_cast<int>(Volumes::PreviewBgmQuality.Value());
        bool isConverted = co_await FFmpeg::Execute({{path, converted}}, FFmpeg::ToMp3{kilobits}, {}, token);
        if (isConverted && co_await Probe(converted, token) >= 0) co_return converted;
    } catch (const Cancelled&) {
        throw;
    } catch (...) {  // the caller has another file, or leaves the music as it is
    }
    co_return "";
}

Task<> PlayItem(Music music, Handle<Clients::ServerClient> client, CancellationToken token) {
    std::string path = co_await Prepare(music.preview, client, token);
    if (path.empty()) path = co_await Prepare(music.bgm, client, token);
    token.ThrowIfCancelled();
    state->queued.reset();
    if (path.empty()) co_return;
    state->current = music;
    state->currentPath = path;
    Spawn(Transition(false));
}

Task<> ClearSoon() {
    if (!state->queued && !state->current) co_return;
    double time = LifecycleSystem::Time().Value();
    co_await Frame::Delay(Pause);
    if (time <= state->lastQueueTime) co_return;
    bool wasPlaying = state->current.has_value();  // otherwise the program's own music is still playing
    state->ForgetItem();
    if (wasPlaying) Spawn(Transition(false));
}

// If the disk is full, the program starts without music, so that the user can free some space in it.
Task<> Unpack(Task<Bytes> reading, std::string path) {
    try {
        Bytes bytes = co_await reading;
        co_await RunOnWorker([bytes, path] { Files::Write(path, *bytes); });
    } catch (const std::exception&) {
        LogException(std::current_exception());
    }
}

}  // namespace

void MenuMusic::Initialize() {
    state.emplace();
    Lifetime::App().Enter([] {
        state->ForgetItem();
        state.reset();
    });
    Watch(LifecycleSystem::HasFocus(), [] { return Transition(false); });
    auto follow = [](const Ref<float>& volume, bool isOwnMusic) {
        Watch(volume, [isOwnMusic](float value) {
            if (state->player && state->isOwnMusic == isOwnMusic) state->player->SetVolume(value);
        });
    };
    follow(Volumes::BgmVolume, false);
    follow(Volumes::UIBgmVolume, true);
    Watch(Volumes::PreviewBgm, MenuMusic::Clear);  // on return, an item's screen requests its music again, if allowed
}

Task<> MenuMusic::LoadBgm() {
    return WhenBoth(Unpack(Assets::BgmMain.Load(), state->mainPath), Unpack(Assets::BgmStart.Load(), state->startPath));
}

bool MenuMusic::Start(double startTime) {
    if (std::exchange(state->isEnabled, true)) return false;
    state->titleStart = startTime;
    Spawn(Transition(false));
    return true;
}

void MenuMusic::Enable() {
    if (!std::exchange(state->isEnabled, true)) Spawn(Transition(true));
}

void MenuMusic::Disable() {
    state->isEnabled = false;
    state->ForgetItem();
    Spawn(Transition(false));
}

void MenuMusic::Queue(Shared<Core::Vrl> bgm, Shared<Core::Vrl> preview, Handle<Clients::ServerClient> client) {
    Music music{std::move(bgm), std::move(preview)};
    if (!state->isEnabled || (Core::Vrl::IsNullOrEmpty(music.bgm) && Core::Vrl::IsNullOrEmpty(music.preview))) return;
    music.source = client->GetVL();
    state->lastQueueTime = LifecycleSystem::Time().Value();
    if (music.IsSameAs(state->queued)) return;
    state->ForgetQueued();
    if (music.IsSameAs(state->current)) return;
    state->queued = music;
    state->preparing = {};
    Spawn(PlayItem(music, std::move(client), state->preparing.Token()));
}

void MenuMusic::Clear() { Spawn(ClearSoon()); }

}  // namespace Vantrel::Audio
