#include "base/Checks.h"

#include <execinfo.h>
#include <unistd.h>

#include "base/Calls.h"
#include "base/Log.h"

namespace Vantrel {

static std::atomic<int> faultCount = 0;

void Checks::Report(std::string_view fault) {
    ++faultCount;
    Log(LogLevel::Error, fault);
}
int Checks::TakeReported() { return faultCount.exchange(0); }

void Checks::ExpectMainThread() {
    static thread_local bool isSilent = gettid() == getpid();
    if (std::exchange(isSilent, true)) return;
    void* calls[30];
    int count = backtrace(calls, 30);
    Report("A counted object is used off the main thread\nat " + DescribeCalls({calls, size_t(count)}));
}

}  // namespace Vantrel
