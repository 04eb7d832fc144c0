#include "Assets/Assets.h"
#include "Extensions/ArrayExtensions.h"
#include "Home/Home.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "Logging/LoggingSystem.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Texts.h"
#include "loop/Window.h"
#include "text/Characters.h"

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;
using Logging::LoggingSystem::Logs;

struct DiagnosticLogsRoute final : Routing::Route {
    Handle<Draw::Texture> MenuIcon() override { return Assets::Developer; }
    Dep<String> MenuTitle() override { return I18n::Routes.DiagnosticLogs.Title; }

    Task<Routing::RouteContent> Setup() override {
        std::vector<Handle<UI::Widget>> rows{
            MakeButton(Assets::Copy, I18n::Common.Copy, [this] { Copy(); }),
        };
        for (auto& line : Logs()) rows.push_back(New<TxtV>()->Text(Text::Shorten(line.View(), 256)));
        co_return Widgets(rows);
    }

    void Copy() {
        Loop::SetClipboard(Extensions::JoinAll(Logs(), "\n\n").ToStd());
        router->ShowSuccess(I18n::Common.CopySuccess.Title);
    }
};

}  // namespace

Handle<Routing::Route> DiagnosticLogs() { return New<DiagnosticLogsRoute>(); }

}  // namespace Vantrel::Routes
