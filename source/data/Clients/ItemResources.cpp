#include "Clients/ItemResources.h"

#include "Internationalization/ForSource.h"

namespace Vantrel::Clients {

const Shared<Core::Vrl>& Resource::In(const Core::IItem& item) const {
    if (item.GetType() != kind) throw Error(Join("No ", Core::ItemTypeUtils::GetName(kind), ": ", item.Name()).ToStd());
    return item.*member;
}

namespace Resources {

namespace {
constexpr bool Needed = false, Optional = true;
}

#define DEFINE_RESOURCE(Kind, Name, member, Content, isOptional)                                              \
    constinit const ResourceOf<Core::Kind##Item, Content> Kind##Name{{Core::ItemType::Kind, #Name,            \
        static_cast<Shared<Core::Vrl> Core::IItem::*>(&Core::Kind##Item::member), isOptional,                 \
        [](I18n::Source source) { return I18n::ForSource(source, [](auto& texts) { return texts.Kind.Name; }); }}};
ITEM_RESOURCES(DEFINE_RESOURCE)

#define LIST_RESOURCE(Kind, Name, ...) &Kind##Name,
static constexpr const Resource* All[] = {ITEM_RESOURCES(LIST_RESOURCE)};

std::span<const Resource* const> Of(Core::ItemType kind) {
    return std::ranges::equal_range(All, kind, {}, &Resource::kind);
}

}  // namespace Resources

}  // namespace Vantrel::Clients
