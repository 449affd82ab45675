/*
 * Decides which tutorial lesson comes next and what it lets players do. m_ftueStepsFinished holds
 * the finished steps, first filled from the player's data; SetFtueStepFinished adds to it, tells
 * the server where needed and chooses anew. ChooseNext goes through the lessons by priority: the
 * main flow in its order, then lobby, saga, skill, test group or artifacts, and events. Its choice
 * lands in m_nextFtueStep, from which the methods about permissions read. Choosing isn't a pure
 * query: it also marks and reports lessons that players have evidently outgrown.
 */
#include "app/FtueManager.h"

#include <ranges>

#include "app/GameManager.h"
#include "app/Settings.h"
#include "data/Artifacts.h"
#include "data/Commanders.h"
#include "data/Events.h"
#include "data/Saga.h"

namespace Brindlemark {

namespace {

// From this rating on, FinishPreviousFtueSteps takes the whole main flow as finished.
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
    FtueSteps::firstBattleEnd,
    FtueSteps::secondBattleEnd,
    FtueSteps::thirdBattleEnd,
    FtueSteps::fourthBattleEnd,
    FtueSteps::fifthBattleEnd,
    FtueSteps::sixthBattleEnd,
    FtueSteps::seventhBattleEnd,
    FtueSteps::eighthBattleEnd,
    FtueSteps::ninthBattleEnd,
    FtueSteps::deployUnit1,
    FtueSteps::addUnits1,
    FtueSteps::deployUnit2,
    FtueSteps::addUnits2,
    FtueSteps::upgradeUnit,
    FtueSteps::goldIntroduction,
    FtueSteps::deleteUnitTutorial,
    FtueSteps::deployRareUnit,
    FtueSteps::addRareUnit,
    FtueSteps::giveGemsToPlayer,
    FtueSteps::skillSlotUnlocked,
    FtueSteps::trainFirstSkill,
    FtueSteps::buyCosmeticWagon,
    FtueSteps::tierUpArtifact,
    FtueSteps::attunementIntroduction,
    FtueSteps::attuneArtifact,
    FtueSteps::sagaIntroduction,
    FtueSteps::editArmyBeforeBattle,
    FtueSteps::toolTipIntroduction,
    FtueSteps::abilitiesTestFinished,
};

/// Behind all of them for a step that isn't among them.
auto PlaceInMainFlow(FtueSteps step) {
    // The index in the flow: 0 for massBattle, 1 for giveName, and 31, the length of the list, for
    // lessons outside it and for noneATM.
    return std::ranges::find(kMainFlow, step) - std::begin(kMainFlow);
}

}  // namespace

// --- Progress

void FtueManager::UpdateFinishedFtueStepList(const Data::PlayerData* playerData, bool) {
    // Only adds, so steps finished locally survive a list from the server that lacks them. The
    // next step isn't chosen here; that takes a call of DetermineNextFtueStep.
    for (const int step : playerData->ftueList)
        m_ftueStepsFinished.insert(static_cast<FtueSteps>(step));
}

void FtueManager::SetFtueStepFinished(Data::PlayerData* playerData, FtueSteps ftueStep,
                                      bool forceSendToServer) {
    // The insertion succeeds only the first time, which keeps a step from being sent twice.
    if (m_ftueStepsFinished.insert(ftueStep).second) {
        const bool isRecorded = std::ranges::find(kRecordedByServer, ftueStep) != std::end(kRecordedByServer);
        // Steps that the server records by itself are sent only when forced, as when earlier steps
        // are caught up on without the battle or upgrade that would have recorded them.
        if ((!isRecorded || forceSendToServer) && s_sendFinishedStep) s_sendFinishedStep(ftueStep);
    }
    // Runs for steps finished before as well, so a repeated call still refreshes the next step.
    DetermineNextFtueStep(playerData);
}

void FtueManager::FinishPreviousFtueSteps(Data::PlayerData* playerData) {
    bool isDone = playerData->mmr >= kRatingOfExperienced;
    // Walking backwards lets one finished step vouch for all before it. If only spinIntroduction
    // is finished, the later steps stay open, while giveName and massBattle get finished. An
    // experienced player starts with isDone set, so the whole flow is closed. If nothing needs
    // closing, m_nextFtueStep isn't chosen anew.
    for (const FtueSteps step : kMainFlow | std::views::reverse) {
        if (FtueStepIsFinished(step))
            isDone = true;
        else if (isDone)
            SetFtueStepFinished(playerData, step, true);
    }
}

// False whenever no lesson is next, even if noneATM is among the steps.
bool FtueManager::NextFtueStepIsOneOfThese(Steps steps) const {
    return RunFtue() && std::ranges::find(steps, m_nextFtueStep) != steps.end();
}

// Without a next lesson, or with one outside the main flow, the answer is true for each step of
// the flow. For a step outside the flow it is never true, since nothing lies further back.
bool FtueManager::NextFtueStepIsAfterThreshold(FtueSteps step) const {
    return PlaceInMainFlow(m_nextFtueStep) > PlaceInMainFlow(step);
}

// --- The next lesson

