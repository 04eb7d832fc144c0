// The sources that the user has: servers on the web, and collections of items on this device.
#pragma once
#include "Clients/ServerClient.h"
#include "Internationalization/Text.h"
#include "Routing/Steps.h"

namespace Vantrel::Routes {

enum class Sources { All, Servers, Collections };

// Asks for one of them, and is where they are added, changed and removed. The texts say what for.
Handle<Routing::StepRoute<Handle<Clients::ServerClient>>> SelectSource(
    Sources allowed, Handle<Draw::Texture> icon, I18n::DescribedI18n texts);

// Each reports what the user has made; those that edit do so when they are left.
Handle<Routing::StepRoute<String>> AddServerAddress();
Handle<Routing::StepRoute<String>> EditServerAddress(String address);

}  // namespace Vantrel::Routes
