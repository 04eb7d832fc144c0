// What a screen's content is made of: titled sections, one below the other.
//
//     New<Section>()->Title(I18n::Routes.Home.Title)->Children({...});
#pragma once
#include "UI/Common/Stacks.h"
#include "UI/CompositeWidget.h"
#include "base/Cancellation.h"

namespace Vantrel::UI::Common::Sections {

class SectionBase : public CompositeWidget {
public:
    SectionBase() { height = Size::Preferred; }
    PROPERTY(CancellationToken, token, Token)  // the route's token; see MakeSections in Route.h

    static Handle<Widget> CreateTitle(Dep<String> title);
};

// With a token, a section is filled only after it has been mounted, a few children per frame in all sections together, so
// that a long screen opens without a pause.
class Section : public SectionBase {
public:
    using MakeWidget = std::function<Handle<Widget>()>;
    using MakeWidgets = std::function<Widgets()>;

    PROPERTY(MakeWidget, createTitle, CreateTitle)
    auto Title(this auto& self, Dep<String> title) {
        return self.CreateTitle([title] { return SectionBase::CreateTitle(title); });
    }
    // The buttons are in the same row as the title.
    auto Title(this auto& self, Dep<String> title, MakeWidgets buttons) {
        return self.CreateTitle([title, buttons] { return CreateTitleRow(title, buttons()); });
    }

protected:
    Handle<Widget> Setup() override;

private:
    static Handle<Widget> CreateTitleRow(Dep<String> title, const Widgets& buttons);
    Task<> Fill(Handle<Rows> rows, Widgets content);
    Task<> NextLoadingFrame();
};

// A section that consists of the given widget alone, without a title.
class CustomSection : public SectionBase {
public:
    PROPERTY(Handle<Widget>, content, Content)

protected:
    Handle<Widget> Setup() override {
        if (std::isfinite(content->height)) height = content->height;
        return content;
    }
};

}  // namespace Vantrel::UI::Common::Sections
