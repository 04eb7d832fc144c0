#include "Packages/Packages.h"

#include "Assets/Assets.h"
#include "Devices/FileUtils.h"
#include "Fields/ChoiceFields.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "Internationalization/TextKeys.h"
#include "Routing/LoadingRoute.h"
#include "Storage/TempContainer.h"
#include "Transformers/Packages.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Images.h"
#include "UI/Common/Texts.h"
#include "Web/PopupsOfWork.h"
#include "base/Format.h"

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;
using Transformers::KvxTransformMode;

struct ExportConfigurationRoute final : Routing::Form<Routing::StepRoute<KvxTransformMode>> {
    Handle<Draw::Texture> MenuIcon() override { return Assets::Export; }
    Dep<String> MenuTitle() override { return I18n::Routes.ExportKvxConfiguration.Title; }
    Task<Routing::RouteContent> Setup() override {
        const auto& texts = I18n::Routes.ExportKvxConfiguration.Mode;
        Ref mode(KvxTransformMode::Standard);
        co_return Widgets({
            New<Fields::SelectField<KvxTransformMode>>()->Title(texts.Title)->Description(texts.Description)->IsAdvanced(true)->Value(mode)
                ->DefaultValue(KvxTransformMode::Standard)->Options(Transformers::KvxTransformModeUtils::Options()),
            MakeButtonRow({
                MakeButton(Assets::Export, I18n::Common.Export, [=, this] { onNext(mode.Value()); }),
            }),
        });
    }
};

struct PackageRoute : Routing::LoadingRoute<bool> {
    UI::Widgets MakeHead(Dep<String> title, const Handle<Draw::Texture>& picture) const {
        return {
            New<Lbl>()->Text(title)->Height(60)->FontSize(48)->FontStyle(Text::FontStyle::Bold),
            MakePicture(480, 320, New<Img>()->Texture(picture)->Transform({0.25f, 0.25f}, {0.75f, 0.75f})),
        };
    }
    Task<bool> Load() override {
        auto popups = New<Web::PopupsOfWork>(router);
        co_return co_await popups->RunAll(
            Work({.loading = loading, .progress = progress, .token = token, .router = popups}), Failure());
    }
    virtual Task<bool> Work(Web::RequestConfig config) = 0;
    virtual MakeText Failure() const = 0;
};

struct ExportRoute final : PackageRoute {
    Handle<Clients::CollectionClient> collection;
    KvxTransformMode mode;
    ExportRoute(Handle<Clients::CollectionClient> exported, KvxTransformMode how) : collection(std::move(exported)), mode(how) {}

    UI::Widgets GetContent() override { return MakeHead(I18n::Text(collection->Title()), Assets::Collection); }
    MakeText Failure() const override {
        return [title = collection->Title()] { return I18n::Routes.ExportKvx.Error.Description(I18n::Text(title)); };
    }
    Task<bool> Work(Web::RequestConfig config) override {
        TempContainer folder;
        std::string path = folder.GetPath(Transformers::GetPackageName(I18n::TextValue(collection->Title())));
        int missing = co_await Transformers::ExportPackage(collection, mode, path, config);
        if (!co_await FileUtils::PickFileForExport(path, router, token)) co_return false;
        const auto& texts = I18n::Routes.ExportKvx;
        if (missing == 0) router->ShowSuccess(texts.Success.Title);
        else router->ShowSuccess([=] { return texts.Partial.Title(ToText(missing)); });
        co_return true;
    }
};

struct ImportRoute final : PackageRoute {
    String path;

    Task<> Preload() override {
        path = co_await FileUtils::PickFileForImport(router, token);
        if (path.IsNull()) throw Error("Invalid path: null");
    }
    String Name() const { return path.ToStd().substr(path.ToStd().rfind('/') + 1); }
    UI::Widgets GetContent() override { return MakeHead(Name(), Assets::Kvx); }
    MakeText Failure() const override {
        return [name = Name()] { return I18n::Routes.ImportKvx.Error.Description(name); };
    }
    Task<bool> Work(Web::RequestConfig config) override {
        auto result = co_await Transformers::ImportPackage(path.ToStd(), config);
        const auto& texts = I18n::Routes.ImportKvx;
        int leftOut = result.leftOut, missing = result.missingFiles;
        if (leftOut > 0) router->ShowSuccess([=] { return texts.Partial.Title(ToText(leftOut)); });
        else if (missing > 0) router->ShowSuccess([=] { return texts.Incomplete.Title(ToText(missing)); });
        else router->ShowSuccess(texts.Success.Title);
        co_return true;
    }
};

}  // namespace

void ExportPackage(const Handle<Routing::Router>& router, Routing::RouteId from, Handle<Clients::CollectionClient> collection) {
    Routing::StepResult<KvxTransformMode> mode;
    Routing::StepChain(router)
        .Step([] { return New<ExportConfigurationRoute>(); }, mode)
        .Step([=] { return New<ExportRoute>(collection, mode.Value()); })
        .CompleteAndBackTo(from);
}

void ImportPackage(const Handle<Routing::Router>& router, Routing::RouteId from) {
    Routing::StepChain(router).Step([] { return New<ImportRoute>(); }).CompleteAndBackTo(from);
}

}  // namespace Vantrel::Routes
