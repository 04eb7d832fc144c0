#include "Results/CreateReplay.h"

#include "AppData/Collections.h"
#include "AppData/ItemUtils.h"
#include "AppData/UserState.h"
#include "Assets/Assets.h"
#include "Browsing/ItemViews.h"
#include "Extensions/ArrayExtensions.h"
#include "Fields/NumberFields.h"
#include "Fields/TextFields.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "I18n/Texts.h"
#include "Internationalization/TextKeys.h"
#include "Resources/Repository.h"
#include "Routing/Layout.h"
#include "Servers/CollectionField.h"
#include "Settings/Settings.h"
#include "Storage/CollectionDataStore.h"
#include "Transformers/CollectionTransformers.h"
#include "UI/Common/Stacks.h"
#include "Values/Formatting.h"
#include "Web/PopupsOfWork.h"
#include "base/WallClock.h"
#include "text/Characters.h"
#include "web/SilentHosts.h"

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;
using Core::Grade, Core::ReplayItem;
using Formatting::ToResultPercentageString;

// ---- Parameters of the user's templates, such as "{Title} {Grade}" ----

struct Parameter {
    std::string key;
    String value;
};

String GetGradeLetters(const Core::GameplayResult& result) {
    if (!result.IsCompleted()) return "X";
    switch (result.grade) {
        case Grade::Fail: return "F";
        case Grade::AllPerfect: return "AP";
        case Grade::FullCombo: return "FC";
        case Grade::Pass: return "P";
    }
    throw Error(Format("Invalid grade: grade={0}", static_cast<int>(result.grade)).ToStd());
}

String GetOptions(const FinishedPlay& play) {
    return Extensions::JoinAll(play->Context().options.changes, I18n::Texts.SeparatorSlash.Value());
}

std::vector<Parameter> GetParameters(const FinishedPlay& play) {
    const Core::LevelItem& level = *play->Setup().level;
    Core::GameplayResult result = play->GetScore();
    constexpr int MaxScore = 1'000'000;
    std::vector<Parameter> parameters{
        {"Title", level.title},
        {"Artists", level.Subtitle()},
        {"Author", AppData::ItemUtils::GetAuthorTitle(level)},
        {"Rating", ToText(level.rating)},
        {"Name", level.name},
        {"Grade", GetGradeLetters(result)},
    };
    auto add = [&](const std::string& key, int value, int max) {
        parameters.push_back({key, ToText(value)});
        parameters.push_back({key + "%", ToResultPercentageString(value, max)});
    };
    add("ArcScore", result.arcadeScore, MaxScore);
    add("AccScore", result.accuracyScore, MaxScore);
    add("Combo", result.combo, result.totalCount);
    add("Perfect", result.perfect, result.totalCount);
    add("Great", result.great, result.totalCount);
    add("Good", result.good, result.totalCount);
    add("Miss", result.miss, result.totalCount);
    parameters.push_back({"Time", WallClock::ToText(play->StartedAt())});
    parameters.push_back({"Options", GetOptions(play)});
    return parameters;
}

// Replaces one parameter after another, so a value may contain the key of a later one. Stops at a length beyond any field's.
String FillTemplate(const String& templateText, const std::vector<Parameter>& parameters) {
    constexpr size_t MaxSize = 64 << 10;
    std::string text(templateText.ViewOrEmpty());
    for (auto& [name, parameter] : parameters) {
        std::string key = "{" + name + "}", value(I18n::TextValue(parameter).ViewOrEmpty());
        for (size_t at = text.find(key); at != text.npos && text.size() <= MaxSize; at = text.find(key, at + value.size())) {
            text.replace(at, key.size(), value);
        }
    }
    return text;
}

// ---- The form ----

struct InfoRoute final : Routing::Form<Routing::StepRoute<ReplayInfo>> {
    FinishedPlay play;
    String name = ReplayInfo::NewName();  // the same for each attempt: one that failed on a full disk may be written later
    explicit InfoRoute(FinishedPlay ended) : play(std::move(ended)) {}

    Handle<Draw::Texture> MenuIcon() override { return Assets::Plus; }
    Dep<String> MenuTitle() override { return I18n::Routes.Server.CreateInfos.Replay.Title; }

