#include "Results/Submission.h"

#include "AppData/Collections.h"
#include "AppData/CustomServers.h"
#include "Assets/Assets.h"
#include "Clients/CustomServerClient.h"
#include "Core/ServerAddress.h"
#include "Details/Actions.h"
#include "Details/Sections.h"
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
};

// Uses the title from the user's list of servers, if it is there.
Handle<Clients::CustomServerClient> MakeServer(const String& address) {
    auto servers = AppData::CustomServers::Value().Value();
    auto listed = std::ranges::find_if(servers, [&](auto& server) { return Core::IsSameServer(server->address, address); });
    return New<Clients::CustomServerClient>(listed == servers.end() ? String() : (*listed)->name, address);
}

Task<Clients::WantedFiles> Send(Submission submission, ServerFormData data, Web::RequestConfig config) {
    auto answer = co_await submission.server->SubmitLevelResult(submission.replay, data, config);
    co_return Clients::WantedFiles{answer->key, answer->hashes};
}

Task<> DeleteWhenWanted(Shared<Core::ReplayItem> replay) {
    if (!Settings::Gameplay::AutoDeleteSubmittedReplay.Value()) co_return;
    Storage::CollectionDataStore store(AppData::Collections::GetReplayCollection());
    co_await store.Load();
    store.Remove(*replay);
    co_await store.Finish();
}

Task<bool> ConfirmSubmission(Submission submission) {
    if (Settings::Gameplay::AutoSubmitReplay.Value()) co_return true;
    auto question = [title = submission.server->Title()] { return Texts.Confirmation.Description(I18n::Text(title)); };
    co_return co_await submission.screen->router->ShowConfirmation(question, submission.screen->token);
}

void ExplainNotSupported(const Handle<Routing::Router>& router) {
    const auto& texts = I18n::Clients.CustomServer.Level.Result.NotSupported;
    Spawn(UI::Popup::ShowInfo(router, texts.Title, texts.Description, {UI::Popup::MakeOk()}));
}

}  // namespace

SubmissionInfo AskForSubmission(String server, CancellationToken token) {
    return New<Clients::CustomServerClient>(nullptr, server)->GetLevelResultInfo({.token = token});
}

Task<> SubmitReplay(Handle<Routing::Route> screen, Shared<Core::ReplayItem> replay, String server, SubmissionInfo pending) {
    Submission submission{screen, replay, MakeServer(server)};
    bool isFetched = pending.IsDone() && !pending.GetState()->Failure();
    Forms forms = isFetched ? pending.Result()->submits : Forms();
    auto isEmpty = [](const Forms& offered) { return offered.IsNull() || offered.IsEmpty(); };
    if (isFetched && isEmpty(forms)) co_return;

    co_await Frame::Next(screen->token);
    co_await screen->router->CurrentTransition();  // back to the result
    if (!co_await ConfirmSubmission(submission)) co_return;
    if (!isFetched) {
        auto info = co_await screen->Load([=] { return submission.server->GetLevelResultInfo(screen->MakeConfig()); });
        forms = info->submits;
        if (isEmpty(forms)) co_return ExplainNotSupported(screen->router);
    }
    FormsRoute::Purpose purpose{Assets::Upload, I18n::Common.Submit, Assets::GetTexture(ItemType::Replay), Assets::Keyboard,
        Text::KeyboardType::Default, Assets::Upload, I18n::Common.Submit};
    auto upload = [=](ServerFormData data, Clients::WantedFiles wanted, Web::RequestConfig config) {
        return submission.server->UploadLevelResult(replay, data, wanted, config);
    };
    auto finish = [replay] {
        SubmittedResults().Set(SubmittedResults().Value() + 1);
        return DeleteWhenWanted(replay);
    };
    co_await RunAction(
        {forms, purpose, submission.server, screen, std::bind_front(Send, submission), upload, Texts.Success.Title, finish});
}

}  // namespace Vantrel::Routes
