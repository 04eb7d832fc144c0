#include "Configurations/OptionFields.h"

#include "I18n/Texts.h"
#include "Internationalization/TextKeys.h"
#include "Settings/Configurations.h"
#include "Settings/Settings.h"
#include "UI/Common/Stacks.h"

namespace Vantrel::Routes {

using namespace UI::Common;
using Core::EngineConfiguration;
using Settings::Gameplay::OverwriteReplayOptions;

Handle<UI::Widget> OptionFields::Setup() {
    std::vector<std::pair<EngineOption, MakeField>> fields;
    for (int i = 0; i < configuration_->options.Size(); ++i) {
        const EngineOption& option = configuration_->options[i];
        if (auto make = Prepare(option, i)) fields.emplace_back(option, make);
    }
    Ref<String> category("");  // all categories
    auto shownFields = Computed(category, [fields](const String& now) {
        std::vector<Handle<UI::Widget>> all;
        for (auto& [option, make] : fields) {
            if (now == "" || option->category == now) all.push_back(make());
        }
        return UI::Widgets(std::move(all));
    });

    Handle<UI::Widget> categories;
    if (!configuration_->optionCategories.IsNull()) {
        Fields::Options<String> names{{"", I18n::Texts.All}};
        for (auto& optionCategory : configuration_->optionCategories) {
            auto& title = optionCategory->title.IsNull() ? optionCategory->name : optionCategory->title;
            names.Set(optionCategory->name, I18n::Text(title.IsNull() ? "" : title));  // a category may lack both
        }
        categories = New<Fields::SimpleSelect>(Fields::MakeChoices(category, names))->Expanded(true);
    }
    return New<Rows>()->Gap(60)->Children({
        categories, New<Rows>()->PreferredHeight()->Gap(20)->ChildrenReactive(shownFields),
    });
}

// ---- One option ----

OptionFields::MakeField OptionFields::Prepare(const EngineOption& option, int index) const {
    if (!level && option->scope.IsNullOrEmpty()) return nullptr;
    return PrepareOptionField(option, {source, router}, [=, this]<class T>(T byDefault, T (*convert)(float)) {
        return Bind<T>(option, index, byDefault, convert);
    });
}

template <class T>
BoundOption<T> OptionFields::Bind(const EngineOption& option, int index, T byDefault, T (*convert)(float)) const {
    using Configurations::Engine::Option;
    Ref<T> own = level ? Option(option->scope, *level, option->name, byDefault)
                       : Option(option->scope, option->name, byDefault);
    if (replay) {
        auto played = replay->Find(option->name);
        return BindReplay(option, own, played ? convert(*played) : byDefault);
    }
    if (!room || !option->standard) return {own, true};
    auto chosen = room->find(index);
    return {Ref<T>(chosen == room->end() ? byDefault : convert(chosen->second)), false};
}

// Standard options stay as they were played. The others can be replaced by the user's own (OverwriteReplayOptions).
template <class T> BoundOption<T> OptionFields::BindReplay(const EngineOption& option, const Ref<T>& own, T played) const {
    Ref<T> shown(played);
    if (option->standard) return {shown, false};
    WatchAndTrigger({OverwriteReplayOptions, own}, [=] { shown.Set(OverwriteReplayOptions.Value() ? own.Value() : played); });
    Watch(shown, [=](T value) {
        if (OverwriteReplayOptions.Value()) own.Set(value);
    });
    return {shown, OverwriteReplayOptions};
}

}  // namespace Vantrel::Routes
