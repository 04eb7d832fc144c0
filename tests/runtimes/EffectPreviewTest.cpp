#include "Effect/EffectPreview.h"

#include <gtest/gtest.h>

#include "support/StartedApp.h"

namespace Vantrel {

TEST(EffectPreviewTest, EachSoundIsHeardByItsOwnButton) {
    StartedApp app;
    Device& device = app.device;
    auto player = std::make_unique<Audio::NativeSfxPlayer>(1.0f);
    for (int i : {0, 1}) {
        // Every sample of the first clip is 0x0101, and every sample of the second one is 0x0202.
        player->Load(static_cast<float>(i), Sound::ClipPlayer::Load(std::string(48000, static_cast<char>(i + 1)), 48000));
    }
    Core::EffectData data{{Core::EffectData::Clip{"Tap", "a"}, Core::EffectData::Clip{"Hold", "b"}}};
    Core::EffectItem effect;
    effect.title = "Effect";
    auto preview = Runtimes::EffectPreview(effect, data, std::move(player));
    bool hasLeft = false;
    preview->Start([&] { hasLeft = true; });
    device.Advance(1);
    float x = device.Find("Play").Place().Bounds().Center().x;
    for (auto [name, sample] : {std::pair("Hold", 0x0202), {"Tap", 0x0101}}) {
        device.Tap({x, device.Find(name).Place().Bounds().Center().y});
        double pressed = device.Time();
        device.Advance(1);
        EXPECT_EQ(device.Heard(pressed, pressed + 0.1).back() * 32768, sample) << name;
        EXPECT_EQ(device.Heard(pressed, device.Time()).back(), 0) << "it has ended";
    }
    device.PressKey(Loop::Key::Escape);
    device.Advance(1);
    EXPECT_TRUE(hasLeft);
}

}  // namespace Vantrel
