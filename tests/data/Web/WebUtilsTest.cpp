#include "Web/WebUtils.h"

#include <gtest/gtest.h>

#include "I18n/Web.h"
#include "Web/NetworkErrors.h"
#include "base/Limits.h"
#include "support/Frames.h"
#include "support/ScriptedPopups.h"

using namespace Vantrel;
using namespace Vantrel::Web;

namespace {

// Fails with each of these in turn, and then succeeds.
struct Attempts {
    std::deque<std::exception_ptr> failures;
    int count = 0;
};
Task<int> Try(Attempts* attempts) {
    ++attempts->count;
    co_await Frame::Next();
    if (attempts->failures.empty()) co_return attempts->count;
    auto failure = attempts->failures.front();
    attempts->failures.pop_front();
    std::rethrow_exception(failure);
}
Dep<String> Failed() { return "Failed"; }

template <class T> std::exception_ptr FailureOf(const Task<T>& task) {
    RunFramesUntil([&] { return task.IsDone(); });
    return task.GetState()->Failure();
}

auto http = std::make_exception_ptr(ServerHttpException("No")), other = std::make_exception_ptr(Error("bad json"));

}  // namespace

TEST(WebUtils, RetryRunsTheWholeAttemptAsOftenAsTheUserLikes) {
    auto popups = New<ScriptedPopups>(std::deque{true, true});
    Attempts attempts{{http, other}};
    EXPECT_EQ(Await(WebUtils::Retry<int>([&] { return Try(&attempts); }, Failed, {.router = popups})), 3);
    ASSERT_EQ(popups->messages.size(), 2u);
    EXPECT_EQ(popups->messages[0].Get(), "Failed\n\nServer response: No");
    EXPECT_EQ(popups->messages[1].Get(), "Failed") << "no network error";

    auto last = std::make_exception_ptr(ServerVersionTooNewException("2.0.0"));
    popups->answers = {true, true, false};
    attempts = {{http, other, last}};
    EXPECT_EQ(FailureOf(WebUtils::Retry<int>([&] { return Try(&attempts); }, Failed, {.router = popups})), last)
        << "the very same failure";
    EXPECT_EQ(attempts.count, 3);
    EXPECT_EQ(popups->messages.size(), 5u);
}

TEST(WebUtils, NothingIsAskedWithoutAnActiveRouterNorForACancellation) {
    auto popups = New<ScriptedPopups>(std::deque{true});
    Attempts attempts{{http}};
    EXPECT_EQ(FailureOf(WebUtils::Retry<int>([&] { return Try(&attempts); }, Failed, {})), http);
    popups->isActive = false;
    attempts = {{http}};
    EXPECT_EQ(FailureOf(WebUtils::Retry<int>([&] { return Try(&attempts); }, Failed, {.router = popups})), http);
    popups->isActive = true;
    attempts = {{std::make_exception_ptr(Cancelled())}};
    auto cancelled = WebUtils::Once<int>([&] { return Try(&attempts); }, Failed, {.router = popups});
    RunFramesUntil([&] { return cancelled.IsDone(); });
    EXPECT_TRUE(cancelled.IsCancelled());
    EXPECT_TRUE(popups->messages.empty());
    attempts = {{http}};
    EXPECT_EQ(FailureOf(WebUtils::Once<int>([&] { return Try(&attempts); }, Failed, {.router = popups})), http);
    EXPECT_EQ(popups->messages.size(), 1u);
}

TEST(WebUtils, AnOpenPopupFollowsTheLanguage) {
    Ref<String> error("Failed");
    Dep<String> message =
        WebUtils::FormatMessage(std::make_exception_ptr(ServerConnectionException("refused")), [&] { return error; })();
    I18n::Web.ServerConnectionError.Ref().Set("Unerreichbar");
    error.Set("Misslungen");
    EXPECT_EQ(message.Get(), "Misslungen\n\nUnerreichbar");
    Dep<String> refused = WebUtils::FormatMessage(std::make_exception_ptr(ServerHttpException("#LEVEL\nNo")), Failed)();
    EXPECT_EQ(refused.Get(), "Failed\n\nServer response: Level\nNo");
    Dep<String> excess = WebUtils::FormatMessage(std::make_exception_ptr(Excess(Limits::EffectSeconds, 4000)), Failed)();
    EXPECT_EQ(excess.Get(), "Failed\n\nToo many seconds in SFX audio: at most 3600 are allowed.");
    I18n::Web.Limits.EffectSeconds.Ref().Set("Sekunden");
    EXPECT_EQ(excess.Get(), "Failed\n\nToo many Sekunden: at most 3600 are allowed.");
}
