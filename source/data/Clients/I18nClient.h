// Fetches the translations of the program from the maker's translation host.
#pragma once
#include "Core/Localization.h"
#include "Web/PopupHost.h"

namespace Vantrel::Clients::I18nClient {

using Localizations = Array<Shared<Core::AvailableLocalization>>;
using Localization = Array<Shared<Core::LocalizationEntry>>;

Task<Localizations> GetAvailableLocalizations(Web::RequestConfig config);
// `title` is for the error message.
Task<Localization> GetLocalization(String name, String title, Web::RequestConfig config);
Task<Array<String>> GetContributors(Web::RequestConfig config);

}  // namespace Vantrel::Clients::I18nClient
