// The folder under which the program keeps everything, and the one running program that it belongs to.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <thread>

#include "files/Descriptor.h"

namespace Vantrel::Files {

namespace DataFolder {

// Absolute, without a "/" at its end. The desktop's folder for programs' data, unless another has been set.
const std::string& Path();
// For tests and for a second, separate user; before anything is read.
void Set(std::string path);
// Where the user's programs have theirs.
std::string OfAllPrograms();

// The parts joined below the data folder; an empty part adds no level.
template <std::convertible_to<std::string_view>... Parts> std::string Path(const Parts&... parts) {
    std::string path = Path();
    ([&](std::string_view part) { if (!part.empty()) (path += '/') += part; }(parts), ...);
    return path;
}

}  // namespace DataFolder

// Keeps two programs from working on one data folder. The one that came first gets the links of those that come later.
class Instance {
public:
    // Null when another program has the folder: it has been given the link, and this one should end. An empty link asks
    // the other only to come to the front. One that is just ending is waited for, and this fails if it takes too long.
    // `onLink` runs on the main thread.
    static std::unique_ptr<Instance> Claim(std::string_view link, std::function<void(std::string)> onLink,
        std::chrono::milliseconds patience = std::chrono::seconds(10));
    ~Instance();
    // From now on those that come later wait for the folder.
    void StopListening();

private:
    Instance(Descriptor pipe, std::function<void(std::string)> onLink, std::string unread);
    void Listen(const std::function<void(std::string)>& onLink, std::string text);

    Descriptor pipe_;
    std::atomic<bool> ending_ = false;
    std::thread listener_;
};

}  // namespace Vantrel::Files
