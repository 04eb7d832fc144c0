// Records a play while it goes on: the touches of each frame, every judged input, and what scripts hand out. From that comes
// the replay's document.
#pragma once
#include "Core/ReplayData.h"
#include "Level/Play/Systems/EntitySystems.h"

namespace Vantrel::Runtimes::Level::Play {

class ReplaySystem : public System {
public:
    ReplaySystem(const Runtime& runtime, LevelPlayContext& context, Shared<Core::LevelData> levelData,
        Shared<Core::EnginePlayData> engine, const Rect& playArea, float inputOffset);

    std::vector<Input> inputs;  // in the order of judging
    int64_t StartTime() const { return startTime_; }  // in milliseconds since 1970

    void Start() override;
    void Update() override;

    // Of all that has been recorded since the start, whatever was sought meanwhile.
    Core::ReplayData CreateData(const Core::GameplayResult& result);

private:
    struct Sample {
        int t, x, y;
    };
    struct Touch {
        int id;
        std::vector<Sample> samples;
    };
    void AddSample(int touch, Sample sample);
    // Takes over what scripts have handed out: scripts may repeat themselves in every frame, and only the last counts.
    void CollectValues();

    Core::ReplayData::ReplayInputs CreateInputs() const;
    Array<Nullable<Core::ReplayData::Entity>> CreateEntities() const;
    Core::ReplayData::ReplayTouches CreateTouches() const;
    Array<Shared<Core::ReplayData::ReplayStream>> CreateStreams() const;

    const Runtime& runtime_;
    LevelPlayContext& context_;
    Shared<Core::LevelData> levelData_;
    Shared<Core::EnginePlayData> engine_;
    Rect playArea_;
    float inputOffset_;
    int64_t startTime_ = 0;
    std::vector<Touch> touches_;
    std::vector<size_t> firstExports_;  // of each entity, as many as its archetype has
    std::vector<std::optional<float>> exports_;
    std::map<float, std::map<float, float, FloatOrder>, FloatOrder> streams_;
    int64_t streamLength_ = 0;  // of all together
};

}  // namespace Vantrel::Runtimes::Level::Play
