#include "Settings/SettingsSystem.h"

#include "Assets/Screen.h"
#include "I18n/Common.h"
#include "Internationalization/TextKeys.h"
#include "Reactivity/ReactivityUtils.h"
#include "Settings/Settings.h"
#include "Storage/StoreKinds.h"
#include "Theme/ContentSystem.h"
#include "Theme/ThemeSystem.h"
#include "Values/HtmlColor.h"
#include "base/Limits.h"
#include "files/DataFolder.h"

namespace Vantrel::Settings {

namespace {

using Files::DataFolder::Path;
template <class T> using Values = Storage::DictionaryStore<T>;

// One file for each type of value. Only what differs from its default has an entry.
struct Stores {
    std::tuple<Values<bool>, Values<int>, Values<float>, Values<String>, Values<MultiValue>,
        Values<Core::UI::Visibility>, Values<Core::AvailableLocalization>>
        values{Path("Settings", "Bools"), Path("Settings", "Ints"), Path("Settings", "Floats"),
            Path("Settings", "Strings"), Path("Settings", "MultiValues"), Path("Settings", "Visibilities"),
            Path("Settings", "Localizations")};
    Storage::ListStore<String> tips{Path("Settings", "Tips")};

    Stores() {
        std::apply([](auto&... store) { (store.Load(), ...); }, values);
        tips.Load();
    }
    template <class T> Values<T>& Of() { return std::get<Values<T>>(values); }
};
[[clang::no_destroy]] std::shared_ptr<Stores> stores;

// How a value is stored: an enumeration's member as its text, anything else as it is.
template <class T> struct StoredForm {
    using Stored = T;
    static const T& Write(const T& value) { return value; }
    static std::optional<T> Read(const T& stored, const T&) { return stored; }
};
template <class T> requires std::is_enum_v<T> struct StoredForm<T> {
    using Stored = String;
    static String Write(T value) { return DescribeEnumeration(value).TextOf(int32_t(value)); }
    static std::optional<T> Read(const String& stored, T) {
        int32_t value = DescribeEnumeration(T()).Find(stored);
        return value < 0 ? std::nullopt : std::optional(T(value));
    }
};
// Flags of another length come from another version of the program, and are ignored.
template <> struct StoredForm<MultiValue> {
    using Stored = MultiValue;
    static const MultiValue& Write(const MultiValue& value) { return value; }
    static std::optional<MultiValue> Read(const MultiValue& stored, const MultiValue& defaultValue) {
        return stored.Length() == defaultValue.Length() ? std::optional(stored) : std::nullopt;
    }
};

}  // namespace

template <class T> Ref<T> Create(const String& key, const Dep<T>& defaultValue) {
    Within app(&Lifetime::App());
    Ref<T> setting(defaultValue.Get());
    auto store = std::shared_ptr<Values<typename StoredForm<T>::Stored>>(
        stores, &stores->Of<typename StoredForm<T>::Stored>());
    WatchAndTrigger(defaultValue, Action([=] {
        auto* stored = store->data.Find(key);
        auto value = stored ? StoredForm<T>::Read(*stored, defaultValue.Get()) : std::nullopt;
        setting.Set(value.value_or(defaultValue.Get()));
    }));
    Watch({setting, defaultValue}, [=] {
        bool isDefault = SameValue(setting.Get(), defaultValue.Get());
        if (!isDefault) store->data.Set(key, StoredForm<T>::Write(setting.Get()));
        else if (!store->data.Remove(key)) return;  // only the default has changed
        store->Save();
    });
    return setting;
}

template Ref<bool> Create(const String&, const Dep<bool>&);
template Ref<int> Create(const String&, const Dep<int>&);
template Ref<float> Create(const String&, const Dep<float>&);
template Ref<String> Create(const String&, const Dep<String>&);
template Ref<MultiValue> Create(const String&, const Dep<MultiValue>&);
template Ref<Core::UI::Visibility> Create(const String&, const Dep<Core::UI::Visibility>&);
template Ref<Core::AvailableLocalization> Create(const String&, const Dep<Core::AvailableLocalization>&);
template Ref<RenderMode> Create(const String&, const Dep<RenderMode>&);
template Ref<LevelBgmQuality> Create(const String&, const Dep<LevelBgmQuality>&);
template Ref<PreviewBgmQuality> Create(const String&, const Dep<PreviewBgmQuality>&);
template Ref<Core::AutoExit> Create(const String&, const Dep<Core::AutoExit>&);

Dep<String> Gameplay::GetDefaultReplayDescriptionTemplate() {
    return Computed(I18n::Update(), [] {
        auto& texts = I18n::Common;
        auto line = [](const I18n::PlainText& label, const char* value) {
            return Format("{0} {{{1}}}\n", label.Value(), value);
        };
        auto withPercent = [&](const I18n::PlainText& label, const char* value) {
            return Format("{0} {{{1}}} / {{{1}%}}\n", label.Value(), value);
        };
        return Join(line(texts.Grade, "Grade"), withPercent(texts.ArcadeScore, "ArcScore"),
            withPercent(texts.AccuracyScore, "AccScore"), withPercent(texts.Combo, "Combo"), "\n",
            withPercent(texts.Perfect, "Perfect"), withPercent(texts.Great, "Great"), withPercent(texts.Good, "Good"),
            withPercent(texts.Miss, "Miss"), "\n{Options}\n\n{Time}");
    });
}

namespace {

// Stores a value for each way of listening, and returns one that always follows the current way.
Ref<float> CreateDeviceOffset(const char* key) {
    std::array<Ref<float>, 3> slots;
    for (int i = 0; i < 3; ++i) slots[i] = Create<float>(Join(key, std::to_string(i)), 0.0f);
    auto current = [slots] {
        int index = Offsets::DeviceIndex.Get();
        return slots[index == 1 || index == 2 ? index : 0];
    };
    Ref<float> offset(0.0f);
    WatchAndTrigger(Offsets::DeviceIndex, Action([=] { offset.Set(current().Get()); }));
    Watch(offset, Action([=] { current().Set(offset.Get()); }));
    return offset;
}

// Replaces a theme that no longer exists with "Dark", but only when the maker's themes are known: it may be among them.
void KeepThemeKnown() {
    Dep<Array<Shared<Core::Content::ContentTheme>>> themes = Content::ContentSystem::Themes();
    WatchAndTrigger(Deps{UI::Theme, themes}, Action([themes] {
        if (!Content::ContentSystem::Info().Get()) return;
        const String& chosen = UI::Theme.Get();
        bool isListed = std::ranges::any_of(themes.Get(), [&](auto& theme) { return theme->name == chosen; });
        if (chosen != "Light" && chosen != "Dark" && !isListed) UI::Theme.Set("Dark");
    }));
}

}  // namespace

namespace SettingsSystem {

void Initialize() {
    Within app(&Lifetime::App());
    stores = std::make_shared<Stores>();
    for (auto& initialize : Initializers()) initialize();
    auto rates = Screen::RefreshRates();
    if (std::ranges::find(rates, Graphics::TargetFps.Get()) == rates.end()) Graphics::TargetFps.Set(0);
    KeepThemeKnown();
    Offsets::DeviceAudioOffset = CreateDeviceOffset("DeviceAudioOffset");
    Offsets::DeviceInputOffset = CreateDeviceOffset("DeviceInputOffset");
    Developer::RecordPerformanceData = Ref(false);
}

void LateInitialize() {
    Within app(&Lifetime::App());
    auto colorText = [](Color (*get)(const Theme::Theme&)) {
        return Computed(Theme::ThemeSystem::CurrentTheme(),
            [get] { return HtmlColor::To(get(*Theme::ThemeSystem::CurrentTheme().Get())); });
    };
    UI::DefaultForeground = colorText([](auto& theme) { return theme.text.normal; });
    UI::DefaultBackground = colorText([](auto& theme) { return theme.main.surface; });
    for (auto& [name, colors] : {
        std::pair{"PerfectJudgment", &UI::PerfectJudgmentColors},
        {"GreatJudgment", &UI::GreatJudgmentColors},
        {"GoodJudgment", &UI::GoodJudgmentColors},
        {"MissJudgment", &UI::MissJudgmentColors},
        {"PositiveJudgmentError", &UI::PositiveJudgmentErrorColors},
        {"NegativeJudgmentError", &UI::NegativeJudgmentErrorColors},
        {"AllPerfectCombo", &UI::AllPerfectComboColors},
        {"FullComboCombo", &UI::FullComboComboColors},
        {"PassCombo", &UI::PassComboColors},
        {"FailCombo", &UI::FailComboColors},
    }) {
        colors->foreground = Create(Join(name, "ForegroundColor"), UI::DefaultForeground);
        colors->background = Create(Join(name, "BackgroundColor"), UI::DefaultBackground);
    }
}

bool NeedTip(const String& key) { return std::ranges::find(stores->tips.data, key) == stores->tips.data.end(); }

bool RemoveTip(const String& key) {
    // Some keys contain an engine's name, and every start reads them all, so very long ones are not stored.
    if (!Limits::ItemNameBytes.Allows(std::ssize(key.View()))) return true;
    stores->tips.data.Items().push_back(key);
    stores->tips.Save();
    return true;
}

}  // namespace SettingsSystem

}  // namespace Vantrel::Settings
