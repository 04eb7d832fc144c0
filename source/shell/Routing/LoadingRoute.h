// A screen that does one piece of work while it says what it is doing: its own widgets, and below them a text and a bar.
// When the work ends it reports the result as a step of a flow (Steps.h); work that fails is logged and reports T().
#pragma once
#include "Routing/Layout.h"
#include "Routing/Steps.h"

namespace Vantrel::Routing {

class LoadingRouteBase : public Form<Route> {
public:
    // Run once when the screen is closed before its work has ended.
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

    // A square for the content, as large as the canvas leaves room for when the rest of the screen takes so much of its height.
    // It is smaller than the least only where the text and the bar would not be seen.
    static Handle<UI::Widget> MakePicture(float rest, float least, Handle<UI::Widget> content);

protected:
    Ref<float> progress{0.0f};

    // The widgets above the text and the bar, asked for when Preload is done.
    virtual UI::Widgets GetContent() = 0;
    virtual Task<> Preload() { co_return; }
    virtual Task<> Run() = 0;

    // To be called between the stages of the work: when another screen has come over this one, it ends the work as
    // cancelled and closes the screen.
    void CheckActive();
    // Does something during which the screen cannot be touched. When it fails, onError hears of it first.
    Task<> BlockExit(std::function<Task<>()> action, std::function<Task<>(std::exception_ptr)> onError);

    // Also while the screen is still on its way out: whoever waits hears only that it was left.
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
