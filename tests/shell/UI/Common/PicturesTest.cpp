#include "AppData/AppDataSystem.h"
#include "AppData/UserState.h"
#include "Assets/Assets.h"
#include "Clients/ServiceClient.h"
#include "UI/Common/AsyncImg.h"
#include "UI/Common/Avatars.h"
#include "UI/Common/Banners.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Images.h"
#include "UI/Common/Previews.h"
#include "draw/Picture.h"
#include "shell/UI/WidgetFixture.h"

using namespace Vantrel;
using namespace Vantrel::UI;
using namespace Vantrel::UI::Common;

namespace {

class PicturesTest : public WidgetTest {
protected:
    PicturesTest() {
        AppData::AppDataSystem::Initialize();
        Clients::ServiceClient::Initialize();
    }
    using Picture = Handle<Draw::Texture>;
    static Picture MakeWhite() {
        auto white = New<Draw::Texture>(2, 2);
        std::ranges::fill(white->Pixels(), uint8_t(255));
        white->Apply();
        return white;
    }
    bool IsSeen(const Picture& picture) const {
        try {
            device.Find(picture);
            return true;
        } catch (const Error&) {
            return false;
        }
    }
    Color ColorOf(const Picture& picture) const { return device.Find(picture).GetGraphic()->color; }
};

}  // namespace

TEST_F(PicturesTest, AFetchedPictureIsFreedWhenTheNextIsFetchedOrTheWidgetGoes) {
    std::vector<Completion<Picture>> runs;
    std::vector<CancellationToken> tokens;
    Ref<int> source{0};
    auto widget = New<AsyncImg>()->Deps({source})->DefaultTexture(Assets::Level.Get())->Get([&](CancellationToken token) {
        tokens.push_back(token);
        return runs.emplace_back().GetTask();
    });
    Assets::Transparent.Get();  // packaged, so it stays
    int before = Draw::Texture::Live();
    for (int time = 0; time < 2; ++time) {
        runs.clear(), tokens.clear();
        widget->Render();
        Wait(0.1);
        EXPECT_FALSE(IsSeen(Assets::Level)) << "nothing but the ring while it is fetched";
        Picture first = MakeWhite(), late = MakeWhite(), last = MakeWhite();
        runs[0].TryComplete(first);
        Wait(0.25);
        EXPECT_TRUE(IsSeen(first));

        source.Set(source.Value() + 1);
        EXPECT_FALSE(first->Exists());
        source.Set(source.Value() + 1);
        EXPECT_TRUE(tokens[1].IsCancelled());
        runs[2].TryComplete(last);
        runs[1].TryComplete(late);
        Wait(0.25);
        EXPECT_TRUE(IsSeen(last));
        EXPECT_FALSE(late->Exists()) << "it came after the newer one";

        source.Set(source.Value() + 1);
        runs[3].TryFail(std::make_exception_ptr(Error("Not found")));
        Wait(0.25);
        EXPECT_TRUE(IsSeen(Assets::Level));
        source.Set(source.Value() + 1);
        widget->Destroy();
        first = last = late = MakeWhite();
        runs[4].TryComplete(late);
        EXPECT_FALSE(late->Exists()) << "the widget has gone";
    }
    Counted::EmptyBin();
    EXPECT_EQ(Draw::Texture::Live(), before);
}

TEST_F(PicturesTest, APictureAtHandIsShownAtOnceAndWhatStandsForOneIsSquare) {
    auto white = MakeWhite();
    auto get = [&](CancellationToken) {
        Completion<Picture> done;
        done.TryComplete(white);
        return done.GetTask();
    };
    auto widget = New<AsyncImg>()->Get(get);
    widget->Render();
    EXPECT_EQ(device.ColorAt({800, 400}), (Color{1, 1, 1, 1}));
    widget->Destroy();

    white = nullptr;
    widget = New<AsyncImg>()->Get(get)->AspectRatio(2)->DefaultTexture(Assets::Level.Get());
    widget->Render();
    EXPECT_EQ(device.Find(Assets::Level).Place().Bounds(), (Rect{600, 200, 400, 400}));
    widget->Destroy();
}

TEST_F(PicturesTest, ABannerFadesTowardsItsLowerEdge) {
    auto banner = New<BannerImg>()->Texture(MakeWhite())->UV(Rect{0, 0, 1, 1})->Transform({0, 0}, {1, 0}, {0, 0}, {0, 100});
    auto black = New<Bg>()->Color(Color{0, 0, 0, 1})->Children({banner});
    black->Render();
    auto picture = device.TakePicture();
    auto at = [&](int y) { return picture.pixels[static_cast<size_t>(y * picture.width + 700) * 4] / 255.0f; };
    EXPECT_NEAR(at(2), 0.05f, 0.01f);
    EXPECT_NEAR(at(25), 0.51f, 0.01f);
    EXPECT_EQ(at(50), 1);
    EXPECT_EQ(at(99), 1);
    black->Destroy();
}

