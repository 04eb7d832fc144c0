#include "base/Checks.h"

#include <execinfo.h>
#include <unistd.h>

#include <cstdlib>
#include <memory>
#include <string>

#include "base/Log.h"

namespace Vantrel {

void Checks::ExpectMainThread() {
    static thread_local bool isSilent = gettid() == getpid();
    if (std::exchange(isSilent, true)) return;
    void* calls[30];
    int count = backtrace(calls, 30);
    std::unique_ptr<char*, void (*)(void*)> names(backtrace_symbols(calls, count), std::free);
    std::string text = "A counted object is used off the main thread";
    for (int i = 1; names && i < count; ++i) text += std::string("\n    ") + names.get()[i];
    Log(LogLevel::Error, text);
}

}  // namespace Vantrel
