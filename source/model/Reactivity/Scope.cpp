#include "Reactivity/Scope.h"

namespace Vantrel::Reactivity {

namespace {
struct OpenScope {
    int id;
    std::vector<Action> unhooks;
};
int counter = 1;
[[clang::no_destroy]] std::vector<OpenScope> scopes;

OpenScope& Innermost() {
    if (scopes.empty()) throw Error("No scope is open");
    return scopes.back();
}
}  // namespace

int Scope::ActiveId() { return scopes.empty() ? 0 : scopes.back().id; }

void Scope::Enter() { scopes.push_back({counter, {}}); }

void Scope::Add(Action unhook) { Innermost().unhooks.push_back(std::move(unhook)); }

Action Scope::Exit() {
    auto unhooks = std::move(Innermost().unhooks);
    scopes.pop_back();
    ++counter;
    return [unhooks = std::move(unhooks)] {
        for (auto& unhook : unhooks) unhook();
    };
}

}  // namespace Vantrel::Reactivity
