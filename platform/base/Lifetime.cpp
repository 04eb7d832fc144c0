#include "base/Lifetime.h"

namespace Vantrel {

void Counted::EnterBin() {
    if (!std::exchange(isInBin_, true)) bin_.push_back(this);
}

void Counted::EmptyBin() {
    while (!bin_.empty()) {
        Counted* object = bin_.back();
        bin_.pop_back();
        if (object->handles_ == 0) delete object;
        else object->isInBin_ = false;
    }
}

[[clang::no_destroy]] static Handle<Lifetime> app;

Lifetime& Lifetime::App() {
    if (!app) app = New<Lifetime>();
    return *app;
}

void Lifetime::EndApp() {
    if (auto ending = std::exchange(app, nullptr)) ending->End();
}

int Lifetime::Enter(std::function<void()> end) {
    if (ended_) return 0;
    entries_.emplace(++lastEntry_, std::move(end));
    return lastEntry_;
}

void Lifetime::EndEntry(int entry) {
    if (auto found = entries_.extract(entry)) found.mapped()();
}

void Lifetime::End() {
    ended_ = true;
    while (!entries_.empty()) EndEntry(entries_.begin()->first);
}

}  // namespace Vantrel
