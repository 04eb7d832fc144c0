// Where a sign-in to the account service goes on outside the program. The answer comes back as a link.
#pragma once
#include <functional>

#include "base/String.h"
#include "loop/Window.h"

namespace Vantrel::Auth::AuthSystem {

inline void OpenWeb(const String& url) { Loop::OpenOutside(url.ToStd()); }

// A messaging app on the device may sign its user in by itself. Desktops know no such way; a platform that does sets this.
[[clang::no_destroy]] inline std::function<void(const String& state)> wechat;
inline bool GetIsWechatInstall() { return bool(wechat); }
inline void OpenWechatNative(const String& state) { wechat(state); }

}  // namespace Vantrel::Auth::AuthSystem