void FtueManager::DetermineNextFtueStep(Data::PlayerData* playerData, bool) {
    // Replaces whatever was there, including a lesson that a feature such as the leagues popup has
    // set.
    m_nextFtueStep = ChooseNext(*playerData);
}

FtueSteps FtueManager::ChooseNext(Data::PlayerData& player) {
    // An open step of the main flow hides all other lessons.
    for (const FtueSteps step : kMainFlow)
        if (!FtueStepIsFinished(step)) return step;
    if (const FtueSteps lesson = ChooseLobbyLesson(player); lesson != Step::noneATM) return lesson;

    if (player.saga && !FtueStepIsFinished(Step::firstSagaBattle)) {
        const bool isAtStart =
            player.saga->region == 1 && player.saga->chapter == 0 && player.saga->index == 0;
        // A saga position other than the start shows that its first battle is over, so that lesson
        // and its popup are closed without being shown. Only newly inserted steps are sent, and
        // the search then goes on.
        if (!isAtStart) {
            for (const FtueSteps step : {Step::firstSagaBattle, Step::sagaPopup})
                if (m_ftueStepsFinished.insert(step).second && s_sendFinishedStep) s_sendFinishedStep(step);
        } else if (player.rank >= 2 && !FtueStepIsFinished(Step::sagaIntroduction)) {
            return Step::sagaIntroduction;
        }
    }
    if (FtueStepIsFinished(Step::skillSlotUnlocked) && !FtueStepIsFinished(Step::trainFirstSkill))
        return Step::trainFirstSkill;

    // The first unfinished step of the two in the order given, or noneATM when both are done.
    const auto firstOf = [this](Steps pair) {
        const auto found =
            std::ranges::find_if(pair, [this](Step step) { return !FtueStepIsFinished(step); });
        return found == pair.end() ? Step::noneATM : *found;
    };
    FtueSteps lesson = Step::noneATM;
    // Each group that tests abilities gets its own pair of lessons. Artifacts are taught only to
    // players in no group; the saga group has nothing here and goes on to the lessons below.
    switch (GameManager::m_abTestGroup) {
        case AbTestGroups::BuffAbilities:
            lesson =
                firstOf({Step::abilitiesTestGroupARainOfArrows, Step::abilitiesTestGroupARighteousFervor});
            break;
        case AbTestGroups::DraggableAbilities:
            lesson = firstOf({Step::abilitiesTestGroupBFireball, Step::abilitiesTestGroupBSpawnSkeletons});
            break;
        case AbTestGroups::Commands:
            lesson = firstOf({Step::abilitiesTestGroupCCommandRanged, Step::abilitiesTestGroupCCommandMelee});
            break;
        case AbTestGroups::None:
            lesson = ChooseArtifactLesson(player);
            break;
        case AbTestGroups::Saga:
            break;
    }
    if (lesson != Step::noneATM) return lesson;
    if (FtueStepIsFinished(Step::firstSagaBattle) && !FtueStepIsFinished(Step::sagaPopup))
        return Step::sagaPopup;

    constexpr int kEventsRank = 3, kSecondsLeft = 60;
    const auto isHuntOn = [](const Ref<Data::EventDataObject>& event) {
        // A start that is 0 or fewer seconds away has passed. The hunt also has to last more than
        // a minute longer, so exactly 60 seconds left is too few.
        return event->eventType == "hunt" && GameManager::TimeLeftInSeconds(event->startTime) <= 0 &&
               GameManager::TimeLeftInSeconds(event->endTime) > kSecondsLeft;
    };
    const bool showsEvents = player.rank >= kEventsRank && !FtueStepIsFinished(Step::eventsIntroduction) &&
                             std::ranges::any_of(GameManager::m_eventDatas, isHuntOn);
    return showsEvents ? Step::eventsIntroduction : Step::noneATM;
}

/// Of the lobby that the server chooses for some players.
FtueSteps FtueManager::ChooseLobbyLesson(const Data::PlayerData& player) const {
    constexpr int kCommanderRank = 6;
    // noneATM here and below lets ChooseNext go on to its other lessons.
    if (!Settings::isChinaUI) return Step::noneATM;
    if (!FtueStepIsFinished(Step::shopIntro)) return Step::shopIntro;
    if (!FtueStepIsFinished(Step::lobbyIntro)) return Step::lobbyIntro;
    // Below rank 2 this lesson is skipped rather than waited for, so it doesn't hold back those
    // that follow.
    if (!FtueStepIsFinished(Step::gamemodeIntro) && player.rank >= 2) return Step::gamemodeIntro;
    const auto& config = player.commanderUnlockRankConfig;
    // The player's own configuration takes precedence; rank 6 holds only without one.
    if (player.rank < (config ? config->minimumRank : kCommanderRank)) return Step::noneATM;
    if (!FtueStepIsFinished(Step::commanderIntro)) return Step::commanderIntro;
    return FtueStepIsFinished(Step::commanderProgression) ? Step::noneATM : Step::commanderProgression;
}

