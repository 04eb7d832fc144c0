// The chat of a room, with its events, the newest on top. Phrases are sent with one tap; a button switches to the keyboard.
#include "AppData/Blacklist.h"
#include "Assets/Assets.h"
#include "I18n/Routes.h"
#include "Internationalization/TextKeys.h"
#include "Rooms/TabScreen.h"
#include "Routing/Layout.h"
#include "UI/Common/Avatars.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Images.h"
#include "UI/Common/RichTxtV.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/TextInputs.h"

namespace Vantrel::Routes {
namespace {

using namespace Clients::Multiplayer;
using namespace UI::Common;

const auto& Texts = I18n::Routes.Server.Multiplayer.Chat;

struct ChatRoute final : Routing::Form<TabScreen> {
    Ref<bool> showsPhrases{true};  // otherwise a text field is shown
    Ref<String> typed{String("")};
    Handle<TxtInput> field;

    explicit ChatRoute(Room joined) : Form(std::move(joined)) {}

    Handle<Draw::Texture> MenuIcon() override { return Assets::Chat; }

    Task<Routing::RouteContent> Setup() override {
        ShowConnection();
        ForgetTip();
        Watch(room->ChatMessages(), [this](const Array<ChatLine>& lines) {
            std::unordered_set<Core::Vil> named;
            for (auto& line : lines) {
                if (auto* news = std::get_if<SystemChatMessage>(&line); news && news->level) named.insert(*news->level);
            }
            ForgetLevelsBut(named);
        });
        OnReactivated([this] {
            FocusField();
            FetchMissingLevels();
        });
        Watch(layout->isLoading, [this] { FocusField(); });  // when the connection is there again
        auto input = Computed(showsPhrases, [this](bool now) { return now ? MakePhrases() : MakeInput(); });
        auto lines = Computed({AppData::Blacklist::Value(), room->ChatMessages()}, [this] {
            std::vector<Handle<UI::Widget>> rows;
            for (auto& line : room->ChatMessages().Get()) {
                rows.push_back(std::visit([this](auto& kind) { return MakeLine(kind); }, line));
            }
            return UI::Widgets(std::move(rows));
        });
        co_return Widgets({
            New<Cols>()->Height(60)->Gap(10)->Children({
                New<ImgBtn>()->Icon(Assets::Keyboard.Get())->OnClick([this] {
                    showsPhrases.Set(!showsPhrases.Get());
                    FocusField();
                }),
                New<Cols>()->Gap(10)->ChildrenReactive(input),
            }),
            New<Rows>()->PreferredHeight()->Gap(20)->ChildrenReactive(lines),
        });
    }

    // ---- Sending messages ----

    UI::Widgets MakePhrases() {
        using enum QuickChatMessageType;
        const auto& texts = Texts.Quick;
        auto say = [room = room](QuickChatMessageType phrase, const I18n::PlainText& title) {
            auto send = [=] { room->SendAddChatMessage(QuickChatMessage({.userId = room->userId}, {phrase})); };
            // Small margins, so that all five fit into an upright window.
            return New<Btn>()->OnClick(send)->Children({New<Lbl>()->Text(title)->Margin(5, 10)});
        };
        return {say(Hello, texts.Hello.Title), say(Glhf, texts.Glhf.Title), say(Gg, texts.Gg.Title), say(Ns, texts.Ns.Title),
            say(Ty, texts.Ty.Title)};
    }
    // Focuses the text field, so that Escape leaves the field instead of asking whether to leave the room. Not without a
    // connection, because the message would be lost, and not behind another screen, a question or the menu, which Escape closes.
    void FocusField() {
        bool isCovered = !router->HasScreen() || router->IsCovered(id) || layout->isMenuOpen.Get() ||
            Lifecycle::LifecycleSystem::IsBackKeyCaptured();
        if (!isCovered && !showsPhrases.Get() && !layout->isLoading.Get()) field->Begin();
    }
    UI::Widgets MakeInput() {
        auto canSend = Computed(typed, [](const String& now) { return !now.IsBlank(); });
        auto send = [room = room, typed = typed] {
            room->SendAddChatMessage(TextChatMessage({.userId = room->userId}, {typed.Value()}));
            typed.Set("");
        };
        return {
            New<TxtInput>()->Value(typed)->Icon(Assets::Chat.Get())->Placeholder(Texts.Text.Placeholder)->CharacterLimit(256)
                ->Alignment(Text::Anchor::MiddleLeft)->SubmitEnabled(canSend)->OnSubmit(send)->Self(field),
            New<ImgBtn>()->Icon(Assets::Send.Get())->Enabled(canSend)->OnClick([=, this] {
                send();
                FocusField();  // for the next message
            }),
        };
    }

    // ---- Messages; null for those of blocked players ----

    Handle<UI::Widget> MakeLine(const RoomChatMessage& line) {
        return New<RichTxtV>()->Text(I18n::MultilineText(line.value))->Margin(55, 10, 0, 20)->Children({
            New<Img>()->Texture(Assets::Room.Get())->Transform({0, 1}, {0, 1}, {-55, -40}, {-15, 0}),
        });
    }
    Handle<UI::Widget> MakeLine(const UserChatMessage& line) {
        if (room->IsHidden(line.profile)) return nullptr;
        auto phrase = line.message.As<QuickChatMessage>();
        Dep<String> text = phrase ? Dep<String>(GetText(phrase->value)) : line.message.As<TextChatMessage>()->value;
        return New<TxtV>()->Text(text)->Margin(95, 40, 0, 10)->Children({
            New<UserAvatar>()->Profile(line.profile)->Token(token)->Transform({0, 1}, {0, 1}, {-95, -40}, {-15, 40}),
            New<Lbl>()->Text(line.profile->FullName())->FontSize(24)->Alignment(Text::Anchor::MiddleLeft)
                ->Transform({0, 1}, {1, 1}, {0, 10}, {0, 40}),
        });
    }
    Handle<UI::Widget> MakeLine(const SystemChatMessage& line) {
        return New<TxtV>()->Text(line.level ? NameLevel(*line.level) : room->GetText(line))->Color(Theme::Text::Soften)->FontSize(24);
    }
    Dep<String> NameLevel(const Core::Vil& name) {
        auto level = GetLevel(name);
        auto title = Computed({I18n::Update(), level}, [=] {
            auto& known = level.Get();
            return known && *known ? I18n::TextValue((*known)->title) : name.name;
        });
        return Texts.System.Level(title);
    }
};

}  // namespace

Handle<Routing::Route> ChatTab(const Room& room) { return New<ChatRoute>(room); }

}  // namespace Vantrel::Routes
