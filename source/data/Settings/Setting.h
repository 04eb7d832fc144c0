// One setting: a reactive value that is kept between runs. It has its default until the user chooses something else, and
// follows a default that changes, such as a text in the current language. Settings.h lists them all.
#pragma once
#include <functional>
#include <vector>

#include "Reactivity/Dep.h"

namespace Vantrel::Settings {

// Makes the reactive value over the stored one (SettingsSystem.cpp). Stored values of one type share a file.
template <class T> Ref<T> Create(const String& key, const Dep<T>& defaultValue);

// The functions that create the settings when the program starts, in the order of declaration.
inline std::vector<std::function<void()>>& Initializers() {
    [[clang::no_destroy]] static std::vector<std::function<void()>> initializers;
    return initializers;
}

template <class T> class Setting : public Ref<T> {
public:
    Setting(const char* key, T defaultValue) {
        Initializers().push_back([this, key, defaultValue] { Initialize(key, Dep<T>(defaultValue)); });
    }
    // For a default that may change; `makeDefault` is called when the program starts.
    template <std::invocable Make> Setting(const char* key, Make makeDefault) {
        Initializers().push_back([this, key, makeDefault] { Initialize(key, makeDefault()); });
    }
    const Dep<T>& Default() const { return default_; }

private:
    void Initialize(const char* key, Dep<T> defaultValue) {
        default_ = std::move(defaultValue);
        static_cast<Ref<T>&>(*this) = Create<T>(key, default_);
    }
    Dep<T> default_;
};

}  // namespace Vantrel::Settings
