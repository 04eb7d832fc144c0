#include "Results/Submission.h"

#include "AppData/Collections.h"
#include "Assets/Assets.h"
#include "Browsing/Forms.h"
#include "Clients/CustomServerClient.h"
#include "I18n/Clients.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "I18n/Runtimes.h"
#include "Internationalization/TextKeys.h"
#include "Settings/Settings.h"
#include "Storage/CollectionDataStore.h"
#include "UI/Popup/PopupExtensions.h"

namespace Vantrel::Routes {
namespace {

const auto& Texts = I18n::Runtimes.Level.Play.Routes.Result.Replay.Submit;
using Forms = Array<Shared<ServerForm>>;

struct Submission {
    Handle<Routing::Route> screen;
    Shared<Core::ReplayItem> replay;
    Handle<Clients::CustomServerClient> server;

    Web::RequestConfig Asking() const { return {.loading = screen->loading, .token = screen->token, .router = screen->router}; }
};

Task<> Send(Submission submission, ServerFormData data) {
    auto [screen, replay, server] = submission;
    auto answer = co_await screen->Load([=] { return server->SubmitLevelResult(replay, data, submission.Asking()); });
    if (!answer->hashes.IsEmpty()) {
        co_await Upload(screen->router, [=](Web::RequestConfig config) {
            return server->UploadLevelResult(replay, data, {answer->key, answer->hashes}, config);
        });
    }
    screen->router->ShowSuccess([] { return Texts.Success.Title; });
    if (!Settings::Gameplay::AutoDeleteSubmittedReplay.Value()) co_return;
    Storage::CollectionDataStore store(AppData::Collections::GetReplayCollection());
    store.Remove(*replay);
    co_await store.Finish();
}

void FillIn(const Submission& submission, const Forms& forms) {
    FormsRoute::Purpose purpose{Assets::Upload, I18n::Common.Submit, Assets::GetTexture(ItemType::Replay), Assets::Keyboard,
        Text::KeyboardType::Default, Assets::Upload, I18n::Common.Submit};
    Routing::StepResult<ServerFormData> filled;
    Routing::StepChain(submission.screen->router)
        .Step([=] { return New<FormsRoute>(purpose, FormsContent{forms, {}, submission.server}); }, filled)
        .CompleteAndBackTo(submission.screen->id, [=] { Spawn(Send(submission, filled.Value())); });
}

// One form without anything to fill in is sent at once.
Task<> Choose(Submission submission, Forms forms) {
    if (forms.Size() > 1 || !forms[0]->CanQuickSubmit()) co_return FillIn(submission, forms);
    auto question = [title = forms[0]->title] { return I18n::Routes.Server.Forms.Confirmation(I18n::Text(title)); };
    if (forms[0]->requireConfirmation && !co_await submission.screen->router->ShowConfirmation(question)) co_return;
    co_await Send(submission, {{{"type", forms[0]->type}}, {}});
}

Task<bool> IsWanted(Submission submission) {
    if (Settings::Gameplay::AutoSubmitReplay.Value()) co_return true;
    auto question = [title = submission.server->Title()] { return Texts.Confirmation.Description(I18n::Text(title)); };
    co_return co_await submission.screen->router->ShowConfirmation(question);
}

void ExplainThatNoneAreTaken(const Handle<Routing::Router>& router) {
    const auto& texts = I18n::Clients.CustomServer.Level.Result.NotSupported;
    Spawn(UI::Popup::ShowInfo(router, texts.Title, texts.Description, {UI::Popup::MakeOk()}));
}

}  // namespace

SubmissionInfo AskForSubmission(String server, CancellationToken token) {
    return New<Clients::CustomServerClient>(nullptr, server)->GetLevelResultInfo({.token = token});
}

Task<> SubmitReplay(Handle<Routing::Route> screen, Shared<Core::ReplayItem> replay, String server, SubmissionInfo known) {
    Submission submission{screen, replay, New<Clients::CustomServerClient>(nullptr, server)};
    bool isKnown = known.IsDone() && !known.GetState()->Failure();
    Forms forms = isKnown ? known.Result()->submits : Forms();
    if (isKnown && forms.IsEmpty()) co_return;

    co_await Frame::Next(screen->token);
    co_await screen->router->CurrentTransition();  // back to the result
    if (!co_await IsWanted(submission)) co_return;
    if (!isKnown) {
        auto info = co_await screen->Load([=] { return submission.server->GetLevelResultInfo(submission.Asking()); });
        forms = info->submits;
        if (forms.IsEmpty()) co_return ExplainThatNoneAreTaken(screen->router);
    }
    co_await Choose(submission, forms);
}

}  // namespace Vantrel::Routes
