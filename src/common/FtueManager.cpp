/*
 * Turns a set of finished tutorial steps into the one lesson that comes next, and into what the
 * player may do meanwhile. Server data and finished lessons feed the set; ChooseNext then goes
 * through the kinds of lessons by priority, and its answer stays in m_nextFtueStep for the
 * questions further down. The set is static and so shared by all instances, while the next step
 * belongs to one instance. Merging the server's list doesn't choose anew, so DetermineNextFtueStep
 * has to follow before the answers reflect it.
 */
#include "common/FtueManager.h"

#include <ranges>

#include "common/GameManager.h"
#include "common/RankLadders.h"
#include "common/Settings.h"
#include "data/Artifacts.h"
#include "data/Commanders.h"
#include "data/Events.h"
#include "data/GameConfig.h"
#include "data/ItemKinds.h"
#include "data/Saga.h"

namespace Brindlemark {

namespace {

// Compared with mmr, inclusively: at 90 the whole main flow counts as done, at 89 only what lies
// before a finished step.
constexpr int kRatingOfExperienced = 90;

/// What every new player goes through.
constexpr FtueSteps kMainFlow[] = {
    FtueSteps::massBattle,
    FtueSteps::giveName,
    FtueSteps::spinIntroduction,
    FtueSteps::firstBattleEnd,
    FtueSteps::claimProgressionReward1,
    FtueSteps::deployUnit1,
    FtueSteps::addUnits1,
    FtueSteps::secondBattleEnd,
    FtueSteps::claimProgressionReward2,
    FtueSteps::thirdBattleEnd,
    FtueSteps::goldIntroduction,
    FtueSteps::upgradeUnit,
    FtueSteps::fourthBattleEnd,
    FtueSteps::claimProgressionReward3,
    FtueSteps::armyPowerIntroduction,
    FtueSteps::armyPowerPopup,
    FtueSteps::deployUnit2,
    FtueSteps::addUnits2,
    FtueSteps::fifthBattleEnd,
    FtueSteps::seasonIntroduction,
    FtueSteps::brpIntroduction,
    FtueSteps::brpPopup,
    FtueSteps::sixthBattleEnd,
    FtueSteps::seventhBattleEnd,
    FtueSteps::claimProgressionReward4,
    FtueSteps::deleteUnitTutorial,
    FtueSteps::deployRareUnit,
    FtueSteps::addRareUnit,
    FtueSteps::eighthBattleEnd,
    FtueSteps::ninthBattleEnd,
    FtueSteps::giveGemsToPlayer,
};

/// The server records these with the battle, upgrade or the like that completes them.
constexpr FtueSteps kRecordedByServer[] = {
    FtueSteps::firstBattleEnd,   FtueSteps::secondBattleEnd,
    FtueSteps::thirdBattleEnd,   FtueSteps::fourthBattleEnd,
    FtueSteps::fifthBattleEnd,   FtueSteps::sixthBattleEnd,
    FtueSteps::seventhBattleEnd, FtueSteps::eighthBattleEnd,
    FtueSteps::ninthBattleEnd,   FtueSteps::deployUnit1,
    FtueSteps::addUnits1,        FtueSteps::deployUnit2,
    FtueSteps::addUnits2,        FtueSteps::upgradeUnit,
    FtueSteps::goldIntroduction, FtueSteps::deleteUnitTutorial,
    FtueSteps::deployRareUnit,   FtueSteps::addRareUnit,
    FtueSteps::giveGemsToPlayer, FtueSteps::skillSlotUnlocked,
    FtueSteps::trainFirstSkill,  FtueSteps::buyCosmeticWagon,
    FtueSteps::tierUpArtifact,   FtueSteps::attunementIntroduction,
    FtueSteps::attuneArtifact,   FtueSteps::abilitiesTestFinished,
};

/// Behind all of them for a step that isn't among them.
auto PlaceInMainFlow(FtueSteps step) {
    // Order comes from the array, since the enum's numbers don't follow it: firstBattleEnd is 5
    // but has place 3, and claimProgressionReward1 is 2 but has place 4. A step that isn't found
    // gets 31, the length of the array.
    return std::ranges::find(kMainFlow, step) - std::begin(kMainFlow);
}

}  // namespace

// --- Progress

void FtueManager::UpdateFinishedFtueStepList(const Data::PlayerData* playerData, bool) {
    // Only adds, so steps finished in this session survive a list that lacks them. For another
    // account ClearProgress has to run first, or both players' steps mix.
    for (const int step : playerData->ftueList)
        m_ftueStepsFinished->insert(static_cast<FtueSteps>(step));
}

// A step is sent at most once from here, when it first enters the set. Forcing doesn't send a step
// again that is already in it, even if it went in unsent.
void FtueManager::SetFtueStepFinished(Data::PlayerData* playerData, FtueSteps ftueStep,
                                      bool forceSendToServer) {
    if (m_ftueStepsFinished->insert(ftueStep).second) {
        const bool isRecorded = std::ranges::find(kRecordedByServer, ftueStep) != std::end(kRecordedByServer);
        if ((!isRecorded || forceSendToServer) && s_sendFinishedStep) s_sendFinishedStep(ftueStep);
    }
    // Runs for known steps too, and replaces a lesson that a feature has put into m_nextFtueStep.
    DetermineNextFtueStep(playerData);
}

// Walks from the last step to the first, so one finished step settles all before it. With only
// secondBattleEnd finished, at place 7, places 6 down to 0 are filled in and those from 8 on stay
// open. Without any gap nothing is called, and the next step stays as it was.
void FtueManager::FinishPreviousFtueSteps(Data::PlayerData* playerData) {
    bool isDone = playerData->mmr >= kRatingOfExperienced;
    for (const FtueSteps step : kMainFlow | std::views::reverse) {
        if (FtueStepIsFinished(step))
            isDone = true;
        else if (isDone)
            SetFtueStepFinished(playerData, step, true);
    }
}

// While no lesson is due this is false, even if noneATM were in the list.
bool FtueManager::NextFtueStepIsOneOfThese(Steps steps) const {
    return RunFtue() && std::ranges::find(steps, m_nextFtueStep) != steps.end();
}

// Strictly after: false while the step itself is next. noneATM has the place behind all, so it
// would count as after any main step; IsNextAfter asks RunFtue first for that reason.
bool FtueManager::NextFtueStepIsAfterThreshold(FtueSteps step) const {
    return PlaceInMainFlow(m_nextFtueStep) > PlaceInMainFlow(step);
}

// --- The next lesson

void FtueManager::DetermineNextFtueStep(Data::PlayerData* playerData, bool) {
    // More than a lookup: ChooseNext can add steps to the set and send them. The player must not
    // be null.
    m_nextFtueStep = ChooseNext(*playerData);
}

/// Of the two that players of a test group learn, and of the gift for knowing both. Higher ranks cast none.
static FtueSteps ChooseSpellLesson(const FtueManager& lessons, const Data::PlayerData& player) {
    using enum FtueSteps;
    // One row for each group with lessons, in teaching order. None and Saga have no row and so end
    // at noneATM.
    constexpr struct {
        AbTestGroups group;
        FtueSteps first, second;
    } kSpells[] = {
        {AbTestGroups::BuffAbilities, abilitiesTestGroupARainOfArrows, abilitiesTestGroupARighteousFervor},
        {AbTestGroups::DraggableAbilities, abilitiesTestGroupBFireball, abilitiesTestGroupBSpawnSkeletons},
        {AbTestGroups::Commands, abilitiesTestGroupCCommandRanged, abilitiesTestGroupCCommandMelee}};
    for (const auto& [group, first, second] : kSpells) {
        if (group != GameManager::m_abTestGroup) continue;
        const bool knowsFirst = lessons.FtueStepIsFinished(first);
        // Below the lock rank a player who knows only the first gets the second. From that rank on
        // the lesson is withheld, and with it the gift, which needs both.
        if (!knowsFirst || !lessons.FtueStepIsFinished(second))
            return player.rank >= ItemKinds::LOCK_ABILITIES_RANK ? noneATM : knowsFirst ? second : first;
        // No rank is asked here, so players who learnt both and then rose past the lock still get
        // their gift.
        if (!lessons.FtueStepIsFinished(abilitiesTestFinished)) return abilitiesTestFinished;
    }
    return noneATM;
}

// The order of the checks is the priority, and the first lesson that applies wins. Moving a block
// changes what players see first when several are due.
FtueSteps FtueManager::ChooseNext(Data::PlayerData& player) {
    // The earliest gap wins even if later steps are finished, which is why FinishPreviousFtueSteps
    // closes such gaps.
    for (const FtueSteps step : kMainFlow)
        if (!FtueStepIsFinished(step)) return step;
    // Players are in the middle of that one, as long as they have what they were given for it.
    const auto owns = [&player](const char* tome) {
        // A missing entry and an amount of 0 both mean that the player has none.
        const int* amount = player.resources ? player.resources->tomes.Find(tome) : nullptr;
        return amount && *amount > 0;
    };
    // Without either tome the lesson can't be carried out, so it is passed over, unfinished,
    // instead of blocking all that follow.
    if (FtueStepIsFinished(Step::skillSlotUnlocked) && !FtueStepIsFinished(Step::trainFirstSkill) &&
        (owns("power_1") || owns("protection_1")))
        return Step::trainFirstSkill;
    if (const FtueSteps lesson = ChooseLobbyLesson(player); lesson != Step::noneATM) return lesson;

    if (player.saga && !FtueStepIsFinished(Step::firstSagaBattle)) {
        const SagaEncounterConfig* next =
            GameConfig::m_sagaConfig.GetSagaEncounterConfig(player.saga->Position());
        // A next encounter of 2 or more means that the first is won, so its lessons are marked
        // without being shown. They go straight into the set, as SetFtueStepFinished would start
        // another choice in the middle of this one.
        if (next && next->number > 1) {
            for (const FtueSteps step : {Step::firstSagaBattle, Step::sagaPopup})
                if (m_ftueStepsFinished->insert(step).second && s_sendFinishedStep) s_sendFinishedStep(step);
        } else if (next && player.rank >= ItemKinds::SAGA_UNLOCK_RANK &&
                   !FtueStepIsFinished(Step::sagaIntroduction)) {
            return Step::sagaIntroduction;
        }
    }
    FtueSteps lesson = ChooseSpellLesson(*this, player);
    if (lesson == Step::noneATM) lesson = ChooseArtifactLesson(player);
    if (lesson != Step::noneATM) return lesson;
    // Reached when the first saga battle was finished as a lesson; the shortcut above marks the
    // popup along with it.
    if (FtueStepIsFinished(Step::firstSagaBattle) && !FtueStepIsFinished(Step::sagaPopup))
        return Step::sagaPopup;

    // A hunt about to end isn't worth a lesson: with 60 seconds left it no longer counts, with 61
    // it does.
    constexpr int kSecondsLeft = 60;
    const auto isHuntOn = [](const Ref<Data::EventDataObject>& event) {
        return event->eventType == "hunt" && GameManager::TimeLeftInSeconds(event->startTime) <= 0 &&
               GameManager::TimeLeftInSeconds(event->endTime) > kSecondsLeft;
    };
    // Rank and progress come first, so the events are searched only for players who could get the
    // lesson.
    const bool showsEvents = player.rank >= GameManager::EventsUnlocRank &&
                             !FtueStepIsFinished(Step::eventsIntroduction) &&
                             std::ranges::any_of(*GameManager::m_eventDatas, isHuntOn);
    return showsEvents ? Step::eventsIntroduction : Step::noneATM;
}

/// Of the lobby that the server chooses for some players.
FtueSteps FtueManager::ChooseLobbyLesson(const Data::PlayerData& player) const {
    if (!Settings::isChinaUI) return Step::noneATM;
    // The order here decides, not the enum's numbers, where shopIntro is 93 and lobbyIntro 91.
    if (!FtueStepIsFinished(Step::shopIntro)) return Step::shopIntro;
    if (!FtueStepIsFinished(Step::lobbyIntro)) return Step::lobbyIntro;
    // A rank that is too low only skips this lesson; the commander's may still come before it.
    if (!FtueStepIsFinished(Step::gamemodeIntro) && player.rank >= ItemKinds::SAGA_UNLOCK_RANK)
        return Step::gamemodeIntro;
    if (player.rank < Data::CommanderUnlockRankConfig::RankOf(player.commanderUnlockRankConfig))
        return Step::noneATM;
    if (!FtueStepIsFinished(Step::commanderIntro)) return Step::commanderIntro;
    return FtueStepIsFinished(Step::commanderProgression) ? Step::noneATM : Step::commanderProgression;
}

/// A slot is open for one of them.
static bool CanCarryArtifact(const Data::PlayerData& player) {
    // Tries each artifact in each slot until one fits at the player's rank. The resources must
    // exist, which ChooseArtifactLesson has tested before.
    const ArtifactSlotConfig* slots = GameConfig::m_artifactSlotConfig;
    return slots && std::ranges::any_of(player.resources->artifacts, [&](const auto& artifact) {
               for (int slot = 0; slot < std::ssize(slots->artifactSlots); ++slot)
                   if (slots->Accepts(slot, *artifact, player.rank)) return true;
               return false;
           });
}

FtueSteps FtueManager::ChooseArtifactLesson(Data::PlayerData& player) {
    if (!player.resources || player.resources->artifacts.empty()) return Step::noneATM;
    if (!FtueStepIsFinished(Step::equipArtifact) && CanCarryArtifact(player)) {
        const auto& armies = *GameManager::m_playerLevels;
        const auto army = std::ranges::find_if(
            armies, [&](const auto& level) { return level && level->version == player.activeArmy; });
        // The end test has to come first, as there is nothing to look into when no army has the
        // active version.
        if (army == armies.end() || (*army)->artifacts.empty()) return Step::equipArtifact;
        // They found out by themselves.
        m_ftueStepsFinished->insert(Step::equipArtifact);
        // Sent directly, as SetFtueStepFinished would choose again from within this choice.
        // Attuning is then considered in the same pass.
        if (s_sendFinishedStep) s_sendFinishedStep(Step::equipArtifact);
    }
    // No choice here returns attunementIntroduction itself; attuning waits until that step has
    // been finished elsewhere.
    const bool knowsAttuning =
        FtueStepIsFinished(Step::attunementIntroduction) && !FtueStepIsFinished(Step::attuneArtifact);
    return knowsAttuning ? Step::attuneArtifact : Step::noneATM;
}

// --- What players may do and see already

bool FtueManager::IsAbilityTest() const {
    return NextFtueStepIsOneOfThese(
        {Step::abilitiesTestGroupBFireball, Step::abilitiesTestGroupBSpawnSkeletons,
         Step::abilitiesTestGroupARainOfArrows, Step::abilitiesTestGroupARighteousFervor,
         Step::abilitiesTestGroupCCommandRanged, Step::abilitiesTestGroupCCommandMelee});
}

// Barred by default: until giveGemsToPlayer is finished, only the listed steps and the ability
// lessons allow editing. With no step chosen yet, none matches and editing stays barred.
bool FtueManager::NotAbleToEditArmy() const {
    return !IsFirstFtueCompleted() && !IsAbilityTest() &&
           !NextFtueStepIsOneOfThese({Step::deleteUnitTutorial, Step::claimProgressionReward2,
                                      Step::secondBattleEnd, Step::thirdBattleEnd, Step::fourthBattleEnd,
                                      Step::fifthBattleEnd, Step::sixthBattleEnd, Step::seventhBattleEnd,
                                      Step::eighthBattleEnd, Step::ninthBattleEnd});
}

// Open by default, unlike NotAbleToEditArmy: a new step shows the button unless it is added here.
bool FtueManager::ShowExitArmyEditButton() const {
    return !NextFtueStepIsOneOfThese({Step::armyPowerIntroduction, Step::deployUnit1, Step::addUnits1,
                                      Step::upgradeUnit, Step::deployUnit2, Step::addUnits2,
                                      Step::deleteUnitTutorial, Step::deployRareUnit, Step::addRareUnit});
}

bool FtueManager::AbleToOpenUpgrade() const {
    return !NextFtueStepIsOneOfThese({Step::addUnits1, Step::addUnits2, Step::addRareUnit});
}

// HasLearnt is also true when no lesson is due, so deploying is free then.
bool FtueManager::CanDeployUnit() const {
    return HasLearnt(Step::giveGemsToPlayer) ||
           NextFtueStepIsOneOfThese({Step::deployUnit1, Step::deployUnit2, Step::deployRareUnit});
}

int FtueManager::GetFtueArmyIndex() const {
    // Latest step first, since the first finished row wins; in the opposite order firstBattleEnd
    // would hide all others. With three battles finished the answer is 3. The ninth battle has no
    // row, so 4 stays until the gems are given.
    struct {
        FtueSteps finished;
        int army;
    } constexpr kArmies[] = {
        {Step::giveGemsToPlayer, -1}, {Step::eighthBattleEnd, 4}, {Step::seventhBattleEnd, 3},
        {Step::sixthBattleEnd, 2},    {Step::fifthBattleEnd, 1},  {Step::fourthBattleEnd, 0},
        {Step::thirdBattleEnd, 3},    {Step::secondBattleEnd, 2}, {Step::firstBattleEnd, 1},
    };
    for (const auto& [finished, army] : kArmies)
        if (FtueStepIsFinished(finished)) return army;
    return 0;
}

// --- Lessons that features start

bool FtueManager::CanStartLeaguesPopup(const Data::PlayerData* playerData) {
    if (!playerData || FtueStepIsFinished(Step::leaguesPopup) ||
        !RankLadders::PlayerIsAtLeagues(playerData->mmr))
        return false;
    // Overrides whatever was next and lasts until the next DetermineNextFtueStep, which never
    // picks this step. It isn't marked finished here, so asking again starts it again.
    m_nextFtueStep = Step::leaguesPopup;
    return true;
}

}  // namespace Brindlemark
