#include "base/Checks.h"

#include <gtest/gtest.h>

#include <thread>

#include "Reactivity/ReactivityUtils.h"

using namespace Vantrel;

namespace {

// Makes a test fail if the checks have reported anything while it ran.
class FailingOnReports : public testing::EmptyTestEventListener {
    void OnTestEnd(const testing::TestInfo&) override { EXPECT_EQ(Checks::TakeReported(), 0) << "reports, see the log above"; }
};
const bool isListening = [] {
    testing::UnitTest::GetInstance()->listeners().Append(new FailingOnReports);
    return true;
}();

}  // namespace

TEST(Checks, ReportWhatIsReadUnwatchedOrHeldOffTheMainThread) {
    if (!Checks::AreOn) GTEST_SKIP() << "the release does not look";
    Ref<int> watched{1}, other{1};
    Computed(watched, [=](int now) { return now + watched.Get(); });
    Computed(watched, [=](int) { return Computed(watched, [=](int) { return other; }); });  // follows the returned value
    EXPECT_EQ(Checks::TakeReported(), 0);
    Computed(watched, [=](int now) { return now + other.Get(); });
    EXPECT_EQ(Checks::TakeReported(), 1);
    std::thread([&] { auto copy = watched; }).join();
    EXPECT_EQ(Checks::TakeReported(), 1);
}
