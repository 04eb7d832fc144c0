#include "Browsing/Options.h"

#include "Assets/Assets.h"
#include "Browsing/ItemFields.h"
#include "Clients/CustomServerClient.h"
#include "Fields/ChoiceFields.h"
#include "Fields/FileField.h"
#include "Fields/NumberFields.h"
#include "Fields/TextFields.h"
#include "I18n/Common.h"
#include "Internationalization/TextKeys.h"
#include "Json/Json.h"
#include "Json/Validator.h"
#include "UI/WidgetCount.h"
#include "Values/Formatting.h"

namespace Vantrel::Routes {
namespace {

using namespace Core::Server;
using namespace UI::Common::Fields;
using Core::Vil;

// For each kind of option: the type of its value, the default, how a text is read (nothing if it makes no sense), the
// fallback for such a text, how a value is written and summarized, and its field. Default values are never written.
template <class Option> struct Kind;

template <class Option> struct BasicKind {
    static auto Fallback(const Option& option) { return Kind<Option>::Default(option); }
    static bool AreEqual(const auto& a, const auto& b) { return a == b; }
    static Files GetFiles(const Option&, const auto&) { return {}; }
};

template <class Option> struct TextKind : BasicKind<Option> {
    using Value = String;
    static Value Default(const Option& option) { return option.def; }
    static std::optional<Value> Read(const Option&, const String& text) { return text; }
    static String Write(const Option&, const Value& value) { return value; }
    static String Summarize(const Option&, const Value& value) { return value; }
    static auto Configure(const auto& field, const Option& option) {
        return field->Placeholder(I18n::Text(option.placeholder))->CharacterLimit(option.limit)->Shortcuts(option.shortcuts);
    }
};
template <> struct Kind<ServerTextOption> : TextKind<ServerTextOption> {
    static auto MakeField(const ServerTextOption& option, const OptionContext& context) {
        return Configure(New<TxtInputField>()->Icon(context.inputIcon)->KeyboardType(context.keyboard), option);
    }
};
template <> struct Kind<ServerTextAreaOption> : TextKind<ServerTextAreaOption> {
    static auto MakeField(const ServerTextAreaOption& option, const OptionContext&) {
        return Configure(New<TxtAreaField>(), option);
    }
};

template <> struct Kind<ServerSliderOption> : BasicKind<ServerSliderOption> {
    using Value = float;
    static Value Default(const ServerSliderOption& option) { return option.def; }
    static std::optional<Value> Read(const ServerSliderOption&, const String& text) {
        auto value = ParseFloat(text);
        return value && std::isfinite(*value) ? value : std::nullopt;
    }
    static String Write(const ServerSliderOption&, Value value) { return ToText(value); }
    static String Summarize(const ServerSliderOption& option, Value value) {
        String number = Formatting::GetFormatter(option.step, option.unit)(value);
        return option.unit.IsBlank() ? number : Format(I18n::TextValue(option.unit), number);
    }
    static auto MakeField(const ServerSliderOption& option, const OptionContext&) {
        return New<SliderField>()->Min(option.min)->Max(option.max)->Step(option.step)->Unit(option.unit);
    }
};

template <> struct Kind<ServerToggleOption> : BasicKind<ServerToggleOption> {
    using Value = bool;
    static Value Default(const ServerToggleOption& option) { return option.def; }
    static std::optional<Value> Read(const ServerToggleOption&, const String& text) { return text != "0"; }
    static String Write(const ServerToggleOption&, Value value) { return value ? "1" : "0"; }
    static String Summarize(const ServerToggleOption&, Value value) { return (value ? I18n::Common.On : I18n::Common.Off).Value(); }
    static auto MakeField(const ServerToggleOption&, const OptionContext&) { return New<ToggleField>(); }
};

template <> struct Kind<ServerSelectOption> : BasicKind<ServerSelectOption> {
    using Value = String;
    static Value Default(const ServerSelectOption& option) { return option.def; }
    static std::optional<Value> Read(const ServerSelectOption&, const String& text) { return text; }
    static String Write(const ServerSelectOption&, const Value& value) { return value; }
    static String Summarize(const ServerSelectOption& option, const Value& value) {
        auto chosen = std::ranges::find(option.values, value, [](auto& choice) { return choice->name; });
        return chosen == option.values.end() ? String() : I18n::TextValue((*chosen)->title);
    }
    static auto MakeField(const ServerSelectOption& option, const OptionContext&) {
        Options<String> options;
        for (auto& choice : option.values) options.Set(choice->name, I18n::Text(choice->title));
        return New<SelectField<String>>()->Options(options);
    }
};

template <> struct Kind<ServerMultiOption> : BasicKind<ServerMultiOption> {
    using Value = MultiValue;
    static Value Default(const ServerMultiOption& option) { return {option.def}; }
    static std::optional<Value> Read(const ServerMultiOption& option, const String& text) { return option.Deserialize(text); }
    static String Write(const ServerMultiOption& option, const Value& value) { return option.Serialize(value); }
    static String Summarize(const ServerMultiOption& option, const Value& value) {
        const auto& texts = I18n::Common.MultiField;
        bool isAll = option.values.Size() > 0 && value.Count() == option.values.Size();
        return isAll ? texts.AllSelected.Value() : Format(texts.Selected.Value(), value.Count());
    }
    static auto MakeField(const ServerMultiOption& option, const OptionContext&) {
        std::vector<Dep<String>> titles;
        for (auto& choice : option.values) titles.push_back(I18n::Text(choice->title));
        return New<MultiField>()->Options(std::move(titles));
    }
};

// ---- Items, which are written as JSON ----

template <class T> std::optional<Json::Document<T>> ReadDocument(const String& text) {
    try {
        auto document = Json::Deserialize<T>(text);
        if constexpr (requires { Validator::Validate(document); }) return Validator::Validate(document);
        else return document;
    } catch (const std::exception&) {
        return {};
    }
}

auto Configure(const auto& field, const auto& option, const OptionContext& context) {
    auto server = context.client.As<Clients::CustomServerClient>();
    return field->InfoType(option.infoType)->Address(server && !option.allowOtherServers ? server->address : String())
        ->Id(context.id)->Token(context.token);
}

template <> struct Kind<ServerServerItemOption> : BasicKind<ServerServerItemOption> {
    using Value = Shared<Vil>;
    static Value Default(const ServerServerItemOption& option) { return option.def; }
    static Value Fallback(const ServerServerItemOption&) { return nullptr; }
    static std::optional<Value> Read(const ServerServerItemOption&, const String& text) {
        return text == "null" ? std::optional(Value()) : ReadDocument<Vil>(text);  // the user has chosen none
    }
    static String Write(const ServerServerItemOption&, const Value& value) { return Json::SerializeToString(value); }
    static String Summarize(const ServerServerItemOption&, const Value& value) {
        return value && !value->name.IsNull() ? value->name : I18n::Common.None.Value();
    }
    static auto MakeField(const ServerServerItemOption& option, const OptionContext& context) {
        return Configure(New<ServerItemField>(option.itemType), option, context);
    }
};

template <> struct Kind<ServerServerItemsOption> : BasicKind<ServerServerItemsOption> {
    using Value = Array<Shared<Vil>>;
    static Value Default(const ServerServerItemsOption& option) { return option.def; }
    static Value Fallback(const ServerServerItemsOption&) { return std::vector<Shared<Vil>>(); }
    // One bad element makes the whole list unreadable.
    static std::optional<Value> Read(const ServerServerItemsOption&, const String& text) {
        auto items = ReadDocument<Array<Shared<Vil>>>(text);
        bool isReadable = items && !items->IsNull() && std::ranges::all_of(*items, [](auto& item) {
            return item && !item->address.IsNull() && !item->name.IsNull();
        });
        return isReadable ? items : std::nullopt;
    }
    static bool AreEqual(const Value& a, const Value& b) { return AreSameItems(a, b); }
    static String Write(const ServerServerItemsOption&, const Value& value) { return Json::SerializeToString(value); }
    static String Summarize(const ServerServerItemsOption&, const Value& value) {
        return Format(I18n::Common.ItemFields.Selected.Value(), value.Size());
    }
    static auto MakeField(const ServerServerItemsOption& option, const OptionContext& context) {
        return Configure(New<ServerItemsField>(option.itemType), option, context)->Limit(option.limit);
    }
};

template <> struct Kind<ServerCollectionItemOption> : BasicKind<ServerCollectionItemOption> {
    using Value = CollectionItemChoice;
    static Value Default(const ServerCollectionItemOption&) { return {}; }
    static std::optional<Value> Read(const ServerCollectionItemOption&, const String& text) { return Value{.json = text}; }
    static bool AreEqual(const Value& a, const Value& b) { return a.json == b.json; }
    static String Write(const ServerCollectionItemOption&, const Value& value) { return value.json; }
    static String Summarize(const ServerCollectionItemOption&, const Value& value) {
        auto name = ReadDocument<Core::ItemName>(value.json);
        return name && *name ? (*name)->name : String();
    }
    // Without bytes: the files are sent from the repository.
    static Files GetFiles(const ServerCollectionItemOption&, const Value& value) {
        Files files;
        for (auto& hash : value.hashes) {
            if (!hash.IsNullOrEmpty()) files.Set(hash, nullptr);
        }
        return files;
    }
    static auto MakeField(const ServerCollectionItemOption& option, const OptionContext& context) {
        return New<CollectionItemField>(option.itemType)->Id(context.id)->Token(context.token);
    }
};

template <> struct Kind<ServerFileOption> : BasicKind<ServerFileOption> {
    using Value = ChosenFile;
    static Value Default(const ServerFileOption& option) { return {option.def, nullptr}; }
    static std::optional<Value> Read(const ServerFileOption&, const String& text) { return Value{text, nullptr}; }
    static bool AreEqual(const Value& a, const Value& b) { return a.name == b.name; }
    static String Write(const ServerFileOption&, const Value& value) { return value.name; }
    static String Summarize(const ServerFileOption&, const Value& value) {
        return value.name.IsNullOrEmpty() ? I18n::Common.None.Value() : value.name;
    }
    static Files GetFiles(const ServerFileOption& option, const Value& value) {
        return value.bytes && value.name != option.def ? Files{{value.name, value.bytes}} : Files();
    }
    static auto MakeField(const ServerFileOption& option, const OptionContext& context) {
        return New<FileField>()->Validation(option.validation)->Token(context.token);
    }
};

// Calls the function with the option as its actual type. Returns an empty result for a kind that this program does not know.
auto Visit(const ServerOption& option, auto visit) -> decltype(visit(static_cast<const ServerTextOption&>(option))) {
#define VISIT(kind) VISIT_KIND kind
#define VISIT_KIND(name, Option) \
    if (auto* typed = dynamic_cast<const Option*>(&option)) return visit(*typed);
    FOR_EACH(VISIT, SERVER_OPTION_KINDS)
#undef VISIT_KIND
#undef VISIT
    return {};
}

}  // namespace

Handle<Field> MakeOptionField(
    const Shared<ServerOption>& option, const String& text, const OptionContext& context, WriteOption write) {
    UI::CheckWidgetCount();
    auto field = Visit(*option, [&]<class Option>(const Option& typed) -> Handle<Field> {
        using K = Kind<Option>;
        auto initial = text.IsNull() ? K::Default(typed) : K::Read(typed, text).value_or(K::Fallback(typed));
        Ref<typename K::Value> value(std::move(initial));
        Watch(value, [write, option = option.As<Option>()](const K::Value& now) {
            bool isDefault = K::AreEqual(now, K::Default(*option));
            write(isDefault ? String() : K::Write(*option, now), K::GetFiles(*option, now));
        });
        auto typedField = K::MakeField(typed, context)->Value(value)->Enabled(context.enabled);
        if constexpr (requires { typedField->DefaultValue(K::Default(typed)); }) typedField->DefaultValue(K::Default(typed));
        else if constexpr (requires { typedField->DefaultValue(typed.def); }) typedField->DefaultValue(typed.def);
        return typedField;
    });
    if (!field) return nullptr;
    Dep<String> description;
    if (!option->description.IsBlank()) description = I18n::MultilineText(option->description);
    return field->Title(I18n::Text(option->name))->SuffixIcon(option->required ? Assets::Required.Get() : nullptr)
        ->IsRequired(option->required)->Description(description)
        ->Validate(option->required ? context.validate : Dep<bool>(false))->Client(context.client)->Router(context.router);
}

String SummarizeOption(const ServerOption& option, const String& text) {
    return Visit(option, [&]<class Option>(const Option& typed) -> String {
        using K = Kind<Option>;
        auto value = K::Read(typed, text);
        return value && !K::AreEqual(*value, K::Default(typed)) ? K::Summarize(typed, *value) : String();
    });
}

}  // namespace Vantrel::Routes
