// A server with the sample content, which runs inside the gallery from the first call on. It also stands in for the maker's
// hosts.
#pragma once
#include "Core/Service/ServiceUserProfile.h"
#include "support/ContentServer.h"

namespace Vantrel::Gallery {

Testing::ContentServer& OpenServer();

// Signs in Ann.
Shared<Core::Service::ServiceUserProfile> SignIn();

}  // namespace Vantrel::Gallery
