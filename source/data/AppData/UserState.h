// Who is signed in to the account service. All of these are null while nobody is.
#pragma once
#include "Core/Service/ServiceUserProfile.h"
#include "Reactivity/Dep.h"

namespace Vantrel::AppData::UserState {

using Core::Service::ServiceUserInfo, Core::Service::ServiceUserProfile;

void Initialize();

Dep<String> Token();  // a secret: sent to the account service, and never logged or shown
Dep<Shared<ServiceUserInfo>> Info();
Dep<Shared<ServiceUserProfile>> Profile();

void Login(const String& token, Shared<ServiceUserInfo> userInfo);
// Ignored while nobody is signed in.
void Update(Shared<ServiceUserInfo> userInfo);
void Logout();

}  // namespace Vantrel::AppData::UserState
