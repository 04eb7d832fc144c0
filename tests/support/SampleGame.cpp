#include "support/SampleGame.h"

#include <nlohmann/json.hpp>

namespace Vantrel {

std::filesystem::path SampleGame::File() {
    return std::filesystem::read_symlink("/proc/self/exe").parent_path() / "samples.kvx";
}

SampleGame::SampleGame() : package_(File()) {
    for (auto& level : nlohmann::json::parse(package_.Read("vantrel/levels/list"))["items"]) {
        levels_.push_back(Validator::Validate(Json::Deserialize<Core::LevelItem>(level.dump())));
    }
}

std::string SampleGame::Read(const Shared<Core::Vrl>& resource) const { return package_.Read(resource->url.ToStd().substr(1)); }

}  // namespace Vantrel
