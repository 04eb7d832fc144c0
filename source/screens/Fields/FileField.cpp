#include "Fields/FileField.h"

#include <filesystem>

#include "Assets/Assets.h"
#include "Audio/AudioUtils.h"
#include "Core/BackgroundData.h"
#include "Core/EffectData.h"
#include "Core/EngineConfiguration.h"
#include "Core/EngineData.h"
#include "Core/LevelData.h"
#include "Core/ParticleData.h"
#include "Core/ReplayData.h"
#include "Core/SkinData.h"
#include "Devices/FileUtils.h"
#include "I18n/Common.h"
#include "I18n/Texts.h"
#include "Resources/Repository.h"
#include "UI/Common/Texts.h"
#include "Values/Formatting.h"
#include "crypto/Crypto.h"
#include "draw/Picture.h"
#include "files/Stream.h"
#include "files/Zip.h"

namespace Vantrel::UI::Common::Fields {
namespace {

using namespace Core::Server;
using Problem = std::optional<I18n::PlainText>;

template <class T> bool CanRead(const Bytes& file) { return bool(Json::DeserializeOrDefault<T>(Files::Gunzip(*file))); }

// The check for each type of document that a form may want.
const std::unordered_map<std::string_view, bool (*)(const Bytes& file)> Documents = {
    {"levelData", CanRead<Core::LevelData>},
    {"skinData", CanRead<Core::SkinData>},
    {"backgroundData", CanRead<Core::BackgroundData>},
    {"backgroundConfiguration", CanRead<Core::BackgroundConfiguration>},
    {"effectData", CanRead<Core::EffectData>},
    {"particleData", CanRead<Core::ParticleData>},
    {"enginePlayData", CanRead<Core::EnginePlayData>},
    {"engineWatchData", CanRead<Core::EngineWatchData>},
    {"enginePreviewData", CanRead<Core::EnginePreviewData>},
    {"engineTutorialData", CanRead<Core::EngineTutorialData>},
    {"engineConfiguration", CanRead<Core::EngineConfiguration>},
    {"replayData", CanRead<Core::ReplayData>},
    {"replayConfiguration", CanRead<Core::ReplayConfiguration>},
};

const auto& Texts() { return I18n::Common.FileField.Validation; }

Problem CheckImage(const ServerFileOptionValidationImage& wanted, const Bytes& file) {
    Draw::DecodePicture(*file);  // fails for a damaged one
    auto [width, height] = Draw::ReadPictureSize(*file);
    const auto& texts = Texts().Image;
    if (width < wanted.minWidth) return texts.MinWidth;
    if (width > wanted.maxWidth) return texts.MaxWidth;
    if (height < wanted.minHeight) return texts.MinHeight;
    if (height > wanted.maxHeight) return texts.MaxHeight;
    return {};
}

Problem CheckAudio(const ServerFileOptionValidationAudio& wanted, float length) {
    if (length < 0) return Texts().Invalid;
    if (length < wanted.minLength) return Texts().Audio.MinLength;
    if (length > wanted.maxLength) return Texts().Audio.MaxLength;
    return {};
}

// Checks all types but sounds. Runs on a worker.
Problem Check(const ServerFileOptionValidation& wanted, const std::string& path, const Bytes& file) {
    try {
        if (auto* image = dynamic_cast<const ServerFileOptionValidationImage*>(&wanted)) return CheckImage(*image, file);
        if (dynamic_cast<const ServerFileOptionValidationZip*>(&wanted)) Files::ZipReader reader(path);
        if (!dynamic_cast<const ServerFileOptionValidationJson*>(&wanted)) return {};
        if (Documents.at(wanted.type.View())(file)) return {};
    } catch (const std::exception&) {  // not a valid file of this type
    }
    return Texts().Invalid;
}

struct Picked {
    String hash;
    Bytes bytes;  // null for a file that is too large to be held
};
// The limit for any file, whatever a form allows.
constexpr int64_t MaxFileSize = INT32_MAX;

String GetHashOfFile(const std::string& path, const CancellationToken& token) {
    auto file = Files::OpenFile(path);
    Crypto::Sha1Sum sum;
    std::vector<char> piece(1 << 20);
    while (size_t count = file->Read(piece.data(), piece.size())) {
        token.ThrowIfCancelled();
        sum.Add({piece.data(), count});
    }
    return Crypto::ToHex(sum.Finish());
}

Picked Read(const std::string& path, int64_t maxSize, const CancellationToken& token) {
    int64_t size = static_cast<int64_t>(std::filesystem::file_size(path));
    if (size > maxSize) return {GetHashOfFile(path, token), nullptr};
    Bytes bytes = Files::Read(path, static_cast<size_t>(MaxFileSize));
    return {AppData::Repository::GetHash(*bytes), bytes};
}

}  // namespace

Task<> FileField::Select() {
    // Copies, because the field may be gone before the user has picked a file.
    auto [chosen, initial, wanted, popups, cancelled] = std::tuple(value, defaultValue, validation, router, token);
    String path = co_await FileUtils::PickFileForImport(popups, cancelled);
    if (path.IsNull()) co_return;
    int64_t maxSize = wanted ? std::min<int64_t>(wanted->maxSize, MaxFileSize) : MaxFileSize;
    auto read = [path = path.ToStd(), maxSize](const CancellationToken& workerToken) { return Read(path, maxSize, workerToken); };
    Picked file = co_await RunOnWorker(read, cancelled);
    cancelled.ThrowIfCancelled();
    if (file.hash == initial.Value()) co_return chosen.Set({initial.Value(), nullptr});

    Problem problem;
    if (!file.bytes) problem = Texts().MaxSize;
    else if (wanted && static_cast<int64_t>(file.bytes->size()) < wanted->minSize) problem = Texts().MinSize;
    else if (auto audio = wanted.As<ServerFileOptionValidationAudio>()) {
        problem = CheckAudio(*audio, co_await Audio::AudioUtils::Probe(path.ToStd(), cancelled));
    } else if (wanted) {
        problem = co_await RunOnWorker([=, path = path.ToStd()] { return Check(*wanted, path, file.bytes); });
    }
    cancelled.ThrowIfCancelled();
    if (problem) Spawn(popups->ShowErrorCancel([text = *problem] { return text; }));
    else chosen.Set({file.hash, file.bytes});
}

Field::Parts FileField::SetupField() {
    const auto& texts = I18n::Common.FileField;
    auto isChanged = Computed({value, defaultValue}, [value = value, initial = defaultValue] { return value.Get().name != initial.Get(); });
    auto summary = Computed({value, I18n::Common.None}, [value = value] {
        return value.Get().name.IsNullOrEmpty() ? I18n::Common.None.Value() : value.Get().name;
    });
    auto detail = Computed({value, texts.NoSelected, I18n::Texts.SeparatorSpace}, [value = value] {
        auto& [name, bytes] = value.Get();
        if (name.IsNullOrEmpty()) return I18n::Common.FileField.NoSelected.Value();
        return bytes ? Join(name, I18n::Texts.SeparatorSpace.Value(), Formatting::ToSize(static_cast<int64_t>(bytes->size()))) : name;
    });
    auto color = Computed({value, Theme::Text::Normal, Theme::Text::Disabled}, [value = value] {
        return (value.Get().bytes ? Theme::Text::Normal : Theme::Text::Disabled).Value();
    });
    auto controls = Controls({
        New<ImgLblBtn>()->Icon(Assets::File.Get())->Title(I18n::Common.Select)->Enabled(enabled)->Maskable(true)
            ->OnClick([this] { return Select(); }),
        New<ImgBtn>()->Icon(Assets::XMark.Get())->Type(BtnType::Warning)->Enabled(enabled)->Maskable(true)->Margin(20, 0, 0, 0)
            ->OnClick([this] { value.Set({"", nullptr}); }),
        MakeResetButton(enabled, isChanged, [this] { value.Set({defaultValue.Value(), nullptr}); }),
    });
    return {isChanged, Summary(summary), Column({controls, New<TxtV>()->Text(detail)->Color(color)->Maskable(true)})};
}

}  // namespace Vantrel::UI::Common::Fields
