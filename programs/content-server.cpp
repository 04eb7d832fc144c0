// A server on this machine, for trying the client's window: it offers the sample game and much beside it, or a package file,
// and plays the maker's hosts too.
//   content-server [PORT] [PACKAGE.kvx]
// Then add the printed address as a server.
#include <charconv>
#include <iostream>
#include <thread>

#include "support/ContentServer.h"

int main(int count, char** arguments) {
    using namespace Vantrel::Testing;
    int port = 0;
    if (count > 1) std::from_chars(arguments[1], arguments[1] + strlen(arguments[1]), port);
    ContentServer server(count > 2 ? Content::FromPackage(arguments[2]) : Content::SampleServer(), port);
    server.hasMembers = true;
    std::cout << server.Address() << std::endl;
    while (true) {
        for (auto& line : server.TakeLines()) std::cout << line << std::endl;
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    }
}
