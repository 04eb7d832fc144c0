// A server on this machine that stands in for the maker's hosts. All windows of this build share it, whatever their data
// folders are. It keeps its data beside the programs, in the folder "server".
//
//     LocalHosts hosts;   // starts the server, unless it is running
//     hosts.Await();      // from now on the program talks to it
//
// Every window holds a shared lock on one file, and the server ends when it gets an exclusive one. So it runs as long as any
// window does. A window that crashes loses its lock, too, and cannot keep the server running.
#pragma once
#include <sys/file.h>

#include <filesystem>
#include <sstream>

#include "Core/Product.h"
#include "base/Log.h"
#include "files/Descriptor.h"
#include "files/Files.h"
#include "process/Process.h"

namespace Vantrel {

class LocalHosts {
public:
    static std::filesystem::path Folder() { return FolderOfPrograms() / "server"; }

    explicit LocalHosts(const std::string& folder = Folder()) {
        Files::CreateFolder(folder);
        windowLock_ = Files::Descriptor(folder + "/windows", O_RDWR | O_CREAT, 0600);
        flock(windowLock_.Number(), LOCK_SH);  // waits for a server that is just ending
        std::string port = std::to_string(Product::Current().samplePort);
        serverStart_.emplace(std::vector<std::string>{FolderOfPrograms() / "content-server", "for-windows", port, folder});
    }

    // Blocks until the server has started, so do other things first. If that fails, the program works as if offline.
    void Await() {
        std::string line(300, '\0');
        line.resize(serverStart_->Read(line.data(), line.size()));
        serverStart_.reset();
        int port;
        std::string keyX, keyY;
        if (!(std::istringstream(line) >> port >> keyX >> keyY)) return Log(LogLevel::Error, "The sample server does not start");
        std::string address = "http://127.0.0.1:" + std::to_string(port);
        Product product = Product::Current();
        if (port != product.samplePort) {
            Log(LogLevel::Warning, "Another program had port " + std::to_string(product.samplePort) +
                ", so the sample server is at " + address);
        }
        product.sampleServer = product.newsServer = address;
        product.accountService = product.contentHost = product.translationHost = address;
        product.signatureKeyX = keyX;
        product.signatureKeyY = keyY;
        Product::Replace(product);
    }

private:
    static std::filesystem::path FolderOfPrograms() { return std::filesystem::read_symlink("/proc/self/exe").parent_path(); }

    Files::Descriptor windowLock_;
    std::optional<Process> serverStart_;  // ends when the server has become a daemon
};

}  // namespace Vantrel
