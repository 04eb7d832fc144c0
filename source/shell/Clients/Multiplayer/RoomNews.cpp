// What draws attention to a room's tabs: a line with the latest news, and tab buttons that flash when something on their
// tab has changed. The Play tab's button keeps flashing as long as the others wait for this player.
#include "Clients/Multiplayer/RoundMultiplayerClient.h"
#include "I18n/Routes.h"
#include "Timing/Easing.h"

namespace Vantrel::Clients::Multiplayer {

static const auto& Texts = I18n::Routes.Server.Multiplayer.Chat;

I18n::PlainText GetText(QuickChatMessageType phrase) {
    switch (phrase) {
        case QuickChatMessageType::Hello: return Texts.Quick.Hello.Text;
        case QuickChatMessageType::Glhf: return Texts.Quick.Glhf.Text;
        case QuickChatMessageType::Gg: return Texts.Quick.Gg.Text;
        case QuickChatMessageType::Ns: return Texts.Quick.Ns.Text;
        case QuickChatMessageType::Ty: return Texts.Quick.Ty.Text;
    }
    throw Error(Join("Invalid value: value=", ToText(phrase)).ToStd());
}

Dep<String> RoundMultiplayerClient::GetText(const SystemChatMessage& message) const {
    auto name = [&] { return ToFullName(message.profile); };
    switch (message.kind) {
        case SystemChatMessage::Selecting: return Texts.System.Selecting;
        case SystemChatMessage::Preparing: return Texts.System.Preparing;
        case SystemChatMessage::Playing: return Texts.System.Playing;
        case SystemChatMessage::Master: return Texts.System.Master(name());
        case SystemChatMessage::Lead: return Texts.System.Lead(name());
        case SystemChatMessage::Options: return Texts.System.Options;
        case SystemChatMessage::Level: return Texts.Overlay.Level;
        case SystemChatMessage::LevelOptions: return Texts.System.LevelOptions;
        case SystemChatMessage::AutoExit: return Texts.System.AutoExit;
        case SystemChatMessage::Connected:
            return message.profile ? Dep<String>(Texts.System.Connected.Other(name())) : Texts.System.Connected.Self;
        case SystemChatMessage::Disconnected: return Texts.System.Disconnected(name());
    }
    std::unreachable();
}

// Returns null for a message of a blocked user.
String RoundMultiplayerClient::GetNews(const ChatLine& line) const {
    if (auto* system = std::get_if<SystemChatMessage>(&line)) return GetText(*system).Value();
    if (auto* room = std::get_if<RoomChatMessage>(&line)) return Texts.Overlay.Room(room->value).Value();
    auto& said = std::get<UserChatMessage>(line);
    if (IsHidden(said.profile)) return nullptr;
    auto quick = said.message.As<QuickChatMessage>();
    String words = quick ? Multiplayer::GetText(quick->value).Value() : said.message.As<TextChatMessage>()->value;
    return Texts.Overlay.User(said.profile->FullName(), words).Value();
}

void RoundMultiplayerClient::Announce(const ChatLine& line) {
    String text = GetNews(line);
    if (!text.IsNull()) news_.Set({Lifecycle::LifecycleSystem::Time().Get(), text});
}

// The player's own words are announced when they are sent. Until their copy arrives, others may have said something.
void RoundMultiplayerClient::AddChatMessage(ChatLine line) {
    auto* said = std::get_if<UserChatMessage>(&line);
    if (!said || !IsOwn(said->profile)) Announce(line);
    RoomReplica::AddChatMessage(std::move(line));
}

// Whether the round cannot go on without this player.
bool RoundMultiplayerClient::IsAwaited() const {
    switch (Status().Get()) {
        case RoomStatus::Selecting: return IsOwn(Lead().Get());
        case RoomStatus::Preparing: {
            auto* ownStatus = UserStatuses().Get()->Find(userId);
            return IsOwn(Master().Get()) || !ownStatus || *ownStatus == UserStatus::Waiting;
        }
        case RoomStatus::Playing: return IsOwn(Master().Get());
    }
    return false;  // never reached: RoomReplica replaces unknown statuses
}

Routing::PerTab<Dep<float>> RoundMultiplayerClient::MakeHighlights() {
    const Routing::PerTab<Deps> watched{{
        {Level(), LevelOptions(), GetAutoExit()},
        {ChatMessages()},
        {IsSuggestionsLocked(), Suggestions()},
        {ScoreboardDescription(), ScoreboardSections(), Results()},
        {Master(), Lead(), Options(), OptionValues(), Users()},
    }};
    const auto& time = Lifecycle::LifecycleSystem::Time();
    Routing::PerTab<Dep<float>> highlights;
    for (size_t i = 0; i < watched.size(); ++i) {
        auto changeTime = std::make_shared<double>(-std::numeric_limits<double>::infinity());
        Watch(watched[i], [=] { *changeTime = time.Get(); });
        highlights[i] = Computed(time, [=](double now) {
            constexpr double Duration = 0.2;
            return 1 - Animation::Easing::OutCubic(static_cast<float>(std::min((now - *changeTime) / Duration, 1.0)));
        });
    }
    auto& play = highlights[static_cast<size_t>(Routing::RoomTab::Play)];
    play = Computed({time, play, Status(), Lead(), Master(), UserStatuses()}, [=, this, flash = play] {
        double pulse = (std::sin(4 * std::numbers::pi * std::fmod(time.Get(), 0.5)) + 1) / 2;
        return IsAwaited() ? std::max(flash.Get(), static_cast<float>(pulse)) : flash.Get();
    });
    return highlights;
}

}  // namespace Vantrel::Clients::Multiplayer
