// The room's own options, which its master can change, and its players, with buttons for what can be done about each.
#include "Account/Account.h"
#include "AppData/Blacklist.h"
#include "Assets/Assets.h"
#include "Browsing/Forms.h"
#include "Browsing/Options.h"
#include "Details/Details.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "Internationalization/TextKeys.h"
#include "Rooms/PlayerView.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Containers.h"
#include "UI/Common/ListV.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"

namespace Vantrel::Routes {
namespace {

using namespace Clients::Multiplayer;
using namespace UI::Common;

const auto& Texts = I18n::Routes.Server.Multiplayer.Room;

FormsRoute::Purpose MakePurpose(const Asset<Handle<Draw::Texture>>& icon, const I18n::PlainText& title) {
    return {icon.Get(), title, icon.Get(), Assets::Keyboard, Text::KeyboardType::Default, Assets::Check, I18n::Common.Confirm};
}

struct ReportRoute final : FormsRoute {
    RoomPlayer player;
    ReportRoute(RoomPlayer reported, FormsContent content)
        : FormsRoute(MakePurpose(Assets::ReportUser, Texts.Players.Report.Title), std::move(content)), player(std::move(reported)) {}

protected:
    std::vector<Routing::RouteSection> MakeSections() override {
        auto sections = FormsRoute::MakeSections();
        Handle<UI::Widget> whom = New<TxtV>()->Text(Texts.Players.Report.Description(player->FullName()));
        sections.insert(sections.begin(), {MenuIcon(), whom});
        return sections;
    }
};

struct PlayersRoute final : TabScreen {
    explicit PlayersRoute(Room joined) : TabScreen(std::move(joined)) {}

    Handle<Draw::Texture> MenuIcon() override { return Assets::Room; }

    Task<Routing::RouteContent> Setup() override {
        ShowConnection();
        ForgetTip();
        auto form = Computed({room->Options(), room->OptionValues()}, [this] { return FindForm(); });
        auto icon = Computed(form, [](const Shared<ServerForm>& now) {
            auto formIcon = now ? Assets::GetIcon(now->icon) : nullptr;
            return formIcon ? formIcon : Assets::Room.Get();
        });
        auto title = Computed({I18n::Update(), form}, [form] { return form.Get() ? I18n::TextValue(form.Get()->title) : String(""); });
        auto options = Computed({room->Master(), form, room->OptionValues()}, [=, this] { return MakeOptions(form.Get()); });
        auto count = Computed(room->Users(), [](const Array<Member>& users) { return users.Size(); });
        co_return Sections({
            {icon, title, {New<Rows>()->PreferredHeight()->Gap(20)->ChildrenReactive(options)}},
            {Assets::Players.Get(), Texts.Players.Title, {
                New<ListV>()->ItemHeight(60)->Count(count)->CreateItem([this](int index) { return MakePlayer(index); }),
            }},
        });
    }

    // ---- The options ----

    Shared<ServerForm> FindForm() const {
        auto* type = room->OptionValues().Get()->Find("type");
        for (auto& form : room->Options().Get()) {
            if (type && form->type == *type) return form;
        }
        return nullptr;
    }

    UI::Widgets MakeOptions(const Shared<ServerForm>& form) {
        std::vector<Handle<UI::Widget>> rows;
        OptionContext context{
            .client = room->client, .router = router, .id = id, .token = token, .enabled = false, .inputIcon = MenuIcon()};
        for (int i = 0; form && i < form->options.Size(); ++i) {
            auto& option = form->options[i];
            auto* value = room->OptionValues().Get()->Find(option->query);
            rows.push_back(MakeOptionField(option, value ? *value : String(), context, [](auto&, auto&) {}));
        }
        if (room->IsOwn(room->Master().Get())) {
            rows.push_back(MakeButtonRow({
                MakeButton(Assets::Edit, I18n::Common.Edit, [this] { EditOptions(); }),
            }));
        }
        return rows;
    }

    void EditOptions() {
        FormsContent content{room->Options().Get(), *room->OptionValues().Get(), room->client};
        Routing::StepResult<ServerFormData> result;
        Routing::StepChain(router)
            .Step([=] { return New<FormsRoute>(MakePurpose(Assets::Room, Texts.EditOptions), content); }, result)
            .CompleteAndBackTo(id, [=, room = room] {
                // The master may have changed meanwhile.
                if (room->IsOwn(room->Master().Get())) room->SendUpdateOptionValues(result.Value());
            });
    }

    // ---- The players ----

    struct PlayerRow {
        PlayerView view;
        bool isOwn = false, canManage = false;
        bool operator==(const PlayerRow&) const = default;
    };
    PlayerRow GetPlayerRow(int index) const {
        auto& users = room->Users().Get();
        if (index >= users.Size()) return {};
        auto& player = users[index].profile;
        return {PlayerView(room, player), room->IsOwn(player), room->IsOwn(room->Master().Get())};
    }
    static bool HasRole(const RoomPlayer& player, const Dep<RoomPlayer>& role) {
        return role.Get() && role.Get()->id == player->id;
    }

