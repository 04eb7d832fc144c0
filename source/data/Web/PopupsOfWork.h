// One piece of work that may go wrong in many places, such as saving a level with its twenty files, or all items of a
// package: whoever has answered one question with Cancel is not asked again, and other parts that fail are left out.
//
//     auto popups = New<PopupsOfWork>(router);
//     co_await popups->RunAll(Import(path, {.router = popups}), Texts.Error);
#pragma once
#include "Web/PopupHost.h"

namespace Vantrel::Web {

class PopupsOfWork final : public PopupHost {
public:
    explicit PopupsOfWork(Handle<PopupHost> screen) : screen_(std::move(screen)) {}

    // The work, or one of several parts of it. The user is told when it fails, unless that is known; then the caller gets the
    // failure. A full disk ends the other parts as well.
    template <class T> Task<T> RunAll(Task<T> work, MakeText error) { return Run(std::move(work), std::move(error), false); }
    template <class T> Task<T> RunPart(Task<T> work, MakeText error) { return Run(std::move(work), std::move(error), true); }
    bool HasEnded() const { return hasEnded_; }

    bool IsActive() const override { return !hasGivenUp_ && screen_->IsActive(); }
    Task<bool> ShowErrorRetry(MakeText message, CancellationToken token) override;
    Task<> ShowErrorCancel(MakeText message, CancellationToken token) override;
    void ShowSuccess(MakeText title) override { screen_->ShowSuccess(title); }
    Task<> ShowAccountError(MakeText message, CancellationToken token) override;
    Task<bool> ShowConfirmation(MakeText message, CancellationToken token) override;
    void GiveUp(const std::exception_ptr& error) override;

private:
    template <class T> Task<T> Run(Task<T> work, MakeText message, bool isPart) {
        std::exception_ptr error;
        try {
            co_return co_await work;
        } catch (const std::exception&) {
            error = std::current_exception();
        }
        co_await End(error, message, isPart);
        std::rethrow_exception(error);
    }
    Task<> End(std::exception_ptr error, MakeText message, bool isPart);

    Handle<PopupHost> screen_;
    std::exception_ptr known_;  // what the user has been told of last
    bool hasGivenUp_ = false, hasEnded_ = false;
};

}  // namespace Vantrel::Web
