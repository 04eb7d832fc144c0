#include "files/DataFolder.h"

#include <poll.h>
#include <sys/file.h>
#include <sys/ioctl.h>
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

static bool TryLock(const Descriptor& pipe, const std::string& path) {
    if (flock(pipe.Number(), LOCK_EX | LOCK_NB) == 0) return true;
    if (errno != EWOULDBLOCK) FailWithErrno("Cannot lock", path);
    return false;
}

static size_t CountUnread(const Descriptor& pipe) {
    int count = 0;
    ioctl(pipe.Number(), FIONREAD, &count);
    return static_cast<size_t>(count);
}

// One named pipe does both: the program that holds its lock has the folder, and reads the links that others write to it.
std::unique_ptr<Instance> Instance::Claim(
    std::string_view link, std::function<void(std::string)> onLink, std::chrono::milliseconds patience) {
    std::string path = DataFolder::Path("Running");
    CreateFolder(DataFolder::Path());
    // Fail now: nothing that the user does would be saved.
    if (access(DataFolder::Path().c_str(), W_OK) != 0) FailWithErrno("Cannot write to", DataFolder::Path());
    if (mkfifo(path.c_str(), 0600) != 0 && errno != EEXIST) FailWithErrno("Cannot create", path);
    Descriptor pipe(path, O_RDWR);
    if (!pipe.IsOpen()) FailWithErrno("Cannot open", path);
    if (TryLock(pipe, path)) return std::unique_ptr<Instance>(new Instance(std::move(pipe), std::move(onLink), ""));
    // A line up to the pipe's atomic size arrives in one piece, however many programs write.
    std::string line(link);
    std::erase(line, '\n');
    line += '\n';
    if (line.size() > PIPE_BUF) throw Error("The link is too long");
    pipe.Write(line, path);
    // A program that is ending no longer reads the pipe, and soon releases the folder, unless it hangs.
    auto latest = std::chrono::steady_clock::now() + patience;
    while (CountUnread(pipe) > 0) {
        if (TryLock(pipe, path)) {
            std::string unread(CountUnread(pipe), '\0');
            unread.resize(pipe.Read(unread.data(), unread.size(), path));
            if (size_t own = unread.find(line); own != std::string::npos) unread.erase(own, line.size());
            return std::unique_ptr<Instance>(new Instance(std::move(pipe), std::move(onLink), std::move(unread)));
        }
        if (std::chrono::steady_clock::now() > latest) throw Error("The program is still ending. Please try again in a moment.");
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    return nullptr;
}

Instance::Instance(Descriptor pipe, std::function<void(std::string)> onLink, std::string unread)
    : pipe_(std::move(pipe)),
      listener_([this, onLink = std::move(onLink), unread = std::move(unread)] { Listen(onLink, unread); }) {}

Instance::~Instance() { StopListening(); }

void Instance::StopListening() {
    if (ending_.exchange(true)) return;
    pipe_.Write("\n", "the program's own pipe");
    listener_.join();
}

void Instance::Listen(const std::function<void(std::string)>& onLink, std::string text) {
    char piece[PIPE_BUF];
    while (true) {
        for (size_t end; (end = text.find('\n')) != std::string::npos; text.erase(0, end + 1)) {
            Frame::Post([onLink, link = text.substr(0, end)] { onLink(link); });
        }
        pollfd next{pipe_.Number(), POLLIN, 0};
        poll(&next, 1, -1);
        if (ending_) return;  // leaves unread links in the pipe, where their senders take them back
        text.append(piece, pipe_.Read(piece, sizeof piece, "the program's own pipe"));
    }
}

}  // namespace Vantrel::Files
