// Long work off the main thread: hashing, copying, decoding. Short parallel work inside a frame belongs to jobs/.
#pragma once
#include <functional>
#include <memory>
#include <type_traits>

#include "base/Frame.h"
#include "base/Task.h"

namespace Vantrel {

namespace Workers {
void Start(std::function<void()> work);
// Ends all threads after the work that is under way; for shutdown.
void Stop();
}  // namespace Workers

// Runs the function on a worker; its result, or its failure, arrives on the main thread. The function owns all that it
// touches (handles on cells and widgets must stay out of it).
template <std::invocable Function> auto RunOnWorker(Function function) -> Task<std::invoke_result_t<Function>> {
    using T = std::invoke_result_t<Function>;
    Completion<T> completion;
    auto task = completion.GetTask();
    // The completion may only be touched on the main thread, so the worker carries it in a box that it never opens.
    auto box = std::make_shared<Completion<T>>(std::move(completion));
    auto deliver = [](std::shared_ptr<Completion<T>> boxed, auto finish) {
        Frame::Post([held = std::move(boxed), finish = std::move(finish)]() mutable { finish(*held); });
    };
    Workers::Start([function = std::move(function), box = std::move(box), deliver]() mutable {
        try {
            if constexpr (std::is_void_v<T>) {
                function();
                deliver(std::move(box), [](Completion<T>& done) { done.TryComplete(); });
            } else {
                auto result = std::make_shared<T>(function());
                deliver(std::move(box), [result](Completion<T>& done) { done.TryComplete(std::move(*result)); });
            }
        } catch (...) {
            deliver(std::move(box), [error = std::current_exception()](Completion<T>& done) { done.TryFail(error); });
        }
    });
    return task;
}

}  // namespace Vantrel
