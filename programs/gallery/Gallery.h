// Every component in its states, page by page, to be looked at: in a window, or as pictures where there is no display. It
// opens in the started program, so whatever a screen can use is there. A page is declared beside nothing but its content:
//
//     static const Page buttons("buttons", [] { return New<Rows>()->Children({ ... }); });
//     static const Page jump("screen-jump", [] { return Routes::JumpToPage(2, 5); });
//
// In the window, the arrows to the sides turn the pages, and those up and down change the theme.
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

// Gives a run that has started; it calls the action when it is left.
using StartRun = std::function<Handle<Runtimes::Runtime>(Action onExit)>;

struct Page {
    Page(const char* name, MakePage make);
    // For what is no widget: the function fills the canvas, which is 1422 x 800 units large.
    Page(const char* name, std::function<void(Scene::Object& canvas)> build);
    // A screen with all that surrounds it. What it is to be seen with, such as a popup, is opened when it has loaded.
    Page(const char* name, Routing::MakeRoute make, Then then = nullptr);
    // What has the whole screen to itself.
    Page(const char* name, StartRun start);
    // The same, for a widget that takes so many seconds until all of it is there.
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

// Puts the page in place of the one before.
void Show(const std::string& name);

// As behind the menus.
void ShowBackground();
// Opens a page over it, with a bar at the bottom that turns them.
void Open();
void Close();
// The program in its window, with the pages in place of its title; gives the exit status. It has a data folder for as long as
// it runs, so the player's own stays as it is, and it opens beside the game.
int RunInWindow();

// Opens each page whose name holds the filter and leaves its picture in the folder, in each theme; screens also upright and
// with longer words. Without a folder, for who only wants to see the program, there is one picture of each, beside it.
int TakePictures(std::string folder = "", const std::string& filter = "");

}  // namespace Vantrel::Gallery
