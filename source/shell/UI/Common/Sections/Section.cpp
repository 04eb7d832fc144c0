#include "UI/Common/Sections/Section.h"

#include "UI/Common/Texts.h"
#include "UI/LayoutPause.h"
#include "base/Frame.h"

namespace Vantrel::UI::Common::Sections {

Handle<Widget> SectionBase::CreateTitle(Dep<String> title) {
    return New<Lbl>()->Text(std::move(title))->Height(60)->FontSize(48)->FontStyle(Text::FontStyle::Bold)
        ->Alignment(Text::Anchor::MiddleLeft);
}

Handle<Widget> Section::CreateTitleRow(Dep<String> title, const Widgets& buttons) {
    std::vector row{SectionBase::CreateTitle(std::move(title))};
    row.insert(row.end(), buttons.begin(), buttons.end());
    return New<Cols>()->Height(60)->Gap(20)->Children(std::move(row));
}

Handle<Widget> Section::Setup() {
    auto rows = New<Rows>()->Gap(20);
    std::vector shown{createTitle()};
    if (!children.IsNull()) {
        if (token.CanBeCancelled()) OnMounted([this, rows] { return Fill(rows, children); });
        else shown.insert(shown.end(), children.begin(), children.end());
    }
    return rows->Children(std::move(shown));
}

Task<> Section::Fill(Handle<Rows> rows, Widgets content) {
    co_await Frame::Next(token);
    for (auto& child : content) {
        co_await NextLoadingFrame();
        if (!rows->IsMounted()) co_return;
        rows->AppendChild(child);
    }
}

// All sections that wait for the next frame continue together, so that their new children cause just one layout.
using Turns = std::vector<Completion<>>;
[[clang::no_destroy]] static std::weak_ptr<Turns> nextTurns;

static Task<> GoOnTogether(std::shared_ptr<Turns> turns) {
    co_await Frame::Next();
    nextTurns.reset();
    LayoutPause pause;
    for (auto& turn : *turns) turn.TryComplete();
}

static Task<> WaitTogether() {
    auto turns = nextTurns.lock();
    if (!turns) {
        nextTurns = turns = std::make_shared<Turns>();
        Spawn(GoOnTogether(turns));
    }
    return turns->emplace_back().GetTask();
}

// The first call in a frame returns at once. All others wait for the next frame, whose first new call returns at once again.
Task<> Section::NextLoadingFrame() {
    static int lastFrame = 0;
    if (std::exchange(lastFrame, Frame::Number()) == Frame::Number()) co_await WaitTogether();
    token.ThrowIfCancelled();
}

}  // namespace Vantrel::UI::Common::Sections
