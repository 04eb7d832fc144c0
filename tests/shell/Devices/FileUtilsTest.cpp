#include "Devices/FileUtils.h"
#include "crypto/Crypto.h"
#include "files/Files.h"
#include "shell/Routing/RoutingFixture.h"
#include "support/ScriptedPicker.h"
#include "support/TestFolder.h"

using namespace Vantrel;
using namespace Vantrel::Routing;

namespace {

class FileUtilsTest : public RoutingTest {
protected:
    Handle<MainRouter> router = New<MainRouter>();
    ScriptedPicker& picker = ScriptedPicker::Use();
    TestFolder folder;

    FileUtilsTest() {
        router->Activate()->Push(Small("a"));
        Wait(0.6);
    }
    ~FileUtilsTest() override {
        router->RemoveAll();
        Wait(0.6);
    }
};

}  // namespace

TEST_F(FileUtilsTest, TheUsersChoiceArrives) {
    picker.choice = folder / "picture";
    Files::Write(picker.choice, Draw::EncodePng({2, 1, {1, 2, 3, 255, 4, 5, 6, 255}}));
    EXPECT_EQ(FileUtils::PickFileForImport(router).Result(), String(picker.choice));
    EXPECT_TRUE(FileUtils::PickFileForExport(picker.choice, router).Result());
    auto image = GalleryUtils::PickImageForQRCode(router);
    device.WaitUntil([&] { return image.IsDone(); });
    EXPECT_EQ(image.Result()->Pixels()[4], 4);

    Files::Write(picker.choice, *Crypto::FromBase64("R0lGODdhAQABAIABAP8AAP///ywAAAAAAQABAAACAkQBADs="));  // a GIF
    image = GalleryUtils::PickImageForQRCode(router);
    device.WaitUntil([&] { return image.IsDone(); });
    EXPECT_TRUE(image.Result());

    picker.choice = folder / "what?.webp";  // ffmpeg would see more than a name in this
    Files::Write(picker.choice, *Crypto::FromBase64("UklGRhoAAABXRUJQVlA4TA0AAAAvAAAAEAcQERGIiP4HAA=="));
    image = GalleryUtils::PickImageForQRCode(router);
    device.WaitUntil([&] { return image.IsDone(); });
    EXPECT_TRUE(image.Result());

    Files::Write(picker.choice, *Crypto::FromBase64(  // a damaged GIF
        "R0lGODlhGAC0cUs1ACwAAAAAGAASAAAFcCAgjmRpjkGqrmyrCnAsz3Q83Hiu7zjh/8Cg8FcoGo/IpNHAbDqf0ObiSq1ar1TL7Xq3"
        "ibB4TC6LFei0es1OL97wuHwuZ9jv+Lz+3uj7/4CBfg6EhYaHiIUPi4yNjo+MEJKTlJWWkxGZmpucnZohADs="));
    image = GalleryUtils::PickImageForQRCode(router);
    device.WaitUntil([&] { return image.IsDone(); });

    Files::Write(picker.choice, "no picture");
    image = GalleryUtils::PickImageForQRCode(router);
    device.WaitUntil([&] { return image.IsDone(); });
    EXPECT_FALSE(image.Result());

    picker.isBusy = true;
    EXPECT_TRUE(FileUtils::PickFileForImport(router).Result().IsNull());
    picker.isBusy = false;
    picker.choice = "";
    EXPECT_TRUE(FileUtils::PickFileForImport(router).Result().IsNull());
}

TEST_F(FileUtilsTest, WhatFailsIsExplained) {
    for (auto [failure, words] : {std::pair{"no dialog", "xdg-desktop-portal-gtk"}, {"no room", "The disk is full"}}) {
        picker.choice = failure;
        EXPECT_FALSE(FileUtils::PickFileForExport("x", router).Result());
        Wait(0.3);
        auto explains = [words](const String& text) { return text.View().contains(words); };
        EXPECT_TRUE(std::ranges::any_of(device.Texts(), explains)) << words;
        device.TapOn("Cancel");
        Wait(0.3);
    }
}

TEST_F(FileUtilsTest, ARefusedPermissionIsExplained) {
    picker.isAllowed = false;
    for (const char* answer : {"Cancel", "Open"}) {
        EXPECT_FALSE(FileUtils::PickFileForExport("x", router).Result());
        Wait(0.3);
        device.TapOn(answer);
        Wait(0.3);
    }
    EXPECT_EQ(picker.openedSettings, 1);
}
