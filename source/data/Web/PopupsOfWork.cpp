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

Task<bool> PopupsOfWork::ShowErrorRetry(MakeText message) {
    co_return IsActive() && co_await screen_->ShowErrorRetry(message);
}
Task<bool> PopupsOfWork::ShowConfirmation(MakeText message) {
    co_return IsActive() && co_await screen_->ShowConfirmation(message);
}
Task<> PopupsOfWork::ShowErrorCancel(MakeText message) {
    if (IsActive()) co_await screen_->ShowErrorCancel(message);
}
Task<> PopupsOfWork::ShowAccountError(MakeText message) {
    if (IsActive()) co_await screen_->ShowAccountError(message);
}

}  // namespace Vantrel::Web
