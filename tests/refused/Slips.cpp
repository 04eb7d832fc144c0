// Mistakes that would show only while the program runs, and not always. None of them may compile.
#include "Core/Server/ServerItems.h"
#include "Json/Json.h"
#include "Reactivity/ReactivityUtils.h"

namespace Vantrel {

// ---- A coroutine must own what it reads after its first wait ----

// expected-error@*:* 2 {{a coroutine may outlive what it captures, is called on or takes by reference}}
Task<> TakesText(const String&) { co_return; }
void RunsWithCapture(int number) {
    Spawn([number]() -> Task<> { co_return; }());
}

// expected-error@*:* 3 {{what a reference leads to may be gone after the first wait}}
Task<> TakesRecord(int, const Shared<Core::IItem>&) { co_return; }
Task<> TakesView(std::string_view) { co_return; }
struct Screen : Owner {
    Task<> Load(const String&) { co_return; }
};

// ---- Numbers must not be narrowed ----

// expected-error@*:* 2 {{the function takes a smaller number than the value has}}
void FollowsTime(Dep<double> time) {
    Watch(time, [](float) {});
    Computed(time, [](float now) { return now; });
}

// ---- Lists of items must be read with their kind ----

// expected-error@*:* {{say of which kind the items are}}
void ReadsItems(Json::Input answer) { Json::Deserialize<Core::Server::ServerItemList>(answer); }

}  // namespace Vantrel
