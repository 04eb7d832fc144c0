// The popups of one piece of work that may fail in many places, such as saving a level with its twenty files, or importing a
// package. Once the user has answered one question with Cancel, no more are asked, and other parts that fail are left out.
//
//     auto popups = New<PopupsOfWork>(router);
//     co_await popups->RunAll(Import(path, {.router = popups}), Texts.Error);
#pragma once
#include "Web/PopupHost.h"

namespace Vantrel::Web {

class PopupsOfWork final : public PopupHost {
public:
    explicit PopupsOfWork(Handle<PopupHost> screen) : screen_(std::move(screen)) {}

    // If the work fails, tells the user, unless they know of this failure already, and then rethrows it.
    template <class T> Task<T> RunAll(Task<T> work, MakeText message) {
        std::exception_ptr error;
        try {
            co_return co_await work;
        } catch (const std::exception&) {
            error = std::current_exception();
        }
        co_await Tell(error, message);
        std::rethrow_exception(error);
    }

    bool IsActive() const override { return !hasGivenUp_ && screen_->IsActive(); }
    bool HasScreen() const override { return screen_->HasScreen(); }
    Task<bool> ShowErrorRetry(MakeText message, CancellationToken token) override;
    Task<> ShowErrorCancel(MakeText message, CancellationToken token) override;
    void ShowSuccess(MakeText title) override { screen_->ShowSuccess(title); }
    Task<> ShowAccountError(MakeText message, CancellationToken token) override;
    Task<bool> ShowConfirmation(MakeText message, CancellationToken token) override;
    void GiveUp(const std::exception_ptr& error) override;

private:
    Task<> Tell(std::exception_ptr error, MakeText message);

    Handle<PopupHost> screen_;
    std::exception_ptr toldError_;  // the last failure that the user was told of
    bool hasGivenUp_ = false;
};

}  // namespace Vantrel::Web
