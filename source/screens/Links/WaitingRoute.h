// A step that only shows the loading text of its work. It reports the result, and closes if the work fails. The work runs
// only once, also because the answer that a browser brings is only valid for one sign-in.
#pragma once
#include "Assets/Assets.h"
#include "I18n/Common.h"
#include "Routing/Steps.h"

namespace Vantrel::Routes {

template <class T = void> class WaitingRoute final : public Routing::Form<Routing::StepRoute<T>> {
public:
    using Work = std::function<Task<T>(Web::RequestConfig config)>;
    explicit WaitingRoute(Work work) : work_(std::move(work)) {}

    Handle<Draw::Texture> MenuIcon() override { return Assets::Loading; }
    Dep<String> MenuTitle() override { return I18n::Common.Loading; }

    Task<Routing::RouteContent> Setup() override {
        auto work = work_(this->MakeConfig());
        if constexpr (std::is_void_v<T>) {
            co_await work;
            this->token.ThrowIfCancelled();
            this->onNext();
        } else {
            T result = co_await work;
            this->token.ThrowIfCancelled();
            this->onNext(std::move(result));
        }
        co_return this->Widgets({});
    }

private:
    Work work_;
};

}  // namespace Vantrel::Routes