    Task<Routing::RouteContent> Setup() override {
        using namespace Settings::Gameplay;
        auto parameters = GetParameters(play);
        std::vector<String> shortcuts;
        for (auto& parameter : parameters) {
            if (!parameter.value.IsBlank()) shortcuts.push_back(parameter.value);
        }
        const auto& texts = I18n::Routes.Server.CreateInfos.Replay.Info;
        constexpr int LineLimit = 64, DescriptionLimit = 1024;
        auto fill = [&](const Settings::Setting<String>& given, int limit) {
            return Ref<String>(Text::Slice(FillTemplate(given.Value(), parameters).ViewOrEmpty(), 0, limit));
        };
        auto title = fill(ReplayTitleTemplate, LineLimit), subtitle = fill(ReplaySubtitleTemplate, LineLimit),
             description = fill(ReplayDescriptionTemplate, DescriptionLimit);
        auto prepare = [&](auto field, auto& words, const Ref<String>& value, int limit) {
            return field->Title(words.Title)->Description(words.Description)->Placeholder(words.Placeholder)->Value(value)
                ->DefaultValue(value.Value())->CharacterLimit(limit)->Shortcuts(shortcuts);
        };
        auto next = [=, this] { onNext({title.Value(), subtitle.Value(), description.Value(), name}); };
        co_return Widgets({
            New<Rows>()->PreferredHeight()->Gap(20)->Children({
                prepare(New<Fields::TxtInputField>()->Icon(Assets::Replay.Get()), texts.Title, title, LineLimit),
                prepare(New<Fields::TxtInputField>()->Icon(Assets::Replay.Get()), texts.Subtitle, subtitle, LineLimit),
                prepare(New<Fields::TxtAreaField>(), texts.Description, description, DescriptionLimit),
                MakeCollectionField(),
                MakeToggle(I18n::Routes.Settings.Gameplay.AutoSubmitReplay, AutoSubmitReplay),
                MakeToggle(I18n::Routes.Settings.Gameplay.AutoDeleteSubmittedReplay, AutoDeleteSubmittedReplay),
            }),
            MakeButtonRow({
                MakeButton(Assets::AngleRight, I18n::Common.Next, next)
                    ->Enabled(Computed(title, [](const String& now) { return !now.IsNullOrEmpty(); })),
            }),
        });
    }

    // This field and the toggles change the user's settings, for all replays.
    Handle<UI::Widget> MakeCollectionField() {
        const auto& texts = I18n::Routes.Settings.Gameplay.ReplayCollection;
        return New<CollectionField>()->Title(texts.Title)->Description(texts.Description)->Value(Settings::Gameplay::ReplayCollection)
            ->Texts(I18n::Routes.Selects.ToCreate.Replay)->Id(id)->Token(token)->Router(router);
    }
    static Handle<UI::Widget> MakeToggle(const I18n::DescribedI18n& texts, const Settings::Setting<bool>& setting) {
        return New<Fields::ToggleField>()->Title(texts.Title)->Description(texts.Description)->Setting(setting);
    }
};

// ---- The replay ----

template <class T> Task<Shared<Core::Vrl>> SaveDocument(T document) {
    co_return Core::Vrl{.hash = co_await AppData::Repository::SaveJson(std::move(document))};
}

struct CreatorRoute final : ReplayCreator {
    ReplayInfo info;
    FinishedPlay play;
    String collection;
    ReplayItem replay;
    CreatorRoute(ReplayInfo given, FinishedPlay ended, String into)
        : info(std::move(given)), play(std::move(ended)), collection(std::move(into)) {}

    Task<> Preload() override {
        auto profile = AppData::UserState::Profile().Value();
        replay.name = info.name;
        replay.version = ReplayItem::CurrentVersion;
        replay.title = info.title;
        replay.subtitle = info.subtitle;
        replay.author = profile ? profile->FullName() : String("Unknown");
        replay.tags = play->CreateReplayTags();
        replay.level = play->Setup().level;
        replay.data = replay.configuration = Core::Vrl();
        co_return;
    }
    UI::Widgets GetContent() override { return MakeLoadingHead(Shared<ReplayItem>(replay), play->Setup().client, token); }

    Task<Shared<ReplayItem>> Load() override {
        auto popups = New<Web::PopupsOfWork>(router);
        auto failure = [title = info.title] { return I18n::Routes.Server.SaveError.Description(title); };
        return popups->RunAll(Create({.loading = loading, .progress = progress, .token = token, .router = popups}), failure);
    }
    // Saves the replay even if some of the level's files are missing: they can be fetched later, but the play would be lost.
    Task<Shared<ReplayItem>> Create(Web::RequestConfig config) {
        replay.data = co_await SaveDocument(play->CreateReplayData());
        replay.configuration = co_await SaveDocument(play->CreateReplayConfiguration());
        auto skippedRequests = Web::RememberSilentHosts();  // or Cancel would be followed by a minute for each missing file
        auto copier = New<Transformers::CollectionCreateTransformer>(config);
        auto copy = co_await copier->Transform(Shared<ReplayItem>(replay), play->Setup().client);
        Storage::CollectionDataStore store(collection);
        co_await store.Load();
        store.Save(copy, info.description);
        co_await store.Finish();
        co_await AppData::Collections::Finish();  // the collection may be new
        ShowCreated(copier->MissingFiles());
        co_return copy.As<ReplayItem>();
    }
    void ShowCreated(int missing) {
        const auto& texts = I18n::Routes.Server.Creators.Replay;
        if (missing == 0) router->ShowSuccess(texts.Success.Title);
        else router->ShowSuccess([=] { return texts.Partial.Title(ToText(missing)); });
    }
};

}  // namespace

String ReplayInfo::NewName() {
    std::string number = Crypto::NewGuid();
    std::erase(number, '-');
    return "local-" + number;
}

Handle<Routing::StepRoute<ReplayInfo>> CreateReplayInfo(FinishedPlay play) { return New<InfoRoute>(std::move(play)); }

Handle<ReplayCreator> CreateReplay(ReplayInfo info, FinishedPlay play, String collectionId) {
    return New<CreatorRoute>(std::move(info), std::move(play), std::move(collectionId));
}

}  // namespace Vantrel::Routes
