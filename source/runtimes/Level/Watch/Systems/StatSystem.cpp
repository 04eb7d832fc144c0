#include "Level/Watch/Systems/StatSystem.h"

#include "base/Limits.h"

namespace Vantrel::Runtimes::Level::Watch {

using Script::Block;

// ---- Preparation ----

void StatSystem::Prepare() {
    config = LevelContext::GetConfig(context_.script);
    std::vector<Input> perfect = FindPerfectInputs();
    std::vector<Stats::Judged> judged;
    for (const Input& input : perfect) judged.push_back({input.entity, context_.entities[input.entity].archetype, input.time});
    maxStat = Stats::Stat::CreateMax(config, judged);
    BuildSnapshots(replay_ ? FindRecordedInputs() : perfect);
    results.resize(std::min(results.size(), perfect.size()));
    count = maxStat.count;
    totalCount = count.Total();
    if (replay_) ReadResult(*replay_->result);
}

// The result in a hostile replay may count more inputs than the replay has.
void StatSystem::ReadResult(const Core::GameplayResult& result) {
    count = {result.perfect, result.great, result.good, result.miss};
    totalCount = result.totalCount;
    int64_t judged = int64_t{result.perfect} + result.great + result.good + result.miss;
    results.resize(std::clamp<int64_t>(judged, 0, std::ssize(results)));
}

// Without a replay, scripts say when each entity is judged.
std::vector<StatSystem::Input> StatSystem::FindPerfectInputs() {
    std::vector<Input> inputs;
    for (int i = 0; i < std::ssize(context_.entities); ++i) {
        if (!context_.callbacks.archetypes[context_.entities[i].archetype].hasInput) continue;
        inputs.push_back({i, context_.script.OfEntity(Block::EntityInput, i)[0], Stats::Perfect, 0});
    }
    std::ranges::stable_sort(inputs, FloatOrder(), &Input::time);
    return inputs;
}

std::vector<StatSystem::Input> StatSystem::FindRecordedInputs() const {
    std::unordered_map<int, int> known;
    for (int i = 0; i < std::ssize(context_.entities); ++i) known[context_.entities[i].index] = i;
    std::vector<Input> inputs;
    for (const RecordedInput& input : ReadInputs(*replay_)) {
        auto entity = known.find(input.entity);
        if (entity == known.end()) throw Error("Invalid replay: entityIndex=" + std::to_string(input.entity));
        inputs.push_back({entity->second, input.time, input.judgment, input.accuracy});
    }
    return inputs;
}

// Keeps a full copy of the score for each change. Without a limit, a small file could fill the memory.
void StatSystem::BuildSnapshots(const std::vector<Input>& inputs) {
    auto changes = LevelContext::OrderLifeChanges(context_.script.commands.Of<Commands::AddLifeScheduledCommand>());
    Limits::JudgedInputs.Check(std::ssize(inputs) + std::ssize(changes));
    std::vector<float> times;
    for (auto& change : changes) times.push_back(change.time);
    for (auto& input : inputs) times.push_back(input.time);
    std::ranges::sort(times, FloatOrder());

    Stats::Stat stat;
    stat.Initialize(config);
    snapshots_ = {{-Runtime::Never, stat}};
    if (replay_) inputTimes_ = {-Runtime::Never};
    auto change = changes.begin();
    auto input = inputs.begin();
    auto isDue = [](float at, float now) { return !FloatOrder()(now, at); };
    for (float time : times) {
        for (; change != changes.end() && isDue(change->time, time); ++change) {
            stat = snapshots_.back().stat;
            stat.AddLife(config, time, change->value);
            snapshots_.push_back({time, stat});
        }
        for (; input != inputs.end() && isDue(input->time, time); ++input) Judge(*input, time);
    }
}

void StatSystem::Judge(const Input& input, float time) {
    Stats::Stat stat = snapshots_.back().stat;
    int archetype = context_.entities[input.entity].archetype;
    stat.Update(config, input.entity, archetype, time, input.judgment, input.accuracy);
    snapshots_.push_back({time, stat});
    if (replay_) inputTimes_.push_back(time);
    std::span<const float> values = context_.script.OfEntity(Block::EntityInput, input.entity);
    results.push_back({input.judgment, input.accuracy, values[1], values[2]});
}

// ---- During the run ----

void StatSystem::Skip(float, float to) {
    auto isLater = [&](const Snapshot& snapshot) { return snapshot.time > to; };
    auto next = std::ranges::partition_point(snapshots_, std::not_fn(isLater));
    currentSnapshot_ = std::max<size_t>(next - snapshots_.begin(), 1) - 1;
    currentInput_ = static_cast<int>(std::ranges::upper_bound(inputTimes_, to) - inputTimes_.begin()) - 1;
}

void StatSystem::Update() {
    if (runtime_.IsPaused()) return;
    float time = runtime_.Time();
    while (currentSnapshot_ + 1 < snapshots_.size() && snapshots_[currentSnapshot_ + 1].time <= time) ++currentSnapshot_;
    while (currentInput_ + 1 < std::ssize(inputTimes_) && inputTimes_[currentInput_ + 1] <= time) ++currentInput_;
}

float StatSystem::GetProgress(int totalCount) const {
    int last = totalCount - 1;
    if (totalCount <= 0 || currentInput_ < 1) return 0;
    if (totalCount == 1 || currentInput_ > last) return 1;
    auto toProgress = [&](int input) { return static_cast<float>(input - 1) / static_cast<float>(last); };
    if (currentInput_ + 1 >= std::ssize(inputTimes_)) return toProgress(currentInput_);
    float from = inputTimes_[currentInput_], to = inputTimes_[currentInput_ + 1];
    float fraction = from == to ? 0 : std::clamp((runtime_.Time() - from) / (to - from), 0.0f, 1.0f);
    return std::lerp(toProgress(currentInput_), toProgress(currentInput_ + 1), fraction);
}

std::optional<float> StatSystem::FindTime(int totalCount, float progress) const {
    if (totalCount < 2 || inputTimes_.size() < 2) return std::nullopt;
    float position = static_cast<float>(totalCount - 1) * progress + 1;
    int input = ToInt(std::floor(position));
    if (input >= std::ssize(inputTimes_) - 1) return inputTimes_.back();
    return std::lerp(
        inputTimes_[input], inputTimes_[input + 1], std::clamp(position - static_cast<float>(input), 0.0f, 1.0f));
}

}  // namespace Vantrel::Runtimes::Level::Watch
