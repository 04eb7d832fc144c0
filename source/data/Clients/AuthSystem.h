// Continues a sign-in to the account service outside the program, in the browser or an app. The answer comes back as a link.
#pragma once
#include <functional>

#include "base/String.h"
#include "loop/Window.h"

namespace Vantrel::Auth::AuthSystem {

inline void OpenWeb(const String& url) { Loop::OpenOutside(url.ToStd()); }

// Signs in through the messaging app on the device. Set by platforms that support it; desktops do not.
[[clang::no_destroy]] inline std::function<void(const String& state)> wechat;
inline bool GetIsWechatInstall() { return bool(wechat); }
inline void OpenWechatNative(const String& state) { wechat(state); }

}  // namespace Vantrel::Auth::AuthSystem
