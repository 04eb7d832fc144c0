#include "files/BackgroundWrites.h"

#include <map>
#include <mutex>

#include "base/Log.h"
#include "base/Workers.h"
#include "files/Files.h"

namespace Vantrel::Files {

namespace {

using Make = std::function<std::optional<std::string>()>;

struct Pending {
    std::mutex order;  // held while a file is taken and written, so that no older write comes after a newer one
    std::mutex mutex;
    std::map<std::string, Make> writes;
};
[[clang::no_destroy]] Pending pending;

// False when there is nothing left.
bool WriteNext() {
    std::lock_guard order(pending.order);
    std::map<std::string, Make>::node_type next;
    {
        std::lock_guard lock(pending.mutex);
        if (pending.writes.empty()) return false;
        next = pending.writes.extract(pending.writes.begin());
    }
    try {
        if (auto bytes = next.mapped()()) Write(next.key(), *bytes);
        else Delete(next.key());
    } catch (...) {
        LogException(std::current_exception());
    }
    return true;
}

}  // namespace

void WriteLater(const std::string& path, Make make) {
    {
        std::lock_guard lock(pending.mutex);
        pending.writes[path] = std::move(make);
    }
    Workers::Start([] { WriteNext(); });
}

void FinishWrites() {
    while (WriteNext()) {}
}

}  // namespace Vantrel::Files
