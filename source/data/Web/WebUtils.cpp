#include "Web/WebUtils.h"

#include "I18n/Web.h"
#include "Internationalization/Catalogue.h"
#include "Internationalization/TextKeys.h"
#include "Reactivity/ReactivityUtils.h"
#include "Web/NetworkErrors.h"
#include "base/Limits.h"
#include "files/DiskError.h"
#include "sound/Media.h"
#include "web/SilentHosts.h"

namespace Vantrel::Web::WebUtils {

// The message that replaces the caller's for problems of this computer, where advice such as "contact server owner" would be
// wrong; null for most errors.
static MakeText GetOwnText(std::exception_ptr error) {
    try {
        std::rethrow_exception(error);
    } catch (const MissingProgram& missing) {
        return [name = String(missing.name)] { return I18n::Web.MissingProgramError(name); };
    } catch (const Files::DiskError&) {
        return I18n::Web.DiskError;
    } catch (...) {
        return nullptr;
    }
}

// What a limit counts, in the player's language.
static Dep<String> GetName(const Limit& limit) {
    for (auto& [path, words] : I18n::Rows) {
        if (path.starts_with("Web.Limits.") && words == limit.of) return I18n::TextAt(path);
    }
    return limit.of;
}

// The explanation for this kind of error; null for most.
static MakeText GetKindText(std::exception_ptr error) {
    try {
        std::rethrow_exception(error);
    } catch (const InternetConnectionException&) {
        return I18n::Web.InternetConnectionError;
    } catch (const ServerConnectionException&) {
        return I18n::Web.ServerConnectionError;
    } catch (const ServerHttpException& refused) {
        return [reason = String(refused.what())] { return I18n::Web.ServerHttpError(I18n::MultilineText(reason)); };
    } catch (const ServerVersionTooOldException& old) {
        return [version = old.version] { return I18n::Web.ServerVersionTooOldError(version); };
    } catch (const ServerVersionTooNewException& newer) {
        return [version = newer.version] { return I18n::Web.ServerVersionTooNewError(version); };
    } catch (const Sound::BrokenSound& broken) {
        return [name = String(broken.name)] { return I18n::Web.BrokenSoundError(name); };
    } catch (const Excess& excess) {
        return [limit = excess.limit] { return I18n::Web.LimitError(GetName(limit), ToText(limit.most)); };
    } catch (...) {
        return nullptr;
    }
}

static std::exception_ptr GetNested(std::exception_ptr error) {
    try {
        std::rethrow_exception(error);
    } catch (const std::nested_exception& outer) {
        return outer.nested_ptr();
    } catch (...) {
        return nullptr;
    }
}

MakeText FormatMessage(std::exception_ptr error, MakeText errorMessage) {
    if (!error) return errorMessage;
    if (MakeText ownText = GetOwnText(error)) return ownText;
    MakeText kindText = GetKindText(error);
    if (!kindText) return errorMessage;
    auto both = [=]() -> Dep<String> {
        Dep<String> message = errorMessage(), kind = kindText();
        return Computed(Deps{message, kind}, [=] { return Join(message.Get(), "\n\n", kind.Get()); });
    };
    return FormatMessage(GetNested(error), both);
}

static bool CanTell(const RequestConfig& config) { return config.router && config.router->IsActive(); }

Task<bool> AskToRetry(std::exception_ptr error, MakeText errorMessage, RequestConfig config) {
    if (!CanTell(config)) co_return false;
    LogException(error);  // for the author of what has failed, who can look into the log
    bool wantsRetry = co_await config.router->ShowErrorRetry(FormatMessage(error, errorMessage), config.token);
    config.token.ThrowIfCancelled();
    if (wantsRetry) ForgetSilentHosts();
    else config.router->GiveUp(error);
    co_return wantsRetry;
}

Task<> Tell(std::exception_ptr error, MakeText errorMessage, RequestConfig config) {
    if (CanTell(config)) {
        LogException(error);
        co_await config.router->ShowErrorCancel(FormatMessage(error, errorMessage), config.token);
        config.router->GiveUp(error);
    }
    config.token.ThrowIfCancelled();
}

Task<> FinishOrRetry(Task<> (*finish)(), MakeText errorMessage, RequestConfig config) {
    return Retry<void>(finish, std::move(errorMessage), std::move(config));
}

}  // namespace Vantrel::Web::WebUtils
