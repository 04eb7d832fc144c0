// Long work off the main thread: hashing, copying, decoding. Short parallel work inside a frame belongs to jobs/.
#pragma once
#include <functional>
#include <memory>
#include <type_traits>

#include "base/Cancellation.h"
#include "base/Frame.h"
#include "base/Task.h"

namespace Vantrel {

namespace Workers {
void Start(std::function<void()> work);
// Waits until all work is done and ends the threads; for shutdown.
void Stop();

// Held by a worker while it only waits, for another one or for the disk: one more thread may run in its place.
struct Pause {
    Pause();
    ~Pause();
    Pause(const Pause&) = delete;
};
}  // namespace Workers

// Runs the function on a worker. The result or failure arrives on the main thread, after the function and all that it
// held are gone. The function must own all that it touches, and hold no handles to cells or widgets.
template <std::invocable Function> auto RunOnWorker(Function function) -> Task<std::invoke_result_t<Function>> {
    using T = std::invoke_result_t<Function>;
    // Created and destroyed on the main thread, where completions and the links of cancellation tokens belong.
    struct Job {
        Function function;
        Completion<T> completion;
    };
    auto job = std::make_shared<Job>(Job{std::move(function), {}});
    auto task = job->completion.GetTask();
    Workers::Start([job = std::move(job)]() mutable {
        auto deliver = [&](auto finish) {
            Frame::Post([job = std::move(job), finish = std::move(finish)]() mutable {
                auto completion = job->completion;
                job = nullptr;
                finish(completion);
            });
        };
        try {
            if constexpr (std::is_void_v<T>) {
                job->function();
                deliver([](Completion<T>& completion) { completion.TryComplete(); });
            } else {
                auto result = std::make_shared<T>(job->function());
                deliver([result](Completion<T>& completion) { completion.TryComplete(std::move(*result)); });
            }
        } catch (...) {
            deliver([error = std::current_exception()](Completion<T>& completion) { completion.TryFail(error); });
        }
    });
    return task;
}

// The same for work that may take more than a moment. The function gets a token that is cancelled with the given one and
// when the program ends. It should then return soon: shutdown waits for it.
template <std::invocable<const CancellationToken&> Function>
auto RunOnWorker(Function function, CancellationToken token)
    -> Task<std::invoke_result_t<Function, const CancellationToken&>> {
    ScopedCancellation cancellation(token);
    auto work = RunOnWorker([function = std::move(function), linked = cancellation.Token()] { return function(linked); });
    Completion<> wait = Frame::ManualWait();
    work.WhenDone([wait] { wait.TryComplete(); });
    co_await wait.GetTask();
    co_return co_await work;
}

}  // namespace Vantrel
