#pragma once

#include "meta/battle/ExhibitionBattles.h"
#include "meta/raids/RaidBattleState.h"

namespace Brindlemark {

/// Somebody of the clan fights the raid's boss, and the player looks on.
class ExhibitionRaidBattleState final : public WatchedStrangers<RaidBattleState> {
  public:
    TYPE_NAME(ExhibitionRaidBattleState)
    void Construct(const IBmState& shared, Lobby* lobby, TransformC* rightSlide,
                   const Ref<ExhibitionRaidBattleDataObject>& battle);
    /// All of it is there.
    static bool CanBeWatched(const ExhibitionRaidBattleDataObject& battle);
    void SearchOpponent() override;
    bool ExplainsItself() const override { return false; }

  private:
    const char* GetAnnouncement() const override { return "watched_raid_begins"; }
};

}  // namespace Brindlemark
