#include "Assets/Assets.h"

#include <filesystem>
#include <unordered_map>

#include "Core/ItemType.h"
#include "Resources/PackagedResources.h"
#include "base/Log.h"
#include "base/Workers.h"
#include "draw/Picture.h"
#include "files/Files.h"

namespace Vantrel {

// The files lie in a folder beside the program, each under its address.
static std::string Read(const std::string& address) {
    static const std::string folder = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "assets/";
    return Files::Read(folder + address);
}

template <class T> void Asset<T>::Load() const {
    try {
        held_ = load_(address_);
    } catch (const Error& error) {
        Log(LogLevel::Error, error.what());
    }
}
template class Asset<Assets::Texture>;
template class Asset<Assets::Material>;
template class Asset<Bytes>;

static Task<Bytes> Nothing() { co_return nullptr; }

Task<Bytes> LazyAsset::Load() const {
    if (!reading_) {
        reading_ = RunOnWorker([address = std::string(address_)]() -> Bytes { return Read(address); });
    } else if (reading_->GetState()->Failure()) {
        return Nothing();
    }
    return *reading_;
}

namespace Assets {

static Texture MakeTones(const std::string& address, Draw::Wrap wrap) {
    Draw::Picture picture = Draw::DecodePicture(Read(address));
    auto texture = New<Draw::Texture>(picture.width, picture.height, Draw::PixelFormat::Coverage, Draw::Filter::Smooth, wrap);
    auto tones = texture->Pixels();
    for (size_t i = 0; i < tones.size(); ++i) tones[i] = picture.pixels[i * 4];
    texture->Apply();
    return texture;
}
Texture LoadTones(const std::string& address) { return MakeTones(address, Draw::Wrap::Clamp); }
Texture LoadStrip(const std::string& address) { return MakeTones(address, Draw::Wrap::Repeat); }
Texture LoadColors(const std::string& address) { return Draw::MakeTexture(Draw::DecodePicture(Read(address))); }
Texture MakeTransparent(const std::string&) {
    return New<Draw::Texture>(1, 1, Draw::PixelFormat::Coverage, Draw::Filter::Nearest);
}
Material FindMaterial(const std::string& address) {
    auto material = Draw::Material::Find(address.substr(0, address.find('.')));
    if (!material) throw Error("No material " + address);
    return material;
}
Bytes ReadBytes(const std::string& address) { return Read(address); }

Texture GetIcon(const String& key) {
    static const auto icons = [] {
        std::unordered_map<std::string_view, const Asset<Texture>*> all;
#define ICON(Name, ...) all[#Name] = &Name;
#include "../assets/Catalogue.inc"
        return all;
    }();
    if (key.IsNullOrEmpty() || key[0] < 'a' || key[0] > 'z') return nullptr;
    std::string name = "Icon" + key.ToStd();
    name[4] -= 'a' - 'A';
    auto icon = icons.find(name);
    return icon == icons.end() ? nullptr : icon->second->Get();
}

Texture GetTexture(Core::ItemType type) {
    static constexpr const Asset<Texture>* Kinds[] = {
        &Post, &Playlist, &Level, &Skin, &Background, &Effect, &Particle, &Engine, &Replay, &User, &Room};
    auto number = static_cast<uint32_t>(type);
    if (number >= std::size(Kinds)) {
        throw Error("Cannot get texture: T=" + Core::ItemTypeUtils::GetRecordName(type).ToStd());
    }
    return *Kinds[number];
}

void Preload() {
    auto& hashes = PackagedResourceHashes();
    AppData::PackagedResources::Get() = {
        {hashes.begin(), hashes.end()}, GetPackagedResource, OfficialBannerHash, PallasBannerHash};
}

const std::set<String>& PackagedResourceHashes() {
    [[clang::no_destroy]] static const std::set<String> hashes = {
#define RESOURCE(Name, ...) Name,
#include "../assets/Catalogue.inc"
    };
    return hashes;
}

Task<Bytes> GetPackagedResource(String hash) {
    if (!PackagedResourceHashes().contains(hash)) throw Error("Not packaged: " + std::string(hash.ViewOrEmpty()));
    co_return co_await RunOnWorker([address = hash.ToStd()]() -> Bytes { return Read(address); });
}

}  // namespace Assets

}  // namespace Vantrel
