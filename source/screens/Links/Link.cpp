// The screen where the user types a link, and the camera view that scans a code with one.
#include "Assets/Assets.h"
#include "Core/ServerAddress.h"
#include "DeepLink/DeepLinkUtils.h"
#include "Devices/FileUtils.h"
#include "Fields/TextFields.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "Links/Links.h"
#include "Routing/Layout.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Previews.h"
#include "UI/Common/RichTxtV.h"
#include "base/Workers.h"
#include "text/Characters.h"
#include "video/CodeReader.h"
#include "video/LiveCamera.h"

namespace Vantrel::Routes {
namespace {

using namespace DeepLink;
using namespace UI::Common;
using LinkHandler = Handle<IDeepLinkHandler>;

bool LeadsSomewhere(const LinkHandler& link) { return link && !link.As<InvalidDeepLinkHandler>(); }

// Reads the text as the address of a server, or of something on it.
LinkHandler ParseAddress(const String& text) {
    auto uri = Web::Uri::Parse(Core::SanitizeInputAddress(text));
    if (!uri || uri->host.empty()) return nullptr;
    bool isWebAddress = uri->scheme == "http" || uri->scheme == "https";
    return DeepLinkUtils::ParseAddress(isWebAddress ? *uri : Core::WithAutomaticScheme(*uri));
}

struct LinkRoute final : Routing::Form<Routing::Route> {
    Handle<Draw::Texture> MenuIcon() override { return Assets::Link; }
    Dep<String> MenuTitle() override { return I18n::Routes.Link.Title; }

    Task<Routing::RouteContent> Setup() override {
        const auto& texts = I18n::Routes.Link;
        const auto& field = texts.Text.TextLink;
        constexpr int MaxLinkLength = 4096;  // a link to a list contains the whole search
        Ref typed("");
        auto hasText = Computed(typed, [](const String& now) { return !now.IsBlank(); });
        co_return Sections({
            {Assets::QRCode.Get(), texts.QRCode.Title, {New<Grd>()->Children({
                MakeButton(Assets::Camera, texts.QRCode.Camera, [this] { OpenFromCamera(); }),
                MakeButton(Assets::Gallery, texts.QRCode.Gallery, [this] { return OpenFromGallery(); }),
            })}},
            {Assets::Link.Get(), texts.Text.Title, {
                New<Fields::TxtInputField>()->Title(field.Title)->Description(field.Description)->Expanded(true)->Value(typed)
                    ->DefaultValue("")->Icon(Assets::Link.Get())->Placeholder(field.Placeholder)
                    ->CharacterLimit(MaxLinkLength)->InputType(Text::InputType::Standard)
                    ->KeyboardType(Text::KeyboardType::Url),
                MakeButtonRow({
                    MakeButton(Assets::Open, texts.Text.Open, [=, this] { return Open(Text::Trim(typed.Value())); })
                        ->Enabled(hasText),
                }),
            }},
        });
    }

    // A text that is not a link may still be the address of a server. Then it asks whether the user means that.
    Task<> Open(String text) {
        LinkHandler link = DeepLinkUtils::Parse(text, true);
        if (!LeadsSomewhere(link)) {
            link = ParseAddress(text);
            if (!LeadsSomewhere(link)) {
                co_return co_await router->ShowErrorCancel(I18n::Routes.Link.LinkError.Description, token);
            }
            // A scanned code may contain any text, so it is shortened. The limit is more than a host name can have (253),
            // because its end, which shows the owner, must stay.
            auto question = [start = RichTxtV::WithoutLinks(Text::Shorten(text.View(), 300))] {
                return I18n::Routes.Link.NotDeepLink.Description(start);
            };
            if (!co_await router->ShowConfirmation(question, token)) co_return;
        }
        link->Open(router);
    }

    void OpenFromCamera() {
        Routing::StepResult<String> found;
        Routing::StepChain(router).Step(ScanCode, found).CompleteAndBackTo(id, [=, this] { return Open(found.Value()); });
    }
    Task<> OpenFromGallery() {
        auto picture = co_await GalleryUtils::PickImageForQRCode(router, token);
        if (!picture || token.IsCancelled()) co_return;
        String text = Video::ReadCode(picture->Pixels(), picture->Width());
        picture->Destroy();
        co_await Open(text);
    }
};

struct ScanCodeRoute final : Routing::StepRoute<String> {
    std::unique_ptr<Video::LiveCamera> camera;
    Handle<Div> view;
    Ref<UI::WidgetTransform> picturePlace{UI::WidgetTransform()};

    Handle<Draw::Texture> MenuIcon() override { return Assets::QRCode; }
    Dep<String> MenuTitle() override { return I18n::Routes.Link.QRCode.Title; }

    Task<Routing::RouteContent> Setup() override {
        try {
            camera = Video::openCamera();
        } catch (const Video::NoCamera&) {
            Spawn(router->ShowErrorCancel(I18n::Routes.Link.QRCode.NoCamera));
            throw;
        } catch (const Error&) {
            FileUtils::ShowPermissionError(router);
            throw;
        }
        OnMounted([this] { return Scan(); });
        OnUnmount([this] { camera = nullptr; });
        OnDeactivate([this] { camera = nullptr; });  // behind another screen, the camera is off
        OnReactivated([this] { layout->Refresh(); });
        Routing::RouteContent content{.showQuickScroll = false, .showPullToRefresh = false};
        co_return content.WithOverlays({
            New<Div>()->Self(view)->Children({New<Webcam>()->Texture(camera->Picture())->Transform(picturePlace)}),
        });
    }

    Task<> Scan() {
        String text;
        while (camera && text.IsBlank()) {
            co_await Frame::Next(token);
            if (!camera || !camera->IsPlaying()) continue;
            FitPicture();
            text = co_await ReadPicture();
            token.ThrowIfCancelled();  // the screen may have been left meanwhile
        }
        if (camera) onNext(text);
    }
    Task<String> ReadPicture() const {
        auto& picture = *camera->Picture();
        auto pixels = picture.Pixels();
        return RunOnWorker([copy = std::vector(pixels.begin(), pixels.end()), width = picture.Width()] {
            return Video::ReadCode(copy, width);
        });
    }

    // Shows the whole picture, as large as the screen allows.
    void FitPicture() {
        Rect screen = view->GetObject().Place().Bounds();
        auto& picture = *camera->Picture();
        if (screen.width <= 0 || screen.height <= 0) return;
        float aspect =
            static_cast<float>(picture.Width()) / static_cast<float>(picture.Height()) * screen.height / screen.width;
        Vector2 half{std::min(aspect, 1.0f) / 2, std::min(1 / aspect, 1.0f) / 2}, middle{0.5f, 0.5f};
        picturePlace.Set({middle - half, middle + half});
    }
};

}  // namespace

Handle<Routing::Route> Link() { return New<LinkRoute>(); }
Handle<Routing::StepRoute<String>> ScanCode() { return New<ScanCodeRoute>(); }

}  // namespace Vantrel::Routes
