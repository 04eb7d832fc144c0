#include "Level/Preview/PrintedNumbers.h"

#include "Display/RunLayout.h"
#include "Theme/ThemeSystem.h"
#include "text/ShownText.h"

namespace Vantrel::Runtimes::Level::Preview {

using Commands::PrintCommand;
using UI::WidgetTransform;

// The stretch of the canvas that the number's box covers.
static SegmentIndex::Stretch Measure(const PreviewCanvas& canvas, const PrintCommand& print) {
    Affine place = Affine::Move(print.anchor) * Affine::Rotate(print.rotation) * Affine::Move(Vector2{} - print.pivot * print.size);
    SegmentIndex::Stretch stretch{Runtime::Never, -Runtime::Never};
    for (Vector2 corner : {Vector2{}, {0, print.size.y}, print.size, {print.size.x, 0}}) {
        float along = canvas.Along(place.Map(corner));
        stretch = {std::fmin(stretch.from, along), std::fmax(stretch.to, along)};
    }
    return stretch;
}

PrintedNumbers::PrintedNumbers(LevelPreviewRuntime& preview) : preview_(preview) {
    std::vector<SegmentIndex::Stretch> stretches;
    for (const PrintCommand& print : preview.Prints()) stretches.push_back(Measure(preview.Canvas(), print));
    index_ = SegmentIndex(preview.Canvas().screens, stretches);
}

void PrintedNumbers::Unbind() {
    shown_.clear();
    unused_.clear();
    visible_.reset();
}

void PrintedNumbers::Update() {
    PreviewCanvas::Segments visible = preview_.Canvas().Visible();
    if (!IsMounted() || visible_ == visible) return;
    visible_ = visible;
    std::vector<uint32_t> wanted = index_.Find(visible);
    if (wanted.size() > MostShown) wanted.resize(MostShown);
    std::erase_if(shown_, [&](auto& entry) {
        if (std::ranges::find(wanted, entry.first) != wanted.end()) return false;
        entry.second->SetActive(false);
        unused_.push_back(entry.second);
        return true;
    });
    for (uint32_t number : wanted) {
        if (shown_.contains(number)) continue;
        if (unused_.empty()) {
            unused_.push_back(Scene::Object::Create<Scene::Group, Scene::RawImage>("Print"));
            unused_.back()->SetParent(&GetObject());
            Scene::Object::Create<Text::ShownText>("Lbl")->SetParent(unused_.back().Get());
        }
        Show(*(shown_[number] = unused_.back()), preview_.Prints()[number]);
        unused_.pop_back();
    }
}

// Turns a script's colour number into the colour.
static Color GetColor(float number) {
    static constexpr Color colors[] = {{0.5f, 0.5f, 0.5f}, {1, 0.25f, 0.25f}, {0.25f, 1, 0.25f}, {0.25f, 0.25f, 1},
        {1, 1, 0.25f}, {1, 0.25f, 1}, {0.25f, 1, 1}};
    for (size_t i = 0; i < std::size(colors); ++i) {
        if (number == static_cast<float>(i)) return colors[i];
    }
    return Theme::Text::Normal.Value();
}

void PrintedNumbers::Show(Scene::Object& object, const PrintCommand& print) const {
    object.SetActive(true);
    Place(print).Apply(object.rect);
    UI::WidgetGroup{print.alpha, false, false}.Apply(*object.GetGroup());
    object.GetGraphic()->color = Theme::Main::Surface.Value().MultiplyAlpha(print.background != 0 ? 1 : 0);

    Scene::Object& label = *object.Children()[0];
    label.rect.anchorMin = {0, 0};
    label.rect.anchorMax = {1, 1};
    label.rect.SetOffsets({10, 10}, {-10, -10});
    auto& text = *label.Get<Text::ShownText>();
    text.smallestSize = text.font.size / 2;
    text.color = GetColor(print.color);
    text.text = print.GetText();
    text.anchor = print.horizontalAlign == -1 ? Text::Anchor::MiddleLeft
        : print.horizontalAlign == 1 ? Text::Anchor::MiddleRight : Text::Anchor::MiddleCenter;
}

// The canvas is `screens` screens long, and one across.
WidgetTransform PrintedNumbers::Place(const PrintCommand& print) const {
    const PreviewCanvas& canvas = preview_.Canvas();
    float along = canvas.Along(print.anchor) / std::max(canvas.screens, 1.0f);
    if (canvas.isVertical != canvas.isReversed) along = 1 - along;
    Vector2 anchor = canvas.isVertical ? Vector2{(print.anchor.x / canvas.aspect + 1) / 2, along}
                                       : Vector2{along, (print.anchor.y + 1) / 2};
    return PlacedBox{print.pivot, print.size, print.rotation}.Place(preview_.PlayArea(), anchor, 60);
}

}  // namespace Vantrel::Runtimes::Level::Preview
