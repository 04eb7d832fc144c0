#include "Level/Play/Systems/ScoreSystems.h"

#include "base/Format.h"

namespace Vantrel::Runtimes::Level::Play {

using Commands::AddLifeScheduledCommand;

// Only what prepares the level may ask for such changes.
void LifeSystem::Prepare() {
    changes_ = std::exchange(context_.script.commands.Of<AddLifeScheduledCommand>(), {});
    std::ranges::stable_sort(changes_, FloatOrder(), &AddLifeScheduledCommand::time);
}

// Backwards, the score has begun anew. Forwards it goes on, and what it has been through is not to count again.
void LifeSystem::Skip(float from, float to) {
    if (to < from) next_ = 0;
    Run();
}

void LifeSystem::Run() {
    float time = runtime_.Time();
    int64_t sum = 0;
    for (; next_ < changes_.size() && !(changes_[next_].time > time); ++next_) sum += changes_[next_].value;
    context_.state.stat.AddLife(context_.config, time, sum);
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
    bool isJudged = stat.count.Total() == stats_.MaxStat().count.Total();  // it ends by itself
    if (!isEnabled_ || isJudged || !IsOutOfReach(autoExit_, stat.Grade())) return;
    runtime_.endTime = -Runtime::Never;
    didAutoExit = true;
}

}  // namespace Vantrel::Runtimes::Level::Play
