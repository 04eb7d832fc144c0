#include "Routing/Router.h"

#include "Lifecycle/LifecycleSystem.h"
#include "Routing/Layout.h"
#include "UI/Common/Block.h"
#include "UI/Popup/PopupExtensions.h"
#include "base/Frame.h"
#include "base/Try.h"

namespace Vantrel::Routing {

Router::Router() {
    transition_.TryComplete();
    BuildWithin([this] {
        // The back key is ignored during a transition, like touches: the visible screen may just have opened another one.
        Watch(Lifecycle::LifecycleSystem::Back(), [this] {
            if (isActive_ && !isInTransition_ && !histories_.empty()) GoBack(histories_.back());
        });
    });
}

Router::~Router() { SetActive(false); }

// Keeps alive what a button's callbacks need: the screen, whose members they use, and the widget that made the button, in
// whose lifetime they run.
MakeRoute Router::HoldOpeners(MakeRoute get) const {
    Handle<Route> shown = histories_.empty() ? nullptr : histories_.back().route.Value();
    return [get = std::move(get), shown, opener = Lifetime::Current()->GetOwner()] { return get(); };
}

bool Router::IsCovered(RouteId id) const {
    auto screen = std::ranges::find(histories_, id, &History::id);
    if (screen == histories_.end()) return false;
    bool hasScreenAbove = std::any_of(screen + 1, histories_.end(), [this](auto& above) { return !IsRemoving(above.id); });
    return hasScreenAbove || std::ranges::find(tasks_, NavigationTask::Push, &NavigationTask::kind) != tasks_.end();
}

void Router::GoBack(const History& top) {
    if (!top.layout) Remove(top.id);
    else if (top.layout->isMenuOpen.Value()) top.layout->isMenuOpen.Set(false);
    else Spawn(top.layout->GoBack());
}

void Router::Enqueue(NavigationTask task) {
    if (task.kind == NavigationTask::Remove) {
        auto removed = std::ranges::find(histories_, task.id, &History::id);
        if (removed != histories_.end() && removed->layout) Handle(removed->layout)->StopWaiting();
    }
    tasks_.push_back(std::move(task));
    if (!isInTransition_) Spawn(RunTransition());
}

// Errors during a transition are logged and it continues: an input block left behind would make the app unusable.
using Vantrel::Try;
static Task<> Try(Task<> step) {
    try {
        co_await step;
    } catch (...) {
        LogException(std::current_exception());
    }
}

Task<> Router::RunTransition() {
    isInTransition_ = true;
    transition_ = {};
    auto transition = transition_;
    while (!tasks_.empty()) {
        for (UI::Common::InputBlock block(isActive_); !tasks_.empty();) {
            auto pass = RunPass();
            co_await Try(pass);
            if (pass.IsCancelled()) co_return;  // there are no more frames: the program ends
        }
        Publish();
        Try([this] { OnUpdate(); });
        if (histories_.empty()) {
            SetActive(false);
            RenewLifetime();
            Try([this] { std::exchange(onExit_, nullptr)(); });
        }
    }
    isInTransition_ = false;
    transition.TryComplete();
}

// The first task chooses the animations; the others only change the stack.
Task<> Router::RunPass() {
    NavigationTask first = tasks_.front();
    if (isActive_ && !histories_.empty() && histories_.back().layout) co_await AnimateOut(first.kind, first.id);
    co_await Frame::Next();
    while (!tasks_.empty()) {
        NavigationTask task = std::move(tasks_.front());
        tasks_.pop_front();
        Try([&] { Execute(task); });
    }
    if (isActive_ && !histories_.empty()) co_await AnimateIn(first.kind);
}

Task<> Router::AnimateOut(NavigationTask::Kind kind, RouteId id) {
    bool isTop = id == histories_.back().id;
    Handle<Layout> layout = histories_.back().layout;
    if (kind == NavigationTask::Push) co_await Try(layout->AnimateOut(AnimationPosition::Left));
    if (kind == NavigationTask::Remove && isTop) co_await Try(layout->AnimateOut(AnimationPosition::Right));
    if (kind == NavigationTask::Deactivate) co_await Try(layout->AnimateOut(AnimationPosition::Center));
    Try([&] { layout->Deactivate(); });
}

void Router::Execute(const NavigationTask& task) {
    switch (task.kind) {
        case NavigationTask::Push: {
            RouteId id = RouteId::Create();
            histories_.push_back({id, Ref(task.get()), task.get, nullptr});
            break;
        }
        case NavigationTask::Remove: {
            auto removed = std::ranges::find(histories_, task.id, &History::id);
            if (removed == histories_.end()) break;
            History history = *removed;
            histories_.erase(removed);
            if (history.layout) history.layout->Destroy();
            else history.route.Value()->OnClosed();
            break;
        }
        case NavigationTask::Activate: SetActive(true); break;
        case NavigationTask::Deactivate: SetActive(false); break;
    }
}

Task<> Router::AnimateIn(NavigationTask::Kind kind) {
    History top = histories_.back();
    if (top.layout) {
        Try([&] { top.layout->Reactivate(); });
    } else {
        Try([&] { top.layout = CreateLayout(top.id, top.route, top.get); });
        if (!top.layout) {
            Remove(top.id);
            co_return;
        }
        co_await Frame::Next();
        auto entry = std::ranges::find(histories_, top.id, &History::id);
        if (entry != histories_.end()) entry->layout = top.layout;
    }
    // The last case also applies to a deactivation that was followed by an activation in the same pass.
    co_await Try(top.layout->AnimateIn(kind == NavigationTask::Push ? AnimationPosition::Right
            : kind == NavigationTask::Remove                         ? AnimationPosition::Left
                                                                     : AnimationPosition::Center));
}

Task<bool> Router::ShowErrorRetry(MakeText message, CancellationToken token) {
    return UI::Popup::ShowErrorRetry(this, std::move(message), std::move(token));
}
Task<> Router::ShowErrorCancel(MakeText message, CancellationToken token) {
    return UI::Popup::ShowErrorCancel(this, std::move(message), std::move(token));
}
void Router::ShowSuccess(MakeText title) { UI::Popup::ShowSuccess(this, std::move(title)); }
Task<> Router::ShowAccountError(MakeText message, CancellationToken token) {
    return UI::Popup::ShowAccountError(this, std::move(message), std::move(token));
}
Task<bool> Router::ShowConfirmation(MakeText message, CancellationToken token) {
    return UI::Popup::ShowConfirmation(this, std::move(message), std::move(token));
}

void Router::Publish() {
    std::vector<Entry> entries;
    for (auto& history : histories_) entries.push_back({history.id, history.route});
    routes_.Set(entries);
}

}  // namespace Vantrel::Routing
