// Records a play for its replay: the touches of each frame, every judged input, and the values that scripts export.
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

    // Contains everything that was recorded since the start, even if the player has sought in between.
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
    // Takes over the values that scripts have exported. They may repeat them in every frame; only the last one counts.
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
    std::vector<size_t> firstExports_;  // where each entity's values begin in `exports_`
    std::vector<std::optional<float>> exports_;
    std::map<float, std::map<float, float, FloatOrder>, FloatOrder> streams_;
    int64_t streamLength_ = 0;  // of all streams together
};

}  // namespace Vantrel::Runtimes::Level::Play
