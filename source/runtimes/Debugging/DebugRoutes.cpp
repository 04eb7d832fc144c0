#include "Debugging/DebugRoutes.h"

#include "Assets/Assets.h"
#include "I18n/Common.h"
#include "Routing/Router.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/ListV.h"
#include "UI/Common/Stacks.h"
#include "loop/Window.h"

namespace Vantrel::Runtimes::Routes {

using namespace UI;
using namespace UI::Common;
using Vantrel::Text::Anchor;

static String ValueText(float value) { return FormatNumber(value, "G10"); }

static Handle<Lbl> Label(String text, Anchor alignment = Anchor::MiddleLeft) {
    return New<Lbl>()->Text(Dep<String>(std::move(text)))->Alignment(alignment);
}

Handle<Widget> DebugNumber(int number, const Dep<Color>& color) {
    return Label(ToText(number), Anchor::MiddleRight)->Color(color)->Width(120);
}
Handle<Widget> DebugName(String name, const Dep<Color>& color) { return Label(std::move(name))->Color(color); }
Handle<Lbl> DebugValue(float value) { return Label(ValueText(value))->Width(240); }
Handle<Widget> DebugView(Routing::Route& route, Routing::MakeRoute open) {
    return MakeButton(Assets::View, I18n::Common.View, [&route, open] {
        route.router->Push(open);
    });
}
Handle<Widget> DebugRow(Routing::Route& route, String title, Routing::MakeRoute open) {
    if (!open) return New<Cols>()->Height(60)->Children({DebugName(std::move(title), Theme::Text::Disabled)});
    return New<Cols>()->Height(60)->Children({DebugName(std::move(title)), DebugView(route, std::move(open))});
}

Handle<Draw::Texture> DebugRoute::MenuIcon() { return Assets::Debug; }

Task<Routing::RouteContent> DebugListRoute::Setup() {
    auto make = [this](int row) { return makeItem_(*this, row); };
    co_return Widgets({New<ListV>()->ItemHeight(itemHeight_)->Count(count_)->CreateItem(make)});
}

Task<Routing::RouteContent> DebugRowsRoute::Setup() {
    co_return Widgets({New<Rows>()->PreferredHeight()->Gap(20)->Children(makeRows_(*this))});
}

Handle<Routing::Route> DebugBlockRoute(String title, std::span<const float> values) {
    return New<DebugListRoute>(std::move(title), 40, static_cast<int>(values.size()), [values](auto&, int row) {
        return New<Cols>()->Gap(40)->Children({
            DebugNumber(row),
            DebugValue(values[row]),
        });
    });
}

// ---- The log ----

static Handle<Widget> MakeCopyButton(DebugListRoute& route, std::span<const DebugLogEntry> logs) {
    auto copy = [&route, logs] {
        std::string lines;
        for (auto& log : logs) {
            if (!lines.empty()) lines += '\n';
            String time = log.time ? Format("{0:F3} ", *log.time) : "";
            lines += Format("{0} {1}{2:G10}", log.text, time, log.value).ToStd();
        }
        Loop::SetClipboard(lines);
        route.router->ShowSuccess(I18n::Common.CopySuccess.Title);
    };
    return New<ImgLblBtn>()->Icon(Assets::Copy.Get())->Title(I18n::Common.Copy)->Enabled(!logs.empty())->OnClick(copy);
}

Handle<Routing::Route> DebugLogRoute(String title, std::span<const DebugLogEntry> logs) {
    auto make = [logs](DebugListRoute& route, int row) -> Handle<Widget> {
        if (row == 0) return New<Cols>()->Children({MakeCopyButton(route, logs)});
        auto& log = logs[row - 1];
        return New<Cols>()->Gap(20)->Children({
            Label(log.text), log.time ? Label(FormatNumber(*log.time, "F3"))->Width(120) : nullptr, DebugValue(log.value),
        });
    };
    return New<DebugListRoute>(std::move(title), 60, static_cast<int>(logs.size()) + 1, make);
}

// ---- Scripts ----

static std::string NameOf(const Script::Node& node) { return std::string(Script::Info(node.func).name); }

Handle<Routing::Route> DebugNodesRoute(String title, const Script::Program& program) {
    auto make = [&program](DebugListRoute& route, int row) -> Handle<Widget> {
        auto& node = program.nodes[row];
        auto number = DebugNumber(row);
        if (node.IsConstant()) return New<Cols>()->Gap(60)->Children({number, Label(ValueText(node.value))});
        auto open = [&program, row] { return New<DebugNodeRoute>(program, row); };
        return New<Cols>()->Gap(60)->Children({number, Label(NameOf(node) + "(...)"), DebugView(route, open)});
    };
    return New<DebugListRoute>(std::move(title), 60, program.EngineNodeCount(), make);
}

Task<Routing::RouteContent> DebugNodeRoute::Setup() {
    co_return Widgets({New<TxtV>()->Text(PrettyPrint(program_, node_))});
}

// A node may be used in many places, so the text can be far longer than the program. Nobody reads that much: it is cut off.
static void Print(std::string& text, const Script::Program& program, const Script::Node& node, int indent) {
    constexpr size_t Longest = 500'000;
    if (text.size() > Longest) return;
    if (node.IsConstant()) {
        text += ValueText(node.value).ToStd();
        return;
    }
    bool isFlat = true;
    for (int i = 0; i < node.argc; ++i) isFlat &= program.Arg(node, i).IsConstant();
    auto breakLine = [&](int spaces) { text += '\n' + std::string(spaces, ' '); };
    text += NameOf(node) + '(';
    for (int i = 0; i < node.argc; ++i) {
        if (!isFlat) breakLine(indent + 4);
        else if (i > 0) text += ' ';
        Print(text, program, program.Arg(node, i), indent + 4);
        if (text.size() > Longest) {
            if (!text.ends_with("...")) text += "\n...";
            return;
        }
    }
    if (!isFlat) breakLine(indent);
    text += ')';
}

std::string DebugNodeRoute::PrettyPrint(const Script::Program& program, int node) {
    std::string text;
    Print(text, program, program.nodes[node], 0);
    return text;
}

}  // namespace Vantrel::Runtimes::Routes
