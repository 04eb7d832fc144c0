// The sections of an item's screen that only its source can fill: what players write about it, and how well they have done.
#pragma once
#include "Browsing/Browsing.h"
#include "Core/Server/ServerItemLeaderboard.h"

namespace Vantrel::Routes {

// The screen that a section is on. It outlives the section.
struct ItemPage {
    Shared<Core::IItem> item;
    Source source;
    OnItem onItem;
    Routing::Route* route;
    Action showSection;  // scrolls to the section; to be called before its content changes
};

Handle<UI::Widget> MakeCommunity(const ItemPage& page);
Handle<UI::Widget> MakeLeaderboards(const ItemPage& page, const Array<Shared<Core::Server::ServerItemLeaderboard>>& leaderboards);

// How many results servers have accepted. With each, the leaderboards on open screens load their records again.
inline Ref<int>& SubmittedResults() {
    [[clang::no_destroy]] static Ref<int> count(0);
    return count;
}

}  // namespace Vantrel::Routes
