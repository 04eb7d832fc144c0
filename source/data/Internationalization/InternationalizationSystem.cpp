#include "Internationalization/InternationalizationSystem.h"

#include "Internationalization/Catalogue.h"
#include "Internationalization/TextKeys.h"
#include "Json/Validator.h"
#include "Reactivity/ReactivityUtils.h"
#include "Settings/Settings.h"
#include "Storage/StoreKinds.h"
#include "files/DataFolder.h"
#include "text/TextLayout.h"

namespace Vantrel::Internationalization::InternationalizationSystem {
namespace {

struct Stored : Storage::ArrayStore<Shared<Core::LocalizationEntry>> {
    Stored() : ContainerStore(Files::DataFolder::Path("I18n", "Localization")) {}
};

Task<> Update() {
    auto language = Settings::UI::Localization.Value();
    auto entries = co_await Clients::I18nClient::GetLocalization(language.name, language.title, {});
    if (Settings::UI::Localization.Value() == language) Load(entries, true);  // the user may have chosen another meanwhile
}

}  // namespace

void Initialize() {
    WatchAndTrigger(Settings::UI::Localization, [](const Core::AvailableLocalization& language) {
        Text::SetLanguage(language.name.ViewOrEmpty());
    });
    Stored store;
    store.Load();
    Load(store.data, false);
    Spawn(Update());
}

void Load(const Clients::I18nClient::Localization& entries, bool save) {
    std::vector<Shared<Core::LocalizationEntry>> valid;
    for (auto& entry : entries) {
        if (Validator::IsValid(*entry)) valid.push_back(entry);  // a null one fails here, before any text changes
    }
    for (auto& entry : valid) {
        if (auto text = I18n::FindText(entry->key); !text.IsAbsent()) text.Set(entry->value);
    }
    I18n::NotifyUpdate();
    if (!save) return;
    Stored store;
    store.data = std::move(valid);
    store.Save();
}

}  // namespace Vantrel::Internationalization::InternationalizationSystem
