// A server on this machine, for trying the client's window: it offers the sample game and much beside it, or a package file,
// and plays the maker's hosts too.
//   content-server [PORT [FOLDER [PACKAGE.kvx]]]
// It prints its address, which can be added as a server, and the key of its account service. Accounts, comments and the like
// outlive it in the folder.
#include <charconv>
#include <iostream>
#include <thread>

#include "support/ContentServer.h"

int main(int count, char** arguments) {
    using namespace Vantrel::Testing;
    int port = 0;
    if (count > 1) std::from_chars(arguments[1], arguments[1] + strlen(arguments[1]), port);
    ContentServer server(count > 3 ? Content::FromPackage(arguments[3]) : Content::SampleServer(), port);
    server.hasMembers = true;
    if (count > 2) server.KeepIn(arguments[2]);
    std::cout << server.Address() << "\n" << server.account.keyX << " " << server.account.keyY << std::endl;
    while (true) {
        for (auto& line : server.TakeLines()) std::cout << line << std::endl;
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    }
}
