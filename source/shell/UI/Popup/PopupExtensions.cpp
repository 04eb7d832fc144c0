#include "UI/Popup/PopupExtensions.h"

#include "Assets/Assets.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "Lifecycle/LifecycleSystem.h"
#include "Routing/MainRouter.h"
#include "Routing/Screens.h"
#include "Settings/SettingsSystem.h"
#include "UI/Common/Notifications.h"
#include "UI/Common/RichTxtV.h"
#include "base/Frame.h"
#include "loop/Window.h"
#include "text/Characters.h"

namespace Vantrel::UI::Popup {

using Common::BtnType;
namespace LifecycleSystem = Lifecycle::LifecycleSystem;
namespace SettingsSystem = Settings::SettingsSystem;

static Handle<Common::ImgLblBtn> MakeButton(const Handle<Draw::Texture>& icon, const Dep<String>& title,
    BtnType type = BtnType::Normal) {
    return New<Common::ImgLblBtn>()->Icon(icon)->Title(title)->Type(type);
}
Handle<Common::ImgLblBtn> MakeOk() { return MakeButton(Assets::Check, I18n::Common.Ok, BtnType::Success); }
static auto MakeCancel() { return MakeButton(Assets::XMark, I18n::Common.Cancel, BtnType::Warning); }
static auto MakeConfirm() { return MakeButton(Assets::Check, I18n::Common.Confirm, BtnType::Success); }

static Task<int> Ask(Handle<Draw::Texture> icon, MakeText title, MakeText message, Buttons buttons,
    const CancellationToken& token = {}) {
    return New<Popup>()->Icon(icon)->Title(std::move(title))->Message(std::move(message))->AsTask(std::move(buttons), token);
}
static Task<int> Ask(Handle<Router> router, Handle<Draw::Texture> icon, MakeText title, MakeText message, Buttons buttons,
    CancellationToken token = {}) {
    if (!router->HasScreen()) co_return 0;
    token.ThrowIfCancelled();
    co_return co_await Ask(icon, title, message, buttons, token);
}

Task<int> ShowInfo(Handle<Router> router, MakeText title, MakeText message, Buttons buttons, CancellationToken token) {
    return Ask(router, Assets::InfoCircle, std::move(title), std::move(message), std::move(buttons), std::move(token));
}

Task<int> ShowError(Handle<Router> router, MakeText message, Buttons buttons, CancellationToken token) {
    // Work that is restarted many times in a frame may fail each time. After this wait, all but the last run are cancelled,
    // so that only one popup opens.
    if (router->HasScreen() && token.CanBeCancelled()) co_await Frame::Next(token);
    co_return co_await Ask(router, Assets::ErrorCircle, I18n::Common.Error.Title, message, buttons, token);
}

Task<bool> ShowErrorRetry(Handle<Router> router, MakeText message, CancellationToken token) {
    co_return co_await ShowError(router, message, {MakeCancel(), MakeButton(Assets::Redo, I18n::Common.Retry)}, token) == 1;
}

Task<> ShowErrorCancel(Handle<Router> router, MakeText message, CancellationToken token) {
    co_await ShowError(router, message, {MakeCancel()}, token);
}

Task<> ShowErrorCancel(MakeText message) {
    co_await Ask(Assets::ErrorCircle, I18n::Common.Error.Title, message, {MakeCancel()});
}

static Task<> VisitAccount(Handle<Router> router) {
    if (!router->HasScreen()) {  // another popup has already led there
        auto isBack = [router] { return router->IsActive() || router->Routes().Value().IsEmpty(); };
        co_return co_await Frame::Until(isBack);
    }
    router->Deactivate();
    co_await router->CurrentTransition();
    if (router->Routes().Value().IsEmpty()) co_return;  // its screens were closed meanwhile, and something else is shown
    Completion<> closed;
    auto task = closed.GetTask();
    New<Routing::LoginRouter>()->OnExit([closed] { closed.TryComplete(); })->Activate()->Push(Routing::GetScreens().account);
    co_await task;
    router->Activate();
    co_await router->CurrentTransition();
}

Task<> ShowAccountError(Handle<Router> router, MakeText message, CancellationToken token) {
    Buttons buttons{MakeCancel(), MakeButton(Assets::AvatarPlayer, I18n::Routes.Home.Account)};
    if (co_await ShowError(router, message, buttons, token) == 1) co_await VisitAccount(router);
}

Task<> ShowOpenError(String address) {
    auto message = [start = Common::RichTxtV::WithoutLinks(Text::Shorten(address.View(), 300))] {
        return I18n::Common.OpenError.Description(start);
    };
    co_await Frame::Until(Router::IsAnyActive);
    Buttons buttons{MakeCancel(), MakeButton(Assets::Copy, I18n::Common.Copy)};
    if (co_await Ask(Assets::ErrorCircle, I18n::Common.Error.Title, message, buttons) != 1) co_return;
    Loop::SetClipboard(address.ToStd());
    co_await New<Common::SuccessNotification>()->Title(I18n::Common.CopySuccess.Title)->Show();
}

Task<bool> ShowConfirmation(Handle<Router> router, MakeText message, CancellationToken token) {
    co_return co_await Ask(router, Assets::QuestionCircle, I18n::Common.Confirmation.Title, message,
        {MakeCancel(), MakeConfirm()}, token) == 1;
}

Task<> CancelAll() {
    for (; LifecycleSystem::IsBackKeyCaptured(); co_await Frame::Next()) LifecycleSystem::PressBack();
}

Task<> WaitForAll(CancellationToken token) {
    while (LifecycleSystem::IsBackKeyCaptured()) co_await Frame::Next(token);
}

void ShowSuccess(Handle<Router> router, MakeText title) {
    if (router->IsActive()) Spawn(New<Common::SuccessNotification>()->Title(std::move(title))->Show());
}

void ShowHelp(Handle<Router> router, MakeText message) {
    Spawn(Ask(router, Assets::QuestionCircle, I18n::Common.Help, std::move(message), {MakeOk()}));
}

// Returns the index of the button, or 0 without a popup if the user has already seen the tip.
static Task<int> ShowOnce(Handle<Router> router, String key, MakeText message, Buttons buttons, CancellationToken token = {}) {
    if (!router->HasScreen() || !SettingsSystem::NeedTip(key)) co_return 0;
    int index = co_await Ask(router, Assets::InfoCircle, I18n::Common.Tip.Title, message, buttons, token);
    SettingsSystem::RemoveTip(key);
    co_return index;
}

void ShowTip(Handle<Router> router, String key, MakeText message) {
    Spawn(ShowOnce(router, std::move(key), std::move(message), {MakeOk()}));
}

Task<bool> ShowOptionalTip(Handle<Router> router, String key, MakeText message, CancellationToken token) {
    co_return co_await ShowOnce(router, key, message, {MakeCancel(), MakeConfirm()}, token) == 1;
}

}  // namespace Vantrel::UI::Popup
