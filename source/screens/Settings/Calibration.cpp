#include "Settings/Calibration.h"

#include "Assets/Assets.h"
#include "Assets/Screen.h"
#include "Audio/FFmpeg.h"
#include "Audio/MenuMusic.h"
#include "Audio/Players.h"
#include "Devices/TouchSystem.h"
#include "Fields/NumberFields.h"
#include "I18n/Routes.h"
#include "I18n/Texts.h"
#include "Lifecycle/LifecycleSystem.h"
#include "Routing/Layout.h"
#include "Settings/Settings.h"
#include "Storage/TempContainer.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Common/Loading.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"
#include "Values/Aggregate.h"
#include "files/Files.h"
#include "input/Receiver.h"
#include "scene/Graphics.h"

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;
using Lifecycle::LifecycleSystem::Time;
using Settings::Offsets::DeviceAudioOffset, Settings::Offsets::DeviceInputOffset;

// Plays a click every second, and sweeps over its waveform in the same rhythm. The sweep crosses the middle when the user
// should hear the click.
class Metronome : public UI::CompositeWidget {
public:
    Metronome() {
        width = 600;
        height = 125;
    }
    PROPERTY(CancellationToken, token, Token)
    PROPERTY(Dep<bool>, isHeard, IsHeard)

    // The milliseconds from the nearest heard click to this time; negative if the click is later. Times before the first
    // click are measured from that one.
    float GetDistance(double time) const {
        double distance = std::fmod(GetTimeSinceFirst(time), 1) * 1000;
        return static_cast<float>(distance > 500 ? distance - 1000 : distance);
    }

protected:
    Handle<UI::Widget> Setup() override {
        firstClickTime_ = Time().Value() + 1;
        nextClick_ = 0;
        Ref isReady(false);
        OnMounted([=, this] { return Prepare(isReady); });
        OnUnmount([this] { player_ = nullptr; });
        return New<Div>()->ChildrenReactive(Computed(isReady, [this](bool now) {
            return UI::Widgets{now ? MakeSweep() : MakeLoading()};
        }));
    }

private:
    // The seconds since the first click was heard, with the delay that is set for the device.
    double GetTimeSinceFirst(double time) const { return time - firstClickTime_ - DeviceAudioOffset.Get() / 1000; }

    Task<> Prepare(Ref<bool> isReady) {
        auto player = std::make_shared<Audio::SfxPlayer>(Settings::Audio::BgmVolume.Value());
        TempContainer folder;
        std::string source = folder.GetPath("click.wav"), clip = folder.GetPath("click.pcm");
        Files::Write(source, *Assets::CalibrateSfx.Get());
        Audio::FFmpeg::ToPcm format{Audio::AudioUtils::GetSampleRate()};
        bool isConverted = co_await Audio::FFmpeg::Execute({{source, clip}}, format, {}, token);
        if (!isConverted) throw Error("Cannot prepare the click: " + clip);
        player->Load(0, Sound::LoadClip(clip, format.rate));
        player->Start();
        player_ = player;
        Watch(Time(), [this, sync = Audio::AudioUtils::GetSyncPoint()](double now) { Schedule(sync, now); });
        isReady.Set(true);
    }

    // Schedules each click about a second ahead, so that late frames do not delay it. A click that can no longer be on time
    // is skipped: a late one would mislead.
    void Schedule(const Audio::SyncPoint& sync, double now) {
        constexpr double MinLead = 0.1;
        for (; firstClickTime_ + nextClick_ <= now + 1; ++nextClick_) {
            double clickTime = firstClickTime_ + nextClick_;
            if (player_ && isHeard.Get() && clickTime >= now + MinLead) player_->Add(0, sync.GetNativeTime(clickTime), 0);
        }
    }

    static Handle<UI::Widget> MakeLoading() {
        return New<Loading>()->Transform({0.5f, 0.5f}, {0.5f, 0.5f}, {-50, -50}, {50, 50});
    }

    Handle<UI::Widget> MakeSweep() {
        auto position = Computed({Time(), DeviceAudioOffset}, [this] {
            return static_cast<float>(std::max(std::fmod(GetTimeSinceFirst(Time().Value()) + 0.5, 1), 0.0));
        });
        auto passed = Computed(position, [](float now) { return UI::WidgetTransform{{0, 0}, {now, 1}}; });
        auto coming = Computed(position, [](float now) { return UI::WidgetTransform{{now, 0}, {1, 1}}; });
        return New<Div>()->Children({
            MakePart(coming, 1, Theme::Button::Disabled, Theme::Text::Disabled),
            MakePart(passed, 0, Theme::Button::Normal, Theme::Text::Normal),
        });
    }
    // The whole picture, masked to the given part. It stays in place, fixed to the part's left side (0) or right side (1).
    Handle<UI::Widget> MakePart(const Dep<UI::WidgetTransform>& part, float side, const Dep<Color>& background, const Dep<Color>& color) {
        constexpr float Line = 5;
        auto half = [&](Rect uv, float bottom, float top) {  // the sound begins in the middle
            return New<Img>()->Texture(Assets::CalibrateWaveform.Get())->UV(uv)->Color(color)->Maskable(true)
                ->Transform({0, bottom}, {1, top}, {0, bottom * Line}, {0, (top - 1) * Line});
        };
        return New<Mask>()->Transform(part)->Children({
            New<Div>()->Transform({side, 0}, {side, 1}, {-side * width, 0}, {(1 - side) * width, 0})->Children({
                New<Bg>()->Color(background)->Maskable(true),
                half({-0.5f, 0, 1, 1}, 0.5f, 1),
                half({-0.5f, 1, 1, -1}, 0, 0.5f),
                New<Bg>()->Color(color)->Maskable(true)->Transform({0, 0.5f}, {1, 0.5f}, {0, -Line / 2}, {0, Line / 2}),
            }),
        });
    }

