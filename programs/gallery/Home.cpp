// The title, the home menu, and the screens with information about the program.
#include "Home/Home.h"

#include "Canvas/CanvasSystem.h"
#include "UI/CompositeWidget.h"
#include "gallery/Gallery.h"
#include "gallery/SampleServer.h"

namespace Vantrel::Gallery {

// Restores the background for the other pages.
struct ShownTitle : UI::CompositeWidget {
    Handle<UI::Widget> Setup() override {
        OnUnmount([] {
            Canvas::CanvasSystem::SetBackgroundImage(nullptr);
            ShowBackground();
        });
        return Routes::MakeTitle();
    }
};

static const Page title("server-title", 5, [] {
    OpenServer();
    return New<ShownTitle>();
});
static const Page home("server-menu", [] {
    OpenServer();
    return Routes::Home();
});
static const Page about("server-about", [] {
    OpenServer();
    return Routes::About();
});
static const Page legal("screen-legal", [] { return Routes::LegalNotice()->OnNext([] {}); });
static const Page logs("server-logs", [] { return Routes::DiagnosticLogs(); });

}  // namespace Vantrel::Gallery
