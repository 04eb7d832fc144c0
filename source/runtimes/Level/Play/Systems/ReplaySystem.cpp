#include "Level/Play/Systems/ReplaySystem.h"

#include "Devices/TouchSystem.h"
#include "Json/Json.h"
#include "base/Limits.h"
#include "base/WallClock.h"

namespace Vantrel::Runtimes::Level::Play {

using Core::ReplayData;
using Commands::ExportValueCommand, Commands::StreamSetCommand;

static int64_t MeasureExports(const Array<String>& names) {
    constexpr int64_t RestOfEntry = 32;  // in bytes, with a number of usual length
    int64_t length = 0;
    for (const String& name : names) length += std::ssize(Json::Serialize(name)) + RestOfEntry;
    return length;
}

ReplaySystem::ReplaySystem(const Runtime& runtime, LevelPlayContext& context, Shared<Core::LevelData> levelData,
    Shared<Core::EnginePlayData> engine, const Rect& playArea, float inputOffset)
    : runtime_(runtime), context_(context), levelData_(std::move(levelData)), engine_(std::move(engine)), playArea_(playArea),
      inputOffset_(inputOffset), firstExports_{0} {
    std::vector<int64_t> lengths;  // by archetype: the bytes that an entity's exports take in the replay
    for (const auto& archetype : engine_->archetypes) lengths.push_back(MeasureExports(archetype->exports));
    int64_t bytes = 0;
    for (const Entity& entity : context.entities) {
        firstExports_.push_back(firstExports_.back() + engine_->archetypes[entity.archetype]->exports.Size());
        bytes += lengths[entity.archetype];
    }
    Limits::EngineExports.Check(bytes);
}

void ReplaySystem::Start() {
    context_.script.commands.Of<ExportValueCommand>().clear();
    context_.script.commands.Of<StreamSetCommand>().clear();
    startTime_ = WallClock::UnixMilliseconds();
    inputs.clear();
    touches_.clear();
    exports_.assign(firstExports_.back(), std::nullopt);
    streams_.clear();
    streamLength_ = 0;
}

void ReplaySystem::Update() {
    if (runtime_.IsPaused()) return;
    CollectValues();
    int t = ToInt((runtime_.Time() - inputOffset_) * 1000);
    Vector2 middle = playArea_.Center();
    for (const auto& touch : Vantrel::Touch::TouchSystem::Touches()) {
        AddSample(touch.touchId, {t, ToInt(touch.x - middle.x), ToInt(touch.y - middle.y)});
    }
}

// A resting finger has only two samples: the first at its place, and the latest.
void ReplaySystem::AddSample(int id, Sample sample) {
    auto touch = std::ranges::find(touches_.rbegin(), touches_.rend(), id, &Touch::id);
    auto& samples = touch == touches_.rend() ? touches_.emplace_back(id).samples : touch->samples;
    auto isSame = [&](const Sample& other) { return other.x == sample.x && other.y == sample.y; };
    if (samples.size() >= 2 && isSame(samples.back()) && isSame(samples[samples.size() - 2])) samples.back() = sample;
    else samples.push_back(sample);
}

void ReplaySystem::CollectValues() {
    auto& exported = context_.script.commands.Of<ExportValueCommand>();
    for (const auto& [entity, index, value] : exported) {
        size_t first = firstExports_[entity], count = firstExports_[entity + 1] - first;
        if (index >= 0 && static_cast<size_t>(index) < count) exports_[first + index] = value;
    }
    exported.clear();
    auto& streamed = context_.script.commands.Of<StreamSetCommand>();
    // 64 bytes per entry, roughly.
    if (!streamed.empty()) Allowance::CountBytes(static_cast<int64_t>(streamLength_ + streamed.size()) * 64);
    for (const auto& [id, key, value] : streamed) streamLength_ += streams_[id].insert_or_assign(key, value).second;
    streamed.clear();
}

// ---- The document: JSON has no infinities and no NaN, so they become 0 or are left out ----

ReplayData ReplaySystem::CreateData(const Core::GameplayResult& result) {
    CollectValues();
    return {
        .startTime = startTime_,
        .saveTime = WallClock::UnixMilliseconds(),
        .duration = runtime_.Time(),
        .inputOffset = inputOffset_,
        .playArea = Shared(ReplayData::ReplayPlayArea{playArea_.width, playArea_.height}),
        .result = Shared(result),
        .inputs = Shared(CreateInputs()),
        .entities = CreateEntities(),
        .touches = Shared(CreateTouches()),
        .streams = CreateStreams(),
    };
}

// Each as its difference from the one before.
template <class T> static Array<T> ToDifferences(std::vector<T> values) {
    std::adjacent_difference(values.begin(), values.end(), values.begin());
    return values;
}

ReplayData::ReplayInputs ReplaySystem::CreateInputs() const {
    auto column = [&]<class T>(T Input::*member) {
        std::vector<T> values;
        for (const Input& input : inputs) values.push_back(std::isfinite(input.*member) ? input.*member : 0);
        return values;
    };
    return {ToDifferences(column(&Input::entityIndex)), ToDifferences(column(&Input::time)), column(&Input::judgment),
        column(&Input::accuracy)};
}

// One for each entity of the level, also for those that the engine does not know.
Array<Nullable<ReplayData::Entity>> ReplaySystem::CreateEntities() const {
    using Values = std::vector<Nullable<ReplayData::Entity::EntityData>>;
    std::vector<Nullable<ReplayData::Entity>> entities(levelData_->entities.Size(), ReplayData::Entity{Values()});
    for (size_t i = 0; i < context_.entities.size(); ++i) {
        auto [index, archetype] = context_.entities[i];
        Values data;
        for (size_t place = firstExports_[i]; place < firstExports_[i + 1]; ++place) {
            if (!exports_[place] || !std::isfinite(*exports_[place])) continue;
            const String& name = engine_->archetypes[archetype]->exports[static_cast<int>(place - firstExports_[i])];
            data.push_back(ReplayData::Entity::EntityData{name, *exports_[place]});
        }
        if (!data.empty()) entities[index] = ReplayData::Entity{std::move(data)};
    }
    return entities;
}

ReplayData::ReplayTouches ReplaySystem::CreateTouches() const {
    std::vector<const std::vector<Sample>*> all;
    for (const Touch& touch : touches_) all.push_back(&touch.samples);
    std::ranges::stable_sort(all, {}, [](const auto* samples) { return samples->size(); });
    std::vector<int> lengths, t, x, y;
    for (const auto* samples : all) {
        lengths.push_back(static_cast<int>(samples->size()));
        Sample last{};
        for (const Sample& sample : *samples) {
            t.push_back(sample.t - last.t);
            x.push_back(sample.x - last.x);
            y.push_back(sample.y - last.y);
            last = sample;
        }
    }
    return {lengths, t, x, y};
}

Array<Shared<ReplayData::ReplayStream>> ReplaySystem::CreateStreams() const {
    std::vector<Shared<ReplayData::ReplayStream>> streams;
    for (const auto& [id, samples] : streams_) {
        std::vector<float> keys, values;
        std::pair<float, float> last{};
        for (const auto& sample : samples) {
            float keyStep = sample.first - last.first, valueStep = sample.second - last.second;
            if (!std::isfinite(keyStep) || !std::isfinite(valueStep)) continue;
            keys.push_back(keyStep);
            values.push_back(valueStep);
            last = {sample.first, last.second + valueStep};  // as it will be read: rounding errors must not add up
        }
        if (std::isfinite(id) && !keys.empty()) streams.push_back(ReplayData::ReplayStream{id, keys, values});
    }
    return streams;
}

}  // namespace Vantrel::Runtimes::Level::Play