    double firstClickTime_ = 0;                 // the time of the first click
    int nextClick_ = 0;                         // the click that is to be scheduled
    std::shared_ptr<Audio::SfxPlayer> player_;  // null until the click can be played
};

struct CalibrateRoute : Routing::Route {
    Handle<Draw::Texture> MenuIcon() override { return Assets::Offsets; }

    // Turns off the menu's music while this screen is in front, which is when the clicks are played.
    void MuteMusic() {
        OnMounted(Audio::MenuMusic::Disable);
        Watch(layout->isInFront, [](bool now) { now ? Audio::MenuMusic::Disable() : Audio::MenuMusic::Enable(); });
    }
    static Handle<Fields::SliderField> MakeSlider(const I18n::DescribedI18n& texts, const Ref<float>& offset) {
        return New<Fields::DeviceOffsetField>()->Title(texts.Title)->Description(texts.Description)->Value(offset)->Expanded(true);
    }
};

struct CalibrateAudioRoute : CalibrateRoute {
    Dep<String> MenuTitle() override { return I18n::Routes.CalibrateAudio.Title; }

    Task<Routing::RouteContent> Setup() override {
        MuteMusic();
        co_return Widgets({
            New<TxtV>()->Text(I18n::Routes.CalibrateAudio.Description),
            New<Metronome>()->Token(token)->IsHeard(layout->isInFront),
            MakeSlider(I18n::Routes.Settings.Offsets.DeviceAudioOffset, DeviceAudioOffset),
        });
    }
};

struct CalibrateInputRoute : CalibrateRoute {
    using Distances = std::vector<float>;
    Ref<Array<float>> taps{Array<float>(Distances())};  // the last ones, in milliseconds from the nearest click
    int buttonTouch = 0;  // the latest touch that pressed a button

    Dep<String> MenuTitle() override { return I18n::Routes.CalibrateInput.Title; }

    Task<Routing::RouteContent> Setup() override {
        layout->Keep("taps", taps);
        MuteMusic();
        auto metronome = New<Metronome>()->Token(token)->IsHeard(layout->isInFront);
        Watch(Time(), [this, metronome] {
            if (layout->isInFront.Get()) Measure(*metronome);
        });
        auto makeText = [](const Dep<String>& text) { return New<Lbl>()->Text(text)->Height(60); };
        co_return Widgets({
            New<TxtV>()->Text(I18n::Routes.CalibrateInput.Description),
            metronome,
            New<Rows>()->PreferredHeight()->Gap(20)->Children({makeText(MakeAdvice()), makeText(MakeTapList())}),
            MakeSlider(I18n::Routes.Settings.Offsets.DeviceInputOffset, DeviceInputOffset)->IsAdvanced(true),
        });
    }

    // Whether the touch began on a button, such as the slider's.
    static bool IsOnButton(const Touch::Touch& touch) {
        auto* object = Scene::FindTarget(*Scene::Object::Find("Canvas"), {touch.sX, touch.sY});
        for (; object; object = object->Parent()) {
            for (auto* receiver : object->GetAll<Input::Receiver>()) {
                if (receiver->Handles() & Input::Receiver::Pressing) return true;
            }
        }
        return false;
    }
    // Adds the taps that ended in this frame, wherever on the screen they are, except those that set the offset or scroll to it.
    void Measure(const Metronome& metronome) {
        constexpr int MaxTaps = 10;
        const float longestWay = Screen::Height() / 20;  // a finger that moves farther scrolls
        Distances all(taps.Get().begin(), taps.Get().end());
        for (auto& touch : Touch::TouchSystem::Touches()) {
            if (touch.started && IsOnButton(touch)) buttonTouch = touch.touchId;
            bool isTap = touch.touchId != buttonTouch && std::abs(touch.y - touch.sY) < longestWay;
            if (touch.ended && isTap) all.push_back(metronome.GetDistance(touch.sT));
        }
        if (std::ssize(all) == taps.Get().Size()) return;
        if (std::ssize(all) > MaxTaps) all.erase(all.begin(), all.end() - MaxTaps);
        taps.Set(std::move(all));
    }

    Dep<String> MakeAdvice() const {
        constexpr int MinTaps = 5;
        auto makeResult = [this](float (*get)(const Aggregate&)) {
            return I18n::Texts.MillisecondUnit(Computed(taps, [get](const Array<float>& now) -> String {
                if (now.Size() < MinTaps) return "?";
                Aggregate all;
                for (float distance : now) all.Update(distance);
                return Format("{0:F0}", get(all));
            }));
        };
        return I18n::Routes.CalibrateInput.Result(
            makeResult([](const Aggregate& all) { return all.mean; }),
            makeResult([](const Aggregate& all) { return all.StDev(); }));
    }
    Dep<String> MakeTapList() const {
        Dep<String> unit = I18n::Texts.MillisecondUnit.Ref(), separator = I18n::Texts.SeparatorComma;
        return Computed({taps, unit, separator}, [taps = taps, unit, separator] {
            String list = "";
            for (float distance : taps.Get()) {
                list = Join(list, list == "" ? "" : separator.Get(), Format(unit.Get(), Format("{0:F0}", distance)));
            }
            return list;
        });
    }
};

}  // namespace

Handle<Routing::Route> CalibrateAudio() { return New<CalibrateAudioRoute>(); }
Handle<Routing::Route> CalibrateInput() { return New<CalibrateInputRoute>(); }

}  // namespace Vantrel::Routes
