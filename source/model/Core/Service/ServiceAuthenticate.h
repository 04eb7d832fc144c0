// The calls by which the account service vouches for the user: to a server, to one of its rooms, and to a web page. It
// responds with a signed statement that is passed on as it is.
#pragma once
#include "Core/Service/ServiceUserProfile.h"

namespace Vantrel::Core::Service {

// What every statement holds.
struct ServiceAuthenticate {
    struct Response {
        RECORD(Response, (int64_t, time, Needed))  // of the statement, in milliseconds since 1970
        // Others refuse a statement whose time is far from theirs. This one is new: if its time is off, our clock is wrong.
        String GetValidationResult() const;
    };
};

struct ServiceAuthenticateServer {
    struct Request {
        RECORD(Request, (String, address, Needed))
    };
    static String GetUrl() { return "/user/authenticate/server"; }
};

struct ServiceAuthenticateExternal {
    struct Request {
        RECORD(Request, (String, url, Needed))
    };
    static String GetUrl() { return "/user/authenticate/external"; }
};

struct ServiceAuthenticateMultiplayer {
    struct Request {
        RECORD(Request,
            (String, address, Needed),
            (String, room, Needed))
    };
    static String GetUrl() { return "/user/authenticate/multiplayer"; }

    // The statement as the other players of the room receive it. They have to check its signature, address, room and time.
    struct Response {
        RECORD(Response,
            (String, type, Needed),
            (String, address, Needed),
            (String, room, Needed),
            (int64_t, time, Needed),
            (Shared<ServiceUserProfile>, userProfile, Needed))
        String GetValidationResult() const;
    };
};

}  // namespace Vantrel::Core::Service
