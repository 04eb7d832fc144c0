#include "Web/PopupsOfWork.h"

#include "Web/WebUtils.h"

namespace Vantrel::Web {

Task<> PopupsOfWork::Tell(std::exception_ptr error, MakeText message) {
    if (error != toldError_) co_await screen_->ShowErrorCancel(WebUtils::FormatMessage(error, message));
}

void PopupsOfWork::GiveUp(const std::exception_ptr& error) {
    toldError_ = error;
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
