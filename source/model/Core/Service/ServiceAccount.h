// The calls by which the user signs in to the account service and edits the account. Each has the path and the body of its
// request; the edits are answered with the new ServiceUserInfo.
#pragma once
#include "Core/Service/ServiceUserProfile.h"

namespace Vantrel::Core::Service {

struct ServiceLogin {
    struct Request {
        RECORD(Request,
            (String, code, Needed),      // from the link with which the browser came back
            (String, verifier, Needed))  // proves that the sign-in was begun here
    };
    static String GetUrl(const String& provider) { return Join("/user/login/", provider); }

    struct Response {
        RECORD_WITH_KINDS(Response)
    };
    struct SuccessResponse : Response {
        RECORD_KIND(SuccessResponse,
            (bool, created, Needed),  // the account is new
            (String, token, Needed),
            (Shared<ServiceUserInfo>, userInfo, Needed))
    };
    struct BannedResponse : Response {
        RECORD_KIND(BannedResponse)
    };
    struct DeletedResponse : Response {
        RECORD_KIND(DeletedResponse)
    };
};

// The response is the profile of the user who has signed out.
struct ServiceLogout {
    struct Request {
        RECORD(Request)
    };
    static String GetUrl() { return "/user/logout"; }
};

struct ServiceDelete {
    struct Request {
        RECORD(Request)
    };
    struct Response {
        RECORD(Response)
    };
    static String GetUrl() { return "/user/delete"; }
};

struct ServiceEditName {
    struct Request {
        RECORD(Request, (String, name, Needed))
    };
    static String GetUrl() { return "/user/edit/name"; }
};

// The members are those of the profile.
struct ServiceEditAvatar {
    struct Request {
        RECORD(Request,
            (String, avatarType, Needed),
            (String, avatarForegroundType, Needed),
            (String, avatarForegroundColor, Needed),
            (String, avatarBackgroundType, Needed),
            (String, avatarBackgroundColor, Needed))
    };
    static String GetUrl() { return "/user/edit/avatar"; }
};

struct ServiceEditBanner {
    struct Request {
        RECORD(Request, (String, bannerType, Needed))
    };
    static String GetUrl() { return "/user/edit/banner"; }
};

struct ServiceEditAboutMe {
    struct Request {
        RECORD(Request, (String, aboutMe, Needed))
    };
    static String GetUrl() { return "/user/edit/aboutMe"; }
};

struct ServiceEditFavorites {
    struct Request {
        RECORD(Request, (Array<String>, favorites, Needed))
    };
    static String GetUrl() { return "/user/edit/favorites"; }
};

}  // namespace Vantrel::Core::Service
