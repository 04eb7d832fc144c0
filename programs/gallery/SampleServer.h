// A server with the sample's content, which runs inside the gallery from the first use on and plays the maker's hosts too.
#pragma once
#include "Core/Service/ServiceUserProfile.h"
#include "support/ContentServer.h"

namespace Vantrel::Gallery {

Testing::ContentServer& OpenServer();

// From now on Ann uses the program.
Shared<Core::Service::ServiceUserProfile> SignIn();

}  // namespace Vantrel::Gallery
