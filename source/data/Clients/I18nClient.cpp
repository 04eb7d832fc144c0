#include "Clients/I18nClient.h"

#include "Core/Product.h"
#include "I18n/Clients.h"
#include "Web/Hrq.h"
#include "Web/WebUtils.h"

namespace Vantrel::Clients::I18nClient {

using Web::RequestConfig, Web::WebUtils::RunTask, Web::WebUtils::TextsOf;

constexpr double TimeoutSeconds = 60;

template <class T> static Task<T> Ask(String path, CancellationToken token) {
    auto hrq = Web::Hrq::Get(Join(Product::Current().translationHost, path));
    hrq.SetTimeout(TimeoutSeconds);
    co_await Web::Hrq::Send(hrq, token);
    co_return Web::Hrq::Json<T>(hrq);
}

Task<Localizations> GetAvailableLocalizations(RequestConfig config) {
    return RunTask<Localizations>(TextsOf(I18n::Clients.I18n.List), config,
        [=] { return Ask<Localizations>("/list.json", config.token); });
}

Task<Localization> GetLocalization(String name, String title, RequestConfig config) {
    return RunTask<Localization>(TextsOf(I18n::Clients.I18n.Localization, title), config,
        [=] { return Ask<Localization>(Join("/", name, ".json"), config.token); });
}

Task<Array<String>> GetContributors(RequestConfig config) {
    return RunTask<Array<String>>(TextsOf(I18n::Clients.I18n.Contributors), config,
        [=] { return Ask<Array<String>>("/contributors.json", config.token); });
}

}  // namespace Vantrel::Clients::I18nClient
