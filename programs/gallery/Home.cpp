// The home menu and what it tells of the program.
#include "Home/Home.h"

#include "gallery/Gallery.h"
#include "gallery/SampleServer.h"

namespace Vantrel::Gallery {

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
