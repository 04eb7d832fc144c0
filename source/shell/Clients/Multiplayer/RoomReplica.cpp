#include "Clients/Multiplayer/RoomReplica.h"

#include <unordered_set>

#include "AppData/Blacklist.h"
#include "Clients/Multiplayer/RoomValues.h"
#include "Clients/ServiceClient.h"
#include "Core/Service/ServiceAuthenticate.h"
#include "Extensions/ArrayExtensions.h"
#include "Internationalization/TextKeys.h"
#include "Json/Json.h"
#include "Json/RecordTable.h"
#include "Json/Validator.h"
#include "Reactivity/ReactivityUtils.h"
#include "base/Limits.h"
#include "base/WallClock.h"
#include "crypto/Crypto.h"
#include "text/Characters.h"
#include "web/Uri.h"

namespace Vantrel::Clients::Multiplayer {

using Core::Service::ServiceAuthenticateMultiplayer;
using Extensions::Push, Extensions::Swap;

constexpr int64_t StatementLife = 24 * 60 * 60 * 1000;  // in milliseconds

template <class... Parts> [[noreturn]] static void Refuse(const Parts&... parts) { throw Error(Join(parts...).ToStd()); }

// ---- Construction ----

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

// ---- What members send ----

// A server may pass on whatever a member sends, at any time: values that only a later version knows, requests that have
// come too late, or nonsense. That must not end the stay of the others.

template <class E> static bool IsKnown(E value) { return DescribeEnumeration(value).Has(int32_t(value)); }
template <class E> static E KnownOr(E value, E otherwise) { return IsKnown(value) ? value : otherwise; }

struct EventName {
    RECORD(EventName, (String, type, Needed.PassedOn()))
};
RECORDS(EventName)

// Whether the event only passes on what a member has requested.
static bool IsPassedOn(std::string_view message) {
    constexpr std::string_view Names[] = {"addChatMessage", "addResult", "addSuggestion", "clearSuggestions", "removeSuggestion",
        "swapSuggestions", "updateAutoExit", "updateIsSuggestionsLocked", "updateLead", "updateLevel", "updateLevelOption",
        "updateMaster", "updateOptionValues", "updateStatus", "updateUserStatus"};
    auto event = Json::DeserializeOrDefault<EventName>(message);
    return event && !event->type.IsNull() && std::ranges::find(Names, event->type.View()) != std::end(Names);
}

void RoomReplica::Receive(std::string_view message) {
    try {
        Dispatch(message);
    } catch (const std::exception&) {
        if (!IsPassedOn(message)) throw;
        LogException(std::current_exception());
    }
}

void RoomReplica::Dispatch(std::string_view message) {
    auto event = Validator::Validate(Json::Deserialize<Event>(message));
    if (!hasUpdate_ && !event.As<UpdateEvent>()) return;
#define HANDLE_EVENT(row) HANDLE_EVENT_OF row
#define HANDLE_EVENT_OF(type, Kind) if (auto known = event.As<Kind>()) return On(*known);
    FOR_EACH(HANDLE_EVENT, ROOM_EVENTS)
}

// ---- Members ----

// The account service has signed a statement for each member. It is valid for this room of this server, and for a day.
Member RoomReplica::Admit(const Shared<RoomUser>& user) const {
    auto known = std::ranges::find(users_.Actual(), user, &Member::user);
    if (known != users_.Actual().end()) return *known;  // who stays for more than a day is still welcome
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

Profile RoomReplica::GetProfile(const String& id) const {
    auto* member = FindUser(id);
    return member ? member->profile : nullptr;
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
        bool hadScore = std::erase_if(scores, [&](auto& score) { return score->userId == id; }) > 0;
        return hadScore ? Shared(ScoreboardSection{section->title, section->icon, std::move(scores)}) : section;
    }));
    users_.SetActual(Extensions::Remove(users_.Actual(), index));
    AddChatMessage(SystemChatMessage{SystemChatMessage::Disconnected, profile});
}

// ---- Members' statuses ----

// A status that is impossible at this stage of the round counts as Waiting.
static UserStatus ValidStatusFor(UserStatus status, RoomStatus round) {
    bool fits = (round == RoomStatus::Preparing && (status == UserStatus::Ready || status == UserStatus::Skipped)) ||
                (round == RoomStatus::Playing && (status == UserStatus::Ready || status == UserStatus::Playing));
    return fits ? status : UserStatus::Waiting;
}