TEST_F(PicturesTest, AvatarsAreDrawnFromTheProfile) {
    Core::Service::ServiceUserProfile user{
        .avatarForegroundType = "heart", .avatarForegroundColor = "#f00", .avatarBackgroundColor = "#0f0"};
    Ref<UserProfile> profile{UserProfile(user)};
    auto avatar = New<UserAvatar>()->Profile(profile);
    avatar->Render();
    EXPECT_EQ(ColorOf(Assets::AvatarHeart), (Color{1, 0, 0, 1}));
    EXPECT_EQ(ColorOf(Assets::AvatarBackground), (Color{0, 1, 0, 1}));
    EXPECT_EQ(device.Find(Assets::AvatarHeart).Place().Bounds(), (Rect{400, 200, 800, 400}));
    for (auto& [type, picture] : {std::pair("hat", Assets::AvatarHat.Get()), {"fish", Assets::AvatarFish.Get()}, {"paw", Assets::AvatarPaw.Get()}}) {
        user.avatarForegroundType = type;
        profile.Set(user);
        EXPECT_TRUE(IsSeen(picture)) << type;
    }
    user.avatarForegroundType = "Fish";
    profile.Set(user);
    EXPECT_TRUE(IsSeen(Assets::AvatarPlayer));

    hosts.ServeInfo("1.0.0", {"Neon"}, "1");
    Spawn(Content::ContentSystem::UpdateContent({}));
    device.WaitUntil([] { return !Content::ContentSystem::Themes().Value().IsEmpty(); });
    user.avatarBackgroundType = "theme-Neon";
    profile.Set(user);
    EXPECT_TRUE(IsSeen(Assets::AvatarPlayer));
    device.WaitUntil([&] { return IsSeen(Assets::AvatarBackground); });
    EXPECT_EQ(ColorOf(Assets::AvatarBackground), (Color{1, 0, 0, 1})) << "the theme's, not the user's own";
    user.avatarType = "theme-Neon";
    profile.Set(user);
    device.WaitUntil([&] { return IsSeen(Assets::AvatarBackground); });  // the host has no such picture
    EXPECT_FALSE(IsSeen(Assets::AvatarPlayer));
    EXPECT_EQ(ColorOf(Assets::AvatarBackground), (Color{1, 0, 0, 1}));
    avatar->Destroy();
}

TEST_F(PicturesTest, AvatarsOfHandlesAreLookedUp) {
    Ref<String> handle{""};
    Ref<bool> isBlacklisted{false};
    auto avatar = New<UserAvatarByHandle>()->Handle(handle)->IsBlacklisted(isBlacklisted);
    avatar->Render();
    EXPECT_TRUE(IsSeen(Assets::User));
    isBlacklisted.Set(true);
    EXPECT_FALSE(IsSeen(Assets::User));
    handle.Set("0042");
    device.WaitUntil([&] { return IsSeen(Assets::AvatarBackground); });
    handle.Set("nobody");
    device.WaitUntil([&] { return IsSeen(Assets::Transparent); });
    avatar->Destroy();

    CancellationSource screen;
    handle.Set("somebody");
    avatar->Token(screen.Token())->Render();
    EXPECT_FALSE(IsSeen(Assets::Transparent));
    screen.Cancel();
    EXPECT_TRUE(IsSeen(Assets::Transparent)) << "nobody waits any more";
    avatar->Destroy();
}

TEST_F(PicturesTest, TheAccountButtonFollowsWhoIsSignedIn) {
    auto button = New<AccountBtn>()->Title("Account");
    button->Render();
    EXPECT_FALSE(IsSeen(Assets::AvatarBackground));
    for (int time = 0; time < 2; ++time) {
        AppData::UserState::Login("t", Core::Service::ServiceUserInfo{Core::Service::ServiceUserProfile{.id = "7"}});
        EXPECT_TRUE(IsSeen(Assets::AvatarBackground));
        AppData::UserState::Logout();
        EXPECT_FALSE(IsSeen(Assets::AvatarBackground));
        EXPECT_TRUE(IsSeen(Assets::AvatarPlayer));
    }
    button->Destroy();
}

TEST_F(PicturesTest, PreviewsFollowWhatIsEdited) {
    Ref<String> color{"#ff0000"};
    auto colors = New<ColorsPreview>()->Color(color, "white")->Texture(Assets::Level.Get(), Assets::Skin.Get());
    colors->Render();
    EXPECT_EQ(ColorOf(Assets::Level), (Color{1, 0, 0, 1}));
    color.Set("no colour");
    EXPECT_FALSE(IsSeen(Assets::Level));
    EXPECT_EQ(ColorOf(Assets::Skin), (Color{1, 1, 1, 1}));
    colors->Destroy();

    Ref<float> scale{1.0f}, alpha{1.0f};
    auto sample = New<UIPreview>()->Scale(scale)->Alpha(alpha);
    sample->Render();
    scale.Set(0.5f);
    EXPECT_EQ(device.Find(Assets::Vantrel).Place().Bounds(), (Rect{400, 200, 800, 400}));
    alpha.Set(0);
    EXPECT_FALSE(IsSeen(Assets::Vantrel));
    sample->Destroy();
}
