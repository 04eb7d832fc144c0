// The servers that the user plays on, in the user's order. Those of the maker come back at the next start when they have
// been removed.
#pragma once
#include "Json/Record.h"
#include "Reactivity/Dep.h"

namespace Vantrel::AppData {

struct CustomServer {
    RECORD(CustomServer,
        (String, address, Needed),
        (String, name, Needed),  // this and the description may be keys of texts
        (String, description, Optional),
        (String, bannerHash, Optional))
};

namespace CustomServers {

void Initialize();
Dep<Array<Shared<CustomServer>>> Value();  // a new array after each change

// As with Collections. An address may stand in the list twice.
void Add(Shared<CustomServer> server);
void Replace(int index, Shared<CustomServer> server);
void RemoveAt(int index);
void Move(int index, int direction);
Task<> Finish();

// What a server tells about itself, for each entry of this address.
void UpdateTitleAndDescription(const String& address, const String& title, const String& description);
void UpdateBannerHash(const String& address, const String& bannerHash);

}  // namespace CustomServers

}  // namespace Vantrel::AppData
