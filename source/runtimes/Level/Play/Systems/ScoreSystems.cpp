#include "Level/Play/Systems/ScoreSystems.h"

#include "base/Format.h"

namespace Vantrel::Runtimes::Level::Play {

// Scripts can schedule changes of life only while they prepare the level, so these are all.
void LifeSystem::Prepare() {
    auto& scheduled = context_.script.commands.Of<Commands::AddLifeScheduledCommand>();
    changes_ = LevelContext::OrderLifeChanges(std::exchange(scheduled, {}));
}

// A jump back starts the score over, so all changes count again. A jump forward goes on after those already applied.
void LifeSystem::Skip(float from, float to) {
    if (to < from) next_ = 0;
    Run();
}

void LifeSystem::Run() {
    float time = runtime_.Time();
    for (; next_ < changes_.size() && !(changes_[next_].time > time); ++next_) {
        context_.state.stat.AddLife(context_.config, time, changes_[next_].value);
    }
}

static bool IsOutOfReach(Core::AutoExit aim, Core::Grade grade) {
    switch (aim) {
        case Core::AutoExit::Off: return false;
        case Core::AutoExit::Pass: return grade == Core::Grade::Fail;
        case Core::AutoExit::FullCombo: return grade != Core::Grade::AllPerfect && grade != Core::Grade::FullCombo;
        case Core::AutoExit::AllPerfect: return grade != Core::Grade::AllPerfect;
    }
    throw Error(Format("Invalid auto exit: autoExit={0}", static_cast<int>(aim)).ToStd());
}

void AutoExitSystem::Update() {
    const Stats::Stat& stat = stats_.Stat();
    bool isJudged = stat.count.Total() == stats_.MaxStat().count.Total();  // then the play ends by itself
    if (!isEnabled_ || isJudged || !IsOutOfReach(autoExit_, stat.Grade())) return;
    runtime_.endTime = -Runtime::Never;
    didAutoExit = true;
}

}  // namespace Vantrel::Runtimes::Level::Play
