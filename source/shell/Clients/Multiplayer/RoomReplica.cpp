#include "Clients/Multiplayer/RoomReplica.h"

#include <unordered_set>

#include "AppData/Blacklist.h"
#include "Clients/Multiplayer/RoomValues.h"
#include "Clients/ServiceClient.h"
#include "Core/Service/ServiceAuthenticate.h"
#include "Extensions/ArrayExtensions.h"
#include "Internationalization/TextKeys.h"
#include "Json/Json.h"
#include "Json/Validator.h"
#include "Reactivity/ReactivityUtils.h"
#include "base/WallClock.h"
#include "crypto/Crypto.h"
#include "web/Uri.h"

namespace Vantrel::Clients::Multiplayer {

using Core::Service::ServiceAuthenticateMultiplayer;
using Extensions::Push, Extensions::Swap;

constexpr int64_t StatementLife = 24 * 60 * 60 * 1000;  // in milliseconds

template <class... Parts> [[noreturn]] static void Refuse(const Parts&... parts) { throw Error(Join(parts...).ToStd()); }

// ---- What is known at first, and how it is told ----

RoomReplica::RoomReplica(String ownId, String serverAddress, String roomName, const String& title)
    : userId(std::move(ownId)), address(std::move(serverAddress)), room(std::move(roomName)),
      optionValues_(MakeMap<String, String>()), levelOptions_(MakeMap<int32_t, float>()),
      suggestions_(Empty<Shared<Suggestion>>()), users_(Empty<Member>()),
      userStatuses_(MakeMap<String, UserStatus>({{userId, UserStatus::Waiting}})), chatMessages_(Empty<ChatLine>()),
      reportUserOptions_(Empty<Shared<ServerForm>>()), titleText_(title), options_(Empty<Shared<ServerForm>>()),
      results_(MakeMap<String, Shared<GameplayResult>>()), scoreboardSections_(Empty<Shared<ScoreboardSection>>()) {
    BuildWithin([this] {
        title_ = Computed(titleText_, [](const String& text) { return I18n::Text(text); });
        Watch(Lifecycle::LifecycleSystem::Time(), [this] {
            auto expire = [](auto&... states) { (states.Expire(), ...); };
            expire(status_, master_, lead_, optionValues_, level_, levelOptions_, autoExit_, isSuggestionsLocked_, suggestions_,
                users_, userStatuses_, chatMessages_);
        });
    });
}

void RoomReplica::Receive(std::string_view message) {
    auto event = Validator::Validate(Json::Deserialize<Event>(message));
    if (!hasUpdate_ && !event.As<UpdateEvent>()) return;
#define HANDLE_EVENT(row) HANDLE_EVENT_OF row
#define HANDLE_EVENT_OF(type, Kind) if (auto known = event.As<Kind>()) return On(*known);
    FOR_EACH(HANDLE_EVENT, ROOM_EVENTS)
}

// ---- Members ----

// The account service vouches for each member, for this room of this server, and anew every day.
Member RoomReplica::Admit(const Shared<RoomUser>& user) const {
    auto bytes = Crypto::FromBase64(user->authentication.View()), signature = Crypto::FromBase64(user->signature.View());
    if (!bytes || !signature || !ServiceClient::Verify(*bytes, *signature)) {
        Refuse("Invalid signature: authentication=", user->authentication, " signature=", user->signature);
    }
    auto statement = Validator::Validate(Json::Deserialize<ServiceAuthenticateMultiplayer::Response>(*bytes));
    if (statement->address != address) {
        Refuse("Address mismatch: expected=", address, " actual=", statement->address);
    }
    if (statement->room != room) Refuse("Room mismatch: expected=", room, " actual=", statement->room);
    if (statement->time < WallClock::UnixMilliseconds() - StatementLife) Refuse("Expired: time=", ToText(statement->time));
    return {user, statement->userProfile};
}

Array<Member> RoomReplica::Admit(const Array<Shared<RoomUser>>& users) const {
    std::unordered_set<String> ids;
    auto members = Extensions::Map(users, [&](const Shared<RoomUser>& user) {
        Member member = Admit(user);
        if (!ids.insert(member.profile->id).second) Refuse("Duplicated user: id=", member.profile->id);
        return member;
    });
    if (!ids.contains(userId)) Refuse("Missing self: id=", userId);
    return members;
}

const Member* RoomReplica::FindUser(const String& id) const {
    auto& users = users_.Actual().Items();
    auto found = std::ranges::find_if(users, [&](const Member& member) { return member.profile->id == id; });
    return found == users.end() ? nullptr : &*found;
}

Profile RoomReplica::GetProfile(const String& id, std::string_view refusal) const {
    if (id.IsNull()) return nullptr;
    if (auto* member = FindUser(id)) return member->profile;
    Refuse(refusal, id);
}

bool RoomReplica::IsHidden(const Profile& profile) const {
    return !IsOwn(profile) && AppData::Blacklist::Has(profile->handle);
}
String RoomReplica::ToFullName(const Profile& profile) const { return IsHidden(profile) ? "-" : profile->FullName(); }

void RoomReplica::On(const UpdateUsersEvent& event) { users_.SetActual(Admit(event.users)); }

void RoomReplica::On(const AddUserEvent& event) {
    Member member = Admit(event.user);
    String id = member.profile->id;
    if (FindUser(id)) Refuse("User already exists: user=", ToText(event.user));
    users_.SetActual(Push(users_.Actual(), member));
    userStatuses_.SetActual(With(userStatuses_.Actual(), id, UserStatus::Waiting));
    AddChatMessage(SystemChatMessage{SystemChatMessage::Connected, member.profile});
}

void RoomReplica::On(const RemoveUserEvent& event) {
    auto& users = users_.Actual();
    auto place = std::ranges::find(users, event.user, &Member::user);
    if (place == users.end()) Refuse("User does not exist: user=", ToText(event.user));
    Profile profile = place->profile;
    int index = static_cast<int>(place - users.begin());
    String id = profile->id;
    if (id == userId) Refuse("Cannot remove self: id=", id);

    for (auto* role : {&master_, &lead_}) {
        if (role->Actual() && role->Actual()->id == id) role->SetActual(nullptr);
    }
    results_.Set(Without(results_.Value(), id));
    userStatuses_.SetActual(Without(userStatuses_.Actual(), id));
    scoreboardSections_.Set(Extensions::Map(scoreboardSections_.Value(), [&](const Shared<ScoreboardSection>& section) {
        std::vector<Shared<ScoreEntry>> scores = section->scores.Items();
        bool isConcerned = std::erase_if(scores, [&](auto& score) { return score->userId == id; }) > 0;
        return isConcerned ? Shared(ScoreboardSection{section->title, section->icon, std::move(scores)}) : section;
    }));
    users_.SetActual(Extensions::Remove(users_.Actual(), index));
    AddChatMessage(SystemChatMessage{SystemChatMessage::Disconnected, profile});
}

// ---- How far each member is ----

static bool IsValid(UserStatus status, RoomStatus roomStatus) {
    switch (roomStatus) {
        case RoomStatus::Selecting: return status == UserStatus::Waiting;
        case RoomStatus::Preparing: return status != UserStatus::Playing;
        case RoomStatus::Playing: return status != UserStatus::Skipped;
    }
    Refuse("Invalid room status: status=", ToText(roomStatus));
}

void RoomReplica::SetUserStatuses(const Array<Shared<UserStatusEntry>>& entries) {
    OrderedMap<String, UserStatus> statuses;
    for (auto& entry : entries) {
        if (!FindUser(entry->userId)) Refuse("Invalid user status: userId=", entry->userId);
        if (!IsValid(entry->status, status_.Actual())) Refuse("Invalid user status: status=", ToText(entry->status));
        if (statuses.Has(entry->userId)) Refuse("Duplicated user status: userId=", entry->userId);
        statuses.Set(entry->userId, entry->status);
    }
    if (statuses.Size() != users_.Actual().Size()) Refuse("Invalid user statuses: missing users");
    userStatuses_.SetActual(MakeMap(std::move(statuses)));
}

void RoomReplica::On(const UpdateUserStatusesEvent& event) { SetUserStatuses(event.userStatuses); }

void RoomReplica::On(const UpdateUserStatusEvent& event) {
    auto& [id, status] = *event.userStatus;
    if (!userStatuses_.Actual()->Has(id)) Refuse("Invalid user status: userId=", id);
    if (!IsValid(status, status_.Actual())) Refuse("Invalid user status: status=", ToText(status));
    userStatuses_.SetActual(With(userStatuses_.Actual(), id, status));
}

// ---- The room ----

// The lead may send any number, and each play would stumble over one that stands for nothing.
static Core::AutoExit KnownOrOff(Core::AutoExit aim) {
    return DescribeEnumeration(aim).Has(int32_t(aim)) ? aim : Core::AutoExit::Off;
}

void RoomReplica::On(const UpdateEvent& event) {
    allowOtherServers_ = event.allowOtherServers;
    reportUserOptions_ = event.reportUserOptions;
    users_.SetActual(Admit(event.users));
    titleText_.Set(event.title);
    status_.SetActual(event.status);
    master_.SetActual(GetProfile(event.master, "Invalid master: master="));
    lead_.SetActual(GetProfile(event.lead, "Invalid lead: lead="));
    SetOptions(event.options, event.optionValues);
    if (!event.level && event.status != RoomStatus::Selecting) Refuse("Invalid level: null");
    level_.SetActual(event.level);
    SetLevelOptions(event.levelOptions);
    autoExit_.SetActual(KnownOrOff(event.autoExit));
    isSuggestionsLocked_.SetActual(event.isSuggestionsLocked);
    SetSuggestions(event.suggestions);
    scoreboardDescription_.Set(event.scoreboardDescription);
    SetSections(event.scoreboardSections);
    SetResults(event.results);
    SetUserStatuses(event.userStatuses);
    if (event.status != RoomStatus::Playing) currentRound_.Set(std::nullopt);
    hasUpdate_ = true;
}

void RoomReplica::On(const UpdateTitleEvent& event) { titleText_.Set(event.title); }

void RoomReplica::On(const UpdateStatusEvent& event) {
    if (event.status != RoomStatus::Selecting && !level_.Actual()) {
        Refuse("Invalid status without level: status=", ToText(event.status));
    }
    status_.SetActual(event.status);
    if (event.status != RoomStatus::Playing) currentRound_.Set(std::nullopt);
    auto changeUsers = [this](auto change) {
        auto statuses = *userStatuses_.Actual();
        for (auto& [id, status] : *userStatuses_.Actual()) statuses.Set(id, change(status));
        userStatuses_.SetActual(MakeMap(std::move(statuses)));
    };
    switch (event.status) {
        case RoomStatus::Selecting:
            changeUsers([](UserStatus) { return UserStatus::Waiting; });
            return AddChatMessage(SystemChatMessage{SystemChatMessage::Selecting});
        case RoomStatus::Preparing: return AddChatMessage(SystemChatMessage{SystemChatMessage::Preparing});
        case RoomStatus::Playing:
            results_.Set(MakeMap<String, Shared<GameplayResult>>());
            changeUsers([](UserStatus status) { return status == UserStatus::Skipped ? UserStatus::Waiting : status; });
            return AddChatMessage(SystemChatMessage{SystemChatMessage::Playing});
    }
}

void RoomReplica::On(const UpdateMasterEvent& event) {
    Profile master = GetProfile(event.master, "Invalid master: master=");
    master_.SetActual(master);
    if (master) AddChatMessage(SystemChatMessage{SystemChatMessage::Master, master});
}
void RoomReplica::On(const UpdateLeadEvent& event) {
    Profile lead = GetProfile(event.lead, "Invalid lead: lead=");
    lead_.SetActual(lead);
    if (lead) AddChatMessage(SystemChatMessage{SystemChatMessage::Lead, lead});
}

void RoomReplica::SetOptions(const Array<Shared<ServerForm>>& options, const String& values) {
    if (options.IsEmpty()) Refuse("Invalid options: length=0");
    options_.Set(options);
    SetOptionValues(values);
}
void RoomReplica::SetOptionValues(const String& text) {
    auto values = Web::ReadQuery(text);
    const String* type = values.Find("type");
    if (!type) Refuse("Invalid option values: missing type");
    bool isKnown = std::ranges::any_of(options_.Get(), [&](auto& form) { return form->type == *type; });
    if (!isKnown) Refuse("Invalid option values: type=", *type);
    optionValues_.SetActual(MakeMap(std::move(values)));
}
void RoomReplica::On(const UpdateOptionsEvent& event) {
    SetOptions(event.options, event.optionValues);
    AddChatMessage(SystemChatMessage{SystemChatMessage::Options});
}
void RoomReplica::On(const UpdateOptionValuesEvent& event) {
    SetOptionValues(event.optionValues);
    AddChatMessage(SystemChatMessage{SystemChatMessage::Options});
}

// ---- The round ----

void RoomReplica::CheckSelecting(std::string_view refusal) const {
    if (status_.Actual() != RoomStatus::Selecting) Refuse(refusal);
}

void RoomReplica::On(const UpdateLevelEvent& event) {
    CheckSelecting("Cannot change level");
    level_.SetActual(event.level);
    levelOptions_.SetActual(MakeMap<int32_t, float>());
    if (event.level) AddChatMessage(SystemChatMessage{SystemChatMessage::Level, nullptr, event.level});
}

void RoomReplica::SetLevelOptions(const Array<Shared<LevelOptionEntry>>& entries) {
    OrderedMap<int32_t, float> options;
    for (auto& entry : entries) {
        if (options.Has(entry->index)) Refuse("Duplicated level option: levelOption=", ToText(entry));
        options.Set(entry->index, entry->value);
    }
    levelOptions_.SetActual(MakeMap(std::move(options)));
}
void RoomReplica::On(const UpdateLevelOptionsEvent& event) {
    CheckSelecting("Cannot change level options");
    SetLevelOptions(event.levelOptions);
    AddChatMessage(SystemChatMessage{SystemChatMessage::LevelOptions});
}
void RoomReplica::On(const UpdateLevelOptionEvent& event) {
    CheckSelecting("Cannot change level option");
    levelOptions_.SetActual(With(levelOptions_.Actual(), event.levelOption->index, event.levelOption->value));
    AddChatMessage(SystemChatMessage{SystemChatMessage::LevelOptions});
}

void RoomReplica::On(const UpdateAutoExitEvent& event) {
    CheckSelecting("Cannot change auto exit");
    autoExit_.SetActual(KnownOrOff(event.autoExit));
    AddChatMessage(SystemChatMessage{SystemChatMessage::AutoExit});
}

void RoomReplica::On(const StartRoundEvent& event) {
    if (currentRound_.Get()) Refuse("Round already started");
    currentRound_.Set(RoundData{event.state, event.seed});
}

void RoomReplica::AddResult(OrderedMap<String, Shared<GameplayResult>>& results, const ResultEntry& entry) const {
    if (!FindUser(entry.userId)) Refuse("Result user does not exist: userId=", entry.userId);
    if (results.Has(entry.userId)) Refuse("Duplicated result user: userId=", entry.userId);
    results.Set(entry.userId, entry.result);
}
void RoomReplica::SetResults(const Array<Shared<ResultEntry>>& entries) {
    OrderedMap<String, Shared<GameplayResult>> results;
    for (auto& entry : entries) AddResult(results, *entry);
    results_.Set(MakeMap(std::move(results)));
}
void RoomReplica::On(const AddResultEvent& event) {
    auto results = *results_.Get();
    AddResult(results, *event.result);
    results_.Set(MakeMap(std::move(results)));
}

// ---- Chat ----

void RoomReplica::AddChatMessage(ChatLine line) { chatMessages_.SetActual(Put(std::move(line), chatMessages_.Actual())); }

void RoomReplica::On(const AddChatMessageEvent& event) {
    auto& message = event.message;
    if (!message->userId.IsNull()) {
        Profile sender = GetProfile(message->userId, "User does not exist: userId=");
        // A phrase that only a later version has, or none at all: members send what they like.
        auto phrase = message.As<QuickChatMessage>();
        if (phrase && !DescribeEnumeration(phrase->value).Has(int32_t(phrase->value))) return;
        return AddChatMessage(UserChatMessage{event.nonce, sender, message});
    }
    auto text = message.As<TextChatMessage>();
    if (!text) Refuse("Invalid message: ", ToText(message));
    AddChatMessage(RoomChatMessage{event.nonce, text->value});
}

// ---- Suggestions ----

void RoomReplica::On(const UpdateIsSuggestionsLockedEvent& event) { isSuggestionsLocked_.SetActual(event.isSuggestionsLocked); }

void RoomReplica::SetSuggestions(const Array<Shared<Suggestion>>& suggestions) {
    std::unordered_set<Shared<Suggestion>> known;
    for (auto& suggestion : suggestions) {
        if (!known.insert(suggestion).second) Refuse("Duplicated suggestion: suggestion=", ToText(suggestion));
    }
    suggestions_.SetActual(suggestions);
}
void RoomReplica::On(const UpdateSuggestionsEvent& event) { SetSuggestions(event.suggestions); }

void RoomReplica::On(const AddSuggestionEvent& event) {
    auto& suggestions = suggestions_.Actual();
    if (IndexOf(suggestions, event.suggestion) >= 0) {
        Refuse("Suggestion already exists: suggestion=", ToText(event.suggestion));
    }
    suggestions_.SetActual(Push(suggestions, event.suggestion));
}

int RoomReplica::FindSuggestion(const Shared<Suggestion>& suggestion) const {
    int index = IndexOf(suggestions_.Actual(), suggestion);
    if (index < 0) Refuse("Suggestion does not exist: suggestion=", ToText(suggestion));
    return index;
}
void RoomReplica::On(const RemoveSuggestionEvent& event) {
    suggestions_.SetActual(Extensions::Remove(suggestions_.Actual(), FindSuggestion(event.suggestion)));
}
void RoomReplica::On(const SwapSuggestionsEvent& event) {
    int a = FindSuggestion(event.suggestionA), b = FindSuggestion(event.suggestionB);
    suggestions_.SetActual(Swap(suggestions_.Actual(), a, b));
}
void RoomReplica::On(const ClearSuggestionsEvent&) { suggestions_.SetActual(Empty<Shared<Suggestion>>()); }

}  // namespace Vantrel::Clients::Multiplayer
