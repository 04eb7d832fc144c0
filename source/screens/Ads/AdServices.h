// What a platform brings that has advertisements: a service that asks users for their consent, and one that shows
// advertisements. Desktops have neither; tests put scripted ones here. All waits end on the main thread.
#pragma once
#include "base/String.h"
#include "base/Task.h"

namespace Vantrel::Ads {

// What went wrong in one of the services.
struct ServiceError : Error {
    ServiceError(int errorCode, const std::string& message) : Error(message), code(errorCode) {}
    int code;
};

struct ConsentService : Owner {
    virtual Task<> Update() = 0;  // learns what the law of the place asks for
    virtual bool NeedsOptions() const = 0;
    virtual bool IsGiven() const = 0;  // or is not needed
    // Each ends when the user has closed the form; the first one also when there is none to show.
    virtual Task<> ShowRequiredForm() = 0;
    virtual Task<> ShowOptions() = 0;
};

// One that is ready to be shown. It goes with its last handle.
struct Advertisement : Owner {
    // Ends when it has been closed, or could not be shown.
    virtual Task<> Show(Action opened) = 0;
};

// None of its waits fails.
struct AdService : Owner {
    // Three networks stand behind the service, and each wants to be told of the consent in its own way.
    virtual void SetPersonalizedAds(int consent) = 0;
    virtual void SetMetadata(const String& key, bool value) = 0;
    virtual void SetCcpaStatus(bool consent) = 0;
    virtual Task<> Initialize() = 0;
    // Null when there is none to be had.
    virtual Task<Handle<Advertisement>> Load(String unit) = 0;
};

// To be put here before the start; none of them alone is of use.
struct Services {
    Handle<ConsentService> consent;
    Handle<AdService> ads;
    String unit;  // the place for advertisements that fill the screen, in the maker's account
};
inline Services& GetServices() {
    [[clang::no_destroy]] static Services services;
    return services;
}

}  // namespace Vantrel::Ads
