// A server on this machine, for trying the client: it offers the sample game and other content, or a package file, and also
// stands in for the maker's hosts.
//   content-server [PORT] [FOLDER] [PACKAGE.kvx]
// It prints its address, which can be added as a server, and the key of its account service. This is the key that the
// windows of this build use, so their accounts are valid here. Comments and the like are kept in the folder. Windows start a
// server that they share (see LocalHosts.h):
//   content-server for-windows PORT FOLDER
#include <sys/file.h>

#include <charconv>
#include <fstream>
#include <iostream>
#include <thread>

#include "LocalHosts.h"
#include "support/ContentServer.h"

using namespace Vantrel::Testing;
using Vantrel::Files::Descriptor;

static int ReadNumber(std::string_view text) {
    int number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

// Opens the same port as before, because players have the address in their collections; otherwise the wanted or a close one.
static Port OpenPort(int previousPort, int wantedPort) {
    for (int port : {previousPort, wantedPort, wantedPort + 1, wantedPort + 2, wantedPort + 3}) {
        try {
            if (port) return port;
        } catch (const std::exception&) {  // another program has it
        }
    }
    return 0;
}

static int ServeWindows(int wantedPort, const std::string& folder) {
    if (daemon(0, 1) != 0) return 1;  // the window that started it may end first, and so may its terminal
    auto open = [&](const char* name) { return Descriptor(folder + "/" + name, O_RDWR | O_CREAT, 0600); };
    Descriptor windows = open("windows"), running = open("running"), starting = open("starting");
    flock(starting.Number(), LOCK_EX);
    std::string addressFile = folder + "/address", line;  // the port, and the key of the account service
    std::getline(std::ifstream(addressFile), line);
    if (flock(running.Number(), LOCK_EX | LOCK_NB) != 0) {
        std::cout << line << std::endl;
        return 0;
    }
    // From here on windows can send requests; they get their answers when the content has been read.
    Port port = OpenPort(ReadNumber(line), wantedPort);
    AccountService account;
    account.KeepIn(folder + "/accounts");
    line = std::to_string(port.Number()) + " " + account.keyX + " " + account.keyY;
    std::ofstream(addressFile) << line << std::endl;
    std::cout << line << std::endl;
    std::freopen("/dev/null", "w", stdout);  // nobody reads any further
    flock(starting.Number(), LOCK_UN);
    nice(5);  // the window's first frame is more urgent

    ContentServer server(Content::SampleServer(), std::move(port), false, ContentServer::Door::Closed);
    server.StopLogging();
    server.hasMembers = true;
    server.KeepIn(folder);
    server.Open();
    flock(windows.Number(), LOCK_EX);
    return 0;
}

static int Serve(const std::vector<std::string>& words) {
    int port = 0;
    std::string folder, package;
    for (auto& word : words) {
        if (word.starts_with("-")) throw std::invalid_argument("unknown option: " + word);
        bool isNumber = word.find_first_not_of("0123456789") == word.npos;
        if (isNumber) port = ReadNumber(word);
        else (word.ends_with(".kvx") ? package : folder) = word;
    }
    ContentServer server(package.empty() ? Content::SampleServer() : Content::FromPackage(package), port);
    server.hasMembers = true;
    if (!folder.empty()) server.KeepIn(folder);
    Vantrel::Files::CreateFolder(Vantrel::LocalHosts::Folder());
    server.account.UseKeyOf(Vantrel::LocalHosts::Folder() / "accounts");
    std::cout << server.Address() << "\n" << server.account.keyX << " " << server.account.keyY << std::endl;
    while (true) {
        for (auto& line : server.TakeLines()) std::cout << line << std::endl;
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    }
}

int main(int count, char** arguments) try {
    std::vector<std::string> words(arguments + 1, arguments + count);
    if (words.size() == 3 && words[0] == "for-windows") return ServeWindows(ReadNumber(words[1]), words[2]);
    return Serve(words);
} catch (const std::exception& error) {
    std::cerr << error.what() << "\nUsage: content-server [PORT] [FOLDER] [PACKAGE.kvx]\n";
    return 1;
}
