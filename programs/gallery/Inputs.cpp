// Whatever takes a value from the user.
#include "Assets.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/TextInputs.h"
#include "gallery/Gallery.h"

namespace Vantrel::Gallery {

using namespace UI;
using namespace UI::Common;

static const Page texts("inputs-texts", [] {
    auto line = [](const char* text) {
        return New<TxtInput>()->Value(Ref<String>(text))->Placeholder("Enter keywords...")->Icon(Assets::Search.Get());
    };
    return New<Cols>()->Gap(60)->Margin(60)->Children({
        New<Rows>()->Gap(20)->Children({
            line(""),
            Hovered(line("Moonlit road")),
            Edited(line("Some selected words")),
            line("月明かりの道"),
            line("طريق تحت ضوء القمر"),
            line("-120")->Icon(Assets::TimeMetric.Get())->Suffix("ms")->CharacterValidation(Text::Validation::Integer),
            line("secret")->Icon(Assets::User.Get())->InputType(Text::InputType::Password),
            line("Cannot be changed")->Enabled(false),
        }),
        New<Rows>()->Gap(20)->Children({
            New<TxtArea>()->Value(Ref<String>(""))->Placeholder("Write a comment..."),
            New<TxtArea>()->Value(Ref<String>("Several lines, wrapped where they are longer than the area is wide.\n\n"
                                              "日本語もできます。\nوالعربية أيضا")),
        }),
    });
});

}  // namespace Vantrel::Gallery
