// Every component in its states, page by page, to be looked at: in a window, or as pictures where there is no display.
// A page is declared beside nothing but its content:
//
//     static const Page buttons("buttons", [](Scene::Object& canvas) { ... });
#pragma once
#include <functional>
#include <map>
#include <string>

#include "scene/Object.h"

namespace Vantrel::Gallery {

struct Page {
    // The function fills the canvas, which is 800 units high. It is called each time the page is opened.
    Page(const char* name, std::function<void(Scene::Object& canvas)> build);
};
const std::map<std::string, std::function<void(Scene::Object&)>>& Pages();

// Puts the page in place of the one before.
void Show(const std::string& name);

// Runs the program until its window is closed. The bar at the bottom and the arrow keys turn the pages. Gives the program's exit code.
int Run();

}  // namespace Vantrel::Gallery
