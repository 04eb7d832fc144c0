// Screens that show a paused run's internals as plain lists. A row reads the run when it comes into view, and is never
// updated, since the run stands still.
#pragma once
#include <span>

#include "Machine/Program.h"
#include "Routing/Route.h"
#include "Systems/DebugSystem.h"
#include "Theme/ThemeSystem.h"
#include "UI/Common/Texts.h"
#include "base/Format.h"

namespace Vantrel::Runtimes::Routes {

// The base of all these screens.
class DebugRoute : public Routing::Route {
public:
    explicit DebugRoute(String title) : title_(std::move(title)) {}

    Handle<Draw::Texture> MenuIcon() override;
    Dep<String> MenuTitle() override { return title_; }

private:
    String title_;
};

// A list of any length; only the rows in view are made.
class DebugListRoute : public DebugRoute {
public:
    using MakeItem = std::function<Handle<UI::Widget>(DebugListRoute& route, int row)>;
    DebugListRoute(String title, float itemHeight, int count, MakeItem makeItem)
        : DebugRoute(std::move(title)), itemHeight_(itemHeight), count_(count), makeItem_(std::move(makeItem)) {}
    Task<Routing::RouteContent> Setup() override;

private:
    float itemHeight_;
    int count_;
    MakeItem makeItem_;
};

// A few rows of any kind.
class DebugRowsRoute : public DebugRoute {
public:
    using MakeRows = std::function<std::vector<Handle<UI::Widget>>(Routing::Route& route)>;
    DebugRowsRoute(String title, MakeRows makeRows) : DebugRoute(std::move(title)), makeRows_(std::move(makeRows)) {}
    Task<Routing::RouteContent> Setup() override;

private:
    MakeRows makeRows_;
};

// The values of a memory block, numbered from 0.
Handle<Routing::Route> DebugBlockRoute(String title, std::span<const float> values);

// What scripts have logged, the newest first.
Handle<Routing::Route> DebugLogRoute(String title, std::span<const DebugLogEntry> logs);

Handle<Routing::Route> DebugNodesRoute(String title, const Script::Program& program);

// One node of a script as text, including all nodes that it uses.
class DebugNodeRoute : public DebugRoute {
public:
    DebugNodeRoute(const Script::Program& program, int node)
        : DebugRoute(Format("Node {0}", node)), program_(program), node_(node) {}
    Task<Routing::RouteContent> Setup() override;

    static std::string PrettyPrint(const Script::Program& program, int node);

private:
    const Script::Program& program_;
    int node_;
};

// For rows: a number before the name, the name, a value of a script, and a button that opens more.
Handle<UI::Widget> DebugNumber(int number, const Dep<Color>& color = Theme::Text::Normal);
Handle<UI::Widget> DebugName(String name, const Dep<Color>& color = Theme::Text::Normal);
Handle<UI::Common::Lbl> DebugValue(float value);
Handle<UI::Widget> DebugView(Routing::Route& route, Routing::MakeRoute open);
// A whole row. It is pale and has no button if `open` is null.
Handle<UI::Widget> DebugRow(Routing::Route& route, String title, Routing::MakeRoute open);

}  // namespace Vantrel::Runtimes::Routes
