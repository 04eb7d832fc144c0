#include "Settings/Configurations.h"

#include "Core/ServerAddress.h"
#include "Resources/Repository.h"
#include "Storage/StoreKinds.h"
#include "files/DataFolder.h"
#include "web/Uri.h"

namespace Vantrel::Configurations {

using Core::ItemType, Core::SavedItem;

String Escape(const String& name) {
    constexpr size_t LongestName = 255, KeptOfLonger = 200;  // in bytes; file systems allow 255
    std::string escaped = Web::Escape(name.ViewOrEmpty());
    if (escaped.find_first_not_of('.') == escaped.npos) {  // "." and ".." are folders
        std::string dots;
        for (size_t i = 0; i < escaped.size(); ++i) dots += "%2E";
        return dots;
    }
    // The hash keeps long names apart; no other name is ever escaped to "%-".
    if (escaped.size() > LongestName)
        return Join(escaped.substr(0, KeptOfLonger), "%-", AppData::Repository::GetHash(escaped));
    return escaped;
}

namespace {

template <class... Parts> std::string Path(const Parts&... parts) {
    return Files::DataFolder::Path("Configurations", parts...);
}

// The value saves itself for as long as anybody holds it.
template <class T> Ref<T> Create(std::shared_ptr<Storage::Store<T>> store) {
    store->Load();
    Ref<T> value(store->data);
    value.GetCell()->Hook([store, cell = static_cast<Reactivity::Cell<T>*>(value.GetCell().Get())] {
        store->data = cell->Value();
        store->Save();
    });
    return value;
}
template <class T> Ref<T> Create(T defaultValue, std::string path) {
    return Create<T>(std::make_shared<Storage::ConfigurationStore<T>>(std::move(defaultValue), std::move(path)));
}

// Names are unique only on their own server, so a level that names its server has its values there. What had been stored by
// the name alone is their default, and so lasts until it is changed.
template <class T, class... Parts> Ref<T> CreateFor(const Core::LevelItem& level, T defaultValue, const Parts&... parts) {
    if (level.source.IsNullOrEmpty()) return Create(defaultValue, Path(parts...));
    Storage::ConfigurationStore<T> byName(defaultValue, Path(parts...));
    byName.Load();
    return Create(byName.data, Path("Source", Escape(Core::GetServerKey(level.source)), parts...));
}

// The path contains the scope if there is one, otherwise the item's own name.
template <class... Parts> std::string ScopedPath(
    const char* area, const String& scope, const char* kind, const String& name, const Parts&... parts) {
    return scope.IsNullOrEmpty() ? Path(area, kind, Escape(name), parts...)
                                 : Path(area, "Scope", Escape(scope), parts...);
}

}  // namespace

bool CompareResources(const Core::IItem& a, const Core::IItem& b) {
    return std::ranges::equal(a.GetResources(), b.GetResources(), [](auto& x, auto& y) {
        return x->hash == y->hash && (!x->hash.IsNullOrEmpty() || x->url == y->url);
    });
}

// ---- Items chosen in place of the default ones ----

struct SavedItemConfig {
    ITEMS_LEFT_OPEN(SavedItemConfig)
    RECORD(SavedItemConfig,
        (Shared<Core::IItem>, target, Needed),  // the default when the choice was made
        (Shared<Core::VL>, vl, Needed),
        (Shared<Core::IItem>, item, Needed))
};
RECORDS(SavedItemConfig)

namespace {

ItemChoice CreateSavedItem(
    ItemType type, const Shared<Core::IItem>& item, const Clients::ServerClient& client, std::string path) {
    SavedItem defaultValue{client.GetVL(), item};
    auto store = std::make_shared<Storage::ConfigurationStore<SavedItemConfig>>(
        SavedItemConfig{item, defaultValue.vl, item}, std::move(path), int(type));
    store->Load();
    bool isValid = !client.IsCustomServer() || CompareResources(*store->data.target, *item);
    Ref<SavedItem> value(isValid ? SavedItem{store->data.vl, store->data.item} : defaultValue);
    value.GetCell()->Hook([store, item, cell = static_cast<Reactivity::Cell<SavedItem>*>(value.GetCell().Get())] {
        store->data = {item, cell->Value().vl, cell->Value().item};
        store->Save();
    });
    return {value, defaultValue};
}

}  // namespace

ItemChoice GetEngineSavedItem(const Core::EngineItem& engine, ItemType type, const Clients::ServerClient& client) {
    return CreateSavedItem(type, engine.Get(type), client,
        Path("Engine", "Engine", Escape(engine.name), Core::ItemTypeUtils::GetName(type)));
}

ItemChoice GetLevelSavedItem(const Core::LevelItem& level, ItemType type, const Clients::ServerClient& client) {
    auto& use = level.GetUse(type);
    if (use->useDefault) return GetEngineSavedItem(*level.engine, type, client);
    return CreateSavedItem(
        type, use->item, client, Path("Level", Escape(level.name), Core::ItemTypeUtils::GetName(type)));
}

// ---- Values ----

Ref<float> Engine::InputOffset(const String& name) {
    return Create(0.0f, Path("Engine", "Engine", Escape(name), "InputOffset"));
}

template <class T> Ref<T> Engine::Option(const String& scope, const String& key, T defaultValue) {
    return Create(defaultValue, Path("Engine", "Scope", Escape(scope), "Option", Escape(key)));
}
template <class T>
Ref<T> Engine::Option(const String& scope, const Core::LevelItem& level, const String& key, T defaultValue) {
    if (!scope.IsNullOrEmpty()) return Option(scope, key, defaultValue);
    return CreateFor(level, defaultValue, "Engine", "Level", Escape(level.name), "Option", Escape(key));
}
template <class T>
Ref<T> Engine::UI::Create(const String& scope, const String& engine, const char* key, T defaultValue) {
    return Configurations::Create(std::move(defaultValue), ScopedPath("Engine", scope, "Engine", engine, "UI", key));
}

#define OPTION(T)                                                     \
    template Ref<T> Engine::Option(const String&, const String&, T);  \
    template Ref<T> Engine::Option(const String&, const Core::LevelItem&, const String&, T);
OPTION(bool)
OPTION(int)
OPTION(float)
#undef OPTION
#define UI_VALUE(T) template Ref<T> Engine::UI::Create(const String&, const String&, const char*, T);
UI_VALUE(float)
UI_VALUE(Core::UI::Metric)
UI_VALUE(Core::UI::JudgmentErrorStyle)
UI_VALUE(Core::UI::JudgmentErrorPlacement)
UI_VALUE(Core::UI::Visibility)
UI_VALUE(Core::UI::Animation)
#undef UI_VALUE

Ref<float> Level::AudioOffset(const Core::LevelItem& level) {
    return CreateFor(level, 0.0f, "Level", Escape(level.name), "AudioOffset");
}

namespace Server {

static std::string GetPath(const Core::VL& vl, const char* key) {
    switch (vl.type) {
        case Core::ServerType::CustomServer: return Path("Server", "CustomServer", Escape(vl.data), key);
        case Core::ServerType::Collection: return Path("Server", "Collection", vl.data, key);
    }
    throw Error(Format("Cannot create: vl.Type={0} vl.Data={1}", vl.type, vl.data).ToStd());
}
static Ref<Shared<Core::AvailableLocalization>> CreateLocalization(const Core::VL& vl, const char* key) {
    return Create<Shared<Core::AvailableLocalization>>(
        std::make_shared<Storage::JsonStore<Core::AvailableLocalization>>(GetPath(vl, key)));
}

Ref<Shared<Core::AvailableLocalization>> Localization(const Core::VL& vl) {
    return CreateLocalization(vl, "ContentLocalization");
}
Ref<Shared<Core::AvailableLocalization>> FallbackLocalization(const Core::VL& vl) {
    return CreateLocalization(vl, "FallbackLocalization");
}
Ref<bool> AskAutoLogin(const Core::VL& vl) { return Create(false, GetPath(vl, "AskAutoLogin")); }
Ref<bool> AutoLogin(const Core::VL& vl) { return Create(false, GetPath(vl, "AutoLogin")); }
Ref<OrderedMap<String, String>> Options(const Core::VL& vl) {
    return Create<OrderedMap<String, String>>(
        std::make_shared<Storage::DictionaryStore<String>>(GetPath(vl, "Options")));
}
Ref<float> AudioOffset(const String& source, const Core::VL& fallback) {
    bool hasSource = !source.IsNullOrEmpty();
    return Create(
        0.0f, GetPath(hasSource ? Core::VL{Core::ServerType::CustomServer, source} : fallback, "AudioOffset"));
}

}  // namespace Server

Ref<float> Background::Blur(const String& scope, const String& background, float defaultValue) {
    return Create(defaultValue, ScopedPath("Background", scope, "Background", background, "Blur"));
}
Ref<String> Background::Mask(const String& scope, const String& background, const String& defaultValue) {
    return Create(defaultValue, ScopedPath("Background", scope, "Background", background, "Mask"));
}

}  // namespace Vantrel::Configurations
