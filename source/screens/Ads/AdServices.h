// The services of a platform that has advertisements: one asks users for their consent, the other shows advertisements.
// Desktops have neither; tests put scripted ones here. All tasks end on the main thread.
#pragma once
#include "base/String.h"
#include "base/Task.h"

namespace Vantrel::Ads {

// An error of one of the services.
struct ServiceError : Error {
    ServiceError(int errorCode, const std::string& message) : Error(message), code(errorCode) {}
    int code;
};

struct ConsentService : Owner {
    virtual Task<> Update() = 0;  // finds out what the local law requires
    virtual bool NeedsOptions() const = 0;
    virtual bool IsGiven() const = 0;  // or is not needed
    // Each ends when the user has closed the form; ShowRequiredForm also if there is none to show.
    virtual Task<> ShowRequiredForm() = 0;
    virtual Task<> ShowOptions() = 0;
};

// An advertisement that is ready to be shown. It is discarded with its last handle.
struct Advertisement : Owner {
    // Ends when it has been closed, or could not be shown.
    virtual Task<> Show(Action opened) = 0;
};

// None of its tasks fails.
struct AdService : Owner {
    // The service uses three networks, and each has to be told of the consent in its own way.
    virtual void SetPersonalizedAds(int consent) = 0;
    virtual void SetMetadata(const String& key, bool value) = 0;
    virtual void SetCcpaStatus(bool consent) = 0;
    virtual Task<> Initialize() = 0;
    // Null if there is none.
    virtual Task<Handle<Advertisement>> Load(String unit) = 0;
};

// To be set before the program's start. All are needed together.
struct Services {
    Handle<ConsentService> consent;
    Handle<AdService> ads;
    String unit;  // the id, in the maker's account, for advertisements that fill the screen
};
inline Services& GetServices() {
    [[clang::no_destroy]] static Services services;
    return services;
}

}  // namespace Vantrel::Ads
