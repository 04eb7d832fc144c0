// Submits the result of a play, with its replay, to the server that the level came from.
#pragma once
#include "Core/ReplayItem.h"
#include "Core/Server/ServerLevelResult.h"
#include "Routing/Route.h"

namespace Vantrel::Routes {

// Fetches the forms that the server has for results. This happens in advance, so it shows neither progress nor errors.
using SubmissionInfo = Task<Shared<Core::Server::ServerLevelResultInfo::Response>>;
SubmissionInfo AskForSubmission(String server, CancellationToken token);

// Asks the player first, unless the settings say not to. `screen` shows the questions and the progress.
Task<> SubmitReplay(Handle<Routing::Route> screen, Shared<Core::ReplayItem> replay, String server, SubmissionInfo pending);

}  // namespace Vantrel::Routes
