// How the containers place what they hold.
#include "Assets/Assets.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Common/ListV.h"
#include "UI/Common/Loading.h"
#include "UI/Common/Scroll.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"
#include "gallery/Gallery.h"

namespace Vantrel::Gallery {

using namespace UI;
using namespace UI::Common;

static Handle<Widget> MakeTile(const String& title, float width = Size::Full, float height = Size::Full) {
    return New<Bg>()->Color(Theme::Button::Normal)->Maskable(true)->Width(width)->Height(height)->Children({
        New<Lbl>()->Text(title)->FontSize(24)->Maskable(true)->Margin(10, 5),
    });
}

static Handle<Widget> Framed(const char* title, Handle<Widget> content) {
    return New<Rows>()->Gap(10)->Children({
        New<Lbl>()->Text(title)->FontSize(20)->Height(30),
        New<Bg>()->Color(Theme::Button::Disabled)->Children({content}),
    });
}

static const Page containers("containers", [] {
    auto tiles = [](int count, float width, float height) {
        std::vector<Handle<Widget>> made;
        for (int i = 1; i <= count; ++i) made.push_back(MakeTile(ToText(i), width, height));
        return Widgets(made);
    };
    std::vector<Handle<Widget>> words;
    for (const char* word : {"Pop", "J-Pop", "アニメ", "Electronic", "موسيقى", "Folk"}) {
        words.push_back(MakeTile(word, 30 + 14.0f * static_cast<float>(std::string_view(word).size()), 60));
    }
    return New<Rows>()->Gap(20)->Margin(40, 20)->Children({
        New<Cols>()->Gap(40)->Children({
            Framed("Rows", New<Rows>()->Gap(10)->Children({MakeTile("60", Size::Full, 60), MakeTile("Fill"), MakeTile("Fill")})),
            Framed("Cols", New<Cols>()->Gap(10)->Children({MakeTile("80", 80), MakeTile("Fill"), MakeTile("Fill")})),
            Framed("Grd", New<Grd>()->CellWidth(90)->Gap(10)->Children(tiles(5, 0, 0))),
            Framed("WrapContainer", New<WrapContainer>()->Gap(10)->ItemHeight(50)->Children(words)),
        }),
        New<Cols>()->Gap(40)->Children({
            Framed("ScrollV with a ListV", New<Mask>()->Children({New<ScrollV>()->Children({
                New<ListV>()->Count(1000)->ItemHeight(60)->CreateItem([](int row) { return MakeTile(ToText(row + 1)); }),
            })})),
            Framed("ScrollH", New<Mask>()->Children({New<ScrollH>()->Children({
                New<Cols>()->Gap(10)->Width(Size::Preferred)->Children(tiles(9, 120, Size::Full)),
            })})),
            Framed("Loading", New<Div>()->Children({
                New<Loading>()->Transform({0.5f, 0.5f}, {0.5f, 0.5f}, {-60, -60}, {60, 60}),
            })),
        }),
    });
});

// A long title leaves room for the value, and both shrink.
static const Page formRows("form-rows", [] {
    auto row = [](const char* title, const char* value) {
        return New<Bg>()->Color(Theme::Button::Normal)->Height(60)->Children({
            New<Cols>()->Margin(15, 10, 10, 10)->Children({
                New<TxtH>()->Text(title)->Shrinks(true)->Alignment(Text::Anchor::MiddleLeft)->Margin(0, 0, 40, 0),
                New<Lbl>()->Text(value)->Alignment(Text::Anchor::MiddleRight),
                New<Img>()->Texture(Assets::AngleDown.Get())->Width(40)->Margin(20, 0, 0, 0),
            }),
        });
    };
    auto rows = [row] {
        return New<Rows>()->Gap(20)->Main(Alignment::Start)->Children({
            row("Scroll Speed", "10.50x"),
            row("Scroll Speed", "A value that is longer than its place would be"),
            row("Hide the judgments of notes that were hit in time", "Off"),
            row("Abstand zwischen den Anschlägen, die noch als gleichzeitig gelten", "125 Millisekunden, gerundet"),
            row("لا تعرض الأحكام على النغمات التي أصبتها في وقتها المحدد", "إيقاف"),
            row("演奏中に画面の端に触れたときの反応を無効にする設定を保存する", "有効"),
        });
    };
    return New<Cols>()->Gap(40)->Margin(40, 20)->Children({rows()->Width(760), rows()});
});

}  // namespace Vantrel::Gallery
