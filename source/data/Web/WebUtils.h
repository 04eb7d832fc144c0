// Runs a client's calls so that the user sees how they go and hears of their failures.
//
//     return WebUtils::RunTask<Info>({texts.Loading, [=] { return texts.Error(title); }}, config, [=] { return Ask(address, token); });
//
// Retry offers to run the whole attempt again, as often as the user likes; Once only tells. Either way the caller gets the
// last failure itself, or a cancellation when its screen was left behind the popup. A cancellation is never shown, and without
// a router nothing is.
#pragma once
#include "Internationalization/Text.h"
#include "Web/PopupHost.h"

namespace Vantrel::Web::WebUtils {

// The caller's own words, and below them those for the kind of error, if it is one that players are told, and for an error
// nested in it. Of a program that is missing, and of a full disk, they are told nothing else.
MakeText FormatMessage(std::exception_ptr error, MakeText errorMessage);

// Whether the user wants to try again.
Task<bool> AskToRetry(std::exception_ptr error, MakeText errorMessage, RequestConfig config);
// Of a failure that whoever calls this raises then.
Task<> Tell(std::exception_ptr error, MakeText errorMessage, RequestConfig config);

// The action is started anew for each attempt, so it builds everything anew.
template <class T> Task<T> Retry(std::function<Task<T>()> action, MakeText errorMessage, RequestConfig config) {
    while (true) {
        std::exception_ptr error;
        try {
            co_return co_await action();
        } catch (const std::exception&) {
            error = std::current_exception();
        }
        bool isAgain = co_await AskToRetry(error, errorMessage, config);
        if (!isAgain) std::rethrow_exception(error);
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

// For whoever goes on to say that something is kept: the user may first make room on a full disk, and try again.
Task<> Keep(Task<> (*finish)(), MakeText errorMessage, RequestConfig config);

// What a call is called while it runs, and when it has failed.
struct TaskTexts {
    Dep<String> loading;
    MakeText error;
};
// Of a group of texts (texts/Clients.txt).
template <class Group> TaskTexts TextsOf(const Group& group) {
    return {group.Loading, [error = group.Error]() -> Dep<String> { return error; }};
}
// Of one whose message names what was asked for.
inline TaskTexts TextsOf(const I18n::TaskI18n& task, const String& name) {
    return {task.Loading, [=] { return task.Error(name); }};
}

// One attempt, as the screen's loading text and progress show it.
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
