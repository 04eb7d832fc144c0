#include "Settings/Editors.h"

#include "Assets/Assets.h"
#include "Fields/ChoiceFields.h"
#include "Fields/NumberFields.h"
#include "Fields/StyleFields.h"
#include "Fields/TextFields.h"
#include "I18n/Routes.h"
#include "I18n/Texts.h"
#include "Lifecycle/LifecycleSystem.h"
#include "UI/Common/Previews.h"
#include "UI/Common/Stacks.h"

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;
using namespace UI::Common::Fields;
using Core::UI::Animation, Core::UI::Tween, Core::UI::Visibility;
using Lifecycle::LifecycleSystem::Time;

// A preview with the fields below it.
struct EditorRoute : Routing::Route {
    Handle<Draw::Texture> icon;
    Dep<String> title;
    EditorRoute(const Asset<Handle<Draw::Texture>>& menuIcon, Dep<String> menuTitle) : icon(menuIcon), title(std::move(menuTitle)) {}

    Handle<Draw::Texture> MenuIcon() override { return icon; }
    Dep<String> MenuTitle() override { return title; }
    Task<Routing::RouteContent> Setup() override {
        co_return Widgets({New<Rows>()->PreferredHeight()->Gap(20)->Children(MakeRows())});
    }
    virtual UI::Widgets MakeRows() = 0;
};

Handle<SliderField> MakeSlider(const I18n::DescribedI18n& texts, Ref<float> value, float initial, float min, float max) {
    return New<SliderField>()->Title(texts.Title)->Description(texts.Description)->Value(std::move(value))->DefaultValue(initial)
        ->Min(min)->Max(max)->Step(0.05f)->Percentage();
}

template <class T> const T& Unwrap(const T& value) { return value; }
template <class T> const T& Unwrap(const Shared<T>& value) { return *value; }

// A cell for one part of the edited value. Another screen may edit the same value, so each change writes only this part.
template <class Whole, class T> auto PartOf(const Ref<Whole>& whole, T Whole::* part) {
    Ref cell(Unwrap(whole.Get().*part));
    Watch(whole, [=](const Whole& now) { cell.Set(Unwrap(now.*part)); });
    Watch(cell, [=](const auto& now) {
        Whole changed = whole.Value();
        changed.*part = now;
        whole.Set(changed);
    });
    return cell;
}

// The tween's value at this time, in a preview that restarts after each cycle.
float GetPreview(const Tween& tween, double time, float cycle) {
    auto passed = static_cast<float>(std::fmod(time, cycle));
    float fraction = tween.duration == 0 ? 0 : std::clamp(passed / tween.duration, 0.0f, 1.0f);
    return tween.Func()(fraction);
}

struct EditVisibilityRoute : EditorRoute {
    Ref<Visibility> value;
    Visibility initial;
    EditVisibilityRoute(Dep<String> title, Ref<Visibility> edited, Visibility defaultValue)
        : EditorRoute(Assets::Visibility, std::move(title)), value(std::move(edited)), initial(defaultValue) {}

    UI::Widgets MakeRows() override {
        const auto& texts = I18n::Routes.EditVisibility;
        auto scale = PartOf(value, &Visibility::scale), alpha = PartOf(value, &Visibility::alpha);
        return {
            New<UIPreview>()->Scale(scale)->Alpha(alpha),
            MakeSlider(texts.Scale, scale, initial.scale, 0.5f, 2),
            MakeSlider(texts.Alpha, alpha, initial.alpha, 0, 1),
        };
    }
};

struct EditTweenRoute : EditorRoute {
    Ref<Tween> value;
    Tween initial;
    bool isScale;
    EditTweenRoute(Dep<String> title, Ref<Tween> edited, Tween defaultValue, bool drivesScale)
        : EditorRoute(Assets::Tween, std::move(title)), value(std::move(edited)), initial(defaultValue), isScale(drivesScale) {}

