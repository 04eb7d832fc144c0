#include "files/DataFolder.h"

#include <sys/file.h>
#include <sys/stat.h>

#include <cstdlib>
#include <filesystem>

#include "base/Frame.h"
#include "files/Files.h"

namespace Vantrel::Files {

namespace DataFolder {

std::string OfAllPrograms() {
    const char* data = std::getenv("XDG_DATA_HOME");
    if (data && *data == '/') return data;
    const char* home = std::getenv("HOME");
    return std::string(home ? home : "") + "/.local/share";
}

static std::string& Current() {
    [[clang::no_destroy]] static std::string path = OfAllPrograms() + "/vantrel";
    return path;
}

const std::string& Path() { return Current(); }

void Set(std::string path) {
    path = std::filesystem::absolute(path).lexically_normal().string();
    while (path.ends_with('/')) path.pop_back();
    Current() = std::move(path);
}

}  // namespace DataFolder

// One named pipe serves both ends: whoever holds its lock has the folder, and reads the lines that others write into it.
std::unique_ptr<Instance> Instance::Claim(std::string_view link, std::function<void(std::string)> onLink) {
    std::string path = DataFolder::Path("Running");
    CreateFolder(DataFolder::Path());
    if (mkfifo(path.c_str(), 0600) != 0 && errno != EEXIST) FailWithErrno("Cannot create", path);
    Descriptor pipe(path, O_RDWR);
    if (!pipe.IsOpen()) FailWithErrno("Cannot open", path);
    if (flock(pipe.Number(), LOCK_EX | LOCK_NB) == 0) {
        return std::unique_ptr<Instance>(new Instance(std::move(pipe), std::move(onLink)));
    }
    if (errno != EWOULDBLOCK) FailWithErrno("Cannot lock", path);
    // A line up to the pipe's atomic size arrives in one piece, however many programs write.
    std::string line(link);
    std::erase(line, '\n');
    line += '\n';
    if (line.size() > PIPE_BUF) throw Error("The link is too long");
    pipe.Write(line, path);
    return nullptr;
}

Instance::Instance(Descriptor pipe, std::function<void(std::string)> onLink)
    : pipe_(std::move(pipe)), listener_([this, onLink = std::move(onLink)] { Listen(onLink); }) {}

Instance::~Instance() {
    ending_ = true;
    pipe_.Write("\n", "the program's own pipe");
    listener_.join();
}

void Instance::Listen(const std::function<void(std::string)>& onLink) {
    std::string text;
    char piece[PIPE_BUF];
    while (true) {
        text.append(piece, pipe_.Read(piece, sizeof piece, "the program's own pipe"));
        if (ending_) return;
        for (size_t end; (end = text.find('\n')) != std::string::npos; text.erase(0, end + 1)) {
            Frame::Post([onLink, link = text.substr(0, end)] { onLink(link); });
        }
    }
}

}  // namespace Vantrel::Files
