// What a server answers to a login.
#pragma once
#include "Json/Record.h"

namespace Vantrel::Core::Server {

struct ServerAuthenticate {
    struct Response {
        RECORD(Response,
            (String, session, Needed),
            (int64_t, expiration, Needed))  // in milliseconds since 1970
    };
    static String GetUrl() { return "/vantrel/authenticate"; }
};

}  // namespace Vantrel::Core::Server
