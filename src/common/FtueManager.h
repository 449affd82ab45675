#pragma once

#include <initializer_list>
#include <unordered_set>

#include "base/Memory.h"
#include "data/Level.h"
#include "data/Player.h"

namespace Brindlemark {

namespace Data {
class ClaimedPlayerGachaData;
}

/// The steps of the tutorial, by the numbers that the server has for them. First come those that every new
/// player goes through, in their order; the others belong to features that come later.
enum class FtueSteps {
    noneATM = -1,
    massBattle = 0,
    giveName = 1,
    spinIntroduction = 3,
    firstBattleEnd = 5,
    claimProgressionReward1 = 2,
    deployUnit1 = 12,
    addUnits1 = 6,
    secondBattleEnd = 8,
    claimProgressionReward2 = 4,
    thirdBattleEnd = 15,
    goldIntroduction = 11,
    upgradeUnit = 7,
    fourthBattleEnd = 9,
    claimProgressionReward3 = 16,
    armyPowerIntroduction = 10,
    armyPowerPopup = 17,
    deployUnit2 = 18,
    addUnits2 = 19,
    fifthBattleEnd = 22,
    seasonIntroduction = 23,
    brpIntroduction = 24,
    brpPopup = 25,
    sixthBattleEnd = 26,
    seventhBattleEnd = 27,
    claimProgressionReward4 = 28,
    deleteUnitTutorial = 29,
    deployRareUnit = 13,
    addRareUnit = 14,
    eighthBattleEnd = 31,
    ninthBattleEnd = 33,
    giveGemsToPlayer = 32,

    skillSlotUnlocked = 20,
    trainFirstSkill = 21,
    buyCosmeticWagon = 30,
    autoSpinPopup = 35,
    clanPopup,
    discordPopup,
    raidIntro,
    raidModifiers,
    raidConsumables,
    raidRationGoalReward,
    raidBattle,
    equipArtifact = 50,
    tierUpArtifact,
    attunementIntroduction,
    attuneArtifact,
    artifactTeaserRaidsLocked,
    artifactTeaserRaidsUnlocked,
    eventsIntroduction = 60,
    toolTipIntroduction,
    sagaIntroduction = 65,
    sagaPopup,
    firstSagaBattle,
    editArmyBeforeBattle,
    leaguesPopup = 70,
    unitBoostingIntroduction = 80,
    commanderIntro = 90,
    lobbyIntro,
    gamemodeIntro,
    shopIntro,
    battleReportIntro,
    commanderProgression,
    commanderRuneCraft,
    commanderRuneEquip,
    commanderTalents,
    abilitiesTestGroupARainOfArrows = 200,
    abilitiesTestGroupARighteousFervor,
    abilitiesTestGroupBFireball,
    abilitiesTestGroupBSpawnSkeletons,
    abilitiesTestGroupBManaIntroduction,
    abilitiesTestGroupCCommandRanged,
    abilitiesTestGroupCCommandMelee,
    abilitiesTestFinished,
    leagueReachedStart = 300  ///< and one more for each league
};

/// Leads new players through the game: knows which lessons they had and which one comes next, and what is
/// still hidden from them meanwhile.
class FtueManager final : public Object {
  public:
    TYPE_NAME(FtueManager)
    using Step = FtueSteps;
    using Steps = std::initializer_list<FtueSteps>;

    /// The lesson that comes next. Features may set it to start their own.
    FtueSteps m_nextFtueStep = FtueSteps::noneATM;
    /// A lesson is shown. Battles wait for it.
    bool m_isTeaching = false;
    /// What the answer to a step's request has brought, until its lesson shows it.
    static inline PlayerMemory::Value<Ref<Data::ClaimedPlayerGachaData>> m_gift;
    /// Tells the server of a finished step. The game sets it.
    static inline Delegate<void(FtueSteps)> s_sendFinishedStep;

