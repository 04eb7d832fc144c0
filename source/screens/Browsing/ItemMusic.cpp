#include "Browsing/ItemMusic.h"

#include "Audio/MenuMusic.h"
#include "Core/Items.h"
#include "Routing/Layout.h"
#include "Settings/Settings.h"

namespace Vantrel::Routes {
namespace {

bool IsWanted(PreviewPlace place) { return Settings::Audio::PreviewBgm.Get()[static_cast<int>(place)]; }

struct Music {
    Shared<Core::Vrl> bgm, preview;
};
std::optional<Music> FindMusic(const Shared<Core::IItem>& item) {
    Shared<Core::LevelItem> level = item.As<Core::LevelItem>();
    if (auto playlist = item.As<Core::PlaylistItem>(); playlist && !playlist->levels.IsEmpty()) level = playlist->levels[0];
    if (auto replay = item.As<Core::ReplayItem>()) level = replay->level;
    if (level) return Music{level->bgm, level->preview};
    if (auto room = item.As<Core::RoomItem>()) return Music{room->bgm, room->preview};
    return {};
}

}  // namespace

void PlayPreview(const Shared<Core::IItem>& item, const Source& source, PreviewPlace place) {
    auto music = item && IsWanted(place) ? FindMusic(item) : std::nullopt;
    if (music) Audio::MenuMusic::Queue(music->bgm, music->preview, source);
}

// An item without music does not stop the music of the screen below it.
void StopPreview(const Shared<Core::IItem>& item, PreviewPlace place) {
    if (item && IsWanted(place) && FindMusic(item)) Audio::MenuMusic::Clear();
}

void FollowWithPreview(Routing::Route& screen, const Ref<Shared<Core::IItem>>& item, const Source& source, PreviewPlace place) {
    const auto& isInFront = screen.layout->isInFront;
    auto heard = std::make_shared<Shared<Core::IItem>>();  // its music goes on while an item without music is focused
    WatchAndTrigger({item, isInFront}, [=] {
        if (!isInFront.Get()) return;
        PlayPreview(item.Get(), source, place);
        if (item.Get() && FindMusic(item.Get())) *heard = item.Get();
    });
    screen.OnUnmount([=] { StopPreview(*heard, place); });
}

}  // namespace Vantrel::Routes
