// Records how the program is used: by whom, in which language, and what is opened. The record only exists in this run's
// memory; nothing is sent.
#pragma once
#include <deque>

#include "Clients/ServerClient.h"

namespace Vantrel::Analytics {

struct Event {
    String name;
    std::vector<std::pair<String, String>> parameters;  // values may be null
};

struct Recorded {
    String userId;  // null while nobody is signed in
    OrderedMap<String, String> properties;
    std::deque<Event> events;  // the latest 100
};

namespace AnalyticsSystem {

// Call this after the settings and the signed-in user have been loaded.
void Initialize();
const Recorded& GetRecorded();

// A screen was opened: for a source of items (null for none), or for one kind of its items.
void LogViewServerRouteEvent(const String& route, const Handle<Clients::ServerClient>& client);
void LogViewServerItemRouteEvent(const String& route, const Handle<Clients::ServerClient>& client, Core::ItemType itemType);

// A runtime, such as "LevelPlay", begins and ends.
void LogLevelStartEvent(const String& runtime);
void LogLevelEndEvent(const String& runtime);

// The user has signed in with this provider, for the first time or again.
void LogSignUpEvent(const String& provider);
void LogLoginEvent(const String& provider);

}  // namespace AnalyticsSystem

}  // namespace Vantrel::Analytics
