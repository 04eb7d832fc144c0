// The scoreboard belongs to the server: its order and its texts are shown as they arrive.
#include <unordered_set>

#include "Clients/Multiplayer/RoomReplica.h"
#include "Extensions/ArrayExtensions.h"

namespace Vantrel::Clients::Multiplayer {

using Scores = Array<Shared<ScoreEntry>>;

// Every index is checked before anything changes.
static void CheckIndex(int32_t index, int count, std::string_view name, std::string_view what = "index") {
    if (index < 0 || index >= count) throw Error(Join("Invalid ", what, ": ", name, "=", ToText(index)).ToStd());
}

void RoomReplica::CheckSection(const ScoreboardSection& section) const {
    std::unordered_set<String> ids;
    for (auto& score : section.scores) {
        if (!FindUser(score->userId)) throw Error(Join("Scoreboard user does not exist: userId=", score->userId).ToStd());
        if (!ids.insert(score->userId).second) {
            throw Error(Join("Duplicated scoreboard user: userId=", score->userId).ToStd());
        }
    }
}

// ---- Sections ----

void RoomReplica::On(const UpdateScoreboardDescriptionEvent& event) {
    scoreboardDescription_.Set(event.scoreboardDescription);
}

void RoomReplica::SetSections(const Array<Shared<ScoreboardSection>>& sections) {
    for (auto& section : sections) CheckSection(*section);
    scoreboardSections_.Set(sections);
}
void RoomReplica::On(const UpdateScoreboardSectionsEvent& event) { SetSections(event.scoreboardSections); }

const ScoreboardSection& RoomReplica::GetSection(int32_t index) const {
    CheckIndex(index, scoreboardSections_.Get().Size(), "index");
    return *scoreboardSections_.Get()[index];
}

void RoomReplica::ReplaceSection(int32_t index, const Shared<ScoreboardSection>& section) {
    CheckSection(*section);
    scoreboardSections_.Set(Extensions::Replace(scoreboardSections_.Value(), index, section));
}
void RoomReplica::On(const UpdateScoreboardSectionEvent& event) {
    GetSection(event.index);
    ReplaceSection(event.index, event.scoreboardSection);
}
void RoomReplica::On(const UpdateScoreboardSectionTitleEvent& event) {
    auto& old = GetSection(event.index);
    ReplaceSection(event.index, ScoreboardSection{event.title, old.icon, old.scores});
}
void RoomReplica::On(const UpdateScoreboardSectionIconEvent& event) {
    auto& old = GetSection(event.index);
    ReplaceSection(event.index, ScoreboardSection{old.title, event.icon, old.scores});
}

void RoomReplica::On(const InsertScoreboardSectionEvent& event) {
    auto sections = scoreboardSections_.Value();
    CheckIndex(event.index, sections.Size() + 1, "index");
    CheckSection(*event.scoreboardSection);
    scoreboardSections_.Set(Extensions::Insert(sections, event.index, event.scoreboardSection));
}
void RoomReplica::On(const MoveScoreboardSectionEvent& event) {
    auto sections = scoreboardSections_.Value();
    CheckIndex(event.fromIndex, sections.Size(), "fromIndex");
    CheckIndex(event.toIndex, sections.Size(), "toIndex");
    scoreboardSections_.Set(Extensions::Move(sections, event.fromIndex, event.toIndex));
}
void RoomReplica::On(const SwapScoreboardSectionsEvent& event) {
    auto sections = scoreboardSections_.Value();
    CheckIndex(event.indexA, sections.Size(), "indexA");
    CheckIndex(event.indexB, sections.Size(), "indexB");
    scoreboardSections_.Set(Extensions::Swap(sections, event.indexA, event.indexB));
}
void RoomReplica::On(const RemoveScoreboardSectionEvent& event) {
    auto sections = scoreboardSections_.Value();
    CheckIndex(event.index, sections.Size(), "index");
    scoreboardSections_.Set(Extensions::Remove(sections, event.index));
}

// ---- The scores of one section ----

// The users of the scores are not checked here: the server may still show somebody who has just left.
void RoomReplica::SetScores(int32_t index, const Scores& scores) {
    auto sections = scoreboardSections_.Value();
    auto& old = *sections[index];
    scoreboardSections_.Set(Extensions::Replace(sections, index, ScoreboardSection{old.title, old.icon, scores}));
}
const Scores& RoomReplica::GetScores(int32_t sectionIndex) const {
    CheckIndex(sectionIndex, scoreboardSections_.Get().Size(), "sectionIndex", "section index");
    return scoreboardSections_.Get()[sectionIndex]->scores;
}

void RoomReplica::On(const UpdateScoreboardSectionScoresEvent& event) {
    auto& old = GetSection(event.index);
    ReplaceSection(event.index, ScoreboardSection{old.title, old.icon, event.scores});
}

void RoomReplica::On(const UpdateScoreboardSectionScoresValueEvent& event) {
    auto& scores = GetSection(event.index).scores;
    if (event.values.Size() > scores.Size()) {
        throw Error(Join("Invalid values: length=", ToText(event.values.Size())).ToStd());
    }
    SetScores(event.index, Extensions::Map(scores, [&](const Shared<ScoreEntry>& score, int index) {
        return index < event.values.Size() ? Shared(ScoreEntry{score->userId, event.values[index]}) : score;
    }));
}

void RoomReplica::On(const MergeScoreboardSectionScoresEvent& event) {
    auto& old = GetSection(event.index);
    std::vector<Shared<ScoreEntry>> scores = old.scores.Items();
    for (auto& score : event.scores) {
        auto place = std::ranges::find_if(scores, [&](auto& other) { return other->userId == score->userId; });
        if (place == scores.end()) throw Error(Join("Scoreboard user does not exist: userId=", score->userId).ToStd());
        *place = score;
    }
    ReplaceSection(event.index, ScoreboardSection{old.title, old.icon, std::move(scores)});
}

void RoomReplica::On(const ArrangeScoreboardSectionScoresEvent& event) {
    auto& scores = GetScores(event.sectionIndex);
    std::unordered_set<int32_t> usedIndexes;
    auto arranged = Extensions::Map(event.indexes, [&](int32_t index) {
        if (!usedIndexes.insert(index).second) throw Error(Join("Duplicated score index: index=", ToText(index)).ToStd());
        CheckIndex(index, scores.Size(), "index");
        return scores[index];
    });
    auto& old = GetSection(event.sectionIndex);
    ReplaceSection(event.sectionIndex, ScoreboardSection{old.title, old.icon, arranged});
}

void RoomReplica::On(const InsertScoreboardSectionScoreEvent& event) {
    auto& scores = GetScores(event.sectionIndex);
    CheckIndex(event.index, scores.Size() + 1, "index");
    bool isKnown = std::ranges::any_of(scores, [&](auto& score) { return score->userId == event.score->userId; });
    if (isKnown) throw Error(Join("Duplicated scoreboard user: userId=", event.score->userId).ToStd());
    SetScores(event.sectionIndex, Extensions::Insert(scores, event.index, event.score));
}
void RoomReplica::On(const MoveScoreboardSectionScoreEvent& event) {
    auto& scores = GetScores(event.sectionIndex);
    CheckIndex(event.fromIndex, scores.Size(), "fromIndex");
    CheckIndex(event.toIndex, scores.Size(), "toIndex");
    SetScores(event.sectionIndex, Extensions::Move(scores, event.fromIndex, event.toIndex));
}
void RoomReplica::On(const SwapScoreboardSectionScoresEvent& event) {
    auto& scores = GetScores(event.sectionIndex);
    CheckIndex(event.indexA, scores.Size(), "indexA");
    CheckIndex(event.indexB, scores.Size(), "indexB");
    SetScores(event.sectionIndex, Extensions::Swap(scores, event.indexA, event.indexB));
}
void RoomReplica::On(const RemoveScoreboardSectionScoreEvent& event) {
    auto& scores = GetScores(event.sectionIndex);
    CheckIndex(event.index, scores.Size(), "index");
    SetScores(event.sectionIndex, Extensions::Remove(scores, event.index));
}

}  // namespace Vantrel::Clients::Multiplayer
