// Submitting the result of a play. The server lists the forms that it offers, receives the replay with the answers to one of
// them, and then the files that it asks for.
#pragma once
#include "Core/ReplayItem.h"
#include "Core/Server/Paths.h"
#include "Core/Server/ServerForm.h"

namespace Vantrel::Core::Server {

struct ServerLevelResultInfo {
    struct Response {
        RECORD(Response, (Array<Shared<ServerForm>>, submits, Optional))  // null or empty: it takes no results
    };
    static String GetUrl() { return GetItemPath(ItemType::Level, "/result/info"); }
};

struct ServerSubmitLevelResult {
    struct Request {
        RECORD(Request,
            (Shared<ReplayItem>, replay, Needed),
            (String, values, Needed))  // ServerFormData::SerializedValues
    };
    struct Response {
        RECORD(Response,
            (String, key, Needed),
            (Array<String>, hashes, Needed))
    };
    static String GetUrl() { return GetItemPath(ItemType::Level, "/result/submit"); }
};

struct ServerUploadLevelResult {
    struct Response {
        RECORD(Response)
    };
    static String GetUrl() { return GetItemPath(ItemType::Level, "/result/upload"); }
};

}  // namespace Vantrel::Core::Server
