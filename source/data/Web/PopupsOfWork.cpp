#include "Web/PopupsOfWork.h"

#include "Web/WebUtils.h"
#include "files/DiskError.h"

namespace Vantrel::Web {

Task<> PopupsOfWork::End(std::exception_ptr error, MakeText message, bool isPart) {
    hasEnded_ |= !isPart || Files::IsDiskError(error);
    bool isLeftOut = hasGivenUp_ && !hasEnded_, isKnown = error == known_;
    GiveUp(error);
    if (!isLeftOut && !isKnown) co_await screen_->ShowErrorCancel(WebUtils::FormatMessage(error, message));
}

void PopupsOfWork::GiveUp(const std::exception_ptr& error) {
    known_ = error;
    hasGivenUp_ = true;
}

Task<bool> PopupsOfWork::ShowErrorRetry(MakeText message, CancellationToken token) {
    co_return IsActive() && co_await screen_->ShowErrorRetry(message, token);
}
Task<bool> PopupsOfWork::ShowConfirmation(MakeText message, CancellationToken token) {
    co_return IsActive() && co_await screen_->ShowConfirmation(message, token);
}
Task<> PopupsOfWork::ShowErrorCancel(MakeText message, CancellationToken token) {
    if (IsActive()) co_await screen_->ShowErrorCancel(message, token);
}
Task<> PopupsOfWork::ShowAccountError(MakeText message, CancellationToken token) {
    if (IsActive()) co_await screen_->ShowAccountError(message, token);
}

}  // namespace Vantrel::Web
