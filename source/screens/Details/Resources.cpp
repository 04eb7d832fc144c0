#include "Details/Resources.h"

#include "Assets/Assets.h"
#include "Browsing/ItemViews.h"
#include "Devices/FileUtils.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "Internationalization/ForKind.h"
#include "Internationalization/TextKeys.h"
#include "Resources/Repository.h"
#include "Routing/LoadingRoute.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/ListV.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;
using Clients::Resource;

// Exports the file as it is in the repository, named by its hash: nothing is unpacked or converted.
struct ExportRoute final : Routing::LoadingRoute<bool> {
    Shared<Core::IItem> item;
    Source source;
    const Resource* resource;
    ExportRoute(Shared<Core::IItem> owner, Source from, const Resource* exported)
        : item(std::move(owner)), source(std::move(from)), resource(exported) {}

    UI::Widgets GetContent() override { return MakeLoadingHead(item, source, token); }
    Task<bool> Load() override {
        auto file = co_await source->GetVrl(*resource, item, {.loading = loading, .progress = progress, .token = token, .router = router});
        String path = AppData::Repository::GetPath(Core::Vrl::GetHash(file));
        bool isSaved = co_await FileUtils::PickFileForExport(path, router, token);
        if (!isSaved) throw Error(Join("Failed to pick: path=", path).ToStd());
        router->ShowSuccess(I18n::Routes.Server.ResourceExporters.Success.Title);
        co_return true;
    }
};

struct ResourcesRoute final : Routing::Route {
    Shared<Core::IItem> item;
    Source source;
    ResourcesRoute(Shared<Core::IItem> owner, Source from) : item(std::move(owner)), source(std::move(from)) {}

    Handle<Draw::Texture> MenuIcon() override { return Assets::Resource; }
    Dep<String> MenuTitle() override {
        return I18n::ForKind(item->GetType(), I18n::Routes.Server.Resources, [](auto& texts) { return texts.Title; });
    }
    Task<Routing::RouteContent> Setup() override {
        auto resources = Clients::Resources::Of(item->GetType());
        std::vector all(resources.begin(), resources.end());
        if (item->GetType() == ItemType::Background) std::swap(all[1], all[2]);  // both pictures come first
        co_return Widgets({New<ListV>()->ItemHeight(60)->Count(static_cast<int>(all.size()))->CreateItem([=, this](int row) {
            return MakeRow(*all[row]);
        })});
    }

    Handle<UI::Widget> MakeRow(const Resource& resource) {
        bool hasFile = !Core::Vrl::IsNullOrEmpty(resource.In(*item));
        auto& color = hasFile ? Theme::Text::Normal : Theme::Text::Disabled;
        return New<Cols>()->Gap(60)->Children({
            New<Lbl>()->Text(GetTitle(resource))->Color(color)->Alignment(Text::Anchor::MiddleLeft),
            New<ImgLblBtn>()->Icon(Assets::Export.Get())->Title(I18n::Common.Export)->Enabled(hasFile)->OnClick([this, &resource] {
                Routing::StepChain(router).Step([=, &resource, item = item, source = source] { return New<ExportRoute>(item, source, &resource); })
                    .CompleteAndBackTo(id);
            }),
        });
    }
    // The text whose key is, for example, "#LEVEL_COVER".
    static Dep<String> GetTitle(const Resource& resource) {
        std::string key = "#" + Core::ItemTypeUtils::GetName(resource.kind).ToStd() + "_" + std::string(resource.name);
        std::ranges::transform(key, key.begin(), [](char c) { return static_cast<char>(std::toupper(c)); });
        return I18n::Text(key);
    }
};

}  // namespace

Handle<Routing::Route> ItemResources(Shared<Core::IItem> item, Source source) {
    return New<ResourcesRoute>(std::move(item), std::move(source));
}

}  // namespace Vantrel::Routes