void RoomReplica::SetUserStatuses(const Array<Shared<UserStatusEntry>>& entries) {
    OrderedMap<String, UserStatus> statuses;
    for (auto& entry : entries) {
        if (!FindUser(entry->userId)) Refuse("Invalid user status: userId=", entry->userId);
        if (statuses.Has(entry->userId)) Refuse("Duplicated user status: userId=", entry->userId);
        statuses.Set(entry->userId, ValidStatusFor(entry->status, status_.Actual()));
    }
    if (statuses.Size() != users_.Actual().Size()) Refuse("Invalid user statuses: missing users");
    userStatuses_.SetActual(MakeMap(std::move(statuses)));
}

void RoomReplica::On(const UpdateUserStatusesEvent& event) { SetUserStatuses(event.userStatuses); }

void RoomReplica::On(const UpdateUserStatusEvent& event) {
    auto& [id, status] = *event.userStatus;
    if (!userStatuses_.Actual()->Has(id)) Refuse("Invalid user status: userId=", id);
    userStatuses_.SetActual(With(userStatuses_.Actual(), id, ValidStatusFor(status, status_.Actual())));
}

// ---- The room ----

// Returns null for an invalid level, and for one with an endless name, which the chat would show.
static Shared<Vil> LevelOrNull(const Shared<Vil>& level) {
    bool isLevel = Validator::IsValid(level) && Limits::ItemNameBytes.Allows(static_cast<int64_t>(level->name.View().size()));
    return isLevel ? level : nullptr;
}

void RoomReplica::On(const UpdateEvent& event) {
    allowOtherServers_ = event.allowOtherServers;
    reportUserOptions_ = event.reportUserOptions;
    users_.SetActual(Admit(event.users));
    titleText_.Set(event.title);
    status_.SetActual(KnownOr(event.status, RoomStatus::Preparing));
    master_.SetActual(GetProfile(event.master));
    lead_.SetActual(GetProfile(event.lead));
    SetOptions(event.options, event.optionValues);
    level_.SetActual(LevelOrNull(event.level));
    SetLevelOptions(event.levelOptions);
    autoExit_.SetActual(KnownOr(event.autoExit, AutoExit::Off));
    isSuggestionsLocked_.SetActual(event.isSuggestionsLocked);
    SetSuggestions(event.suggestions);
    scoreboardDescription_.Set(event.scoreboardDescription);
    SetSections(event.scoreboardSections);
    SetResults(event.results);
    SetUserStatuses(event.userStatuses);
    if (status_.Actual() != RoomStatus::Playing) currentRound_.Set(std::nullopt);
    hasUpdate_ = true;
}

void RoomReplica::On(const UpdateTitleEvent& event) { titleText_.Set(event.title); }

void RoomReplica::On(const UpdateStatusEvent& event) {
    RoomStatus status = KnownOr(event.status, RoomStatus::Preparing);
    status_.SetActual(status);
    if (status != RoomStatus::Playing) currentRound_.Set(std::nullopt);
    auto changeStatuses = [this](auto change) {
        auto statuses = *userStatuses_.Actual();
        for (auto& [id, status] : *userStatuses_.Actual()) statuses.Set(id, change(status));
        userStatuses_.SetActual(MakeMap(std::move(statuses)));
    };
    switch (status) {
        case RoomStatus::Selecting:
            changeStatuses([](UserStatus) { return UserStatus::Waiting; });
            return AddChatMessage(SystemChatMessage{SystemChatMessage::Selecting});
        case RoomStatus::Preparing: return AddChatMessage(SystemChatMessage{SystemChatMessage::Preparing});
        case RoomStatus::Playing:
            results_.Set(MakeMap<String, Shared<GameplayResult>>());
            changeStatuses([](UserStatus status) { return status == UserStatus::Skipped ? UserStatus::Waiting : status; });
            return AddChatMessage(SystemChatMessage{SystemChatMessage::Playing});
    }
}

void RoomReplica::On(const UpdateMasterEvent& event) {
    Profile master = GetProfile(event.master);
    master_.SetActual(master);
    if (master) AddChatMessage(SystemChatMessage{SystemChatMessage::Master, master});
}
void RoomReplica::On(const UpdateLeadEvent& event) {
    Profile lead = GetProfile(event.lead);
    lead_.SetActual(lead);
    if (lead) AddChatMessage(SystemChatMessage{SystemChatMessage::Lead, lead});
}

