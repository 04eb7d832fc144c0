#include "Details/Actions.h"

#include "Assets/Assets.h"
#include "Details/Details.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "Internationalization/ForKind.h"
#include "Internationalization/TextKeys.h"
#include "Routing/Layout.h"

namespace Vantrel::Routes {

// Sends the data from the page, or from the form above it. The form closes only when the source has accepted everything, so
// the user need not fill it in again after an error.
static Task<> Submit(SourceAction action, Handle<Routing::Route> screen, ServerFormData data) {
    auto router = screen->router;
    auto wantedFiles = co_await screen->Load([=] { return action.submit(data, screen->MakeConfig()); });
    if (!wantedFiles.hashes.IsEmpty()) {
        co_await Upload(router, [=](Web::RequestConfig config) { return action.upload(data, wantedFiles, config); });
    }
    if (screen != action.page) router->Remove(screen->id);
    router->ShowSuccess(action.success);
    action.onSuccess();
}

Task<> RunAction(SourceAction action) {
    auto router = action.page->router;
    if (action.forms.Size() > 1 || !action.forms[0]->CanQuickSubmit()) {
        router->Push([=] {
            auto form = New<FormsRoute>(action.purpose, FormsContent{action.forms, {}, action.source});
            return form->OnNext([=, form = form.Get()](const ServerFormData& data) { return Submit(action, form, data); });
        });
        co_return;
    }
    auto form = action.forms[0];
    auto question = [title = I18n::Text(form->title)] { return I18n::Routes.Server.Forms.Confirmation(title); };
    if (form->requireConfirmation && !co_await router->ShowConfirmation(question, action.page->token)) co_return;
    co_await Submit(action, action.page, {{{"type", form->type}}, {}});
}

FormsRoute::Purpose ForConfirming(const Handle<Draw::Texture>& icon, const Dep<String>& title) {
    return {icon, title, icon, Assets::Keyboard, Text::KeyboardType::Default, Assets::Check, I18n::Common.Confirm};
}
I18n::PlainText GetActionSuccess(ItemType kind) {
    return I18n::ForKind(kind, I18n::Routes.Server.Details, [](auto& texts) { return texts.ActionSuccess.Title; });
}

// ---- Actions on an item ----

namespace {

// What the source wants to happen next. The answer to an upload adds to the first one.
struct Outcome {
    bool shouldUpdate = false, shouldRemove = false;
    String item;
    void Add(const auto& answer) {
        shouldUpdate |= answer.shouldUpdateItem;
        shouldRemove |= answer.shouldRemoveItem;
        if (!answer.shouldNavigateToItem.IsNullOrEmpty()) item = answer.shouldNavigateToItem;
    }
};

Task<Clients::WantedFiles> SubmitToItem(ItemAction action, std::shared_ptr<Outcome> outcome, ServerFormData data, Web::RequestConfig config) {
    auto answer = co_await action.source->SubmitAction(action.item.Value(), data, config);
    *outcome = {};  // drops the answers of an earlier attempt, whose upload failed
    outcome->Add(*answer);
    co_return Clients::WantedFiles{answer->key, answer->hashes};
}

Task<> UploadToItem(
    ItemAction action, std::shared_ptr<Outcome> outcome, ServerFormData data, Clients::WantedFiles wanted, Web::RequestConfig config) {
    outcome->Add(*co_await action.source->UploadAction(action.item.Value(), data, wanted, config));
}

Task<> ApplyOutcome(ItemAction action, Outcome outcome) {
    auto& page = action.page;
    if (!outcome.item.IsNull())
        co_await OpenItemLater(page, action.source, {action.kind, outcome.item, outcome.item}, action.onItem);
    if (outcome.shouldRemove) page->router->Remove(page->id);
    else if (outcome.shouldUpdate) page->layout->Refresh();
}

}  // namespace

Task<> RunItemAction(ItemAction action) {
    auto outcome = std::make_shared<Outcome>();
    return RunAction({{action.form}, ForConfirming(action.icon, I18n::Text(action.form->title)), action.source, action.page,
        std::bind_front(SubmitToItem, action, outcome), std::bind_front(UploadToItem, action, outcome),
        GetActionSuccess(action.kind), [=] { return ApplyOutcome(action, *outcome); }});
}

}  // namespace Vantrel::Routes
