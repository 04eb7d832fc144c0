// Items as the client reads them, for tests that keep, compare or show some.
#pragma once
#include <nlohmann/json.hpp>

#include "Core/Items.h"
#include "Json/Json.h"
#include "Json/Validator.h"
#include "support/ContentServer.h"

namespace Vantrel {

inline Shared<Core::IItem> SampleItem(Core::ItemType type, const std::string& name) {
    Testing::Content content;
    std::string kind = Core::ItemTypeUtils::GetUrl(type).ToStd();
    return Validator::Validate(Json::Deserialize<Core::IItem>(content.MakeItem(kind, name).dump(), type));
}

}  // namespace Vantrel
