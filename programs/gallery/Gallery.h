// Shows every component in its states, page by page: in a window, or as picture files if there is no display. It runs inside
// the started program, so screens find all that they need. A page is declared by its content alone:
//
//     static const Page buttons("buttons", [] { return New<Rows>()->Children({ ... }); });
//     static const Page jump("screen-jump", [] { return Routes::JumpToPage(2, 5); });
//
// In the window, the left and right arrow keys turn the pages; up and down change the theme.
#pragma once
#include <functional>
#include <map>
#include <string>

#include "Routing/Router.h"
#include "Running/Runtime.h"

namespace Vantrel::Gallery {

// Makes the page's widget, each time the page is opened.
using MakePage = std::function<Handle<UI::Widget>()>;

using Then = std::function<Task<>(Handle<Routing::Route>)>;

// Starts a run and returns it. The run calls the action when it is left.
using StartRun = std::function<Handle<Runtimes::Runtime>(Action onExit)>;

struct Page {
    Page(const char* name, MakePage make);
    // A page without widgets: the function fills the canvas, which is 1422 x 800 units large.
    Page(const char* name, std::function<void(Scene::Object& canvas)> build);
    // A screen with all that surrounds it. `then` runs when it has loaded, for example to open a popup.
    Page(const char* name, Routing::MakeRoute make, Then then = nullptr);
    // A run, which has the whole screen to itself.
    Page(const char* name, StartRun start);
    // A widget that also fills the screen, and takes so many seconds until all of it is visible.
    Page(const char* name, double seconds, MakePage make);
};
struct PageEntry {
    MakePage make;
    bool followsTheme = true;
    Routing::MakeRoute makeScreen;  // in place of a widget
    Then then;
    StartRun startRun;  // in place of both
    double seconds = 0;

    bool FillsScreen() const { return makeScreen || startRun || seconds; }
};
const std::map<std::string, PageEntry>& Pages();

// A control as it looks while the pointer is over it, while it is pressed, and while its last word is selected.
Handle<UI::Widget> Hovered(Handle<UI::Widget> control);
Handle<UI::Widget> Pressed(Handle<UI::Widget> control);
Handle<UI::Widget> Edited(Handle<UI::Widget> control);

// Replaces the current page by this one.
void Show(const std::string& name);

// Shows the background that the menus have.
void ShowBackground();
// Opens a page over the background, and a bar at the bottom that turns the pages.
void Open();
void Close();
// Runs the program in its window, with the pages in place of its title, and returns the exit status. It has a temporary data
// folder, so the player's own data stays as it is, and the game can run at the same time.
int RunInWindow();

// Saves a picture of each page whose name contains the filter, in each theme; screens also upright and with longer words.
// Without a folder, it saves only one picture of each page, in the folder "pictures" beside the program.
int TakePictures(std::string folder = "", const std::string& filter = "");

}  // namespace Vantrel::Gallery
