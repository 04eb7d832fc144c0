// The main actions for each kind of item: play a level, watch a replay, look at a background, learn an engine.
#pragma once
#include "Details/Parts.h"

namespace Vantrel::Routes {

struct ActionPage {
    ItemType kind;
    Ref<Shared<Core::IItem>> item;
    Source source;
    Routing::Route* route;
    Action showLevels;  // scrolls to the levels of a playlist
};
// A button for each action that the kind has. They act on the item as it is when they are pressed.
WidgetList MakeKindActions(const ActionPage& page);

}  // namespace Vantrel::Routes
