#include "meta/raids/WatchedRaid.h"

#include "battle/field/BrindlemarkLevel.h"
#include "data/GameConfig.h"
#include "data/Raid.h"

namespace Brindlemark {

bool ExhibitionRaidBattleState::CanBeWatched(const ExhibitionRaidBattleDataObject& battle) {
    const Data::RaidData* raid = battle.raidData;
    return battle.opponent && battle.opponent->IsWhole() && raid && raid->raid && raid->raidLevel &&
           raid->raidEncounter && GameConfig::m_raidConfig;
}

/// The boss is whole, however far the clan has come.
void ExhibitionRaidBattleState::Construct(const IBmState& shared, Lobby* lobby, TransformC* rightSlide,
                                          const Ref<ExhibitionRaidBattleDataObject>& battle) {
    constexpr int kHearts = 100;
    WatchedStrangers::Construct(shared, lobby, rightSlide, RaidKind::Of(GameMode::PVE));
    Watch(battle->opponent);
    Data::RaidData* raid = battle->raidData;
    raid->teamRaid = New<Data::TeamRaidData>();
    raid->teamRaid->healthPool = kHearts;
    raid->teamRaid->starRating = battle->starRating;
    raid->CutModifiers(*GameConfig::m_raidConfig);
    m_leftPlayer->raidData = raid;
}

void ExhibitionRaidBattleState::SearchOpponent() {
    m_parentBasestate->ResizeBattlefields(FieldRank(), {this, [this] {
                                                            if (!IsRetired()) MeetBoss();
                                                        }});
}

}  // namespace Brindlemark
