// The sources that the user has: servers on the web, and collections of items on this device.
#pragma once
#include "Clients/ServerClient.h"
#include "Internationalization/Text.h"
#include "Routing/Steps.h"

namespace Vantrel::Routes {

enum class Sources { All, Servers, Collections };

// Asks the user for one of them. They are also added, edited and removed there. The texts say what the source is needed for.
Handle<Routing::StepRoute<Handle<Clients::ServerClient>>> SelectSource(
    Sources allowed, Handle<Draw::Texture> icon, I18n::DescribedI18n texts);

// Each reports the typed address; EditServerAddress does so when it is left.
Handle<Routing::StepRoute<String>> AddServerAddress();
Handle<Routing::StepRoute<String>> EditServerAddress(String address);

}  // namespace Vantrel::Routes
