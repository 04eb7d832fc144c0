// What a source lets players do: like an item, report it, write something about it. Each action is a form; one without anything
// to fill in is sent at once. The source may then ask for the files.
#pragma once
#include "Browsing/Browsing.h"

namespace Vantrel::Routes {

struct SourceAction {
    Shared<ServerForm> form;
    Handle<Draw::Texture> icon;  // of the screen on which it is filled in
    Dep<String> title;
    ItemType kind;  // of the item that it is about
    Source source;
    Handle<Routing::Route> page;  // the item's, to which all comes back

    using Submit = std::function<Task<Clients::WantedFiles>(ServerFormData data, Web::RequestConfig config)>;
    using UploadFiles = std::function<Task<>(ServerFormData data, Clients::WantedFiles wanted, Web::RequestConfig config)>;
    Submit submit;
    UploadFiles upload;
    Action onSuccess;
};
Task<> RunAction(SourceAction action);

// One that is on the item itself; the source may ask for the page to go, to load anew, or to lead to another item.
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
