#include "video/LiveCamera.h"

#include <gtest/gtest.h>

#include "draw/Picture.h"
#include "files/Files.h"
#include "support/Device.h"
#include "support/TestFolder.h"

using namespace Vantrel;

TEST(LiveCameraTest, ItsPictureChangesWhileItPlays) {
    TestFolder folder;
    Device device;
    // Twice as wide as the camera's shape: red and blue lie outside it. Its upper half is dark.
    for (uint8_t shade : {100, 200}) {
        Draw::Picture picture{160, 60, std::vector<uint8_t>(160 * 60 * 4, 255)};
        for (size_t i = 0; i < 160 * 60; ++i) {
            size_t x = i % 160;
            uint8_t* pixel = &picture.pixels[i * 4];
            pixel[0] = x < 35 ? 255 : 0, pixel[1] = i / 160 < 30 ? shade : 0, pixel[2] = x >= 125 ? 255 : 0;
        }
        Files::Write(folder / (shade == 100 ? "1.png" : "2.png"), Draw::EncodePng(picture));
    }
    Handle<Draw::Texture> picture;
    {
        Video::LiveCamera camera(folder / "%d.png");
        picture = camera.Picture();
        EXPECT_FALSE(camera.IsPlaying());
        auto shows = [&](int green) {
            return [=] { return std::abs(picture->Pixels()[picture->Pixels().size() / 8 + 1] - green) < 4; };
        };
        device.WaitUntil(shows(100));
        device.WaitUntil(shows(200));
        EXPECT_TRUE(camera.IsPlaying());
        const uint8_t *first = picture->Pixels().data(), *last = &picture->Pixels().back() - 3;
        EXPECT_LT(first[0] + first[2], 8) << "the sides are cut off";
        EXPECT_LT(last[1], 8) << "the picture's upper half is its last";
    }
    EXPECT_FALSE(picture->Exists());
    device.RunFrame();  // delivers what was still on its way
}

TEST(LiveCameraTest, OneThatGivesNothingStops) {
    Device device;
    Video::LiveCamera camera("/nowhere/%d.png");
    device.Advance(0.2);
    EXPECT_FALSE(camera.IsPlaying());
}
