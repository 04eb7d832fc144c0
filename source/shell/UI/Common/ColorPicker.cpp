#include "UI/Common/ColorPicker.h"

#include <numbers>

#include "Assets/Assets.h"
#include "UI/Common/Buttons.h"
#include "UI/Hooks.h"

namespace Vantrel::UI::Common {

// From the middle of the wheel, in canvas units. The triangle's corners touch the ring: the pure hue at the top, white at the
// lower right, black at the lower left.
constexpr float OuterRadius = 160, InnerRadius = 120;
constexpr Vector2 White{0.8660254f * InnerRadius, -InnerRadius / 2}, Black{-White.x, White.y}, PureHue{0, InnerRadius};

// Returns 0 for NaN.
static float Clamp01(float x) { return x > 0 ? std::min(x, 1.0f) : 0; }

static Handle<Bg> MakeMarker(bool maskable) { return New<Bg>()->Color(Theme::Text::Normal)->Maskable(maskable); }

Handle<Widget> ColorPicker::Setup() {
    color_ = Computed(value, [](const String& text) { return HtmlColor::FromOrDefault(text); });
    hsv_ = Ref(Hsv());
    lastText_ = nullptr;
    WatchAndTrigger(color_, [this](Color now) {
        if (!lastText_.IsNull() && value.Get() == lastText_) return;
        lastText_ = nullptr;
        hsv_.Set(Hsv::From(now));
    });
    OnMounted([this] {
        auto& hook = GetObject().Add<Hooks::SlidableHook>();
        hook.onDown = [this](Vector2 pixel) {
            draggedPart_ = enabled.Value() ? FindPart(pixel) : Part::None;
            Move(pixel);
        };
        hook.onSlide = [this](Vector2 pixel) {
            if (!enabled.Value()) draggedPart_ = Part::None;
            Move(pixel);
        };
        hook.onUp = [this](Vector2) { draggedPart_ = Part::None; };
    });
    return New<Btn>()->Enabled(enabled)->Maskable(maskable)->Children({MakeWheel(), MakeBar()});
}

Handle<Widget> ColorPicker::MakeWheel() {
    auto turn = Computed(hsv_, [](const Hsv& now) { return WidgetTransform{.rotation = -360 * now.hue}; });
    auto hue = Computed(hsv_, [](const Hsv& now) { return Hsv{now.hue, 1, 1}.ToColor(); });
    auto markerPlace = Computed(hsv_, [](const Hsv& now) {
        Vector2 place = Lerp(Black, Lerp(White, PureHue, Clamp01(now.saturation)), Clamp01(now.value));
        Vector2 anchor = place / (2 * InnerRadius) + Vector2{0.5f, 0.5f};
        return WidgetTransform{anchor, anchor, {-5, -5}, {5, 5}};
    });
    auto picture = [this](const Handle<Draw::Texture>& texture, const Dep<Color>& color) {
        return New<Img>()->Texture(texture)->Color(color)->Maskable(maskable);
    };
    constexpr Color Untinted{1, 1, 1, 1};
    constexpr float Border = 0.5f - InnerRadius / (2 * OuterRadius);
    return picture(Assets::ColorPickerWheel, Untinted)->Self(wheel_)
        ->Transform({0, 0.5f}, {0, 0.5f}, {20, -OuterRadius}, {20 + 2 * OuterRadius, OuterRadius})->Children({
            New<Div>()->Transform(turn)->Self(triangle_)->Children({
                New<Div>()->Transform({Border, Border}, {1 - Border, 1 - Border})->Children({
                    picture(Assets::ColorPickerTriangleBg, hue),
                    picture(Assets::ColorPickerTriangleFg, Untinted),
                    MakeMarker(maskable)->Transform(markerPlace),
                }),
                MakeMarker(maskable)->Transform({0.5f, 1 - Border}, {0.5f, 1}, {-5, 0}, {5, 0}),
            }),
        });
}

Handle<Widget> ColorPicker::MakeBar() {
    auto opaque = Computed(color_, [](Color now) { return now.WithAlpha(1); });
    auto markerPlace = Computed(color_, [](Color now) { return WidgetTransform{{0, now.a}, {1, now.a}, {0, -5}, {0, 5}}; });
    return New<Img>()->Texture(Assets::ColorPickerAlpha.Get())->Color(opaque)->Maskable(true)->Self(bar_)
        ->Transform({1, 0.5f}, {1, 0.5f}, {-60, -OuterRadius}, {-20, OuterRadius})
        ->Children({MakeMarker(maskable)->Transform(markerPlace)});
}

static Vector2 FromMiddle(const Widget& widget, Vector2 pixel) {
    return (widget.GetObject().Place().FractionAt(pixel) - Vector2{0.5f, 0.5f}) * (2 * OuterRadius);
}

ColorPicker::Part ColorPicker::FindPart(Vector2 pixel) const {
    Vector2 place = FromMiddle(*wheel_, pixel);
    float radius = std::hypot(place.x, place.y);
    if (radius <= OuterRadius) return radius >= InnerRadius ? Part::Ring : Part::Triangle;
    return bar_->GetObject().Place().Contains(pixel) ? Part::Bar : Part::None;
}

void ColorPicker::Move(Vector2 pixel) {
    Hsv hsv = hsv_.Value();
    float alpha = HtmlColor::FromOrDefault(value.Value(), {0, 0, 0, 1}).a;  // what is picked for an emptied field must be seen
    switch (draggedPart_) {
        case Part::None: return;
        case Part::Ring: {
            Vector2 place = FromMiddle(*wheel_, pixel);
            hsv.hue = std::fmod(1.25f - std::atan2(place.y, place.x) / (2 * std::numbers::pi_v<float>), 1.0f);
            break;
        }
        // The nearer a corner, the greater its weight. Outside the triangle, the results are clamped.
        case Part::Triangle: {
            Vector2 place = FromMiddle(*triangle_, pixel) - Black;
            float hueWeight = place.y / (PureHue.y - Black.y);
            float value = (hueWeight + place.x / White.x) / 2;
            hsv.saturation = Clamp01(hueWeight / value);
            hsv.value = Clamp01(value);
            break;
        }
        case Part::Bar: alpha = Clamp01(bar_->GetObject().Place().FractionAt(pixel).y);
    }
    hsv_.Set(hsv);
    lastText_ = HtmlColor::To(hsv.ToColor(alpha));
    value.Set(lastText_);
}

}  // namespace Vantrel::UI::Common
