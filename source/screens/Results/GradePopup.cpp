#include "Results/GradePopup.h"

#include "Assets/Assets.h"
#include "Results/GradeWords.h"
#include "UI/Common/Block.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "base/Frame.h"

namespace Vantrel::Routes {

using namespace UI::Common;

std::vector<GradeWord> GetGradeWords(Core::Grade grade) {
    switch (grade) {
        case Core::Grade::Fail: return {{Assets::F, Assets::Ail, 101.25f}};
        case Core::Grade::AllPerfect: return {{Assets::A, Assets::Ll, 35}, {Assets::P, Assets::Erfect, 331.25f}};
        case Core::Grade::FullCombo: return {{Assets::F, Assets::Ull, 101.25f}, {Assets::C, Assets::Ombo, 255}};
        case Core::Grade::Pass: return {{Assets::P, Assets::Ass, 188.75f}};
    }
    throw Error("Invalid grade: grade=" + std::to_string(static_cast<int>(grade)));
}

namespace {

constexpr float Half = GradeWord::Height / 2, BandHalf = 105;

UI::WidgetTransform MakeBand(float half) { return {{-0.5f, 0.5f}, {1.5f, 0.5f}, {0, -half}, {0, half}}; }
UI::WidgetTransform MakeWords(float half) { return {{0.5f, 0.5f}, {0.5f, 0.5f}, {-half, -Half}, {half, Half}}; }

// The capital is centred on the left edge of the word's part. The rest is fixed to the right edge, and is masked where it
// would lie under the capital.
UI::Widgets MakeWord(const GradeWord& word) {
    return {
        New<Img>()->Texture(word.capital)->Maskable(true)->Transform({0, 0}, {0, 1}, {-Half, 0}, {Half, 0}),
        New<Mask>()->Transform({0, 0}, {1, 1}, {Half + GradeWord::Gap, 0}, {Half, 0})->Children({
            New<Img>()->Texture(word.rest)->Maskable(true)->Transform({1, 0}, {1, 1}, {-word.restWidth, 0}),
        }),
    };
}

}  // namespace

Handle<UI::Widget> GradePopup::Setup() {
    band_ = Ref(MakeBand(0));
    words_ = Ref(MakeWords(0));
    auto words = GetGradeWords(grade_);
    width_ = 0;
    for (auto& word : words) width_ += word.Width();

    // Two words are moved apart, to make room for the second capital.
    std::vector<Handle<UI::Widget>> parts;
    float aside = words.size() > 1 ? (GradeWord::Height + GradeWord::WordGap) / 2 : 0, from = 0;
    for (auto& word : words) {
        float shift = &word == &words.front() ? -aside : aside, to = from + word.Width() / width_;
        parts.push_back(New<Div>()->Transform({from, 0}, {to, 1}, {shift, 0}, {shift, 0})->Children(MakeWord(word)));
        from = to;
    }
    return New<Mask>()->Transform(band_)->Children({
        New<Bg>()->Color(Theme::Main::OverlaySurface),
        New<Div>()->Transform(words_)->Children(parts),
    });
}

Task<> GradePopup::Animate(CancellationToken token) {
    auto moveBand = [this](float half) { band_.Set(MakeBand(half)); };
    auto linear = Animation::Easing::Linear;
    co_await Tween(moveBand, {.ease = linear, .to = BandHalf});
    co_await Tween([this](float half) { words_.Set(MakeWords(half)); }, {.to = width_ / 2, .duration = 1});
    co_await Frame::Delay(1, token);
    co_await Tween(moveBand, {.ease = linear, .from = BandHalf, .to = 0});
}

Task<> GradePopup::Show(Core::Grade grade, CancellationToken token) {
    InputBlock block;
    auto popup = New<GradePopup>(grade);
    popup->Render();
    auto registration = token.Register([popup] { popup->Destroy(); });
    co_await Frame::Next(token);
    co_await popup->Animate(token);
    popup->Destroy();
}

}  // namespace Vantrel::Routes
