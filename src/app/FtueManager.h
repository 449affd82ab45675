#pragma once

#include <unordered_set>

#include "data/Level.h"
#include "data/Player.h"

namespace Brindlemark {

/// The steps of the tutorial, by the numbers that the server has for them.
enum class FtueSteps {
    noneATM = -1,
    massBattle = 0,
    giveName = 1,
    commanderTalents = 98,
    abilitiesTestGroupARainOfArrows = 200,
    abilitiesTestGroupARighteousFervor,
    abilitiesTestGroupBFireball,
    abilitiesTestGroupBSpawnSkeletons,
    abilitiesTestGroupBManaIntroduction,
    abilitiesTestGroupCCommandRanged,
    abilitiesTestGroupCCommandMelee
};

/// Leads new players through the game.
class FtueManager final : public Object {
  public:
    TYPE_NAME(FtueManager)
    /// The lesson that comes next. Features may set it to start their own.
    FtueSteps m_nextFtueStep = FtueSteps::noneATM;

    /// Whether there is a next step.
    bool RunFtue() const { return m_nextFtueStep != FtueSteps::noneATM; }
    bool NextFtueStepIsThis(FtueSteps step) const { return RunFtue() && m_nextFtueStep == step; }
    bool FtueStepIsFinished(FtueSteps step) const { return m_ftueStepsFinished.contains(step); }
    /// Adds what the server knows.
    void UpdateFinishedFtueStepList(const Data::PlayerData* playerData, bool /*debug*/) {
        for (const int step : playerData->ftueList)
            m_ftueStepsFinished.insert(static_cast<FtueSteps>(step));
    }
    /// Those before a finished step count as finished too.
    void FinishPreviousFtueSteps(Data::PlayerData* playerData) {}
    void DetermineNextFtueStep(Data::PlayerData* playerData, bool debug) {}

    /// The armies of the first battle, once the start has fetched them.
    Ref<Data::FirstMatchMeta> m_firstMatchMeta;
    void ForgetFirstMatch() { m_firstMatchMeta = nullptr; }

  private:
    std::unordered_set<FtueSteps> m_ftueStepsFinished;
};

}  // namespace Brindlemark
