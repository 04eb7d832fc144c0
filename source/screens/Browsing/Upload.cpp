#include "Assets/Assets.h"
#include "Browsing/Browsing.h"
#include "I18n/Common.h"
#include "Routing/LoadingRoute.h"
#include "UI/Common/Images.h"
#include "UI/Common/Texts.h"

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;

struct UploadRoute : Routing::LoadingRoute<bool> {
    UploadWork work;
    explicit UploadRoute(UploadWork given) : work(std::move(given)) {}

    UI::Widgets GetContent() override {
        return {
            New<Lbl>()->Text(I18n::Common.Upload)->Height(60)->FontSize(48)->FontStyle(Text::FontStyle::Bold),
            MakePicture(480, 320, New<Img>()->Texture(Assets::Upload.Get())->Transform({0.25f, 0.25f}, {0.75f, 0.75f})),
        };
    }
    Task<bool> Load() override {
        co_await work({.loading = loading, .progress = progress, .token = token, .router = router});
        co_return true;
    }
};

}  // namespace

Task<> Upload(Handle<Routing::Router> router, UploadWork work) {
    Completion<> outcome;
    router->Push([=] {
        auto screen = New<UploadRoute>(work);
        return screen->OnCancel([outcome] { outcome.TryCancel(); })->OnNext([=, screen = screen.Get()](bool isDone) {
            router->Remove(screen->id);
            if (isDone) outcome.TryComplete();
            else outcome.TryFail(std::make_exception_ptr(Error("Failed to upload")));
        });
    });
    return outcome.GetTask();
}

}  // namespace Vantrel::Routes
