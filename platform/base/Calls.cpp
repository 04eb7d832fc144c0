// Finds the lines in the program's own debug information, with elfutils.
#include "base/Calls.h"

#include <elfutils/libdwfl.h>
#include <unistd.h>

#include <memory>
#include <mutex>
#include <string_view>
#include <unordered_map>

namespace Vantrel {

namespace {

// Read at first use, and kept.
Dwfl* GetDebugInformation() {
    static Dwfl* const information = [] {
        // Only use debug information in the files themselves: the default callback would also ask servers.
        static const Dwfl_Callbacks callbacks{.find_elf = dwfl_linux_proc_find_elf,
            .find_debuginfo = [](auto...) { return -1; }};
        Dwfl* session = dwfl_begin(&callbacks);
        if (session) {
            dwfl_linux_proc_report(session, getpid());
            dwfl_report_end(session, nullptr, nullptr);
        }
        return session;
    }();
    return information;
}

// "../../source/shell/Routing/Router.cpp" is Routing/Router.cpp: the last folder tells enough.
std::string_view Shorten(std::string_view path) {
    size_t name = path.rfind('/');
    size_t folder = name == path.npos || name == 0 ? path.npos : path.rfind('/', name - 1);
    return folder == path.npos ? path : path.substr(folder + 1);
}

// Searches all compilation units, since compilers leave out the index that the library would use.
Dwarf_Line* FindLine(Dwfl_Module* module, Dwarf_Addr address) {
    Dwarf_Addr bias = 0;
    for (Dwarf_Die* unit = nullptr; module && (unit = dwfl_module_nextcu(module, unit, &bias));) {
        if (dwarf_haspc(unit, address - bias) > 0) return dwarf_getsrc_die(unit, address - bias);
    }
    return nullptr;
}

// Empty for a call without a line in the program's own files, and for the constructor of Error.
std::string DescribeCall(Dwfl* information, void* call) {
    auto address = reinterpret_cast<Dwarf_Addr>(call) - 1;  // the call itself, not the address after it
    Dwarf_Line* line = FindLine(dwfl_addrmodule(information, address), address);
    const char* file = line ? dwarf_linesrc(line, nullptr, nullptr) : nullptr;
    if (!file || std::string_view(file).starts_with("/usr/") || std::string_view(file).contains("/base/Error.")) return "";
    int number = 0;
    dwarf_lineno(line, &number);
    return std::string(Shorten(file)) + ":" + std::to_string(number);
}

}  // namespace

std::string DescribeCalls(std::span<void* const> calls) {
    static std::mutex mutex;
    // Each lookup is slow. Without a cache, a server that keeps sending nonsense could stall the program.
    [[clang::no_destroy]] static std::unordered_map<void*, std::string> descriptions;
    std::lock_guard lock(mutex);
    std::string text;
    Dwfl* information = GetDebugInformation();
    for (void* call : calls) {
        if (!call || !information) break;
        auto [entry, isNew] = descriptions.try_emplace(call);
        if (isNew) entry->second = DescribeCall(information, call);
        if (!entry->second.empty()) text += (text.empty() ? "" : " < ") + entry->second;
    }
    return text;
}

}  // namespace Vantrel
