// Where users change what others see of them. Each reports the new value when it is confirmed; nothing is sent from here.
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
