// Pictures that load, avatars, banners and previews.
#include "Assets/Assets.h"
#include "UI/Common/AsyncImg.h"
#include "UI/Common/Avatars.h"
#include "UI/Common/Banners.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Previews.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"
#include "base/Frame.h"
#include "gallery/Gallery.h"
#include "gallery/Samples.h"

namespace Vantrel::Gallery {

using namespace UI;
using namespace UI::Common;

static Handle<Widget> Titled(const char* title, Handle<Widget> content) {
    return New<Rows>()->Gap(10)->Width(content->width)->Height(content->height + 40)->Children({
        content,
        New<Lbl>()->Text(title)->FontSize(20)->Height(30),
    });
}

static Task<Handle<Draw::Texture>> GetPicture(CancellationToken) { co_return MakeTestPicture(256, Draw::Filter::Smooth); }
static Task<Handle<Draw::Texture>> GetNothing(CancellationToken) { co_return nullptr; }
static Task<Handle<Draw::Texture>> WaitForever(CancellationToken token) {
    co_await Frame::Until([] { return false; }, token);
    co_return nullptr;
}

static Handle<Widget> MakeAvatar(const char* shape, const char* color, const char* background) {
    return New<UserAvatar>()->Width(160)->Height(160)->Profile(UserProfile(Core::Service::ServiceUserProfile{
        .avatarForegroundType = shape, .avatarForegroundColor = color, .avatarBackgroundColor = background}));
}

static const Page loading("pictures-loading", [] {
    auto picture = [](const Common::GetPicture& get) {
        return New<AsyncImg>()->Get(get)->DefaultTexture(Assets::Level.Get())->Width(160)->Height(160);
    };
    return New<Rows>()->Gap(60)->Children({
        New<Cols>()->Gap(40)->Height(200)->Children({
            Titled("Loading", picture(WaitForever)),
            Titled("Loaded", picture(GetPicture)),
            Titled("None", picture(GetNothing)),
            Titled("None, wide", picture(GetNothing)->AspectRatio(2)->Width(320)),
        }),
        New<Cols>()->Gap(40)->Height(200)->Children({
            Titled("Player", MakeAvatar("player", "#ffffff", "#3366cc")),
            Titled("Heart", MakeAvatar("heart", "#ff3366", "#ffe0e8")),
            Titled("Fish", MakeAvatar("fish", "#003344", "#66ddcc")),
            Titled("Hat", MakeAvatar("hat", "#ffcc33", "#442266")),
            Titled("Paw", MakeAvatar("paw", "", "")),
            Titled("Unknown", New<UserAvatarByHandle>()->Handle("")->IsBlacklisted(false)->Width(160)->Height(160)),
        }),
    });
});

static const Page previews("pictures-previews", [] {
    auto picture = MakeTestPicture(256, Draw::Filter::Smooth);
    WidgetTransform band{{0, 1}, {1, 1}, {0, -300}, {0, 0}};
    return New<Div>()->Children({
        New<BannerBg>()->Transform(band),
        New<BannerImg>()->Texture(picture)->UV(Rect{0, 0.4f, 1, 0.2f})->Group(0.4f, false, false)->Transform(band),
        New<Cols>()->Gap(60)->Transform({0, 0}, {1, 0}, {0, 100}, {0, 400})->Children({
            Titled("Colours", New<ColorsPreview>()->Color("#ffffff", "#3366cc")->Width(240)->Height(60)
                ->Texture(Assets::JudgmentForeground.Get(), Assets::JudgmentBackgroundNormal.Get())
                ->UV(Rect{0, 0.75f, 1, 0.25f})),
            Titled("Interface", New<UIPreview>()->Scale(0.7f)->Alpha(0.8f)),
            Titled("Camera", New<Webcam>()->Texture(picture)->Width(320)->Height(240)),
        }),
    });
});

}  // namespace Vantrel::Gallery
