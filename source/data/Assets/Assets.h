// What is packaged with the program, by name: Assets::Play is a picture, Assets::PaintMaterial a material. Each is loaded
// when it is first used, shared by all, and kept until the program ends. The list is assets/Catalogue.inc; a bad name does
// not compile.
#pragma once
#include <set>

#include "base/Task.h"
#include "base/Values.h"
#include "draw/Material.h"
#include "draw/Texture.h"

namespace Vantrel {

namespace Core {
enum class ItemType : int32_t;
}

// Converts to the asset itself, or to null if it cannot be loaded. A failure is logged, and the next use tries again.
template <class T> class Asset {
public:
    using Loader = T (*)(const std::string& address);
    constexpr Asset(const char* address, Loader load) : address_(address), load_(load) {}
    Asset(const Asset&) = delete;

    const T& Get() const {
        if (!held_) Load();
        return held_;
    }
    operator const T&() const { return Get(); }

private:
    void Load() const;

    const char* address_;
    Loader load_;
    mutable T held_;
};

// Bytes that are read in the background when they are first requested. All callers share that one read; after it has failed,
// later callers get null.
class LazyAsset {
public:
    constexpr explicit LazyAsset(const char* address) : address_(address) {}
    LazyAsset(const LazyAsset&) = delete;

    Task<Bytes> Load() const;

private:
    const char* address_;
    mutable std::optional<Task<Bytes>> reading_;
};

namespace Assets {

using Texture = Handle<Draw::Texture>;
using Material = Handle<Draw::Material>;

// How each kind of asset is loaded from its file.
Texture LoadTones(const std::string& address);  // one byte a pixel, to be tinted
Texture LoadStrip(const std::string& address);  // the same, repeated to the sides
Texture LoadColors(const std::string& address);
Texture MakeTransparent(const std::string& address);
Material FindMaterial(const std::string& address);
Bytes ReadBytes(const std::string& address);

#define PACKAGED [[clang::no_destroy]] inline constinit const
#define ICON(Name, ...) PACKAGED Asset<Texture> Name(#Name ".Texture2D", LoadTones);
#define SHAPE ICON
#define STRIP(Name, ...) PACKAGED Asset<Texture> Name(#Name ".Texture2D", LoadStrip);
#define PICTURE(Name, ...) PACKAGED Asset<Texture> Name(#Name ".Texture2D", LoadColors);
#define MATERIAL(Name) PACKAGED Asset<Material> Name(#Name ".Material", FindMaterial);
#define SOUND(Name, ...) PACKAGED Asset<Bytes> Name(#Name ".TextAsset", ReadBytes);
#define LAZY_SOUND(Name, ...) PACKAGED LazyAsset Name("_" #Name ".TextAsset");
#define RESOURCE(Name, hash, ...) inline constexpr const char* Name = hash;
#include "../assets/Catalogue.inc"

// One pixel that shows nothing.
PACKAGED Asset<Texture> Transparent("Transparent", MakeTransparent);
#undef PACKAGED

// The icon that a server names, such as "globe" or "sortDown19"; null for any other text.
Texture GetIcon(const String& key);
Texture GetTexture(Core::ItemType type);

// Call this first when the program starts: the repository and the list of servers rely on the packaged resources.
void Preload();

// Resources of the repository that come with the program, by the hash of their bytes.
const std::set<String>& PackagedResourceHashes();
Task<Bytes> GetPackagedResource(String hash);

}  // namespace Assets

}  // namespace Vantrel
