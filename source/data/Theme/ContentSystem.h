// What the content host last told, kept between runs and renewed in the background.
#pragma once
#include <optional>

#include "Core/Content/ContentInfo.h"
#include "Values/SemVer.h"
#include "Web/PopupHost.h"

namespace Vantrel::Content::ContentSystem {

// Loads what is stored, and starts to ask the host for news. Nobody waits for the answer.
void Initialize();

Dep<Shared<Core::Content::ContentInfo>> Info();  // null when nothing is known
Dep<std::optional<SemVer>> Version();            // the latest of the program
Dep<Array<Shared<Core::Content::ContentTheme>>> Themes();  // never null
// The one that a profile names as "theme-" and its name; null for anything else, and when it has gone.
Shared<Core::Content::ContentTheme> FindTheme(const String& look);

// Fetches the info when it has changed.
Task<> UpdateContent(Web::RequestConfig config);

// Asks again; the first time in a run it waits for the answer that the start has asked for, whatever came of it.
Task<> CheckVersion(CancellationToken token);

}  // namespace Vantrel::Content::ContentSystem
