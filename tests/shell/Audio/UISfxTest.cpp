#include "Audio/UISfxSystem.h"

#include "Audio/NativeAudioSystem.h"
#include "UI/Common/Buttons.h"
#include "shell/UI/WidgetFixture.h"

using namespace Vantrel;
using namespace Vantrel::UI;

TEST_F(WidgetTest, TheTailOfAClickWaitsUntilItCanBeToldFromTheHead) {
    Audio::NativeAudioSystem::Initialize();
    Audio::UISfxSystem::Initialize();
    device.WaitUntil([this] {
        double from = device.Time();
        Audio::UISfxSystem::Play(Audio::UISfxType::TailWarning);  // the last to be loaded
        Wait(0.05);
        return std::ranges::any_of(device.Heard(from, device.Time()), [](float sample) { return sample != 0; });
    });

    // A press sounds the same whether or not it becomes a click, until the tail is heard.
    auto button = New<Common::Btn>();
    std::vector<float> heard[2];
    for (bool clicks : {false, true}) {
        Wait(2);
        button->Render();
        device.Press({800, 400});
        double from = device.Time();
        if (!clicks) button->Destroy();
        device.Release();
        Wait(1);
        auto samples = device.Heard(from, from + 1);
        heard[clicks].assign(samples.begin(), samples.end());
        if (clicks) button->Destroy();
    }
    auto tail = std::ranges::mismatch(heard[0], heard[1], [](float a, float b) { return std::abs(a - b) < 1e-4f; });
    auto start = static_cast<double>(tail.in1 - heard[0].begin()) / 2 / 48000;
    EXPECT_NEAR(start, 4 / 64.0, 0.001) << "the first frame that is 0.05 seconds later";
}
