// Screens to edit the user's own profile. Each reports the new value when it is confirmed; the caller has to send it.
#pragma once
#include "Core/Service/ServiceAccount.h"
#include "Routing/Steps.h"

namespace Vantrel::Routes {

using Avatar = Core::Service::ServiceEditAvatar::Request;

Handle<Routing::StepRoute<String>> EditName(String name);
Handle<Routing::StepRoute<Avatar>> EditAvatar(Shared<Core::Service::ServiceUserProfile> user);
Handle<Routing::StepRoute<String>> EditBanner(String bannerType);
Handle<Routing::StepRoute<String>> EditAboutMe(String aboutMe);

}  // namespace Vantrel::Routes
