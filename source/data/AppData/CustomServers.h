// The user's servers, in the user's order. If the user removes one of the default servers, it comes back at the next start.
#pragma once
#include "Json/Record.h"
#include "Reactivity/Dep.h"

namespace Vantrel::AppData {

struct CustomServer {
    RECORD(CustomServer,
        (String, address, Needed),
        (String, name, Needed),  // this and the description may be text keys
        (String, description, Optional),
        (String, bannerHash, Optional))
};

namespace CustomServers {

void Initialize();
Dep<Array<Shared<CustomServer>>> Value();  // a new array after each change

// These work as in Collections.h. Several entries may have the same address.
void Add(Shared<CustomServer> server);
void Replace(int index, Shared<CustomServer> server);
void RemoveAt(int index);
void Move(int index, int direction);
Task<> Finish();

// Updates every entry of this address with what the server has told about itself.
void UpdateTitleAndDescription(const String& address, const String& title, const String& description);
void UpdateBannerHash(const String& address, const String& bannerHash);

}  // namespace CustomServers

}  // namespace Vantrel::AppData
