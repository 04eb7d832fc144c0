#include "process/DesktopLinks.h"

#include <cstring>
#include <filesystem>

#include "base/Log.h"
#include "files/DataFolder.h"
#include "files/Files.h"
#include "process/Process.h"

namespace Vantrel::DesktopLinks {

// In quotes only where it must be, as the plainest desktops don't know them. The line that holds the argument has escapes
// too, so each backslash stands twice.
static std::string Quote(const std::string& argument) {
    bool isPlain = std::ranges::all_of(argument, [](unsigned char c) { return std::isalnum(c) || std::strchr("/._+-", c); });
    if (isPlain) return argument;
    std::string quoted = "\"";
    for (char c : argument) {
        if (c == '%') quoted += '%';
        if (c == '\\') quoted += R"(\\\)";
        if (c == '"' || c == '`' || c == '$') quoted += R"(\\)";
        quoted += c;
    }
    return quoted + '"';
}

void Register(const std::string& scheme) noexcept try {
    std::string type = "x-scheme-handler/" + scheme, name = scheme + ".desktop";
    std::string path = Files::DataFolder::OfAllPrograms() + "/applications/" + name;
    std::string entry = "[Desktop Entry]\nType=Application\nName=Vantrel\nNoDisplay=true\nMimeType=" + type + ";\nExec=" +
                        Quote(std::filesystem::read_symlink("/proc/self/exe").string()) + " %u\n";
    if (Files::Exists(path) && Files::Read(path) == entry) return;
    if (int status = Process({"xdg-mime", "default", name, type}).Wait()) {
        throw Error("The desktop does not take our links: xdg-mime gives " + std::to_string(status));
    }
    Files::Write(path, entry);  // last, as it also tells that all is done
} catch (...) {
    LogException(std::current_exception());
}

}  // namespace Vantrel::DesktopLinks
