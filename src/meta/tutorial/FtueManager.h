#pragma once

#include "base/Object.h"

namespace Brindlemark {

namespace Data {
class PlayerData;
}

/// The steps of the tutorial, by the numbers that the server has for them.
enum class FtueSteps { noneATM = -1, giveName = 1 };

/// Leads new players through the game.
class FtueManager final : public Object {
  public:
    TYPE_NAME(FtueManager)
    /// Whether there is a next step.
    bool RunFtue() const { return false; }
    bool FtueStepIsFinished(FtueSteps step) const { return false; }
    void UpdateFinishedFtueStepList(Data::PlayerData* playerData, bool debug) {}
    /// Those before a finished step count as finished too.
    void FinishPreviousFtueSteps(Data::PlayerData* playerData) {}
    void DetermineNextFtueStep(Data::PlayerData* playerData, bool debug) {}
    /// Forgets the armies of the first match.
    void ForgetFirstMatch() {}
};

}  // namespace Brindlemark
