#include "Web/WebUtils.h"

#include "I18n/Web.h"
#include "Internationalization/TextKeys.h"
#include "Reactivity/ReactivityUtils.h"
#include "Web/NetworkErrors.h"
#include "sound/Media.h"

namespace Vantrel::Web::WebUtils {

// The words for the kind of error; none for most.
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
    } catch (...) {
        return nullptr;
    }
}

MakeText FormatMessage(std::exception_ptr error, MakeText errorMessage) {
    try {
        std::rethrow_exception(error);
    } catch (const MissingProgram& missing) {
        return [name = String(missing.name)] { return I18n::Web.MissingProgramError(name); };
    } catch (...) {}
    MakeText kindText = GetKindText(error);
    if (!kindText) return errorMessage;
    return [=]() -> Dep<String> {
        Dep<String> message = errorMessage(), kind = kindText();
        return Computed(Deps{message, kind}, [=] { return Join(message.Get(), "\n\n", kind.Get()); });
    };
}

}  // namespace Vantrel::Web::WebUtils
