// The rows of forms, expanded, and the screens that they lead to.
#include "Assets/Assets.h"
#include "Fields/ChoiceFields.h"
#include "Fields/FileField.h"
#include "Fields/NumberFields.h"
#include "Fields/StyleFields.h"
#include "Fields/TextFields.h"
#include "Settings/Editors.h"
#include "gallery/Gallery.h"

namespace Vantrel::Gallery {
namespace {

using namespace UI::Common::Fields;
using Core::UI::Animation, Core::UI::Ease, Core::UI::Tween, Core::UI::Visibility;

Routes::EditedColors Colors() {
    auto getLogo = [] { return Assets::VantrelLeft.Get(); };
    return {.value = {Ref<String>("#ffcc00"), Ref<String>("#123456")}, .defaultValue = {String("#ffffff"), String("#123456")},
        .foregroundTexture = getLogo, .backgroundTexture = getLogo, .size = {200, 200}};
}
Animation Pulse() { return {Tween{1.2f, 1, 0.2f, Ease::OutCubic}, Tween{0, 1, 0.1f, Ease::Linear}}; }

struct FieldsRoute : Routing::Form<Routing::Route> {
    using Make = std::function<std::vector<Handle<Field>>()>;
    Make make;
    explicit FieldsRoute(Make fields) : make(std::move(fields)) {}

    Handle<Draw::Texture> MenuIcon() override { return Assets::Settings; }
    String DefaultMenuTitle() override { return "Fields"; }
    Task<Routing::RouteContent> Setup() override {
        std::vector<Handle<UI::Widget>> rows;
        for (auto& field : make()) rows.push_back(field->Expanded(true)->Router(router));
        co_return Widgets(std::move(rows));
    }
};

std::vector<Handle<Field>> Answers() {
    return {
        New<TxtInputField>()->Title("Title")->Value(Ref<String>("夜明けのランタン"))->DefaultValue("")->Placeholder("Enter title...")
            ->Icon(Assets::Edit.Get())->Shortcuts({"#ANIME", "#INDIE", "ليلة في الواحة"})->IsRequired(true)
            ->SuffixIcon(Assets::Required.Get()),
        New<SliderField>()->Title("Volume of the music while a level is played")->Value(Ref(0.35f))->DefaultValue(1)->Max(1)
            ->Step(0.05f)->Percentage()->IsAdvanced(true)->Description("How loud it is.\n\nhttps://example.org/loud"),
        New<SelectField<int>>()->Title("Speed")->Value(Ref(1))
            ->Options({{0, "Slow"}, {1, "As it was made"}, {2, "As fast as those play it who have known it since last summer"}}),
        New<MultiField>()->Title("Genres")->Value(Ref(MultiValue{{true, false, true}}))->DefaultValue(MultiValue{{true, true, true}})
            ->Options({"Pop", "日本のロック", "Folk"})->IsStandard(true),
    };
}
std::vector<Handle<Field>> Adjustments() {
    return {
        New<ToggleField>()->Title("Vibrate")->Value(Ref(true)),
        New<DeviceOffsetField>()->Title("Audio offset")->Value(Ref(-12.0f)),
        New<TxtAreaField>()->Title("About")->Value(Ref<String>("قمر على النافذة\nand a second line"))->DefaultValue("")->Placeholder("Enter text..."),
    };
}
std::vector<Handle<Field>> Looks() {
    return {
        New<StyleField>()->Title("Combo")->Visibility(Ref(Visibility{1, 0.5f}))->DefaultVisibility({1, 1})->Animation(Ref(Pulse()))
            ->DefaultAnimation(Pulse()),
        New<ColorsField>()->Title("Button")->Colors(Colors()),
        New<FileField>()->Title("Cover")->Value(Ref(ChosenFile{"a9993e364706816aba3e25717850c26c9cd0d89d", std::string("abc")})),
        New<ColorField>()->Title("Colour")->Value(Ref<String>("#ffcc0080"))->DefaultValue("#ffffff"),
    };
}

const Page answers("screen-fields", [] { return New<FieldsRoute>(Answers); });
const Page adjustments("screen-fields-adjustments", [] { return New<FieldsRoute>(Adjustments); });
const Page looks("screen-fields-looks", [] { return New<FieldsRoute>(Looks); });
const Page colors("screen-colors", [] { return Routes::EditColors("Button", Colors()); });
const Page visibility("screen-visibility", [] { return Routes::EditVisibility("Combo", Ref(Visibility{1, 0.5f}), {1, 1}); });
const Page animation("screen-animation", [] { return Routes::EditAnimation("Combo", Ref(Pulse()), Pulse()); });

}  // namespace
}  // namespace Vantrel::Gallery
