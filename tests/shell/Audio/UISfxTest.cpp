#include "Audio/UISfxSystem.h"

#include "Audio/NativeAudioSystem.h"
#include "Settings/Settings.h"
#include "UI/Common/Buttons.h"
#include "shell/UI/WidgetFixture.h"

using namespace Vantrel;
using namespace Vantrel::UI;
using Common::BtnType;

namespace {

class UISfxTest : public WidgetTest {
protected:
    using Sound = std::vector<float>;

    UISfxTest() {
        Audio::NativeAudioSystem::Initialize();
        Audio::UISfxSystem::Initialize();
        device.WaitUntil([this] {
            double from = device.Time();
            Audio::UISfxSystem::Play(Audio::UISfxType::TailWarning);  // the last to be loaded
            Wait(0.05);
            return Loudest(Heard(from)) > 0;
        });
        Wait(2);
    }
    Sound Heard(double from) const {
        auto samples = device.Heard(from, device.Time());
        return {samples.begin(), samples.end()};
    }
    static float Loudest(const Sound& sound) { return std::ranges::max(sound); }

    // Presses a button of this kind and lets it go after a second. Returns what is heard after the press and after the click.
    std::pair<Sound, Sound> Click(BtnType type) {
        auto button = New<Common::Btn>()->Type(type);
        button->Render();
        double pressed = device.Time();
        device.Press({800, 400});
        Wait(1);
        Sound head = Heard(pressed);
        double released = device.Time();
        device.Release();
        Wait(1);
        button->Destroy();
        return {head, Heard(released)};
    }
};

}  // namespace

TEST_F(UISfxTest, TheTailOfAClickWaitsUntilItCanBeToldFromTheHead) {
    // A press sounds the same whether or not it becomes a click, until the tail is heard.
    auto button = New<Common::Btn>();
    Sound heard[2];
    for (bool clicks : {false, true}) {
        Wait(2);
        button->Render();
        device.Press({800, 400});
        double from = device.Time();
        if (!clicks) button->Destroy();
        device.Release();
        Wait(1);
        heard[clicks] = Heard(from);
        if (clicks) button->Destroy();
    }
    auto tail = std::ranges::mismatch(heard[0], heard[1], [](float a, float b) { return std::abs(a - b) < 1e-4f; });
    auto start = static_cast<double>(tail.in1 - heard[0].begin()) / 2 / 48000;
    EXPECT_NEAR(start, 4 / 64.0, 0.001) << "the first frame that is 0.05 seconds later";
}

TEST_F(UISfxTest, EachKindOfButtonSoundsItsOwnWayAndAsLoudAsTheInterfaceIsSet) {
    Settings::Audio::SfxVolume.Set(0);  // of the levels
    auto normal = Click(BtnType::Normal), success = Click(BtnType::Success), warning = Click(BtnType::Warning);
    for (auto sound : {&std::pair<Sound, Sound>::first, &std::pair<Sound, Sound>::second}) {
        EXPECT_GT(Loudest(normal.*sound), 0);
        EXPECT_NE(normal.*sound, success.*sound);
        EXPECT_NE(success.*sound, warning.*sound);
        EXPECT_NE(warning.*sound, normal.*sound);
    }
    EXPECT_EQ(Loudest(Click(BtnType::Silent).first), 0);
    Settings::Audio::UISfxVolume.Set(0.5f);
    EXPECT_NEAR(Loudest(Click(BtnType::Normal).first), Loudest(normal.first) / 2, 1e-4);
    Settings::Audio::UISfxVolume.Set(0);
    EXPECT_EQ(Loudest(Click(BtnType::Normal).first), 0);
}
