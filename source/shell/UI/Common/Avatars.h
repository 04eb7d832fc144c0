// Users' avatars: a theme's picture, or a shape on a plate, each in the user's colours.
#pragma once
#include "Core/Service/ServiceUserProfile.h"
#include "Reactivity/Loader.h"
#include "UI/CompositeWidget.h"

namespace Vantrel::UI::Common {

using UserProfile = Shared<Core::Service::ServiceUserProfile>;

class UserAvatar : public CompositeWidget {
public:
    PROPERTY(Dep<UserProfile>, profile, Profile)
    PROPERTY(CancellationToken, token, Token)
    PROPERTY(bool, maskable, Maskable)

protected:
    Handle<Widget> Setup() override;
};

// The avatar of a user of whom only the handle is known; the profile is fetched. Without a profile, a plain icon is shown,
// or nothing if the player has blocked the user.
class UserAvatarByHandle : public CompositeWidget {
public:
    PROPERTY(Dep<bool>, isBlacklisted, IsBlacklisted)
    PROPERTY(Dep<String>, handle, Handle)
    PROPERTY(CancellationToken, token, Token)
    PROPERTY(bool, maskable, Maskable)

protected:
    Vantrel::Handle<Widget> Setup() override;

private:
    Task<> FetchProfile(CancellationToken run);

    std::optional<Loader> loader_;
    Ref<UserProfile> profile_;
};

}  // namespace Vantrel::UI::Common