void RoomReplica::SetOptions(const Array<Shared<ServerForm>>& options, const String& values) {
    if (options.IsEmpty()) Refuse("Invalid options: length=0");
    options_.Set(options);
    SetOptionValues(values);
}
// If the values name none of the forms, the first one counts as chosen.
void RoomReplica::SetOptionValues(const String& text) {
    auto values = Web::ReadQuery(text.ViewOrEmpty());
    auto& forms = options_.Get();
    const String* type = values.Find("type");
    bool isKnown = type && std::ranges::any_of(forms, [&](auto& form) { return form->type == *type; });
    if (!isKnown) values.Set("type", forms[0]->type);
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
    auto level = LevelOrNull(event.level);
    level_.SetActual(level);
    levelOptions_.SetActual(MakeMap<int32_t, float>());
    if (level) AddChatMessage(SystemChatMessage{SystemChatMessage::Level, nullptr, level});
}

void RoomReplica::SetLevelOptions(const Array<Shared<LevelOptionEntry>>& entries) {
    OrderedMap<int32_t, float> options;
    for (auto& entry : entries) {
        if (!entry) continue;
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
    autoExit_.SetActual(KnownOr(event.autoExit, AutoExit::Off));
    AddChatMessage(SystemChatMessage{SystemChatMessage::AutoExit});
}

void RoomReplica::On(const StartRoundEvent& event) {
    if (!currentRound_.Get()) currentRound_.Set(RoundData{event.state, event.seed});  // the master may have asked twice
}

void RoomReplica::AddResult(OrderedMap<String, Shared<GameplayResult>>& results, const ResultEntry& entry) const {
    if (!FindUser(entry.userId)) return;  // the user has left right after the play
    GameplayResult result = *entry.result;
    result.grade = KnownOr(result.grade, Core::Grade::Pass);
    results.Set(entry.userId, result);
}
void RoomReplica::SetResults(const Array<Shared<ResultEntry>>& entries) {
    OrderedMap<String, Shared<GameplayResult>> results;
    for (auto& entry : entries) {
        if (Validator::IsValid(entry)) AddResult(results, *entry);
    }
    results_.Set(MakeMap(std::move(results)));
}
void RoomReplica::On(const AddResultEvent& event) {
    auto results = *results_.Get();
    AddResult(results, *event.result);
    results_.Set(MakeMap(std::move(results)));
}

// ---- Chat ----

void RoomReplica::AddChatMessage(ChatLine line) {
    chatMessages_.SetActual(WithLine(std::move(line), chatMessages_.Actual()));
}

// A server may send texts so long that their layout takes a second.
static Shared<ChatMessage> Shorten(const Shared<ChatMessage>& message) {
    constexpr int MostLetters = 1000;  // four times as many as can be typed here
    auto text = message.As<TextChatMessage>();
    if (!text) return message;
    return TextChatMessage({.userId = message->userId}, {Text::Shorten(text->value.View(), MostLetters)});
}

void RoomReplica::On(const AddChatMessageEvent& event) {
    auto& message = event.message;
    if (!message->userId.IsNull()) {
        Profile sender = GetProfile(message->userId);
        if (!sender) Refuse("User does not exist: userId=", message->userId);
        auto phrase = message.As<QuickChatMessage>();
        if (phrase && !IsKnown(phrase->value)) Refuse("Invalid phrase: ", ToText(phrase->value));
        return AddChatMessage(UserChatMessage{event.nonce, sender, Shorten(message)});
    }
    auto text = message.As<TextChatMessage>();
    if (!text) Refuse("Invalid message: ", ToText(message));
    AddChatMessage(RoomChatMessage{event.nonce, text->value});
}

// ---- Suggestions ----

void RoomReplica::On(const UpdateIsSuggestionsLockedEvent& event) { isSuggestionsLocked_.SetActual(event.isSuggestionsLocked); }

void RoomReplica::SetSuggestions(const Array<Shared<Suggestion>>& suggestions) {
    std::unordered_set<Shared<Suggestion>> known;
    std::vector<Shared<Suggestion>> all;
    for (auto& suggestion : suggestions) {
        if (Validator::IsValid(suggestion) && known.insert(suggestion).second) all.push_back(suggestion);
    }
    suggestions_.SetActual(std::move(all));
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
