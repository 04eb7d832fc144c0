#include "Assets/Assets.h"
#include "Browsing/Browsing.h"
#include "Fields/TextFields.h"
#include "I18n/Routes.h"
#include "I18n/Texts.h"
#include "Routing/Layout.h"

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;

struct JumpToPageRoute : Routing::Form<Routing::StepRoute<int>> {
    int page, pageCount;
    JumpToPageRoute(int current, int count) : page(current), pageCount(count) {}

    Handle<Draw::Texture> MenuIcon() override { return Assets::Hashtag; }
    Dep<String> MenuTitle() override { return I18n::Routes.JumpToPage.Title; }

    Task<Routing::RouteContent> Setup() override {
        const auto& texts = I18n::Routes.JumpToPage;
        Ref text(ToText(int64_t(page) + 1));
        auto chosen = Computed(text, [](const String& now) { return int64_t(ParseInt(now.ViewOrEmpty()).value_or(0)) - 1; });
        auto canJump = Computed(chosen, [count = pageCount](int64_t now) { return now >= 0 && now < count; });
        auto suffix = Computed(
            Dep<String>(I18n::Texts.SeparatorSlash), [count = pageCount](const String& slash) { return Join(slash, ToText(count)); });
        co_return Widgets({
            New<Fields::TxtInputField>()->Title(texts.Page.Title)->Description(texts.Page.Description)->Expanded(true)->Value(text)
                ->DefaultValue(text.Value())->Icon(Assets::Hashtag.Get())->Placeholder(texts.Page.Placeholder)->Suffix(suffix)
                ->CharacterLimit(16)->InputType(Text::InputType::Standard)->KeyboardType(Text::KeyboardType::Numbers)
                ->CharacterValidation(Text::Validation::Integer),
            MakeButtonRow({
                New<ImgLblBtn>()->Icon(Assets::ArrowsTurnRight.Get())->Title(texts.Jump)->Enabled(canJump)->OnClick([=, this] {
                    onNext(int(chosen.Value()));
                }),
            }),
        });
    }
};

}  // namespace

Handle<Routing::StepRoute<int>> JumpToPage(int page, int pageCount) { return New<JumpToPageRoute>(page, pageCount); }

}  // namespace Vantrel::Routes
