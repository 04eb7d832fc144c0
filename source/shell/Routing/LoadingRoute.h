// A screen that does one piece of work and shows its progress: below the screen's own widgets are a text and a progress
// bar. When the work ends, the screen reports the result as a step of a flow (Steps.h). If the work fails, the error is
// logged and T() is reported.
#pragma once
#include "Routing/Layout.h"
#include "Routing/Steps.h"

namespace Vantrel::Routing {

class LoadingRouteBase : public Form<Route> {
public:
    // The action runs once if the screen is closed before its work has ended.
    auto OnCancel(this auto& self, Action value) {
        self.onCancel_ = std::move(value);
        return Handle(&self);
    }

    Handle<Draw::Texture> MenuIcon() override;
    Dep<String> MenuTitle() override;
    Task<RouteContent> Setup() override;
    Task<bool> OnBack() override;
    void OnClosed() override { Cancel(); }
    bool IsAtWork() const { return isAtWork_; }

    // A square for the content, as large as fits on the canvas; `rest` is the height that the rest of the screen takes. The
    // square is smaller than `least` only if the text and the bar would otherwise be out of sight.
    static Handle<UI::Widget> MakePicture(float rest, float least, Handle<UI::Widget> content);

protected:
    Ref<float> progress{0.0f};

    // Returns the widgets above the text and the bar. Called after Preload.
    virtual UI::Widgets GetContent() = 0;
    virtual Task<> Preload() { co_return; }
    virtual Task<> Run() = 0;

    // Call it between the stages of the work: if another screen covers this one by now, it cancels the work and closes this
    // screen.
    void CheckActive();
    // Runs the action with all input blocked. If it fails, onError runs before the error is rethrown.
    Task<> BlockExit(std::function<Task<>()> action, std::function<Task<>(std::exception_ptr)> onError);

    // Throws Cancelled if the screen has been left, even while it is still moving out, so that no other error is reported.
    void ThrowIfLeft() const;
    void EndWork() {
        onCancel_ = nullptr;
        isAtWork_ = false;
    }

private:
    Handle<UI::Widget> MakeLoadingBlock();
    void Cancel() { std::exchange(onCancel_, nullptr)(); }

    Action onCancel_;
    bool isAtWork_ = true;
};

template <class T> class LoadingRoute : public LoadingRouteBase, public IStep<T> {
protected:
    virtual Task<T> Load() = 0;

private:
    Task<> Run() override {
        T result{};
        std::exception_ptr failure;
        try {
            result = co_await Load();
        } catch (const Cancelled&) {
            throw;
        } catch (...) {
            failure = std::current_exception();
        }
        ThrowIfLeft();
        if (failure) LogException(failure);
        EndWork();
        this->onNext(std::move(result));
    }
};

}  // namespace Vantrel::Routing
