// The latest info from the maker's content host, kept between runs and updated in the background.
#pragma once
#include <optional>

#include "Core/Content/ContentInfo.h"
#include "Values/SemVer.h"
#include "Web/PopupHost.h"

namespace Vantrel::Content::ContentSystem {

// Loads the stored info, and starts to update it. Nobody waits for the answer.
void Initialize();

Dep<Shared<Core::Content::ContentInfo>> Info();  // null when nothing is known
Dep<std::optional<SemVer>> Version();            // the program's latest version
Dep<Array<Shared<Core::Content::ContentTheme>>> Themes();  // never null
// The theme that a profile refers to as "theme-" and its name; null for any other text, or if the theme no longer exists.
Shared<Core::Content::ContentTheme> FindTheme(const String& look);

// Fetches the info if it has changed.
Task<> UpdateContent(Web::RequestConfig config);

// Updates the info. The first call in a run only waits for the update that began at the start, whatever its result.
Task<> CheckVersion(CancellationToken token);

}  // namespace Vantrel::Content::ContentSystem
