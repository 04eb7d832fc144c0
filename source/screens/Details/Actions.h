// What a source lets players do: like an item, report it, write something about it, hand in a result. Each action is a form; one
// without anything to fill in is sent at once. The source may then ask for the files.
#pragma once
#include "Browsing/Forms.h"
#include "Internationalization/Text.h"

namespace Vantrel::Routes {

struct SourceAction {
    Array<Shared<ServerForm>> forms;  // of which the player fills in one
    FormsRoute::Purpose purpose;
    Source source;
    Handle<Routing::Route> page;  // to which the user returns

    using Submit = std::function<Task<Clients::WantedFiles>(ServerFormData data, Web::RequestConfig config)>;
    using UploadFiles = std::function<Task<>(ServerFormData data, Clients::WantedFiles wanted, Web::RequestConfig config)>;
    Submit submit;
    UploadFiles upload;
    I18n::PlainText success;
    Action onSuccess;
};
Task<> RunAction(SourceAction action);

// The texts and icons of a form with a Confirm button.
FormsRoute::Purpose ForConfirming(const Handle<Draw::Texture>& icon, const Dep<String>& title);
// The success message after an action on an item of this kind.
I18n::PlainText GetActionSuccess(ItemType kind);

// An action on the item itself. The source may then have the page closed or refreshed, or another item opened.
struct ItemAction {
    Shared<ServerForm> form;
    Handle<Draw::Texture> icon;
    ItemType kind;
    Source source;
    Handle<Routing::Route> page;
    Ref<Shared<Core::IItem>> item;
    OnItem onItem;
};
Task<> RunItemAction(ItemAction action);

}  // namespace Vantrel::Routes