    Handle<UI::Widget> MakePlayer(int index) {
        auto row = Computed(
            {AppData::Blacklist::Value(), room->Users(), room->Master()}, [=, this] { return GetPlayerRow(index); });
        auto isNarrow = HasNarrowRows();
        return New<Div>()->ChildrenReactive(Computed({row, isNarrow}, [=, this] {
            return MakeParts(row.Get(), isNarrow.Get() ? 44 : 60);
        }));
    }

    UI::Widgets MakeParts(const PlayerRow& row, float buttonSize) {
        auto& player = row.view.profile;
        if (!player) return std::vector<Handle<UI::Widget>>();
        std::vector<Handle<UI::Widget>> buttons;

        // Adds the buttons from right to left.
        auto add = [&](const Asset<Handle<Draw::Texture>>& icon, bool isEnabled, Action act) {
            float right = -buttonSize * static_cast<float>(buttons.size());
            buttons.push_back(New<ImgBtn>()->Icon(icon.Get())->Enabled(isEnabled)->Maskable(true)
                ->OnClick(IgnoreDoubleTap(std::move(act)))
                ->Transform({1, 0.5f}, {1, 0.5f}, {right - buttonSize, -buttonSize / 2}, {right, buttonSize / 2}));
        };
        if (row.canManage) {
            const auto& texts = Texts.Players;
            add(Assets::XMark, !row.isOwn, [=, this] {
                return ConfirmAndSend(
                    room->Master(), texts.KickConfirmation.Description, player, &RoundMultiplayerClient::SendRemoveUser);
            });
            add(Assets::Master, true, [=, this] {
                return ConfirmAndSend(room->Master(), texts.UpdateMasterConfirmation.Description, player,
                    &RoundMultiplayerClient::SendUpdateMaster);
            });
            add(Assets::Level, true, [=, this] {
                return ConfirmAndSend(
                    room->Lead(), texts.UpdateLeadConfirmation.Description, player, &RoundMultiplayerClient::SendUpdateLead);
            });
        }
        add(Assets::ReportUser, true, [=, this] { Report(player); });
        if (!row.isOwn) {
            bool isBlocked = row.view.isHidden;
            auto block = [=, this] { return Block(player->handle, !isBlocked); };
            add(isBlocked ? Assets::RemoveFromBlacklist : Assets::AddToBlacklist, true, block);
        }

        auto open = [player, router = router] { GetDestinations().openProfile(router, player->name, player->handle); };
        bool canOpen = !row.view.isHidden && GetDestinations().openProfile;
        float buttonsWidth = buttonSize * static_cast<float>(buttons.size());
        auto parts = Computed({room->Master(), room->Lead()}, [=, this] {
            std::vector<Handle<UI::Widget>> badges;
            if (HasRole(player, room->Master())) badges.push_back(MakeBadge(Assets::Master.Get()));
            if (HasRole(player, room->Lead())) badges.push_back(MakeBadge(Assets::Level.Get()));
            return UI::Widgets(row.view.MakeParts(badges, 0, token));
        });
        buttons.insert(buttons.begin(), New<Btn>()->Enabled(canOpen)->Maskable(true)->OnClick(open)
            ->Margin(0, 0, buttonsWidth, 0)->ChildrenReactive(parts));
        return buttons;
    }

    // Asks for confirmation before giving a player a role or removing them. Does nothing if they already have the role.
    Task<> ConfirmAndSend(Dep<RoomPlayer> role, I18n::FormatText<1> question, RoomPlayer player,
        void (RoundMultiplayerClient::*send)(RoomPlayer player)) {
        auto isAsked = Computed({room->Master(), room->Users()}, [=, room = room] {
            bool isThere = std::ranges::any_of(room->Users().Get(), [&](auto& member) { return member.profile->id == player->id; });
            return isThere && room->IsOwn(room->Master().Get());
        });
        if (HasRole(player, role) ||
            !co_await router->ShowConfirmation([=] { return question(player->FullName()); }, While(isAsked))) co_return;
        (room.Get()->*send)(player);
    }

    Task<> Block(String handle, bool isBlocked) {
        co_await SetBlocked(handle, isBlocked, {.token = token, .router = router});
        router->ShowSuccess(isBlocked ? Texts.Players.AddedToBlacklistSuccess : Texts.Players.RemovedFromBlacklistSuccess);
    }

    void Report(const RoomPlayer& player) {
        FormsContent content{room->ReportUserOptions(), {}, room->client};
        Routing::StepResult<ServerFormData> result;
        Routing::StepChain(router).Step([=] { return New<ReportRoute>(player, content); }, result)
            .CompleteAndBackTo(id, [=, room = room, router = router] {
                room->SendReportUser(player->id, result.Value());
                router->ShowSuccess(Texts.Players.Report.Success);
            });
    }
};

}  // namespace

Handle<Routing::Route> PlayersTab(const Room& room) { return New<PlayersRoute>(room); }

}  // namespace Vantrel::Routes
