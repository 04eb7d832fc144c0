// Every file that items refer to, in one table. Each row tells which record refers to the file, with which member, what the
// file contains, and whether it is optional. Sources fetch by row (ServerClient.h):
//
//     Handle<Draw::Texture> cover = co_await client->Get(Resources::LevelCover, level, config);
//     Shared<Core::SkinData> data = co_await client->Get(Resources::SkinData, skin, config);
//     for (auto* resource : Resources::Of(ItemType::Engine)) resource->In(*engine) ...
#pragma once
#include <span>

#include "Core/Items.h"
#include "Internationalization/Text.h"

namespace Vantrel::Core {
struct LevelData;
struct SkinData;
struct BackgroundData;
struct BackgroundConfiguration;
struct EffectData;
struct ParticleData;
struct EnginePlayData;
struct EngineWatchData;
struct EnginePreviewData;
struct EngineTutorialData;
struct EngineConfiguration;
struct ReplayData;
struct ReplayConfiguration;
}  // namespace Vantrel::Core

namespace Vantrel::I18n {
enum class Source;
}

namespace Vantrel::Clients {

struct Resource {
    Core::ItemType kind;
    std::string_view name;  // as in the names of texts: "Cover"
    Shared<Core::Vrl> Core::IItem::*member;
    bool isOptional;
    I18n::TaskI18n (*texts)(I18n::Source source);

    // An item's reference to this file; fails for an item of another kind.
    const Shared<Core::Vrl>& In(const Core::IItem& item) const;
};

// The content of a file that is not a document. Music is played straight from the repository, and never read here.
struct Picture;
struct Music;
struct Sounds;  // an archive
struct Numbers;

template <class Record, class Content> struct ResourceOf : Resource {};

// Files are copied in this order. The first row of a kind is its thumbnail, except for replays.
#define ITEM_RESOURCES(ROW)                                                             \
    ROW(Post, Thumbnail, thumbnail, Picture, Optional)                                  \
    ROW(Playlist, Thumbnail, thumbnail, Picture, Optional)                              \
    ROW(Level, Cover, cover, Picture, Needed)                                           \
    ROW(Level, Bgm, bgm, Music, Needed)                                                 \
    ROW(Level, Preview, preview, Music, Optional)                                       \
    ROW(Level, Data, data, Core::LevelData, Needed)                                     \
    ROW(Skin, Thumbnail, thumbnail, Picture, Needed)                                    \
    ROW(Skin, Data, data, Core::SkinData, Needed)                                       \
    ROW(Skin, Texture, texture, Picture, Needed)                                        \
    ROW(Background, Thumbnail, thumbnail, Picture, Needed)                              \
    ROW(Background, Data, data, Core::BackgroundData, Needed)                           \
    ROW(Background, Image, image, Picture, Needed)                                      \
    ROW(Background, Configuration, configuration, Core::BackgroundConfiguration, Needed) \
    ROW(Effect, Thumbnail, thumbnail, Picture, Needed)                                  \
    ROW(Effect, Data, data, Core::EffectData, Needed)                                   \
    ROW(Effect, Audio, audio, Sounds, Needed)                                           \
    ROW(Particle, Thumbnail, thumbnail, Picture, Needed)                                \
    ROW(Particle, Data, data, Core::ParticleData, Needed)                               \
    ROW(Particle, Texture, texture, Picture, Needed)                                    \
    ROW(Engine, Thumbnail, thumbnail, Picture, Needed)                                  \
    ROW(Engine, PlayData, playData, Core::EnginePlayData, Needed)                       \
    ROW(Engine, WatchData, watchData, Core::EngineWatchData, Needed)                    \
    ROW(Engine, PreviewData, previewData, Core::EnginePreviewData, Needed)              \
    ROW(Engine, TutorialData, tutorialData, Core::EngineTutorialData, Needed)           \
    ROW(Engine, Rom, rom, Numbers, Optional)                                            \
    ROW(Engine, Configuration, configuration, Core::EngineConfiguration, Needed)        \
    ROW(Replay, Data, data, Core::ReplayData, Needed)                                   \
    ROW(Replay, Configuration, configuration, Core::ReplayConfiguration, Needed)        \
    ROW(Room, Cover, cover, Picture, Optional)                                          \
    ROW(Room, Bgm, bgm, Music, Optional)                                                \
    ROW(Room, Preview, preview, Music, Optional)

namespace Resources {

#define DECLARE_RESOURCE(Kind, Name, member, Content, need) \
    extern const ResourceOf<Core::Kind##Item, Content> Kind##Name;  // Resources::LevelCover
ITEM_RESOURCES(DECLARE_RESOURCE)
#undef DECLARE_RESOURCE

// The files of a kind of items; none for users.
std::span<const Resource* const> Of(Core::ItemType kind);

}  // namespace Resources

}  // namespace Vantrel::Clients
