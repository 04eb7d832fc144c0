// Runs a client's calls so that the user sees how they go and hears of their failures.
//
//     return WebUtils::RunTask<Info>(
//         {texts.Loading, [=] { return texts.Error(title); }}, config, [=] { return Ask(address, token); });
//
// Retry lets the user repeat the whole attempt as often as they like; Once only reports the failure. Either way the caller
// gets the last failure itself, or a cancellation if the user has left the screen while the popup was open. A cancellation
// is never shown, and without a router nothing is.
#pragma once
#include "Internationalization/Text.h"
#include "Web/PopupHost.h"

namespace Vantrel::Web::WebUtils {

// The caller's message, followed by an explanation for the kind of error, if there is one, and for an error nested in it.
// For a missing program or a full disk, only the explanation is shown.
MakeText FormatMessage(std::exception_ptr error, MakeText errorMessage);

// Whether the user wants to try again.
Task<bool> AskToRetry(std::exception_ptr error, MakeText errorMessage, RequestConfig config);
// Reports a failure, which the caller then throws.
Task<> Tell(std::exception_ptr error, MakeText errorMessage, RequestConfig config);

// Calls `action` again for each attempt, so it has to build everything anew.
template <class T> Task<T> Retry(std::function<Task<T>()> action, MakeText errorMessage, RequestConfig config) {
    while (true) {
        std::exception_ptr error;
        try {
            co_return co_await action();
        } catch (const std::exception&) {
            error = std::current_exception();
        }
        bool wantsRetry = co_await AskToRetry(error, errorMessage, config);
        if (!wantsRetry) std::rethrow_exception(error);
    }
}

template <class T> Task<T> Once(std::function<Task<T>()> action, MakeText errorMessage, RequestConfig config) {
    std::exception_ptr error;
    try {
        co_return co_await action();
    } catch (const std::exception&) {
        error = std::current_exception();
    }
    co_await Tell(error, errorMessage, config);
    std::rethrow_exception(error);
}

// Call this with a store's Finish before reporting that something is saved. If the disk is full, the user can free some
// space and try again.
Task<> FinishOrRetry(Task<> (*finish)(), MakeText errorMessage, RequestConfig config);

// The texts that are shown while a call runs, and when it has failed.
struct TaskTexts {
    Dep<String> loading;
    MakeText error;
};
// From a group of texts (texts/Clients.txt).
template <class Group> TaskTexts TextsOf(const Group& group) {
    return {group.Loading, [error = group.Error]() -> Dep<String> { return error; }};
}
// From a group whose error message names what was requested.
inline TaskTexts TextsOf(const I18n::TaskI18n& task, const String& name) {
    return {task.Loading, [=] { return task.Error(name); }};
}

// Runs one attempt, and shows it in the screen's loading text and progress.
template <class T> Task<T> Attempt(std::function<Task<T>()> action, Dep<String> loading, RequestConfig config) {
    if (!config.loading.IsAbsent()) config.loading.Set(loading.Get());
    if (!config.progress.IsAbsent()) config.progress.Set(0);
    T result = co_await action();
    if (!config.progress.IsAbsent()) config.progress.Set(1);
    co_return result;
}

template <class T> Task<T> RunTask(TaskTexts texts, RequestConfig config, std::function<Task<T>()> action) {
    return Retry<T>([=] { return Attempt<T>(action, texts.loading, config); }, texts.error, config);
}

}  // namespace Vantrel::Web::WebUtils
