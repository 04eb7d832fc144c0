// Handing in the result of a play, with its replay, to the server that the level came from.
#pragma once
#include "Core/ReplayItem.h"
#include "Core/Server/ServerLevelResult.h"
#include "Routing/Route.h"

namespace Vantrel::Routes {

// Which forms the server has for it. Asked for in advance, nobody is told of it.
using SubmissionInfo = Task<Shared<Core::Server::ServerLevelResultInfo::Response>>;
SubmissionInfo AskForSubmission(String server, CancellationToken token);

// Asks the player first, unless told not to, and works on the screen from there.
Task<> SubmitReplay(Handle<Routing::Route> screen, Shared<Core::ReplayItem> replay, String server, SubmissionInfo known);

}  // namespace Vantrel::Routes
