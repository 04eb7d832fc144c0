// The folder in which the program keeps everything, and the lock by which only one running program uses it.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <thread>

#include "files/Descriptor.h"

namespace Vantrel::Files {

namespace DataFolder {

// Absolute, without a "/" at its end. Lies in the desktop's folder for programs' data, unless another one has been set.
const std::string& Path();
// For tests, and to run as a separate, second user. Call this before anything is read.
void Set(std::string path);
// The desktop's folder for programs' data, which all of the user's programs share.
std::string OfAllPrograms();

// A path below the data folder, joined from its parts; empty parts are skipped.
template <std::convertible_to<std::string_view>... Parts> std::string Path(const Parts&... parts) {
    std::string path = Path();
    ([&](std::string_view part) { if (!part.empty()) (path += '/') += part; }(parts), ...);
    return path;
}

}  // namespace DataFolder

// Keeps two programs from using one data folder. The first one gets the links of those that are started later.
class Instance {
public:
    // Returns null if another program has the folder. That one has received the link, and this one should end; an empty
    // link only asks the other to come to the front. If the other is just ending, this waits for it, and fails if that
    // takes too long. `onLink` runs on the main thread.
    static std::unique_ptr<Instance> Claim(std::string_view link, std::function<void(std::string)> onLink,
        std::chrono::milliseconds patience = std::chrono::seconds(10));
    ~Instance();
    // From now on, programs that are started later wait until the folder is free.
    void StopListening();

private:
    Instance(Descriptor pipe, std::function<void(std::string)> onLink, std::string unread);
    void Listen(const std::function<void(std::string)>& onLink, std::string text);

    Descriptor pipe_;
    std::atomic<bool> ending_ = false;
    std::thread listener_;
};

}  // namespace Vantrel::Files
