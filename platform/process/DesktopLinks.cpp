#include "process/DesktopLinks.h"

#include <cstdlib>
#include <cstring>
#include <filesystem>

#include "base/Frame.h"
#include "base/Log.h"
#include "files/DataFolder.h"
#include "files/Files.h"
#include "process/Process.h"

namespace Vantrel::DesktopLinks {

// Quotes an argument for the command of a desktop entry, only if necessary: the simplest desktops don't understand
// quotes. The entry's line has escapes too, so each backslash is doubled.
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

// Makes the desktop open links of the type with the entry of this name. xdg-mime does not report failures, and fails if
// there is no folder for the desktop's choices yet. So this creates the folder, and checks the result.
static void MakeDefault(const std::string& type, const std::string& name) {
    const char* configHome = std::getenv("XDG_CONFIG_HOME");
    const char* home = std::getenv("HOME");
    std::string folder = configHome && *configHome ? configHome : std::string(home ? home : "") + "/.config";
    Files::CreateFolder(folder);
    Process({"xdg-mime", "default", name, type}).Wait();
    bool isChosen = std::ranges::any_of(Files::List(folder), [&](const Files::Entry& file) {  // desktops may have their own
        return file.name.ends_with("mimeapps.list") && Files::Read(folder + "/" + file.name).contains(type + "=" + name);
    });
    if (!isChosen) throw Error("The desktop does not take our links");
}

void Register(const std::string& scheme) noexcept try {
    std::string type = "x-scheme-handler/" + scheme, name = scheme + ".desktop";
    std::string path = Files::DataFolder::OfAllPrograms() + "/applications/" + name;
    std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe");
    std::string icon = program.parent_path() / "assets/ProgramIcon.Texture2D";  // some desktops show it for the window
    std::string entry = "[Desktop Entry]\nType=Application\nName=Vantrel\nNoDisplay=true\nIcon=" + icon + "\nMimeType=" + type +
                        ";\nExec=" + Quote(program.string()) + " %u\n";
    if (Files::Exists(path) && Files::Read(path) == entry) return;
    MakeDefault(type, name);
    Files::Write(path, entry);  // last: it also marks the registration as complete
} catch (...) {
    LogException(std::current_exception());
}

// If no browser is running yet, the command may last as long as the browser. So a late failure is the browser's own.
Task<bool> Open(std::string address) {
    constexpr double Soon = 10;
    std::optional<Process> command;
    try {
        command.emplace(std::vector<std::string>{"xdg-open", address}, Process::Errors::Drop, Process::Life::OnItsOwn);
    } catch (const Error&) {
        LogException(std::current_exception());
        co_return false;
    }
    double start = Frame::RealTime();
    while (!command->ExitCode()) co_await Frame::Delay(0.1);
    co_return command->ExitCode() == 0 || Frame::RealTime() - start > Soon;
}

}  // namespace Vantrel::DesktopLinks