/// The first rank at which a slot for artifacts opens; none without slots.
static std::optional<int> RankForArtifacts() {
    if (!GameManager::m_artifactSlotConfig) return {};
    // Empty until the first slot, whose own rank value_or then supplies. Ranks 12, 5 and 9 make it
    // 12, 5 and 5. A configuration without slots leaves it empty, which callers read as artifacts
    // never opening.
    std::optional<int> lowest;
    for (const auto& slot : GameManager::m_artifactSlotConfig->artifactSlots)
        lowest = std::min(lowest.value_or(slot->unlockRank), slot->unlockRank);
    return lowest;
}

FtueSteps FtueManager::ChooseArtifactLesson(Data::PlayerData& player) {
    if (!player.resources || player.resources->artifacts.empty()) return Step::noneATM;
    const std::optional<int> rank = RankForArtifacts();
    if (!FtueStepIsFinished(Step::equipArtifact) && rank && player.rank >= *rank) {
        const auto& armies = GameManager::m_playerLevels;
        const auto army = std::ranges::find_if(
            armies, [&](const auto& level) { return level && level->version == player.activeArmy; });
        // No active army or one without artifacts means that the player still has to learn this.
        if (army == armies.end() || (*army)->artifacts.empty()) return Step::equipArtifact;
        // They found out by themselves.
        m_ftueStepsFinished.insert(Step::equipArtifact);
        // Marked and sent directly, because SetFtueStepFinished would start another choice in the
        // middle of this one.
        if (s_sendFinishedStep) s_sendFinishedStep(Step::equipArtifact);
    }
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

// Locks editing until the first tutorial is completed, with exceptions for ability tests and for
// the listed steps, during which players may change their army.
bool FtueManager::NotAbleToEditArmy() const {
    return !IsFirstFtueCompleted() && !IsAbilityTest() &&
           !NextFtueStepIsOneOfThese({Step::deleteUnitTutorial, Step::claimProgressionReward2,
                                      Step::secondBattleEnd, Step::thirdBattleEnd, Step::fourthBattleEnd,
                                      Step::fifthBattleEnd, Step::sixthBattleEnd, Step::seventhBattleEnd,
                                      Step::eighthBattleEnd, Step::ninthBattleEnd});
}

// Hidden during lessons that take place in the army editor. Without a next lesson the button
// shows.
bool FtueManager::ShowExitArmyEditButton() const {
    return !NextFtueStepIsOneOfThese({Step::armyPowerIntroduction, Step::deployUnit1, Step::addUnits1,
                                      Step::upgradeUnit, Step::deployUnit2, Step::addUnits2,
                                      Step::deleteUnitTutorial, Step::deployRareUnit, Step::addRareUnit});
}

bool FtueManager::AbleToOpenUpgrade() const {
    return !NextFtueStepIsOneOfThese({Step::addUnits1, Step::addUnits2, Step::addRareUnit});
}

bool FtueManager::CanDeployUnit() const {
    return HasLearnt(Step::giveGemsToPlayer) ||
           NextFtueStepIsOneOfThese({Step::deployUnit1, Step::deployUnit2, Step::deployRareUnit});
}

int FtueManager::GetFtueArmyIndex() const {
    struct {
        FtueSteps finished;
        int army;
    } constexpr kArmies[] = {
        {Step::giveGemsToPlayer, -1}, {Step::eighthBattleEnd, 4}, {Step::seventhBattleEnd, 3},
        {Step::sixthBattleEnd, 2},    {Step::fifthBattleEnd, 1},  {Step::fourthBattleEnd, 0},
        {Step::thirdBattleEnd, 3},    {Step::secondBattleEnd, 2}, {Step::firstBattleEnd, 1},
    };
    // The table runs from the latest step to the earliest, so the first hit is the furthest
    // progress. With the first and second battles finished, army 2 is the answer; in the opposite
    // order it would stay 1. The numbers start over at 0 after the fourth battle, and -1 says that
    // no tutorial army applies any more.
    for (const auto& [finished, army] : kArmies)
        if (FtueStepIsFinished(finished)) return army;
    return 0;
}

// --- Lessons that features start

bool FtueManager::CanStartArtifactEquippingFTUE(Data::PlayerData* playerData) {
    const std::optional<int> rank = RankForArtifacts();
    if (!playerData || !rank || FtueStepIsFinished(Step::equipArtifact)) return false;
    // The stored step may be out of date, so it is chosen afresh. This can also mark the lesson
    // finished, if the active army already wears artifacts, and the comparison below then fails.
    DetermineNextFtueStep(playerData);
    return m_nextFtueStep == Step::equipArtifact && playerData->rank >= *rank;
}

bool FtueManager::CanStartLeaguesPopup(const Data::PlayerData* playerData) {
    if (!playerData || FtueStepIsFinished(Step::leaguesPopup) ||
        !GameManager::PlayerIsAtLeagues(playerData->mmr))
        return false;
    // A true answer also makes the popup the next lesson, ahead of the usual order. It isn't
    // marked finished here, and the next DetermineNextFtueStep replaces it.
    m_nextFtueStep = Step::leaguesPopup;
    return true;
}

}  // namespace Brindlemark
