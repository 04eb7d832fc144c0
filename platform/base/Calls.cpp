// The places come from the program's own debug information, by way of elfutils.
#include "base/Calls.h"

#include <elfutils/libdwfl.h>
#include <unistd.h>

#include <memory>
#include <mutex>
#include <string_view>
#include <unordered_map>

namespace Vantrel {

namespace {

// Read when first asked for, and kept.
Dwfl* GetDebugInformation() {
    static Dwfl* const information = [] {
        // Only what the files themselves hold: the default would also ask servers.
        static const Dwfl_Callbacks callbacks{.find_elf = dwfl_linux_proc_find_elf,
            .find_debuginfo = [](auto...) { return -1; }};
        Dwfl* made = dwfl_begin(&callbacks);
        if (made) {
            dwfl_linux_proc_report(made, getpid());
            dwfl_report_end(made, nullptr, nullptr);
        }
        return made;
    }();
    return information;
}

// "../../source/shell/Routing/Router.cpp" is Routing/Router.cpp: the last folder tells enough.
std::string_view Shorten(std::string_view path) {
    size_t name = path.rfind('/');
    size_t folder = name == path.npos || name == 0 ? path.npos : path.rfind('/', name - 1);
    return folder == path.npos ? path : path.substr(folder + 1);
}

// By going through all files, since compilers leave out the index that the library would look in.
Dwarf_Line* FindLine(Dwfl_Module* module, Dwarf_Addr address) {
    Dwarf_Addr bias = 0;
    for (Dwarf_Die* file = nullptr; module && (file = dwfl_module_nextcu(module, file, &bias));) {
        if (dwarf_haspc(file, address - bias) > 0) return dwarf_getsrc_die(file, address - bias);
    }
    return nullptr;
}

// Empty for what tells nothing.
std::string DescribeCall(Dwfl* information, void* call) {
    auto address = reinterpret_cast<Dwarf_Addr>(call) - 1;  // the call itself, before the place where it returns to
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
    // Whoever sends nonsense again and again must not stop the program.
    [[clang::no_destroy]] static std::unordered_map<void*, std::string> known;
    std::lock_guard lock(mutex);
    std::string text;
    Dwfl* information = GetDebugInformation();
    for (void* call : calls) {
        if (!call || !information) break;
        auto [place, isNew] = known.try_emplace(call);
        if (isNew) place->second = DescribeCall(information, call);
        if (!place->second.empty()) text += (text.empty() ? "" : " < ") + place->second;
    }
    return text;
}

}  // namespace Vantrel