    UI::Widgets MakeRows() override {
        const auto& texts = I18n::Routes.EditTween;
        auto from = PartOf(value, &Tween::from), to = PartOf(value, &Tween::to), duration = PartOf(value, &Tween::duration);
        auto ease = PartOf(value, &Tween::ease);
        auto animated = Computed({Time(), value}, [value = value] {
            return GetPreview(value.Get(), Time().Value(), value.Get().duration + 1);
        });
        float min = isScale ? 0.5f : 0, max = isScale ? 2 : 1;
        return {
            New<UIPreview>()->Scale(isScale ? animated : 1.0f)->Alpha(isScale ? 1.0f : animated),
            MakeSlider(texts.From, from, initial.from, min, max),
            MakeSlider(texts.To, to, initial.to, min, max),
            MakeSlider(texts.Duration, duration, initial.duration, 0, 1)->Second(),
            New<SelectField<Core::UI::Ease>>()->Title(texts.Ease.Title)->Description(texts.Ease.Description)->Value(ease)
                ->DefaultValue(initial.ease)->Options(Core::UI::EaseUtils::Options()),
        };
    }
};

struct EditAnimationRoute : EditorRoute {
    Ref<Animation> value;
    Animation initial;
    EditAnimationRoute(Dep<String> title, Ref<Animation> edited, Animation defaultValue)
        : EditorRoute(Assets::Animation, std::move(title)), value(std::move(edited)), initial(std::move(defaultValue)) {}

    Handle<UI::Widget> MakeField(const I18n::DescribedI18n& texts, Ref<Tween> tween, const Tween& defaultValue, bool isScale) {
        return New<TweenField>()->Title(texts.Title)->Description(texts.Description)->Value(std::move(tween))
            ->DefaultValue(defaultValue)->IsScale(isScale)->Router(router);
    }
    UI::Widgets MakeRows() override {
        const auto& texts = I18n::Routes.EditAnimation;
        auto scale = PartOf(value, &Animation::scale), alpha = PartOf(value, &Animation::alpha);
        auto preview = [=](const Ref<Tween>& tween) {
            return Computed({Time(), scale, alpha}, [=] {
                return GetPreview(tween.Get(), Time().Value(), std::max(scale.Get().duration, alpha.Get().duration) + 1);
            });
        };
        return {
            New<UIPreview>()->Scale(preview(scale))->Alpha(preview(alpha)),
            MakeField(texts.Scale, scale, *initial.scale, true),
            MakeField(texts.Alpha, alpha, *initial.alpha, false),
        };
    }
};

struct EditColorsRoute : EditorRoute {
    EditedColors colors;
    EditColorsRoute(Dep<String> title, EditedColors edited) : EditorRoute(Assets::Color, std::move(title)), colors(std::move(edited)) {}

    static Handle<UI::Widget> MakeField(const I18n::DescribedI18n& texts, Ref<String> color, Dep<String> initial) {
        return New<ColorField>()->Title(texts.Title)->Description(texts.Description)->Value(std::move(color))
            ->DefaultValue(std::move(initial));
    }
    UI::Widgets MakeRows() override {
        const auto& texts = I18n::Routes.EditColors;
        return {
            New<ColorsPreview>()->Width(colors.size.x)->Height(colors.size.y)->UV(colors.uv)
                ->Color(colors.value.foreground, colors.value.background)
                ->Texture(colors.foregroundTexture(), colors.backgroundTexture()),
            MakeField(texts.Foreground, colors.value.foreground, colors.defaultValue.foreground),
            MakeField(texts.Background, colors.value.background, colors.defaultValue.background),
        };
    }
};

}  // namespace

Handle<Routing::Route> EditColors(Dep<String> title, EditedColors colors) { return New<EditColorsRoute>(title, std::move(colors)); }
Handle<Routing::Route> EditTween(Dep<String> title, Ref<Tween> value, Tween defaultValue, bool isScale) {
    return New<EditTweenRoute>(title, value, defaultValue, isScale);
}
Handle<Routing::Route> EditVisibility(Dep<String> title, Ref<Visibility> value, Visibility defaultValue) {
    return New<EditVisibilityRoute>(title, value, defaultValue);
}
Handle<Routing::Route> EditAnimation(Dep<String> title, Ref<Animation> value, Animation defaultValue) {
    return New<EditAnimationRoute>(title, value, std::move(defaultValue));
}

}  // namespace Vantrel::Routes
