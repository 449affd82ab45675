/*
 * Holds the tutorial that leads a new player from the first opponent to gems, boosting, autoplay
 * and mana. Rows say, point or wait; the table kMainRoad at the end ties each list of rows to a
 * step, and where needed to a place and a condition. The conditions and targets are plain
 * functions that look up the running game, the lobby and the inventory anew at each call, so this
 * code keeps no progress of its own. Several rows change or await what an earlier row has
 * prepared, so their order matters.
 */
#include <algorithm>

#include "battle/modes/BattleFight.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroupData.h"
#include "common/Economy.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "data/Inventory.h"
#include "data/Player.h"
#include "framework/Main.h"
#include "meta/army/ArmyUnitsState.h"
#include "meta/battle/BattleState.h"
#include "meta/field/Lobby.h"
#include "meta/lessons/LessonControls.h"
#include "meta/lessons/Lessons.h"
#include "meta/player/PlayerInventoryData.h"
#include "ui/core/ObservableValue.h"

namespace Brindlemark {

namespace {

// --- Between the battles

constexpr LessonRow kFindOpponent[] = {
    Say("ftue_find_first_opponent").Tells("FTUE_skull_info_find_opponent"),
    Flick(),
};
/// The first battle waits with its countdown until this was said.
constexpr LessonRow kMeetOpponent[] = {
    Say("ftue_first_battle"),
};
// True only while a fight is in PACKING and spinIntroduction is still the next step. Without an
// active BattleFight the pointer is null and the answer is false, so it can be asked at any time.
bool IsOpponentThere() {
    const auto* battle = Main::m_currentGame->GetActiveStateOfType<BattleFight>();
    return battle && battle->m_subState == BattleSubState::PACKING &&
           GameManager::m_ftueManager->NextFtueStepIsThis(FtueSteps::spinIntroduction);
}
// Shared by the seven battle steps that need no words, from firstBattleEnd to eighthBattleEnd.
constexpr LessonRow kFight[] = {
    Flick(),
};
// Takes the place of kFight at thirdBattleEnd, so that the warning is spoken before the player
// starts the battle.
constexpr LessonRow kToughOpponent[] = {
    Say("ftue_tough_opponent").Tells("FTUE_tough_battle_warning"),
    Flick(),
};
constexpr LessonRow kWagons[] = {
    Say("ftue_wagon_introduction"),
    Flick(),
};

// --- Rewards

/// What waits on the way up, from the lobby or from a battle's result.
constexpr std::array<LessonRow, 4> ClaimReward(const char* click, const char* claim, const char* close) {
    // The rows are the same for each reward and only the three names passed to Tells differ. The
    // claim button is found by its tag, the others by their own functions. It is constexpr, so the
    // four tables below are built at compile time.
    return {
        Tap(&RankButton).Tells(click),
        Tap(&Tagged, "Claimable reward").Tells(claim),
        Until(),
        Tap(&CloseButton).Tells(close),
    };
}
// A named constant rather than a call inside kMainRoad: the array lives as long as the program, so
// a view of its rows stays valid.
constexpr auto kFirstReward = ClaimReward("FTUE_first_debrief_reward_click", "FTUE_first_reward_claim_click",
                                          "FTUE_first_reward_close_click");
constexpr auto kSecondReward = ClaimReward(
    "FTUE_second_debrief_reward_click", "FTUE_second_reward_claim_click", "FTUE_second_reward_close_click");
constexpr auto kThirdReward = ClaimReward("FTUE_third_debrief_reward_click", "FTUE_third_reward_claim_click",
                                          "FTUE_third_reward_close_click");
constexpr auto kFourthReward = ClaimReward(
    "FTUE_fourth_debrief_reward_click", "FTUE_fourth_reward_claim_click", "FTUE_fourth_reward_close_click");

// --- The first archers

constexpr LessonRow kRecruitArchers[] = {
    Say("ftue_deploy_unit").Tells("FTUE_deployment_start"),
    Tap(&ArmyEditButton),
    Tap(&UnitCard, "ArcherGroup").Tinted().Tells("FTUE_deployment_first_click"),
    Tap(&RecruitPlus).Tells("FTUE_deployment_second_click"),
    Tap(&RecruitButton).Tells("FTUE_deployment_third_click"),
    Until(&NoneToRecruit, "ArcherGroup"),
    Tap(&CloseButton),
};
/// Once the player has let go.
bool IsInPlace(std::string_view group) {
    // Both halves count: a group still under the finger is not in place, even if AllInArmy already
    // says yes. Archers and imps share this check.
    return !IsGroupHeld() && AllInArmy(group);
}
constexpr LessonRow kPlaceArchers[] = {
    Say("ftue_drag_unit").Tells("FTUE_drag_tutorial_start"),
    Tap(&ArmyEditButton),
    Drag(&UnitCard, "ArcherGroup", &PlaceBehind),
    Until(&IsInPlace, "ArcherGroup"),
    Tap(&EditorsCloseButton),
};

// --- Gold, and what it buys

constexpr LessonRow kTakeGold[] = {
    Say("ftue_war_resources_1").Tells("FTUE_first_war_resource_tutorial_start"),
    Tap(&GoldPool).Tells("FTUE_first_war_resource_tutorial_claim"),
};

/// Somebody has reached the level at which the third opponent can be beaten.
bool IsTrained() {
    // Looks through the units of all groups, not just the spearmen that kTrain points at, so an
    // archer at level 3 counts too. Levels 1 and 2 give false, 3 and above true, and an empty
    // inventory gives false. Needs a current lobby.
    constexpr int kLevel = 3;
    for (const auto& [group, units] : Lobby::Current()->m_inventory->m_unitItemDatas)
        for (const Ref<Data::InventoryUnit>& unit : units)
            if (unit->unitLevel >= kLevel) return true;
    return false;
}
// The second speech stands behind Until, so it is not spoken after an upgrade that only leads from
// level 1 to 2.
constexpr LessonRow kTrain[] = {
    Say("ftue_reinforce_unit").Tells("FTUE_upgrade_tutorial_start"),
    Tap(&ArmyEditButton),
    Tap(&UnitCard, "SpearmanGroup").Tells("FTUE_upgrade_tutorial_first_click"),
    Tap(&FirstUnit).Tells("FTUE_upgrade_tutorial_second_click"),
    Tap(&UpgradeButton),
    Until(&IsTrained),
    Say("ftue_reinforce_unit_1").Tells("FTUE_upgrade_tutorial_third_click"),
    Tap(&EditorsCloseButton),
    Tap(&CloseButton),
};

// --- Army power, which grows with the rank

void ShowFormerPower() {
    // A throwaway player of rank 0 lets Economy work out the beginner's limit by its usual rule,
    // without touching the real player's rank.
    const Ref<Data::PlayerData> beginner = New<Data::PlayerData>();
    beginner->rank = 0;
    Lobby::Current()->m_maxArmyPower->SetUIValue(Economy::MaxArmyCost(*beginner));
}
// Undoes ShowFormerPower by showing the current value again. If the beginner's limit were 100 and
// the present one 120, the player would see 100 first and 120 after this.
void RaisePower() {
    ObservableValue& most = *Lobby::Current()->m_maxArmyPower;
    most.SetUIValue(most.GetCurrentValue());
}
// The old limit must be set before the editor opens, or the player would see the new one at once
// and nothing would grow. RaisePower comes last, when the number has been lit and explained;
// without it the display would keep the old limit.
constexpr LessonRow kArmyPower[] = {
    Do(&ShowFormerPower), Tap(&ArmyEditButton), Light(&ArmyPower), Say("ftue_armypower_introduction"),
    Do(&RaisePower, 2),  // until the new points have landed
};
constexpr LessonRow kAboutArmyPower[] = {
    Popup("ftue_armypower_popup_header", "ftue_armypower_popup_content", "tutorial_army_power")
        .Tells("FTUE_first_popup_close"),
};

// --- Imps

constexpr LessonRow kRecruitImps[] = {
    Say("ftue_deploy_unit2").Tells("FTUE_deployment2_start"),
    Tap(&ArmyEditButton),
    Tap(&UnitCard, "SwarmerGroup").Tinted().Tells("FTUE_deployment2_first_click"),
    Tap(&RecruitPlus),
    Tap(&RecruitButton).Tells("FTUE_deployment2_third_click"),
    Until(&NoneToRecruit, "SwarmerGroup"),
    Tap(&CloseButton),
};
// Same course as for the archers, but the imps are dragged to PlaceInFront instead of PlaceBehind.
constexpr LessonRow kPlaceImps[] = {
    Say("ftue_drag_unit2").Tells("FTUE_drag2_tutorial_start"),
    Tap(&ArmyEditButton),
    Drag(&UnitCard, "SwarmerGroup", &PlaceInFront),
    Until(&IsInPlace, "SwarmerGroup"),
    Tap(&EditorsCloseButton),
};

// --- The season

/// The result has just counted the first points.
bool IsSeasonShown() {
    // The last part asks whether RankButton finds its target, so the talk does not start on a
    // battle state that has no such button yet.
    return GameManager::m_ftueManager->NextFtueStepIsThis(FtueSteps::seasonIntroduction) &&
           Main::m_currentGame->GetActiveStateOfType<BattleState>() && RankButton();
}
constexpr LessonRow kSeasonInResult[] = {
    Say("ftue_season_introduction_1", "ftue_season_introduction_2").Tells("FTUE_seasons_opened"),
};
/// For whoever has left the result too early.
constexpr LessonRow kSeason[] = {
    Tap(&SeasonPathButton).Tells("FTUE_seasons_opened"),
    Say("ftue_season_introduction_1", "ftue_season_introduction_2"),
    Tap(&CloseButton),
};
// The last row runs an empty function and serves only as a pause, so that the popup of the next
// step does not cover the points on their way.
constexpr LessonRow kBonusPoints[] = {
    Say("ftue_brp_introduction").Tells("FTUE_second_war_resource_tutorial_start"),
    Tap(&BonusPointsPool).Tells("FTUE_second_war_resource_tutorial_claim"),
    Do([] {}, 1.5f),  // while they fly
};
constexpr LessonRow kAboutBonusPoints[] = {
    Popup("ftue_brp_popup_header", "ftue_brp_popup_content", "tutorial_brp").Tells("FTUE_second_popup_close"),
};

// --- The first rare unit, for which others have to make room

bool AreArchersResting() {
    // Turns true as soon as AllInArmy fails for the archers, so it does not demand that none of
    // them is left on the field.
    return !AllInArmy("ArcherGroup");
}
// Begins at the group on the field rather than with ArmyEditButton, since the archers are already
// placed there.
constexpr LessonRow kRestArchers[] = {
    Say("ftue_delete_unit_1", "ftue_delete_unit_2").Tells("FTUE_unit_remove_start"),
    Tap(&GroupOnField, "ArcherGroup"),
    Drag(&GroupOnField, "ArcherGroup", &AmongCards),
    Until(&AreArchersResting),
    Tap(&CloseButton).Tells("FTUE_unit_remove_complete"),
};

/// The first one that the player can recruit or has resting; empty when there is none.
std::string RareGroup(bool isRecruited) {
    // Goes through the groups in the order of the database and stops at the first match. With two
    // silver groups, the first fully recruited and the second not, RareGroup(false) skips the
    // first because NoneToRecruit holds for it, and returns the second.
    for (const UnitGroupData* group : UnitDatabase::GetAllUnitGroupMetaDatas("hideInventory")) {
        if (group->rarity != "silver") continue;
        const bool isIt = isRecruited ? !AllInArmy(group->name) : !NoneToRecruit(group->name);
        if (isIt) return group->name;
    }
    // The empty name is also the signal on which the Until rows of kRecruitRare and kPlaceRare
    // end.
    return {};
}
// Looks for the group at each call, so the target moves on to the next silver group once one is
// fully recruited.
LessonTarget RareToRecruit() {
    return UnitCard(RareGroup(false));
}
LessonTarget RareToPlace() {
    return UnitCard(RareGroup(true));
}
// Until asks about all silver groups, not just the one first pointed at, so it holds on while
// another still has something to recruit.
constexpr LessonRow kRecruitRare[] = {
    Say("ftue_deploy_unit_progression_remake").Tells("FTUE_rare_deployment_start"),
    Tap(&ArmyEditButton),
    Tap(&RareToRecruit).Tinted(),
    Tap(&RecruitPlus),
    Tap(&RecruitButton),
    Until([] { return RareGroup(false).empty(); }),
    Tap(&CloseButton),
};
// IsInPlace needs a fixed name, but which group is meant is known only at run time, so the same
// two questions are put here through RareGroup.
constexpr LessonRow kPlaceRare[] = {
    Say("ftue_place_unit_progression_remake").Tells("FTUE_rare_drag_start"),
    Tap(&ArmyEditButton),
    Drag(&RareToPlace, &PlaceInFront),
    Until([] { return !IsGroupHeld() && RareGroup(true).empty(); }),
    Tap(&EditorsCloseButton),
};

// --- Farewell

constexpr LessonRow kGems[] = {
    Say("ftue_give_gems", "ftue_give_gems_2").Tells("FTUE_give_gems_start"),
    Gift().Tells("FTUE_give_gems_reward_received_from_server"),
    Until(),
    Do([] {}).Tells("FTUE_give_gems_rewards_seen"),
};

// --- What comes with later ranks

bool IsBoostingNew() {
    // The lobby's members are read only after ArmyUnitsState was found active, as && stops at the
    // first false. An army shown for another mode than PVP does not set off the popup, whatever
    // the rank.
    const Lobby* lobby = Lobby::Current();
    return Main::m_currentGame->GetActiveStateOfType<ArmyUnitsState>() &&
           lobby->GetArmySlotsType() == GameMode::PVP &&
           GameManager::IsUnitBoostingActive(lobby->m_playerData->rank);
}
constexpr LessonRow kAboutBoosting[] = {
    Popup("ftue_unit_boosting_popup_header", "ftue_unit_boosting_popup_content", "tutorial_unit_boosting")
        .Tells("FTUE_second_popup_close"),
};

constexpr LessonRow kAboutAutoplay[] = {
    Popup("ftue_autospin_popup_header", "ftue_autospin_popup_content", "tutorial_auto_spin")
        .Tells("FTUE_third_popup_close"),
};

/// A battle has brought some for the first time since the player knows spells.
bool IsManaNew() {
    // GameManager is asked last, and only when a battle's result with its rank button is on
    // screen.
    return Main::m_currentGame->GetActiveStateOfType<BattleState>() && RankButton() &&
           GameManager::ShowGroupBManaFtue();
}
constexpr LessonRow kAboutMana[] = {
    Say("ftue_mana_intro_1", "ftue_mana_intro_2"),
};

using enum FtueSteps;
// Two steps appear twice and are told apart by place and condition. For seasonIntroduction the
// talk in the battle's result comes first; a player who leaves before it is done still has that
// step open, and kSeason then leads through the season path. The last three entries each carry a
// condition, so they wait for their occasion instead of starting as soon as their step is due.
constexpr Lesson kMainRoad[] = {
    {spinIntroduction, kFindOpponent},
    {spinIntroduction, kMeetOpponent, Where::Battle, &IsOpponentThere},
    {firstBattleEnd, kFight},
    {claimProgressionReward1, kFirstReward, Where::Anywhere},
    {deployUnit1, kRecruitArchers},
    {addUnits1, kPlaceArchers},
    {secondBattleEnd, kFight},
    {claimProgressionReward2, kSecondReward, Where::Anywhere},
    {thirdBattleEnd, kToughOpponent},
    {goldIntroduction, kTakeGold},
    {upgradeUnit, kTrain},
    {fourthBattleEnd, kFight},
    {claimProgressionReward3, kThirdReward, Where::Anywhere},
    {armyPowerIntroduction, kArmyPower},
    {armyPowerPopup, kAboutArmyPower},
    {deployUnit2, kRecruitImps},
    {addUnits2, kPlaceImps},
    {fifthBattleEnd, kFight},
    {seasonIntroduction, kSeasonInResult, Where::Battle, &IsSeasonShown},
    {seasonIntroduction, kSeason},
    {brpIntroduction, kBonusPoints},
    {brpPopup, kAboutBonusPoints},
    {sixthBattleEnd, kFight},
    {seventhBattleEnd, kFight},
    {claimProgressionReward4, kFourthReward, Where::Anywhere},
    {deleteUnitTutorial, kRestArchers},
    {deployRareUnit, kRecruitRare},
    {addRareUnit, kPlaceRare},
    {eighthBattleEnd, kFight},
    {ninthBattleEnd, kWagons},
    {giveGemsToPlayer, kGems},
    {unitBoostingIntroduction, kAboutBoosting, Where::Lobby, &IsBoostingNew},
    {autoSpinPopup, kAboutAutoplay, Where::Anywhere, &GameManager::GetAutoplayEnabled},
    {abilitiesTestGroupBManaIntroduction, kAboutMana, Where::Battle, &IsManaNew},
};

}  // namespace

// The span refers to the static table, so it stays valid for the whole run and its length follows
// the entries.
std::span<const Lesson> MainRoadLessons() {
    return kMainRoad;
}

}  // namespace Brindlemark