    // --- Progress.
    /// Adds what the server knows.
    void UpdateFinishedFtueStepList(const Data::PlayerData* playerData, bool debug = false);
    /// Also chooses the next one. The server learns of most steps by what the player does in them, so these
    /// are only sent when forced.
    void SetFtueStepFinished(Data::PlayerData* playerData, FtueSteps ftueStep,
                             bool forceSendToServer = false);
    /// Those before a finished step count as finished too, and all for players who are further.
    void FinishPreviousFtueSteps(Data::PlayerData* playerData);
    void DetermineNextFtueStep(Data::PlayerData* playerData, bool debug = false);
    /// For another account.
    void ClearProgress() { m_ftueStepsFinished->clear(); }

    bool FtueStepIsFinished(FtueSteps step) const { return m_ftueStepsFinished->contains(step); }
    bool FtueStepIsNextOrFinished(FtueSteps step) const {
        return FtueStepIsFinished(step) || m_nextFtueStep == step;
    }
    bool NextFtueStepIsThis(FtueSteps step) const { return RunFtue() && m_nextFtueStep == step; }
    bool NextFtueStepIsOneOfThese(Steps steps) const;
    /// Steps that not every player goes through count as later.
    bool NextFtueStepIsAfterThreshold(FtueSteps step) const;

    // --- How far the player is.
    bool RunFtue() const { return m_nextFtueStep != Step::noneATM; }
    bool RunFtueBattleState() const { return RunFtue() && !IsFirstFtueCompleted(); }
    bool IsFirstFtueCompleted() const { return FtueStepIsFinished(Step::giveGemsToPlayer); }

    // --- What players may do and see already.
    bool NotAbleToEditArmy() const;
    bool ShowExitArmyEditButton() const;
    bool AbleToOpenUpgrade() const;
    bool AbleToSurrender() const { return !RunFtue(); }
    bool AbleToAutoplay() const { return IsNextAfter(Step::ninthBattleEnd); }
    bool ShowMenuTabs() const { return IsNextAfter(Step::firstBattleEnd); }
    bool ShowResources() const { return IsNextAfter(Step::firstBattleEnd); }
    bool ShowAndEnableArmySlots() const { return IsNextAfter(Step::giveGemsToPlayer); }
    bool ShowMaxArmyPowerChange() const { return HasLearnt(Step::armyPowerIntroduction); }
    bool CreateRemoveGizmo() const { return HasLearnt(Step::giveGemsToPlayer); }
    bool CanRemoveUnit() const { return CreateRemoveGizmo() || m_nextFtueStep == Step::deleteUnitTutorial; }
    bool CanUpgradeUnit() const { return HasLearnt(Step::goldIntroduction); }
    bool CanDeployUnit() const;
    /// Also the buttons for clans and the web shop.
    bool ShowMessageCenter() const { return HasLearnt(Step::giveGemsToPlayer) || IsAbilityTest(); }
    bool ShowAdCartAndAutoSpinBarrel() const { return FtueStepIsFinished(Step::ninthBattleEnd); }
    bool ShouldShowRankProgressionButton() const { return FtueStepIsFinished(Step::firstBattleEnd); }
    bool ShowExitButtonInSagaBattleState() const { return FtueStepIsNextOrFinished(Step::seventhBattleEnd); }
    /// Which army the next battle of the tutorial is fought against; -1 for none.
    int GetFtueArmyIndex() const;

    /// A feature has a lesson to start.
    bool CanStartLeaguesPopup(const Data::PlayerData* playerData);

    /// The armies of the first battle, once the start has fetched them.
    Ref<Data::FirstMatchMeta> m_firstMatchMeta;
    void ForgetFirstMatch() { m_firstMatchMeta = nullptr; }

  private:
    bool IsAbilityTest() const;
    bool IsNextAfter(FtueSteps step) const { return !RunFtue() || NextFtueStepIsAfterThreshold(step); }
    bool HasLearnt(FtueSteps step) const { return !RunFtue() || FtueStepIsFinished(step); }
    FtueSteps ChooseNext(Data::PlayerData& player);
    FtueSteps ChooseLobbyLesson(const Data::PlayerData& player) const;
    FtueSteps ChooseArtifactLesson(Data::PlayerData& player);

    static inline PlayerMemory::Value<std::unordered_set<FtueSteps>> m_ftueStepsFinished;
};

}  // namespace Brindlemark
