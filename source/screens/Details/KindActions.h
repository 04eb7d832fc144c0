// What one does with an item of each kind: play a level, watch a replay, look at a background, learn an engine.
#pragma once
#include "Details/Parts.h"

namespace Vantrel::Routes {

struct ActingPage {
    ItemType kind;
    Ref<Shared<Core::IItem>> item;
    Source source;
    Routing::Route* route;
    Action showLevels;  // of a playlist: scrolls to them
};
// A button for each, as far as it can be done. All act on what the item is when they are pressed.
WidgetList MakeKindActions(const ActingPage& page);

}  // namespace Vantrel::Routes
